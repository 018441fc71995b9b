/*
 * Checks how dates are written, parsed, moved between zones, counted and named, mostly by turning
 * a result into text and comparing that. The tests share the region, the variable `now`, the
 * machine's zone in `process.env.TZ` and `lib.translation`. The hooks set the first two before a
 * test and restore the other two after it, so a test may change what it needs, but has to do so
 * before it makes its dates.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { addDays, addMonths, daysBetween, startOfWeek, weekOfYear } from '../../ui/dates/days.ts';
import { dayInitials, shortMonthNames } from './dateNames.ts';
import { formatDate, formatDateWithin } from './formatDate.ts';
import type { RegionalSettings } from './LocalesProvider.ts';
import { lib } from './namespace.ts';
import { parseDate } from './parseDate.ts';
import { setRegion } from './region.ts';
import { wallTime, Zone } from './Zone.ts';

const machineZone = process.env.TZ;
/**
 * The region gets a function that reads this variable at each call, so a test can move the time
 * without setting the region again.
 */
let now = new Date(2024, 5, 12, 10, 0);

function useRegion(settings: RegionalSettings, offset = 0): void {
  setRegion({ settings, look: 'older', constants: { USER_TIME_ZONE_OFFSET: offset }, now: () => new Date(now) });
}

beforeEach(() => {
  now = new Date(2024, 5, 12, 10, 0);
  useRegion({ langExtension: 'en-us' });
});
afterEach(() => {
  // Assigning undefined would store the text "undefined" as the zone, so a variable that wasn't
  // set has to be deleted.
  if (machineZone === undefined) delete process.env.TZ;
  else process.env.TZ = machineZone;
  delete lib.translation;
});

/**
 * Lets undefined through, so a text that can't be parsed differs from an invalid date, which would
 * give an empty text.
 */
const stamp = (date: Date | undefined) => date && formatDate(date, 'Y-m-d H:i:s');

describe('writing', () => {
  const date = new Date(2024, 1, 5, 0, 7, 9);

  // Seven minutes past midnight shows both clocks: "G" gives 0, while "g" gives 12 because 0 % 12
  // is replaced. Characters without an entry in the table, such as "e" or those of the tags, stay
  // as they are.
  test.each([
    ['d j D l m n M F Y y W', '05 5 Mon Monday 02 2 Feb February 2024 24 06'],
    ['G g H i s A', '0 12 00 07 09 AM'],
    ['j \\d\\a\\y г. e', '5 day г. e'],
    ['time', '12:07 AM'],
    ['D<br><p>j</p>', 'Mon<br><p>5</p>'],
  ])('%s', (format, text) => expect(formatDate(date, format)).toBe(text));

  test('no date and an invalid one give nothing', () => {
    expect([null, undefined, new Date(Number.NaN)].map((none) => formatDate(none, 'iso'))).toEqual(['', '', '']);
  });

  test('the day of the month follows the numeric dates', () => {
    const single = (dateFormat: string) => {
      useRegion({ dateFormat });
      return formatDate(date, 'singleDate');
    };
    expect([single('cs'), single('de')]).toEqual(['5', '05']);
  });
});

describe('recent moments in few words', () => {
  // Whatever isn't before today counts as a time, so tomorrow at 1:00 shows "1:00 AM"; the last
  // column cuts it to the start of its day first and shows "12:00 AM".
  test.each([
    ['today, later', new Date(2024, 5, 12, 23, 5), ['11:05 PM', '11:05 PM', '']],
    ['tomorrow', new Date(2024, 5, 13, 1), ['1:00 AM', '1:00 AM', '12:00 AM']],
    ['23 hours ago', new Date(2024, 5, 11, 11), ['Yesterday', 'Yesterday at 11:00 AM', 'Yesterday']],
    ['two days ago', new Date(2024, 5, 10, 11), ['6/10/2024', '6/10/2024 11:00 AM', '6/10/2024']],
  ])('%s', (_, date, texts) => {
    expect(['niceDate', 'niceDateTime', 'niceDateStripToday'].map((name) => formatDate(date, name))).toEqual(texts);
  });

  test('yesterday is the whole date before, also when it had 25 hours', () => {
    process.env.TZ = 'Europe/Prague';
    // 24 hours before midnight of the 28th it was 1:00 on the 27th, so going back by hours would
    // leave 0:10 out of yesterday.
    now = new Date(2024, 9, 28, 9); // the clock went back on the 27th
    expect(formatDate(new Date(2024, 9, 27, 0, 10), 'niceDate')).toBe('Yesterday');
    expect(formatDate(new Date(2024, 9, 26, 23, 50), 'niceDate')).toBe('10/26/2024');
  });
});

