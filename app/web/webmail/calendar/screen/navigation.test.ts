/*
 * Checks which days the navigation hands to its panel, and how ranges of days are captioned. A
 * stub panel keeps the last days it was given in `shown`, and `range` and `today` turn them into
 * short texts to compare. Every test starts from the same frozen Wednesday with weeks from Monday,
 * and changes the shared `environment` before it switches the view. Afterwards the clock, the
 * stubbed time zone and the changed environment values are put back.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { environment } from '../../../ui/environment.ts';
import { setRegion } from '../../locale/region.ts';
import type { DayEntry, ViewType } from '../days.ts';
import { EventOperations } from '../views/EventOperations.ts';
import { CalendarNavigation } from './CalendarNavigation.ts';
import { captionOf, weekLabelOf } from './caption.ts';

/**
 * A date without a time would be parsed as UTC and could fall on the day before in local time, so
 * midnight is added.
 */
const day = (text: string) => new Date(text.includes('T') ? text : `${text}T00:00`);
/**
 * The Swedish locale writes year-month-day, and does so in local time, unlike `toISOString`.
 */
const textOf = (date: Date) => date.toLocaleDateString('sv');

/**
 * Read once while the module loads, before a test changes them, so that `afterEach` can restore
 * them.
 */
const { firstWeekday, isTouch, look } = environment;
let navigation: ReturnType<typeof createNavigation>;
/** What the panel was given last. */
let shown: readonly DayEntry[];

function createNavigation() {
  return new CalendarNavigation(() => ({
    t_setDays: (days: readonly DayEntry[]) => {
      shown = days;
    },
    getHighlightDays: () => ({}),
    fire: () => undefined,
  }));
}

/**
 * The first day and the number of days: the week of January 13 reads "2025-01-13 +7".
 */
const range = () => `${textOf(shown[0].t_date)} +${shown.length}`;
const today = () => shown.filter(({ t_isToday }) => t_isToday).map(({ t_date }) => textOf(t_date));

beforeEach(() => {
  // The clock is faked before the navigation is created, so that timers started there are fake too
  // and can be advanced by the tests about midnight.
  vi.useFakeTimers({ now: day('2025-01-15T10:00') }); // a Wednesday
  Object.assign(environment, { firstWeekday: 1, look: 'newer', isTouch: false });
  navigation = createNavigation();
});
afterEach(() => {
  // Destroyed while the fake timers are still installed, the ones it was created under.
  navigation.destroy();
  vi.useRealTimers();
  vi.unstubAllEnvs();
  Object.assign(environment, { firstWeekday, isTouch, look });
});

