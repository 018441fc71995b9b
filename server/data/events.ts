import { isResource } from '../calendar/attendees.ts';
import { type EventContent, guestIn, organizerOf, type StoredEvent } from '../calendar/event.ts';
import { guestCopy } from '../calendar/guestCopy.ts';
import type { Folder } from '../world/folder.ts';
import { SEED_WATERMARK } from '../world/ids.ts';
import { Random } from '../world/random.ts';
import { PUBLIC_USER, type World } from '../world/world.ts';
import { ANNAS } from './events/anna.ts';
import { meetingsOf } from './events/meetings.ts';
import { Planner } from './events/planner.ts';
import { BIG, colleagueWeeks, roomWeeks, townEvents } from './events/routine.ts';
import { isAnna } from './people.ts';

/** Puts in the events that a calendar starts with: the same at every start, counted from today. */
export function seedEvents(calendar: Folder, world: World): void {
  const meetings = calendar.subType === 'FSubDefault' ? meetingsIn(calendar.mailbox.user, world) : [];
  for (const event of [...ownEvents(calendar, world), ...meetings]) calendar.add<StoredEvent>(event, SEED_WATERMARK);
}

function ownEvents({ mailbox, segment }: Folder, world: World): EventContent[] {
  const { user } = mailbox;
  const plan = new Planner(world, user, segment);
  const random = new Random(`${user}/${segment}`);
  if (isAnna(user)) return ANNAS[segment]?.(plan) ?? [];
  if (user === 'big') return BIG[segment]?.(plan, random) ?? [];
  if (user === PUBLIC_USER) return townEvents(plan);
  if (user === 'empty' || segment !== 'calendar') return [];
  // Anna sees Ben's calendar beside her own
  return isResource(mailbox) ? roomWeeks(plan, random) : colleagueWeeks(plan, random, user === 'ben.ortiz' ? 1 : 2);
}

/** A cancelled meeting isn't in the organizer's calendar, and a declined one not in the guest's. */
function meetingsIn(user: string, world: World): EventContent[] {
  return Object.values(meetingsOf(isAnna(user) ? user : 'anna.berg', world)).flatMap((meeting) => {
    const { details } = meeting;
    if (organizerOf(details)?.user === user) return details.isCancelled ? [] : [meeting];
    const status = guestIn(details, user)?.partStatus;
    return status && status !== 'PartDeclined' ? [guestCopy(meeting, user)] : [];
  });
}