// Month 13 is refused instead of rolling over into the next year, and a date needs its eight
// digits.
test.each([
  ['20240131T142530', 'isoSeconds', '2024-01-31 14:25:30'],
  ['20240131', 'iso', '2024-01-31 00:00:00'],
  ['2024013', 'iso', undefined],
  ['20241301T000000', 'iso', undefined],
  ['today', 'iso', undefined],
] as const)('%s is read as %s', (text, format, date) => expect(stamp(parseDate(text, format))).toBe(date));

describe('the zone of the user', () => {
  const wall = (text: string) => parseDate(text, 'iso') ?? new Date(Number.NaN);

  // Prague changed its clocks on 31 March and 27 October 2024, New York on 10 March and 3 November
  test.each(['UTC', 'America/New_York', 'Asia/Tokyo'])('writes its own offset on a machine in %s', (machine) => {
    // The local fields hold Prague's wall clock on whichever machine, so the offset written must
    // come from the user's zone and not from the date's own.
    process.env.TZ = machine;
    useRegion({ timeZone: 'Europe/Prague' });
    for (const text of [
      '20240310T023000+0100',
      '20240331T013000+0100',
      '20240331T033000+0200',
      '20240701T000000+0200',
      '20241027T013000+0200',
      '20241027T023000+0200', // the first of the two
      '20241027T033000+0100',
      '20241103T013000+0100',
    ]) {
      const date = wall(text);
      if (machine === 'America/New_York' && text.startsWith('20240310')) continue; // that hour doesn't exist there
      expect(formatDate(date, 'iso')).toBe(text);
    }
  });

  test('a moment is the same in whichever zone the server writes it, and a date is its digits', () => {
    useRegion({ timeZone: 'Europe/Prague' });
    // All four are 10:00:10 in UTC, which is 12:00:10 in Prague; "iso" drops the seconds.
    for (const text of ['20240701T120010+0200', '20240701T060010-0400', '20240701T153010+0530', '20240701T100010Z'])
      expect([stamp(parseDate(text, 'iso')), stamp(parseDate(text, 'isoSeconds'))]).toEqual([
        '2024-07-01 12:00:00',
        '2024-07-01 12:00:10',
      ]);
    // Converted as a moment, this would be 6:00 in Prague.
    expect(stamp(parseDate('20240701T000000-0400', 'isoDate'))).toBe('2024-07-01 00:00:00');
  });

  test('an unknown zone has the offset that the server names', () => {
    useRegion({ timeZone: 'Customized/Nowhere' }, -210);
    // 210 minutes are split by size into 3 hours and 30 minutes, and the sign is put in front.
    expect(formatDate(wall('20240701T120000'), 'iso')).toBe('20240701T120000-0330');
  });

  test('turns instants into what the wall shows, and back', () => {
    process.env.TZ = 'America/New_York';
    const zone = new Zone('Europe/Prague', 0);
    // The last minute before the spring change, the change itself, and the second 2:00 of the
    // autumn night.
    const instants = [Date.UTC(2024, 2, 31, 0, 59), Date.UTC(2024, 2, 31, 1), Date.UTC(2024, 9, 27, 1, 0, 0, 5)];
    expect(instants.map((instant) => stamp(zone.toWall(instant)))).toEqual([
      '2024-03-31 01:59:00',
      '2024-03-31 03:00:00',
      '2024-10-27 02:00:00',
    ]);
    // Only the first instant is sent back: the last one shows a repeated hour, which would be
    // taken for its first occurrence, an hour earlier.
    expect(zone.toInstant(zone.toWall(instants[0] ?? 0))).toBe(instants[0]);
    expect(zone.toInstant(new Date(2024, 2, 31, 2, 30))).toBe(Date.UTC(2024, 2, 31, 1, 30)); // a skipped hour
  });

  test('the wall clock counts on over a clock change of the machine', () => {
    process.env.TZ = 'America/New_York';
    // Only five hours passed in New York that night; the difference of the plain timestamps would
    // say so.
    expect(wallTime(new Date(2024, 2, 10, 6)) - wallTime(new Date(2024, 2, 10))).toBe(6 * 3_600_000);
  });
});

