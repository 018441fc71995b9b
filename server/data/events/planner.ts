import { asOrganizer } from '../../calendar/attendees.ts';
import { type Attendee, BLANK_DETAILS, type Details, type EventContent, newEvent } from '../../calendar/event.ts';
import { PLAIN_RULE, type Rule } from '../../calendar/rule.ts';
import { DAY, dayOf, MINUTE, type Times } from '../../calendar/times.ts';
import type { World } from '../../world/world.ts';
import { offsetAt, toWall } from '../../world/zone.ts';
import { DOMAIN, PEOPLE, ROOMS } from '../people.ts';

export type RuleOptions = Pick<Rule, 'frequency'> & Partial<Rule>;

/** Writes the events of one mailbox, counted from the day on which the server started. Days are wall-clock midnights. */
export class Planner {
  readonly today: number;
  /** Of the week that a calendar shows first: on a Sunday, tomorrow. */
  readonly monday: number;
  /** The next day on which the zone's clocks change, if they do. */
  readonly clockChange?: number;
  /** Two whole months in which Anna has nothing planned. */
  readonly gap: { start: number; end: number };
  #count = 0;
  readonly #name: string;

  /** @param name makes the events' uids unique */
  constructor(
    readonly world: World,
    readonly owner: string,
    name: string,
  ) {
    this.#name = name;
    const zone = world.timeZone;
    this.today = dayOf(toWall(world.startedAt, zone));
    this.monday = this.today + (1 - weekdayOf(this.today)) * DAY;
    for (let day = this.today + DAY; day < this.today + 366 * DAY && !this.clockChange; day += DAY) {
      if (offsetAt(zone, day - DAY / 2) !== offsetAt(zone, day + DAY / 2)) this.clockChange = day;
    }
    const change = this.clockChange ?? 0;
    const first = change > this.month(3) - 7 * DAY && change < this.month(5) + 7 * DAY ? 6 : 3;
    this.gap = { start: this.month(first), end: this.month(first + 2) };
  }

  /** Counted from this week's Monday. */
  day(offset: number): number {
    return this.monday + offset * DAY;
  }

  /** The first, second … working day after today. */
  workday(count: number): number {
    let day = this.today;
    for (let left = count; left > 0; left--) {
      do day += DAY;
      while (!isWorkday(day));
    }
    return day;
  }

  /** The first day of a month, counted from this one. */
  month(offset: number): number {
    const date = new Date(this.today);
    return Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + offset, 1);
  }

  /** @param hours such as "09:00-10:30"; hours from 24 on lie on the following days */
  at(day: number, hours: string): Times {
    const [start, end] = hours.split('-').map((time) => {
      const [hour, minute] = time.split(':').map(Number);
      return day + (hour * 60 + minute) * MINUTE;
    });
    return { start, end, isAllDay: false, zone: this.world.timeZone };
  }

  /** Begins this many minutes after the server's start, on a whole minute. */
  fromNow(minutes: number, length: number): Times {
    const start = Math.ceil(this.world.startedAt / MINUTE + minutes) * MINUTE;
    return { start, end: start + length * MINUTE, isAllDay: false, zone: 'UTC' };
  }

  allDay(day: number, days = 1): Times {
    return { start: day, end: day + (days - 1) * DAY, isAllDay: true, zone: 'UTC' };
  }

  event(times: Times, summary: string, more: Partial<Details> = {}, rule?: RuleOptions): EventContent {
    const details = { ...BLANK_DETAILS, attendees: [organizer(this.owner)], summary, ...more };
    const uid = `${this.#name}.${++this.#count}.${this.owner}@${DOMAIN}`;
    return newEvent(uid, { details, times }, rule && { ...PLAIN_RULE, ...rule });
  }
}

export const weekdayOf = (day: number) => new Date(day).getUTCDay();

export const isWorkday = (day: number) => weekdayOf(day) % 6 !== 0;

export const remind = (
  minutesBeforeStart: number,
  type: 'ReminderRelative' | 'ReminderAbsolute' = 'ReminderRelative',
) => ({
  reminder: { isSet: true, type, minutesBeforeStart },
});

/** The events of rooms and of public calendars were entered by the office manager. */
export function organizer(login: string): Attendee {
  const named = (wanted: string) => PEOPLE.find((person) => person.login === wanted);
  return asOrganizer(named(login) ?? named('karin.ek') ?? PEOPLE[0]);
}

/** A colleague or a room, by user name. */
export function guest(user: string, partStatus: Attendee['partStatus'], more: Partial<Attendee> = {}): Attendee {
  const room = ROOMS.find((one) => one.user === user);
  if (!room) return { ...organizer(user), role: 'RoleRequiredAttendee', partStatus, ...more };
  const role = room.isThing ? 'RoleEquipment' : 'RoleRoom';
  return { displayName: room.name, emailAddress: `${user}@${DOMAIN}`, role, isNotified: false, partStatus, user };
}