describe('the displayed days', () => {
  // Columns: view, date, first weekday, touch, expected range. September 2024 begins on a Sunday,
  // so with weeks from Monday 6 days come before it; 6 + 30 = 36 days need six rows, hence +42.
  // February 2027 would fit into four rows but gets the usual five, +35.
  test.each<[ViewType, string, number, boolean, string]>([
    ['weekView', '2024-03-10', 1, false, '2024-03-04 +7'],
    ['weekView', '2024-03-10', 0, false, '2024-03-10 +7'],
    ['dayView', '2024-03-10T17:30', 1, false, '2024-03-10 +1'],
    ['monthView', '2024-09-30', 1, false, '2024-08-26 +42'],
    ['monthView', '2027-01-15', 0, false, '2026-12-27 +42'],
    ['monthView', '2027-02-15', 1, false, '2027-02-01 +35'],
    ['monthView', '2024-10-31', 1, false, '2024-09-30 +35'],
    ['weekView', '2024-03-09', 1, true, '2024-03-09 +3'],
    ['monthView', '2024-03-09', 1, true, '2024-02-26 +35'],
  ])('%s at %s, weeks from day %i, touch %s: %s', (type, date, firstWeekday, isTouch, expected) => {
    Object.assign(environment, { firstWeekday, isTouch });
    navigation.switchToView(type, day(date));
    expect(range()).toBe(expected);
    expect(navigation.isDayDisplayed(day(date))).toBe(true);
  });

  test.each([
    [0, [1, 0, 0, 0, 0, 0, 0]],
    [1, [0, 0, 0, 0, 0, 0, 1]],
  ])('weeks from day %i: where the clocks skip a midnight, only that day begins later', (firstWeekday, hours) => {
    // In this zone September 6, 2026 begins at 01:00. That Sunday is the first day of a week from
    // Sunday and the last of one from Monday, which is why the 1 changes its place in `hours`.
    vi.stubEnv('TZ', 'America/Santiago');
    environment.firstWeekday = firstWeekday;
    const sunday = day('2026-09-06');
    navigation.switchToView('weekView', sunday);
    expect(shown.map(({ t_date }) => t_date.getHours())).toEqual(hours);
    const asked = vi.fn(() => []);
    new EventOperations({ t_getEventsRange: asked }).t_getEvents(sunday);
    // The day has 23 hours. Adding 24 hours to its start would end at 01:00 on Monday and take in
    // events of the next day.
    expect(asked).toHaveBeenCalledWith(sunday, day('2026-09-07'));
  });

  test('the day after the last one is not displayed', () => {
    navigation.switchToView('weekView');
    // The week runs from January 13 up to, but not including, midnight of January 20; each edge is
    // tried from both sides.
    const asked = ['2025-01-12T23:59', '2025-01-13', '2025-01-19T23:59', '2025-01-20'];
    expect(asked.map((date) => navigation.isDayDisplayed(day(date)))).toEqual([false, true, true, false]);
  });

  test.each<[ViewType, boolean, string, string]>([
    ['dayView', false, '2025-01-16 +1', '2025-01-14 +1'],
    ['weekView', false, '2025-01-20 +7', '2025-01-06 +7'],
    ['weekView', true, '2025-01-16 +3', '2025-01-14 +3'],
    ['monthView', false, '2025-01-27 +35', '2024-11-25 +42'],
  ])('steps of the %s, touch %s', (type, isTouch, next, previous) => {
    environment.isTouch = isTouch;
    navigation.switchToView(type);
    navigation.go(1);
    expect(range()).toBe(next);
    // The first step back returns to the start, the second goes before it. From February the month
    // view thus reaches December 2024, which needs six rows: 6 days before its 1st and 31 of its
    // own.
    navigation.go(-1);
    navigation.go(-1);
    expect(range()).toBe(previous);
  });

  test('a month that was scrolled steps on from the month of its first row', () => {
    navigation.switchToView('monthView');
    // January 2025 is shown from December 30, and five rows further is February 3. The step then
    // leads to March, whose 1st is a Saturday: 5 + 31 = 36 days, so six rows from February 24.
    for (let rows = 0; rows < 5; rows++) navigation.scrollByWeek(1);
    expect(range()).toBe('2025-02-03 +35');
    navigation.go(1);
    expect(range()).toBe('2025-02-24 +42');
  });

  test('a month of six weeks is whole again when it is scrolled back', () => {
    environment.firstWeekday = 0;
    navigation.switchToView('monthView', day('2027-02-10'));
    // Five rows before January 31 is December 27, the row that holds January 1. With 5 days before
    // it and 31 of its own, January needs six rows, so the count grows from 35 to 42 days.
    for (let rows = 0; rows < 5; rows++) navigation.scrollByWeek(-1);
    expect(range()).toBe('2026-12-27 +42');
    navigation.scrollByWeek(1);
    navigation.scrollByWeek(-1);
    expect(range()).toBe('2026-12-27 +42');
    // The step counts from January, although the first day on show is in December, and so arrives
    // at February.
    navigation.go(1);
    expect(range()).toBe('2027-01-31 +35');
  });

  test('the base day follows only when a step leaves the 13 months after it', () => {
    navigation.switchToView('weekView');
    // More than a year ahead, yet the base day stays; the step to the following Monday, February
    // 2, is what moves it.
    navigation.changeDate(day('2026-01-26'));
    expect(textOf(navigation.baseDay)).toBe('2025-01-15');
    navigation.go(1);
    expect(textOf(navigation.baseDay)).toBe('2026-02-02');
  });
});

