/*
 * Checks in tables how typed dates and times are read, from splitting the text to choosing the
 * year or month left out. That choice depends on today, on the day shown before and on the limits,
 * so each table of dates sets its own today first. The environment keeps what a test has set.
 * Results are formatted back to text, with an empty one for input that can't be read.
 */
import { expect, test } from 'vitest';
import { formatDate } from '../../webmail/locale/formatDate.ts';
import { setEnvironment } from '../environment.ts';
import { DayRange } from './DayRange.ts';
import { readTypedDate, readTypedTime } from './typedDates.ts';

/**
 * An empty text stands for a field that shows nothing. With an hour and no zone the text is read
 * as local time; a bare date would be read as UTC and could fall on the day before.
 */
const at = (day: string) => (day ? new Date(`${day}T10:30`) : undefined);
const setToday = (day: string) => setEnvironment({ now: () => new Date(`${day}T10:30`) });

// Separators matter where dates begin with the year: "06-04" under `Y-m-d` is 6 April, but "6/4"
// under `Y/m/d` is 4 June. 30 February fails because `Date` rolls it over to 1 March, which no
// longer fits what was typed.
test.each([
  ['m/d/Y', '03/05', '2027-03-05'],
  ['n/j/Y', '1/2/2024', '2024-01-02'],
  ['d.m.Y', '1/2/2024', '2024-02-01'],
  ['d.m.Y', '01.02.2024', '2024-02-01'],
  ['d.m.Y', '24.12.', '2027-12-24'],
  ['j. n. Y', '24.12', '2027-12-24'],
  ['d.m.Y.', '24. 12. 2026', '2026-12-24'],
  ['d/m/Y', '4.6.26', '2026-06-04'],
  ['Y. m. d.', '2026.6.4', '2026-06-04'],
  ['Y.m.d', '6.4.', '2027-06-04'],
  ['Y.m.d', '0604', '2027-06-04'],
  ['Y.m.d', '4.6.2027', '2027-06-04'],
  ['Y/m/d', '6/4', '2027-06-04'],
  ['Y/n/j', '12-24', '2027-12-24'],
  ['Y/n/j', '6/4/2027', '2027-06-04'],
  ['Y-m-d', '06-04', '2027-04-06'],
  ['Y-m-d', '4.6.', '2027-06-04'],
  ['m/d/Y', '2024-03-05', '2024-03-05'],
  ['n/j/Y', '2024/3/5', '2024-03-05'],
  ['d/m/Y', '2024-03-05', '2024-03-05'],
  ['Y-m-d', '2024-03-05', '2024-03-05'],
  ['m/d/Y', '0305', '2027-03-05'],
  ['m/d/Y', ' 7 ', '2027-03-07'],
  ['m/d/Y', '3/5/24', '2024-03-05'],
  ['m/d/Y', '3-5-24', '2024-03-05'],
  ['m/d/Y', '030524', '2024-03-05'],
  ['d/m/Y', '31/12/70', '1970-12-31'],
  ['m/d/Y', '2/30/2024', ''],
  ['m/d/Y', '13/13/2024', ''],
  ['m/d/Y', 'soon', ''],
])('%s: "%s" is %s', (pattern, text, day) => {
  setToday('2027-03-01');
  expect(formatDate(readTypedDate(text, {}, pattern), 'Y-m-d')).toBe(day);
});

// With a typed month, a plan may lie up to a month back: on 28 December, "12/1" stays in 2026 and
// "11/1" goes to 2027. When yesterday's 28 December is shown, "4" means 4 January, 7 days away,
// rather than 4 December, 24 days away.
test.each([
  ['2026-12-28', '', '4', '2027-01-04'],
  ['2026-12-28', '', '28', '2026-12-28'],
  ['2026-12-28', '', '12/1', '2026-12-01'],
  ['2026-12-28', '', '11/1', '2027-11-01'],
  ['2026-12-28', '', '2/29', '2028-02-29'],
  ['2024-12-27', '', '1/5', '2025-01-05'],
  ['2024-01-03', '', '12/30', '2023-12-30'],
  ['2024-01-03', '', '10/15', '2024-10-15'],
  ['2026-12-28', '2027-01-28', '4', '2027-01-04'],
  ['2026-12-28', '2027-01-10', '8', '2027-01-08'],
  ['2026-12-28', '2027-01-10', '28', '2027-01-28'], // and not today
  ['2026-12-27', '2027-03-01', '12/31', '2026-12-31'],
  ['2026-12-28', '2027-05-10', '12/10', '2027-12-10'],
  ['2026-06-15', '2026-12-31', '1/2', '2027-01-02'],
  ['2026-12-29', '2026-12-28', '4', '2027-01-04'], // yesterday's meeting is put off
  ['2026-12-29', '2026-12-28', '12/4', '2026-12-04'],
  ['2026-12-29', '2026-12-28', '27', '2026-12-27'], // or noted a day too late
  ['2026-12-29', '2026-12-05', '28', '2026-12-28'],
  ['2026-12-27', '2026-06-15', '19', '2026-06-19'], // in the place of a day that has passed
  ['2026-12-27', '2026-06-15', '6/19', '2026-06-19'],
])('on %s, with "%s" shown, what is planned for "%s" is on %s', (today, shown, text, day) => {
  setToday(today);
  expect(formatDate(readTypedDate(text, { shown: at(shown) }, 'n/j/Y'), 'Y-m-d')).toBe(day);
});

