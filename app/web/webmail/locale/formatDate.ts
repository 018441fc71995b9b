import { addDays, areSameDays, startOfDay, weekOfYear } from '../../ui/dates/days.ts';
import { capitalized, namesWithin } from './dateNames.ts';
import type { DatePatterns } from './LocalesProvider.ts';
import { region } from './region.ts';
import { tr } from './translate.ts';

/** What a date can be written as beyond the patterns. */
type SpecialFormat = keyof typeof specialFormats;

/** A name of the user's patterns, or a pattern of the letters below. */
export type DateFormat = keyof DatePatterns | SpecialFormat | (string & {});

/**
 * Writes a date for people, or with `iso` for the server; no date gives the empty text.
 *
 *     formatDate(mail.get('receiveDate'), 'niceDateOrTime')
 *     formatDate(day, 'l')
 *
 * A backslash makes the next letter literal; other characters are written unchanged. The text begins with a capital; see
 * `formatDateWithin`.
 */
export function formatDate(date: Date | null | undefined, format: DateFormat): string {
  return capitalized(formatDateWithin(date, format));
}

/** The same for the middle of a text, where many languages write the names of days and months small. */
export function formatDateWithin(date: Date | null | undefined, format: DateFormat): string {
  if (!date || Number.isNaN(date.getTime())) return '';
  if (isKey(specialFormats, format)) return specialFormats[format](date);
  const { patterns } = region();
  return write(date, isKey(patterns, format) ? patterns[format] : format);
}

const two = (value: number): string => String(value).padStart(2, '0');
const hour12 = (date: Date): number => date.getHours() % 12 || 12;

const letters: Record<string, (date: Date, isAfterDay: boolean) => string | number | undefined> = {
  d: (date) => two(date.getDate()),
  j: (date) => date.getDate(),
  D: (date) => namesWithin('weekday', 'short')[date.getDay()],
  l: (date) => namesWithin('weekday', 'long')[date.getDay()],
  m: (date) => two(date.getMonth() + 1),
  n: (date) => date.getMonth() + 1,
  M: (date, isAfterDay) => namesWithin(isAfterDay ? 'monthOfDay' : 'month', 'short')[date.getMonth()],
  F: (date, isAfterDay) => namesWithin(isAfterDay ? 'monthOfDay' : 'month', 'long')[date.getMonth()],
  Y: (date) => String(date.getFullYear()).padStart(4, '0'),
  y: (date) => two(date.getFullYear() % 100),
  W: (date) => two(weekOfYear(date)),
  G: (date) => date.getHours(),
  g: hour12,
  H: (date) => two(date.getHours()),
  i: (date) => two(date.getMinutes()),
  s: (date) => two(date.getSeconds()),
  A: (date) => (date.getHours() < 12 ? 'AM' : 'PM'),
  O: (date) => offset(region().zone.offsetOf(date)),
};

function write(date: Date, pattern: string): string {
  const isAfterDay = /(?<!\\)[dj].*[FM]/.test(pattern);
  let text = '';
  for (let at = 0; at < pattern.length; at++) {
    const letter = pattern.charAt(at);
    if (letter === '\\') text += pattern.charAt(++at);
    else text += letters[letter]?.(date, isAfterDay) ?? letter;
  }
  // the word between day and month also stands before the year: "27 de diciembre de 2026"
  return isAfterDay ? text.replace(/(\p{L}+\u00A0)\S+ (?=\d{4})/u, '$&$1') : text;
}

function offset(minutes: number): string {
  const size = Math.abs(minutes);
  return (minutes < 0 ? '-' : '+') + two(Math.floor(size / 60)) + two(size % 60);
}

const specialFormats = {
  /** Recent moments in few words: a time for today, "Yesterday", a date before. Later days show their time too. */
  niceDateOrTime: (date: Date) => nice(date, 'date', () => tr('Yesterday', 'common')),
  niceDate: (date: Date) => nice(date, 'date', () => tr('Yesterday', 'common')),
  niceDateTime: (date: Date) =>
    nice(date, 'dateAndTime', () => tr('Yesterday at %1', 'mail', { t_args: [formatDate(date, 'time')] })),
  /** The same for days, where today needs no word. */
  niceDateStripToday: (date: Date) =>
    areSameDays(date, region().now()) ? '' : formatDate(startOfDay(date), 'niceDate'),
  /** The day of the month alone, with a leading zero where the user's dates have one. */
  singleDate: (date: Date) => write(date, region().patterns.date.includes('j') ? 'j' : 'd'),
};

function nice(date: Date, older: 'date' | 'dateAndTime', yesterday: () => string): string {
  const today = startOfDay(region().now());
  if (date >= today) return formatDate(date, 'time');
  return date >= addDays(today, -1) ? yesterday() : formatDate(date, older);
}

function isKey<T extends object>(table: T, name: string | keyof T): name is keyof T {
  return Object.hasOwn(table, name);
}
