/*
 * Makes calendar events out of a planner, a random source and small word lists. The day loops pick
 * a start in wall-clock digits, one shared builder adds length, title and place, and the planner
 * turns these into event content. The random source is passed along and advances with each draw,
 * so adding or reordering a draw changes the events after it.
 */
import type { Details, EventContent } from '../../calendar/event.ts';
import { DAY, MINUTE } from '../../calendar/times.ts';
import type { Random } from '../../world/random.ts';
import { isWorkday, type Planner } from './planner.ts';

const SUBJECTS = [
  'Reading room',
  'Roof terrace',
  'East stair',
  'Riverside Park',
  'Boathouse',
  'Café',
  'Quay wall',
  'Façade',
];
const DOINGS = [
  'sketches',
  'review',
  'costs',
  'site visit',
  'samples',
  'call with the engineer',
  'details',
  'planting plan',
];
const PLACES = ['', '', '', 'Studio', 'Site office', 'Town hall', 'Model shop'];
/**
 * The order matters as well as the weights: colleagueWeeks walks through this list instead of
 * drawing from it.
 */
const STATUSES = ['Busy', 'Busy', 'Tentative', 'Busy', 'OutOfOffice', 'Busy', 'Free'] as const;

/** @param start wall-clock digits */
export function routineEvent(plan: Planner, random: Random, start: number, more: Partial<Details> = {}): EventContent {
  const times = {
    start,
    end: start + random.pick([30, 60, 60, 90]) * MINUTE,
    isAllDay: false,
    zone: plan.world.timeZone,
  };
  // Because `more` is spread last, a caller's location wins. The place is drawn even then, so
  // overriding it leaves the later draws unchanged.
  return plan.event(times, `${random.pick(SUBJECTS)}: ${random.pick(DOINGS)}`, {
    location: random.pick(PLACES),
    ...more,
  });
}

/** Five weeks of a colleague, with every status in each; one of the events is private. */
export function colleagueWeeks(plan: Planner, random: Random, perDay: number): EventContent[] {
  // Only the starting point is random. The modulo below wraps it, so seven events in a row show
  // all seven entries.
  let count = random.between(0, STATUSES.length);
  // Any perDay other than 1 gives two events, one before and one after noon.
  const events = workdays(plan, -7, 28).flatMap((day) =>
    (perDay === 1 ? [random.pick([8, 16])] : [random.between(8, 11), random.between(13, 16)]).map((hour) =>
      routineEvent(plan, random, day + hour * 60 * MINUTE, { freeBusy: STATUSES[count++ % STATUSES.length] }),
    ),
  );
  return [
    ...events,
    plan.event(plan.at(plan.day(2), '18:00-19:00'), 'Doctor', { location: 'Health centre', isPrivate: true }),
    plan.event(plan.allDay(plan.day(random.between(14, 18))), 'Day off', { freeBusy: 'OutOfOffice' }),
  ];
}

/** Bookings in the afternoons, so that a newcomer finds every room free in the morning. */
export function roomWeeks(plan: Planner, random: Random): EventContent[] {
  // The index counts workdays after filtering, so bookings 3, 7, 11 and so on are tentative.
  const bookings = workdays(plan, -7, 28).map((day, index) =>
    routineEvent(plan, random, day + random.between(13, 15) * 60 * MINUTE, {
      location: '',
      freeBusy: index % 4 === 3 ? 'Tentative' : 'Busy',
    }),
  );
  // The latest booking starts at 15:00 and lasts 90 minutes at most, so it ends by 16:30, before
  // this one.
  return [...bookings, plan.event(plan.at(plan.day(3), '17:00-18:00'), 'Salary talk', { isPrivate: true })];
}

export function townEvents(plan: Planner): EventContent[] {
  return [
    plan.event(plan.at(plan.day(5), '10:00-14:00'), 'Fish market', { location: 'Lower quay', freeBusy: 'Free' }),
    plan.event(plan.at(plan.day(10), '18:00-20:00'), 'Town council: the park', { location: 'Town hall' }),
    plan.event(plan.allDay(plan.day(26), 2), 'Wooden boat festival', { freeBusy: 'Free' }),
  ];
}

/** The calendars for measurements, by their segment. */
export const BIG: Record<string, (plan: Planner, random: Random) => EventContent[]> = {
  /** 200 in each of 50 weeks. */
  calendar: (plan, random) => weeks(plan, random, -10, 50, 200),
  /** 100 more in each of 13 weeks: with the first calendar, 1,500 in the five weeks of a month. */
  trades: (plan, random) => weeks(plan, random, -6, 13, 100),
  /** 200 series without an end, the first begun in 1601. */
  rounds: (plan) =>
    Array.from({ length: 200 }, (_, index) => {
      // Starts are staggered into the past: index 10 begins 70 + 3 = 73 days ago.
      const day = index === 0 ? Date.UTC(1601, 0, 1) : plan.day(-7 * index - (index % 7));
      const hour = 7 + (index % 11);
      // The eight slots repeat 25 times: 25 daily, 100 weekly, 50 monthly and 25 yearly series.
      // Index 0, from 1601, is daily.
      const frequency = (['Daily', 'Weekly', 'Weekly', 'Weekly', 'Weekly', 'Monthly', 'Monthly', 'Yearly'] as const)[
        index % 8
      ];
      return plan.event(plan.at(day, `${hour}:00-${hour}:30`), `Round ${index + 1}`, {}, { frequency });
    }),
};

function weeks(plan: Planner, random: Random, first: number, count: number, perWeek: number): EventContent[] {
  return Array.from({ length: count * perWeek }, (_, index) => {
    // Spreads a week's events evenly over seven days, weekends included. With 200 a week, index 28
    // falls on day 0, 29 on day 1 and 200 on day 7.
    const day = plan.day(7 * first) + Math.floor((index * 7) / perWeek) * DAY;
    return routineEvent(plan, random, day + random.between(12, 40) * 30 * MINUTE);
  });
}

/**
 * `to` is exclusive: -7 and 28 cover 35 days before the weekends drop out.
 */
function workdays(plan: Planner, from: number, to: number): number[] {
  return Array.from({ length: to - from }, (_, index) => plan.day(from + index)).filter(isWorkday);
}
