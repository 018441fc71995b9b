/*
 * Removes one occurrence, the rest of a series or the whole event, for its organizer or for a
 * guest. The request is first reduced to a scope, and the kind of copy then decides the path: an
 * organizer's removal changes the event and announces it to the guests, while a guest's removal
 * answers with a refusal or, where none is due, just changes the copy.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Call } from '../api/call.ts';
import { answer } from './answers.ts';
import { guestIn } from './event.ts';
import { announce, announceEnd } from './invitations.ts';
import { saveEvent } from './mailboxes.ts';
import type { Occurrence } from './occurrences.ts';
import { isEmpty, splitAt, withoutInstance } from './series.ts';
import { needAllVisible, newUid } from './write.ts';
import { maySend, writeableOccurrence } from './writeRights.ts';

/**
 * No key means the whole event; a key means that occurrence, or with `isRest` everything from it
 * on.
 */
type Scope = { key?: undefined; isRest?: undefined } | { key: number; isRest: boolean };

/** If the organizer removes a meeting, it is cancelled; if a guest does, it is declined. */
export function removeOccurrence(call: Call, { id, modification }: ApiRecord<'Occurrence'>): void {
  const named = writeableOccurrence(call, id);
  const scope = scopeOf(named, modification ?? 'modifyThis');
  if (scope.key === undefined || scope.isRest) needAllVisible(call, named.event);
  if (named.event.isGuestCopy) removeAsGuest(call, named, scope);
  else removeAsOrganizer(call, named, scope);
}

function scopeOf({ event, key }: Occurrence, modification: ApiRecord<'Occurrence'>['modification']): Scope {
  if (key === undefined) return {};
  if (modification === 'modifyThis') return { key, isRest: false };
  // Removing everything from the first occurrence on would leave an empty head, so it counts as
  // removing the whole event.
  return modification === 'modifyAllFollowing' && !isEmpty(splitAt(event, key).head) ? { key, isRest: true } : {};
}

function removeAsOrganizer(call: Call, { event }: Occurrence, { key, isRest }: Scope): void {
  // `saveEvent` assigns new content to the same object, so the announcements need this copy of the
  // old state.
  const before = { ...event };
  const sends = maySend(call, event.folder, 'cancel', before);
  if (key !== undefined && isRest) {
    saveEvent(call.write, event, splitAt(before, key).head);
    if (sends) announceEnd(call.world, before, key, newUid(call));
    return;
  }
  const after = key === undefined ? undefined : withoutInstance(before, key);
  if (after) saveEvent(call.write, event, after);
  else call.write.remove(event);
  if (sends) announce(call.world, { before, after, key });
}

/** The organizer isn't notified of an occurrence that is cancelled, or was declined already. */
function removeAsGuest(call: Call, named: Occurrence, { key, isRest }: Scope): void {
  const { event } = named;
  // A partial copy has no series details that speak for the guest, so the named occurrence's are
  // used.
  const { details } = key === undefined && !event.isPartial ? event : named;
  const status = guestIn(details, event.folder.mailbox.user)?.partStatus;
  if (key !== undefined && isRest) saveRest(call, named, key, !details.isCancelled && status !== 'PartDeclined');
  else if (!details.isCancelled && status !== 'PartDeclined') {
    answer(call.world, call.write, event, key, { status: 'PartDeclined', removes: true });
  } else if (key === undefined) call.write.remove(event);
  else saveEvent(call.write, event, withoutInstance(event, key));
}

/** An answer can't refer to the rest of a series, so the organizer gets one for its first occurrence. */
function saveRest(call: Call, { event }: Occurrence, key: number, isAnswered: boolean): void {
  // Answers first, while the series still contains this occurrence; the next step cuts it off and
  // records from where the guest declined.
  if (isAnswered) answer(call.world, call.write, event, key, { status: 'PartDeclined' });
  saveEvent(call.write, event, { ...splitAt(event, key).head, declinedFrom: key });
}
