/*
 * Plans a fixed set of named meetings around one user and keeps the result for each world and
 * user. A caller who asks again gets the same objects, so an organizer's event and the guests'
 * copies go back to one uid and one set of details. Each meeting is put together with its
 * organizer as the first attendee, then placed by working days after today or by days of the week.
 */
import type { Attendee, Details, EventContent } from '../../calendar/event.ts';
import { cancelled } from '../../calendar/guestCopy.ts';
import { withException } from '../../calendar/series.ts';
import { DAY, spanOf, type Times } from '../../calendar/times.ts';
import type { World } from '../../world/world.ts';
import { guest, organizer, Planner, type RuleOptions } from './planner.ts';

/**
 * Eleven colleagues; the outsider below makes twelve, and the room comes on top. The const
 * assertion keeps each status a literal type, as guest requires.
 */
const TWELVE = [
  ['ben.ortiz', 'PartAccepted'],
  ['clara.novak', 'PartTentative'],
  ['aisha.rahman', 'PartAccepted'],
  ['luca.ferri', 'PartDeclined'],
  ['samuel.okafor', 'PartNotResponded'],
  ['karin.ek', 'PartDelegated'],
  ['freya.lindqvist', 'PartAccepted'],
  ['ines.duarte', 'PartNotResponded'],
  ['jonas.weber', 'PartAccepted'],
  ['mei.tanaka', 'PartTentative'],
  ['tove.holm', 'PartAccepted'],
] as const;

/**
 * Written out by hand because guest looks people up by login and falls back to the office manager
 * for one it doesn't know. There is no user here, as there is no mailbox to name.
 */
const OUTSIDER: Attendee = {
  displayName: 'Haugen, Solveig',
  emailAddress: 'solveig.haugen@south.example',
  role: 'RoleOptionalAttendee',
  isNotified: false,
  partStatus: 'PartNotResponded',
};

export type Meetings = ReturnType<typeof planMeetings>;

/**
 * Held weakly, so the plans can go when their world does.
 */
const planned = new WeakMap<World, Map<string, Meetings>>();

/** Anna's meetings, as in their organizers' calendars. Each guest's copies are made from these. */
export function meetingsOf(me: string, world: World): Meetings {
  const known = planned.get(world) ?? new Map<string, Meetings>();
  const meetings = known.get(me) ?? planMeetings(me, world);
  planned.set(world, known.set(me, meetings));
  return meetings;
}

function planMeetings(me: string, world: World) {
  // The name goes into the uids and keeps them apart from those of the user's own events, which
  // have the calendar's segment there.
  const plan = new Planner(world, me, 'meeting');
  const on = (workday: number, hours: string) => plan.at(plan.workday(workday), hours);
  // The attendees given here replace the planner's default, which would make the owner the
  // organizer. Anything in more is spread later still and wins.
  const by = (
    login: string,
    times: Times,
    summary: string,
    guests: Attendee[],
    more: Partial<Details> = {},
    rule?: RuleOptions,
  ) => plan.event(times, summary, { attendees: [organizer(login), ...guests], ...more }, rule);
  const open = guest(me, 'PartNotResponded');
  const accepted = guest(me, 'PartAccepted');
  // Another time on the same day as the acoustics meeting: 14:00 instead of 10:30. Aisha's answer
  // carries it.
  const proposal = spanOf(on(5, '14:00-15:00'), world.timeZone);
  // The last day lies 35 days after the first meeting, which makes six meetings.
  const weekly = (workday: number) => ({ frequency: 'Weekly', lastDay: plan.workday(workday) + 35 * DAY }) as const;

  const jourFixe = by(
    'samuel.okafor',
    on(2, '07:30-08:15'),
    'Site jour fixe',
    [accepted],
    { location: 'Site office' },
    weekly(2),
  );
  // The second meeting of the series, named by its original start. It keeps this key although the
  // exception moves it to 16:30.
  const movedKey = jourFixe.times.start + 7 * DAY;
  // The moved meeting awaits a new answer and has a raised sequence number, while the rest of the
  // series stays accepted.
  const movedDetails = { ...jourFixe.details, attendees: [organizer('samuel.okafor'), open], seqNumber: 1 };
  const dropped = by('clara.novak', on(4, '08:00-09:00'), 'Competition debrief', [accepted]);

  // Uids are numbered in the order of the calls: the two events made above have 1 and 2, the lunch
  // 3. A new meeting therefore belongs at the end if the others are to keep theirs. With
  // satisfies, the type still knows each key by name.
  return {
    oneGuest: by(me, on(1, '12:00-13:00'), 'Lunch with Ben', [guest('ben.ortiz', 'PartAccepted')], {
      location: 'The smokehouse',
    }),
    threeGuests: by(me, on(5, '10:30-11:30'), 'Acoustics of the reading room', [
      guest('luca.ferri', 'PartAccepted'),
      guest('aisha.rahman', 'PartTentative', { proposal }),
      guest('jonas.weber', 'PartDeclined', { role: 'RoleOptionalAttendee' }),
    ]),
    twelveGuests: by(
      me,
      on(7, '10:00-12:00'),
      'Library: all hands',
      [...TWELVE.map(([login, status]) => guest(login, status)), OUTSIDER, guest('room-lighthouse', 'PartAccepted')],
      { location: 'Lighthouse', description: 'Where we stand, and who does what until the opening.' },
    ),
    open: by('ben.ortiz', on(2, '10:30-11:30'), 'Door handles', [open, guest('luca.ferri', 'PartAccepted')], {
      location: 'Model shop',
      description: 'Three samples have come. We should hold them before we choose.',
    }),
    moved: by('aisha.rahman', on(1, '16:00-17:00'), 'Façade mock-up', [open], { location: 'Yard', seqNumber: 1 }),
    revised: by('freya.lindqvist', on(6, '10:30-11:30'), 'Planting the roof terrace', [open], {
      location: 'On the roof',
      seqNumber: 1,
    }),
    tentative: by('mei.tanaka', plan.at(plan.day(3), '17:00-18:00'), 'Portfolio evening', [guest(me, 'PartTentative')]),
    cancelled: { ...dropped, details: cancelled(dropped.details) },
    series: by('clara.novak', on(3, '12:00-12:45'), 'Reading group', [open], {}, weekly(3)),
    withException: withException(jourFixe, movedKey, {
      details: movedDetails,
      times: plan.at(plan.workday(2) + 7 * DAY, '16:30-17:15'),
    }),
    damaged: by('pavel.horak', on(8, '08:00-08:45'), 'Steel delivery', [open]),
    past: by('olivia.grant', plan.at(plan.day(-4), '17:00-18:00'), 'Choosing photographs', [open]),
    forBen: by('clara.novak', on(4, '10:30-11:30'), 'Fees for the boathouse', [guest('ben.ortiz', 'PartNotResponded')]),
  } satisfies Record<string, EventContent>;
}
