import type { ApiEnum } from '../../app/web/webmail/api/catalogue/shape.ts';
import { type Appointment, type Details, type EventContent, guestIn } from './event.ts';
import { instanceAt, regularAt, splitAt, withoutOrphans } from './series.ts';
import { isSameTime } from './times.ts';

export interface CopyOptions {
  /** The guest's present copy. */
  old?: EventContent;
  /** The guest gets only the exceptions with them as a guest. */
  isPartial?: boolean;
  /** The key of an occurrence to which the guest is invited again, though they may have declined it. */
  renewedKey?: number;
}

/** The organizer's event as a guest's calendar shows it. The guest's own settings stay. */
export function guestCopy(original: EventContent, user: string, options: CopyOptions = {}): EventContent {
  const { isPartial, renewedKey } = options;
  // the keys of a series that has moved name other occurrences
  const old = options.old && isSameTime(options.old.times, original.times) ? options.old : undefined;
  const ownAt = (key: number) => old?.exceptions.get(key)?.details ?? options.old?.details;
  const exceptions = new Map<number, Appointment>();
  const deleted = new Set<number>();

  for (const key of new Set([...original.deleted, ...original.exceptions.keys(), ...(old?.exceptions.keys() ?? [])])) {
    const shared = original.deleted.has(key) ? undefined : (original.exceptions.get(key) ?? regularAt(original, key));
    const guest = shared && guestIn(shared.details, user);
    const held = old && instanceAt(old, key);
    if (!shared || !guest) {
      if (held) exceptions.set(key, { details: cancelled(held.details), times: held.times });
      else deleted.add(key);
    } else if (guest.partStatus === 'PartDeclined' && !held && key !== renewedKey) deleted.add(key);
    else exceptions.set(key, { details: forGuest(shared.details, user, ownAt(key)), times: shared.times });
  }

  const { uid, times, rule } = original;
  const details = forGuest(original.details, user, options.old?.details);
  const declinedFrom = old?.declinedFrom;
  const copy = withoutOrphans({
    uid,
    details,
    times,
    rule,
    exceptions,
    deleted,
    isGuestCopy: true,
    isPartial,
    declinedFrom,
  });
  return declinedFrom === undefined ? copy : splitAt(copy, declinedFrom).head;
}

export function cancelled(details: Details): Details {
  return details.isCancelled
    ? details
    : { ...details, isCancelled: true, freeBusy: 'Free', seqNumber: details.seqNumber + 1 };
}

/** How a meeting shows in a guest's availability after this answer. */
export function freeBusyAfter(status: ApiEnum<'calendars.PartStatus'> | undefined): Details['freeBusy'] {
  if (status === 'PartAccepted') return 'Busy';
  return status === 'PartDeclined' || status === 'PartDelegated' ? 'Free' : 'Tentative';
}

function forGuest(shared: Details, user: string, own: Details | undefined): Details {
  const status = guestIn(shared, user)?.partStatus;
  const freeBusy = shared.isCancelled ? 'Free' : freeBusyAfter(status);
  if (!own) return { ...shared, label: 'None', categories: [], travelMinutes: 0, freeBusy };
  const { label, categories, travelMinutes, reminder } = own;
  const isAsBefore = !own.isCancelled && guestIn(own, user)?.partStatus === status;
  const isPrivate = own.isPrivate || shared.isPrivate;
  return {
    ...shared,
    label,
    categories,
    travelMinutes,
    reminder,
    isPrivate,
    freeBusy: isAsBefore ? own.freeBusy : freeBusy,
  };
}