test.each([
  ['12/4', '2026-12-04'],
  ['2', '2027-01-02'],
  ['11/4', '2027-11-04'],
])('on 2026-12-29, after "4" has put off what was yesterday to 2027-01-04, "%s" is %s', (text, day) => {
  setToday('2026-12-29');
  // Without `hasPassed`, the later day shown would rule out everything before today, and "12/4"
  // would land in December 2027.
  const context = { shown: at('2027-01-04'), hasPassed: true };
  expect(formatDate(readTypedDate(text, context, 'n/j/Y'), 'Y-m-d')).toBe(day);
});

// Today itself still counts, so "12/27" is in 2026 and "12/28" in 2025. A shown day from the last
// twelve months makes the search start from today; an older one, such as a birthday in 1985, keeps
// its year. A typed year may even lie ahead.
test.each([
  ['', '6/1', '2026-06-01'],
  ['', '12/27', '2026-12-27'],
  ['', '12/28', '2025-12-28'],
  ['', '29', '2026-11-29'],
  ['', '3/14/2027', '2027-03-14'],
  ['1985-03-15', '3/14', '1985-03-14'],
  ['1985-03-15', '12/1', '1985-12-01'],
  ['1985-03-28', '4', '1985-03-04'],
  ['2025-12-30', '1/2', '2026-01-02'],
])('on 2026-12-27, with "%s" shown, a search or birthday of "%s" is %s', (shown, text, day) => {
  setToday('2026-12-27');
  expect(formatDate(readTypedDate(text, { shown: at(shown), looksBack: true }, 'n/j/Y'), 'Y-m-d')).toBe(day);
});

test.each([
  ['12/31', '2027-12-31'],
  ['4', '2027-04-04'],
])('a series that begins on 2027-03-10 ends with "%s" on %s', (text, day) => {
  setToday('2026-12-28');
  // 4 March is before the first day allowed, so "4" moves on to April.
  const context = { shown: at('2027-03-10'), range: new DayRange(at('2027-03-10')) };
  expect(formatDate(readTypedDate(text, context, 'n/j/Y'), 'Y-m-d')).toBe(day);
});

// A day alone can't precede the start: from 15 July, "2" is 2 August. With its month it may be up
// to a month earlier, so "7/10" is 10 July. Once the start has passed, the end may lie before
// today, too.
test.each([
  ['2027-06-28', '2027-07-15', '2027-07-15', '2', '2027-08-02'], // the end of a holiday
  ['2027-06-28', '2027-07-15', '2027-07-15', '20', '2027-07-20'],
  ['2027-06-28', '2027-07-15', '2027-07-15', '7/10', '2027-07-10'],
  ['2027-07-18', '2027-07-23', '2027-07-15', '7/16', '2027-07-16'], // cut short
  ['2027-07-18', '2027-07-23', '2027-07-15', '16', '2027-07-16'],
  ['2027-07-25', '2027-07-23', '2027-07-15', '16', '2027-07-16'], // also when it is over
  ['2026-08-01', '2026-02-20', '2026-08-01', '8/30', '2026-08-30'], // an overdue task
  ['2026-12-28', '2026-06-15', '2026-12-28', '1/10', '2027-01-10'],
])('on %s, with %s shown and counted from %s, "%s" is %s', (today, shown, from, text, day) => {
  setToday(today);
  expect(formatDate(readTypedDate(text, { shown: at(shown), countsFrom: at(from) }, 'n/j/Y'), 'Y-m-d')).toBe(day);
});

// "930" splits into 9 and 30, because 93 would leave a single digit for the minutes. With AM or PM
// the hour must be 1 to 12, and 12 AM is hour 0.
test.each([
  ['930', '9:30'],
  ['930 PM', '21:30'],
  ['21:30', '21:30'],
  ['9:30 pm', '21:30'],
  ['9pm', '21:00'],
  ['9 PM', '21:00'],
  ['12 AM', '0:00'],
  ['17', '17:00'],
  ['14.30', '14:30'],
  ['9.15 p.m.', '21:15'],
  ['14h30', '14:30'],
  ['14 Uhr', '14:00'],
  ['14時30分', '14:30'],
  ['9:75', ''],
  ['25', ''],
  ['15 pm', ''],
  ['24.12.', ''],
  ['4.6.', ''],
])('"%s" is %s', (text, time) => {
  const date = readTypedTime(text);
  expect(date ? formatDate(date, 'G:i') : '').toBe(time);
});

// From 2 PM on, "3:30" is first met at 15:30. For "1", both 1:00 and 13:00 are earlier, so the
// morning one is taken, as on the next day. Hours above 12 and clocks without AM and PM leave
// nothing to choose.
test.each([
  ['g:i A', '3:30', '15:30'],
  ['g:i A', '3:30 AM', '3:30'],
  ['g:i A', '1', '1:00'], // the next day
  ['g:i A', '12', '0:00'],
  ['g:i A', '17', '17:00'],
  ['G:i', '3:30', '3:30'],
])('on a clock with %s, what begins at 2 PM ends with "%s" at %s', (timePattern, text, time) => {
  setEnvironment({ timePattern });
  expect(formatDate(readTypedTime(text, new Date(2027, 6, 15, 14)) ?? null, 'G:i')).toBe(time);
});
