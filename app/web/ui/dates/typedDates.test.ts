import { beforeAll, expect, test } from 'vitest';
import { formatDate } from '../../webmail/locale/formatDate.ts';
import { parseDate } from '../../webmail/locale/parseDate.ts';
import { setRegion } from '../../webmail/locale/region.ts';
import { setEnvironment } from '../environment.ts';
import { readTypedDate, readTypedTime } from './typedDates.ts';

beforeAll(() => {
  setRegion({ settings: {}, look: 'newer', constants: {}, now: () => new Date(2027, 4, 20, 10, 30) });
  setEnvironment({ parseDate, formatDate });
});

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
  ['Y-m-d', '06-04', '2027-04-06'],
  ['Y-m-d', '4.6.', '2027-06-04'],
  ['m/d/Y', '2024-03-05', '2024-03-05'],
  ['n/j/Y', '2024/3/5', '2024-03-05'],
  ['d/m/Y', '2024-03-05', '2024-03-05'],
  ['Y-m-d', '2024-03-05', '2024-03-05'],
  ['m/d/Y', '0305', '2027-03-05'],
  ['m/d/Y', ' 7 ', '2027-05-07'],
  ['m/d/Y', '3/5/24', '2024-03-05'],
  ['m/d/Y', '13/13/2024', ''],
  ['m/d/Y', 'soon', ''],
])('%s: "%s" is %s', (pattern, text, day) => {
  const date = readTypedDate(text, undefined, pattern);
  expect(date ? formatDate(date, 'Y-m-d') : '').toBe(day);
});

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
