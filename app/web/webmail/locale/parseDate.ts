import { daysInMonth } from '../../ui/dates/days.ts';
import { dayNames, monthNames, type NameKind, namesWithin } from './dateNames.ts';
import type { DatePatterns } from './LocalesProvider.ts';
import { region } from './region.ts';

/**
 * A name of the user's patterns, or a pattern in the letters of `formatDate`. The server's texts have three formats:
 *
 * - `iso`: a moment, as the user's wall clock shows it
 * - `isoSeconds`: the same with its seconds
 * - `isoDate`: what is a date in every zone, such as the days of an all-day event
 */
export type ReadableFormat = keyof DatePatterns | 'isoSeconds' | 'isoDate' | (string & {});

/**
 * Reads a text that fits the format as a whole; of several formats the first that fits counts. A missing time is
 * midnight, and what else is missing is that of today. No fit gives no date.
 *
 *     parseDate(record.start, 'iso')
 *     parseDate('3/5', ['date', 'm/d', 'd'])
 */
export function parseDate(
  text: string | null | undefined,
  formats: ReadableFormat | readonly ReadableFormat[],
): Date | undefined {
  if (!text) return undefined;
  for (const format of typeof formats === 'string' ? [formats] : formats) {
    const date = read(text, format);
    if (date) return date;
  }
  return undefined;
}

function read(text: string, format: ReadableFormat): Date | undefined {
  if (isStampFormat(format)) return readStamp(text, format);
  const patterns: Record<string, string> = region().patterns;
  return readPattern(text, (Object.hasOwn(patterns, format) && patterns[format]) || format);
}

type StampFormat = 'iso' | 'isoSeconds' | 'isoDate';
const isStampFormat = (format: string): format is StampFormat => /^iso(Seconds|Date)?$/.test(format);

const stamp = /^(\d{4})(\d\d)(\d\d)(?:.(\d\d)(\d\d)?(\d\d)?)?/;

/**
 * The server writes the zone that the user has now, which may be another one than at the start of this window. So the
 * offset counts for moments. Without one, the digits are the user's wall clock.
 */
function readStamp(text: string, format: StampFormat): Date | undefined {
  const [, year, month, day, hour, minute, seconds] = stamp.exec(text)?.map((part) => Number(part || 0)) ?? [];
  if (year === undefined) return undefined;
  const second = format === 'isoSeconds' ? seconds : 0;
  const wall = makeDate(year, month, day, hour, minute, second);
  const offset = format === 'isoDate' ? undefined : offsetIn(text);
  if (!wall || offset === undefined) return wall;
  return region().zone.toWall(Date.UTC(year, month - 1, day, hour, minute - offset, second));
}

/** Minutes east of UTC, where the text ends with them as in "-0330". */
function offsetIn(text: string): number | undefined {
  const [, sign, hours, minutes] = /([+-])(\d\d)(\d\d)$/.exec(text) ?? [];
  return sign === undefined ? undefined : (Number(hours) * 60 + Number(minutes)) * (sign === '-' ? -1 : 1);
}

interface Parts {
  year?: number;
  month?: number;
  day?: number;
  hour?: number;
  minute?: number;
  second?: number;
  isPm?: boolean;
}

interface Letter {
  /** What the letter takes from the text; only sensible numbers, so that "930" can't be read as the 93rd hour. */
  form: string;
  /** The same where another number follows or precedes without a gap. */
  tightForm?: string;
  read(taken: string): Parts;
}

const hour24 = '2[0-3]|[01]?\\d';
const sixty = '[0-5]\\d';
const month = { form: '1[0-2]|0?[1-9]', read: (taken: string): Parts => ({ month: Number(taken) }) };
const day = { form: '3[01]|[12]\\d|0?[1-9]', read: (taken: string): Parts => ({ day: Number(taken) }) };
const hour = (form: string): Letter => ({ form, read: (taken) => ({ hour: Number(taken) }) });
const ignored = (form: string): Letter => ({ form, read: () => ({}) });

const numbers: Record<string, Letter> = {
  d: { ...day, tightForm: '3[01]|[12]\\d|0[1-9]' },
  j: day,
  m: { ...month, tightForm: '1[0-2]|0[1-9]' },
  n: month,
  Y: { form: '\\d{4}', read: (taken) => ({ year: Number(taken) }) },
  // two digits mean a year between 1951 and 2050
  y: { form: '\\d\\d', read: (taken) => ({ year: Number(taken) + (Number(taken) > 50 ? 1900 : 2000) }) },
  W: ignored('\\d\\d'),
  G: hour(hour24),
  H: hour(hour24),
  g: hour('1[0-2]|0?[1-9]'),
  i: { form: sixty, read: (taken) => ({ minute: Number(taken) }) },
  s: { form: sixty, read: (taken) => ({ second: Number(taken) }) },
};

const words: Record<string, () => Letter> = {
  A: () => ({ form: '[AP]M', read: (taken) => ({ isPm: taken.toUpperCase() === 'PM' }) }),
  O: () => ignored('[+-]\\d{4}'),
  D: dayName,
  l: dayName,
  M: monthName,
  F: monthName,
};

/** Any form of the name is read, whichever of them the pattern writes. */
const formsOf = (kind: NameKind) => [...namesWithin(kind, 'long'), ...namesWithin(kind, 'short')].map(withoutPoint);
const withoutPoint = (name: string) => name.replace(/\.$/, '').toLowerCase();
const anyOf = (names: readonly string[]) => `(?:${names.map(literally).join('|')})\\.?`;

function dayName(): Letter {
  return ignored(anyOf([...dayNames(), ...formsOf('weekday')]));
}

function monthName(): Letter {
  const names = [...monthNames().map(withoutPoint), ...formsOf('month'), ...formsOf('monthOfDay')];
  return { form: anyOf(names), read: (taken) => ({ month: (names.indexOf(withoutPoint(taken)) % 12) + 1 }) };
}

function readPattern(text: string, pattern: string): Date | undefined {
  const letters: Letter[] = [];
  let form = '';
  for (let at = 0; at < pattern.length; at++) {
    const character = pattern.charAt(at);
    const letter = numbers[character] ?? words[character]?.();
    if (letter) {
      const isTight = pattern.charAt(at - 1) in numbers || pattern.charAt(at + 1) in numbers;
      form += `(${(isTight && letter.tightForm) || letter.form})`;
      letters.push(letter);
    } else {
      form += literally(character === '\\' ? pattern.charAt(++at) : character);
    }
  }
  const taken = new RegExp(`^${form}$`, 'iu').exec(text);
  if (!taken) return undefined;
  const parts: Parts = Object.assign({}, ...letters.map((letter, index) => letter.read(taken[index + 1] ?? '')));
  return fromParts(parts);
}

function fromParts(parts: Parts): Date | undefined {
  const now = region().now();
  const { year = now.getFullYear(), month = now.getMonth() + 1, hour = 0, isPm, minute, second } = parts;
  // the 31st of today is no reason to refuse "February"
  const day = parts.day ?? Math.min(now.getDate(), daysInMonth(year, month - 1));
  return makeDate(year, month, day, isPm === undefined ? hour : (hour % 12) + (isPm ? 12 : 0), minute, second);
}

function makeDate(year: number, month = 0, day = 0, hour = 0, minute = 0, second = 0): Date | undefined {
  if (month < 1 || month > 12 || day < 1 || day > daysInMonth(year, month - 1)) return undefined;
  const date = new Date(year, month - 1, day, hour, minute, second);
  if (year < 100) date.setFullYear(year);
  return date;
}

function literally(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');
}
