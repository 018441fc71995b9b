// The server keeps every invitation, change, answer and cancellation as an item; the user sees one for each occurrence.

import type * as api from '../../api/api.ts';
import { parseDate } from '../../locale/parseDate.ts';

export type Update = api.EventUpdate & { id: string };

/** An attendee with the comment of the latest answer. */
export type AnsweredAttendee = api.Attendee & { description: string };

/** `id` is that of the latest update. */
export interface MergedUpdate extends Update {
  /** The same for all updates of one occurrence in one calendar. */
  key: string;
  /** Of all merged updates. */
  mailIds: string[];
  attendees: AnsweredAttendee[];
  actions: NonNullable<Update['actions']>;
}

export interface Merge {
  merged: MergedUpdate[];
  /** Updates that concern nothing any more, and can be deleted. */
  obsoleteIds: string[];
}

const REPLY_ORDER: readonly (api.PartStatus | undefined)[] = [
  'PartAccepted',
  'PartTentative',
  'PartDeclined',
  'PartDelegated',
];

/** The result has the latest delivery first. */
export function mergeUpdates(updates: Iterable<Update>, now: Date): Merge {
  const groups = new Map<string, Update[]>();
  const obsoleteIds: string[] = [];
  for (const update of updates) {
    const key = `${update.eventFolderId} ${update.isException === true}#${update.occurrenceId}`;
    if (!update.occurrenceId) obsoleteIds.push(update.id);
    else if (!groups.get(key)?.push(update)) groups.set(key, [update]);
  }
  const merged: [deliveredAt: number, update: MergedUpdate][] = [];
  for (const [key, members] of groups) {
    const update = mergeGroup(key, members);
    const totalEnd = parseDate(update.totalEnd, 'iso');
    if (update.isObsolete || (totalEnd && totalEnd < now)) obsoleteIds.push(...update.mailIds);
    else merged.push([deliveredAt(update), update]);
  }
  return { merged: merged.sort(([one], [other]) => other - one).map(([, update]) => update), obsoleteIds };
}

function mergeGroup(key: string, members: Update[]): MergedUpdate {
  members.sort((one, other) => (one.seqNumber ?? 0) - (other.seqNumber ?? 0) || deliveredAt(one) - deliveredAt(other));
  const attendees = new Map<string | undefined, AnsweredAttendee>();
  for (const { type, attendee, description = '' } of members) {
    if (type !== 'EUpdateReply' || !attendee) continue;
    attendees.set(attendee.emailAddress, { ...attendees.get(attendee.emailAddress), ...attendee, description });
  }
  const merged: MergedUpdate = {
    ...members[members.length - 1],
    key,
    mailIds: members.map(({ id }) => id),
    attendees: [...attendees.values()].sort((one, other) => rankOf(one) - rankOf(other)),
    actions: members.flatMap(({ actions = [] }) => actions),
  };
  // an update may carry only what it has changed
  for (const { actions = [], description, location, summary, start, end, totalEnd } of members.slice(1)) {
    if (actions.includes('EActionChangedDescription')) merged.description = description;
    if (actions.includes('EActionChangedLocation')) merged.location = location;
    if (actions.includes('EActionChangedSummary')) merged.summary = summary;
    if (actions.includes('EActionChangedTime')) Object.assign(merged, { start, end, totalEnd });
  }
  return merged;
}

function rankOf({ partStatus }: api.Attendee): number {
  const rank = REPLY_ORDER.indexOf(partStatus);
  return rank < 0 ? REPLY_ORDER.length : rank;
}

const deliveredAt = ({ deliveryTime }: Update) => parseDate(deliveryTime, 'isoSeconds')?.getTime() ?? 0;