test('another view opens at the day that the user was at', () => {
  navigation.switchToView('weekView');
  // The time of day must not matter: 14:00 on the 19th opens the whole of the 19th.
  navigation.setVisibleDay(day('2025-01-19T14:00'));
  navigation.switchToView('dayView');
  expect(range()).toBe('2025-01-19 +1');

  navigation.switchToView('weekView');
  navigation.setVisibleDay(day('2025-06-01')); // out of sight, while today is displayed
  navigation.switchToView('dayView');
  expect(range()).toBe('2025-01-15 +1');
});

describe('over midnight', () => {
  test('the mark of today moves without a read, also after sleep, and the days stay', () => {
    navigation.switchToView('weekView');
    const reads = vi.fn();
    navigation.on('rangechange', reads);
    // Setting the clock moves the time without running timers, much as sleep does. The timer due
    // at midnight then runs two days late, so the mark has to come from the clock and not from
    // adding one day.
    vi.setSystemTime(day('2025-01-17T08:00'));
    vi.advanceTimersToNextTimer();
    expect([range(), today()]).toEqual(['2025-01-13 +7', ['2025-01-17']]);
    expect(reads).not.toHaveBeenCalled();
  });

  test.each([
    ['today', '2025-01-15', '2025-01-16 +1'],
    ['another day', '2025-03-03', '2025-03-03 +1'],
  ])('a new login goes to the new today only from the old one: looking at %s', (_, date, expected) => {
    navigation.switchToView('dayView', day(date));
    vi.setSystemTime(day('2025-01-16T08:00'));
    vi.advanceTimersToNextTimer();
    // The login comes after midnight has been noticed, and yet a user who was looking at the old
    // today is taken to the new one.
    navigation.updateAfterRelogin();
    expect(range()).toBe(expected);
  });
});

test.each<[string, ViewType, string, string, string]>([
  ['de', 'dayView', '2026-12-21', '2026-12-21', 'Monday 21. December 2026'],
  ['ja', 'dayView', '2026-12-21', '2026-12-21', '2026年12月21日 Monday'],
  ['ja', 'weekView', '2026-11-30', '2026-12-06', '2026年11月 - 12月'],
  ['ja', 'monthView', '2026-12-13', '2027-01-16', '2026年12月 - 2027年1月'],
])('a caption follows the order of dates: %s, %s', (dateFormat, type, first, last, caption) => {
  environment.look = 'newer';
  // Each case sets its region itself, as `afterEach` doesn't restore it.
  setRegion({ settings: { dateFormat }, look: 'newer', constants: {}, now: () => new Date() });
  expect(captionOf(type, day(first), day(last))).toBe(caption);
});

// Across the new year the week view names both years, the month view only the last. The older look
// leaves out the year when it is that of the frozen clock, 2025.
test.each<[ViewType, typeof environment.look, string, string, string, string]>([
  ['weekView', 'newer', '2026-12-20', '2026-12-26', 'December 2026', 'week 52'],
  ['weekView', 'newer', '2026-11-29', '2026-12-05', 'November - December 2026', 'week 49'],
  ['weekView', 'newer', '2026-12-27', '2027-01-02', 'December 2026 - January 2027', 'week 53'],
  ['monthView', 'newer', '2026-11-29', '2027-01-02', 'December 2026', ''],
  ['monthView', 'newer', '2026-12-13', '2027-01-16', 'December - January 2027', ''],
  ['dayView', 'older', '2025-12-21', '2025-12-21', 'December 21', ''],
  ['dayView', 'older', '2026-12-21', '2026-12-21', 'December 21, 2026', ''],
  ['dayView', 'newer', '2026-12-21', '2026-12-21', 'Monday December 21, 2026', ''],
])('the caption of a %s, %s look, from %s to %s', (type, look, first, last, caption, week) => {
  // Weeks from Sunday, on which the expected week numbers depend.
  Object.assign(environment, { look, firstWeekday: 0 });
  setRegion({ settings: {}, look, constants: {}, now: () => new Date() });
  expect([captionOf(type, day(first), day(last)), weekLabelOf(type, day(first))]).toEqual([caption, week]);
});
