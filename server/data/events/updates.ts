/*
 * Builds the waiting inbox updates for Anna and Ben from one set of meetings; other logins get an
 * empty list. A local helper supplies the defaults, and each entry overrides what makes it
 * different. Delivery times count back in minutes from the start of the world.
 */
import { type EventContent, guestIn, organizerOf } from '../../calendar/event.ts';
import type { Update } from '../../calendar/inbox.ts';
import { MINUTE } from '../../calendar/times.ts';
import type { Account } from '../../world/account.ts';
import type { World } from '../../world/world.ts';
import { isAnna } from '../people.ts';
import { meetingsOf } from './meetings.ts';
import { organizer } from './planner.ts';

/** What waits in a calendar's inbox. Anna's ten and the one of Ben's, for whom she acts, make eight entries. */
export function seedUpdates({ login }: Account, world: World): Update[] {
  if (!isAnna(login) && login !== 'ben.ortiz') return [];
  const meetings = meetingsOf(isAnna(login) ? login : 'anna.berg', world);
  // `more` comes last and may replace any default, the sender included. Without an organizer in
  // the details, the login's own organizer is the sender.
  const update = (minutesAgo: number, event: EventContent, more: Partial<Update> = {}): Update => ({
    type: 'EUpdateRequest',
    event,
    sender: organizerOf(event.details) ?? organizer(login),
    actions: ['EActionCreate'],
    deliveredAt: world.startedAt - minutesAgo * MINUTE,
    ...more,
  });
  const reply = (minutesAgo: number, event: EventContent, from: string, comment: string) =>
    update(minutesAgo, event, { type: 'EUpdateReply', actions: [], sender: guestIn(event.details, from), comment });
  if (!isAnna(login)) return [update(75, meetings.forBen)];

  const { revised } = meetings;
  // Rendered as HTML, the failing image would request /ran/comment; shown as text, it requests
  // nothing.
  const markup = `<img src=x onerror="new Image().src='${world.pictureOrigin}/ran/comment'">`;
  // Runs from oldest to newest. The revised meeting comes twice: first with sequence number 0 and
  // another location, later as it now stands.
  return [
    update(20_000, meetings.past),
    update(3000, meetings.series, { lacks: 'occurrenceId' }),
    update(1900, meetings.damaged, { lacks: 'start' }),
    update(1500, { ...revised, details: { ...revised.details, location: 'Greenhouse', seqNumber: 0 } }),
    update(1320, meetings.cancelled, { type: 'EUpdateCancel', actions: [] }),
    reply(
      410,
      meetings.twelveGuests,
      'clara.novak',
      `I'll come if the jury ends in time.\n\nKeep it < 2 hours, "please". ${markup}`,
    ),
    update(260, revised, { actions: ['EActionChangedLocation'] }),
    reply(140, meetings.threeGuests, 'aisha.rahman', 'The afternoon would suit me better.'),
    update(55, meetings.moved, { actions: ['EActionChangedTime'] }),
    update(12, meetings.open),
  ];
}
