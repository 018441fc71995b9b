import { answer } from '../calendar/answers.ts';
import { findEvent } from '../calendar/inbox.ts';
import { inWriteOfItsOwn } from '../calendar/mailboxes.ts';
import { findOccurrence } from '../calendar/occurrences.ts';
import { parseItemId } from '../world/ids.ts';
import { readStamp } from '../world/zone.ts';
import { type Commands, userOf } from './command.ts';

export const calendarCommands: Commands = {
  /**
   * A guest's answer with another time, which no screen can write. `event` is the id of the event, or of one occurrence,
   * in the organizer's calendar or the guest's; `start` and `end` are dates as the API writes them.
   */
  propose: (services, { event, attendee, start, end, comment = '' }) => {
    const { world } = services;
    const id = String(event);
    const guest = userOf(services, attendee);
    const named = findOccurrence(world, id, userOf(services, parseItemId(id)?.user));
    const copy = named && findEvent(guest.mailbox, named.event.uid);
    if (!named || !copy?.isGuestCopy) throw new Error(`"${attendee}" is not invited to "${id}".`);
    const [from, to] = [start, end].map((text) => readStamp(String(text), guest.timeZone));
    if (from === undefined || to === undefined) throw new Error('A proposal needs `start` and `end`.');
    const given = { status: 'PartTentative', comment: String(comment), proposal: { start: from, end: to } } as const;
    inWriteOfItsOwn(world, (write) => answer(world, write, copy, id.includes('#') ? named.key : undefined, given));
  },
};