describe('counting days', () => {
  test('goes by dates over a clock change', () => {
    process.env.TZ = 'Europe/Prague';
    const before = new Date(2024, 2, 30, 12);
    expect(stamp(addDays(before, 1))).toBe('2024-03-31 12:00:00');
    // Two hours apart, yet on neighbouring dates; the next pair is one day apart although that day
    // had 23 hours.
    expect(daysBetween(new Date(2024, 2, 31, 23), new Date(2024, 3, 1, 1))).toBe(1);
    expect(daysBetween(new Date(2024, 2, 31), new Date(2024, 3, 1))).toBe(1);
  });

  test('stays in the month that was asked for', () => {
    // 31 February would roll over into March, so the day is cut to the last one of the month.
    expect(stamp(addMonths(new Date(2024, 0, 31, 9), 1))).toBe('2024-02-29 09:00:00');
    expect(stamp(addMonths(new Date(2024, 2, 31), -13))).toBe('2023-02-28 00:00:00');
  });

  test('knows weeks', () => {
    // 10 March 2024 is a Sunday: the last day of a week that begins on Monday, the first of one
    // that begins on Sunday.
    expect(stamp(startOfWeek(new Date(2024, 2, 10, 9), 1))).toBe('2024-03-04 00:00:00');
    expect(stamp(startOfWeek(new Date(2024, 2, 10, 9), 0))).toBe('2024-03-10 00:00:00');
    // With a time but no zone the text is read as local; a date alone would be read as UTC and be
    // the day before on machines west of it.
    const weeks = ['2020-12-31', '2021-01-03', '2021-01-04', '2024-12-30'].map((day) =>
      weekOfYear(new Date(`${day}T00:00`)),
    );
    expect(weeks).toEqual([53, 53, 1, 1]);
  });
});

describe('names of days and months', () => {
  const day = new Date(2026, 4, 31);

  // A month beside its day may differ from the month alone, as "května" and "květen" do, and
  // Spanish repeats its "de" before the year.
  test.each([
    ['cs', 'Neděle 31. května 2026', 'Ne 31. kvě', 'Květen 2026', 'květen'],
    ['de', 'Sonntag 31. Mai 2026', 'So 31. Mai', 'Mai 2026', 'Mai'],
    ['es', 'Domingo 31 de\u00A0mayo de\u00A02026', 'Dom 31 may', 'Mayo 2026', 'mayo'],
    ['fr', 'Dimanche 31 mai 2026', 'Dim. 31 mai', 'Mai 2026', 'mai'],
    ['hu', 'Vasárnap 2026. május 31.', 'V máj. 31.', '2026. május', 'május'],
    ['pl', 'Niedziela 31 maja 2026', 'Niedz. 31 maj', 'Maj 2026', 'maj'],
    ['ru', 'Воскресенье 31 мая 2026 г.', 'Вс 31 мая', 'Май 2026', 'май'],
  ])('in %s are written as natives do', (code, long, short, month, inSentence) => {
    lib.translation = { t_currentLanguage: code };
    const { locales } = setRegion({ settings: { langExtension: code }, look: 'newer', constants: {}, now: () => day });
    // The first entry is a pattern and the others are names of patterns; `formatDate` takes both.
    expect([locales.getLongDayFormat(), 'dayHeader', 'weekHeader'].map((name) => formatDate(day, name))).toEqual([
      long,
      short,
      month,
    ]);
    expect(formatDateWithin(day, 'F')).toBe(inSentence);
  });

  test('are short, and months stay apart', () => {
    expect(dayInitials().join('')).toBe('SMTWTFS');
    for (const t_currentLanguage of ['cs', 'cs_CZ']) {
      lib.translation = { t_currentLanguage };
      // June and July are "červen" and "červenec" in Czech, so cutting the names after three
      // letters would make them equal.
      expect(shortMonthNames().slice(4, 7)).toEqual(['Kvě', 'Čvn', 'Čvc']);
    }
  });
});
