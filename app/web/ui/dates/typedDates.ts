import { environment } from '../environment.ts';
import { plainSigns } from '../inputMethods.ts';
import { DayRange } from './DayRange.ts';
import { addMonths, combineDateAndTime, daysBetween, startOfDay } from './days.ts';

export interface TypedDateOptions {
  /** The day that the field has shown before. */
  shown?: Date | null;
  range?: DayRange;
  /** A day without its year has passed, as in birthdays and searches. */
  looksBack?: boolean;
  /** A day without its year doesn't lie before this one; if its month is typed, not more than a month before. */
  countsFrom?: Date;
  /** What gets another day has passed, though a later one may be shown by now: "12/4" can mean the last one. */
  hasPassed?: boolean;
}

/** "4", "6/4", "6/4/26" and "2026/6/4" */
const DATE = /^(\d\d?(\/\d\d?(\/(\d\d|\d{4}))?)?|\d{4}\/\d\d?\/\d\d?)$/;
/** "2日", "4月2日" and "2026年4月2日", also "2号" */
const NAMED_DATE = /^(?:(?:(\d{4})年)?(\d\d?)月)?(\d\d?)[日号]$/;
/** "260402" and "20260402" where dates begin with the year */
const YEAR_FIRST = /^(\d\d|\d{4})(0\d|1[0-2])([0-2]\d|3[01])$/;
const REACH = 96; // months, because February 29 may be eight years away
/** Such as "9:30 pm", "9p", "930", "9.30", "14h30", "14 Uhr" and "14時30分". */
const TIME = /^(\d{1,2})(?:\s*[:.h時时点]?\s*([0-5]\d))?\s*(?:h|uhr|ч|[時时点分])?\s*(?:([ap])\.?\s*(?:m\.?)?)?$/i;

/**
 * The day that a typed text means, at midnight. Without its year or month it is the nearest to the day shown, else to
 * today, of all days that fit the text and the limits. Plans aren't made for days that have passed.
 */
export function readTypedDate(
  text: string,
  { shown, range = new DayRange(), looksBack = false, countsFrom, hasPassed = false }: TypedDateOptions = {},
  pattern = environment.datePattern,
): Date | undefined {
  const plain = plainSigns(text).trim();
  // who writes "2026-04-02" may shorten it from either end; a plan is for a near year, a search or a birthday for any
  const canBeginWithDay = pattern.startsWith('Y-') && !looksBack;
  const { day, month, year } = partsOf(canBeginWithDay ? withNearerYear(plain) : plain, pattern);
  if (!day || month === 0) return undefined;
  const fits = (date: Date) => date.getDate() === day && (!month || date.getMonth() === month - 1);
  if (year && month) return [new Date(year, month - 1, day)].find(fits);

  const today = startOfDay(environment.now());
  const shortlyBefore = (date: Date) => (month ? addMonths(date, -1) : date);
  // what has begun may also end earlier than today
  const isPlanned = !looksBack && ![shown, countsFrom].some((date) => date && date < today);
  const liesAhead = isPlanned && !hasPassed && shown && shown > today;
  // the typed day lies before none of these
  const earliest = latestOf([
    range.min,
    countsFrom && shortlyBefore(countsFrom),
    isPlanned && shortlyBefore(today),
    liesAhead && today,
  ]);
  const limits = new DayRange(range.clamp(earliest), looksBack ? range.clamp(today) : range.max);
  // a search means the latest such day; a birthday that is corrected keeps its year
  const isRecent = looksBack && month && shown && shown > addMonths(today, -12);
  const near = limits.clamp(isRecent || !shown ? today : shown);
  // "28" moves what is planned for the 10th within the month, but "4" puts off yesterday's meeting, of the 28th, to the next
  const isJustOver = !looksBack && !countsFrom && shown && shown < today && shown > addMonths(today, -1);
  const staysInMonth = (date: Date) => date.getMonth() === near.getMonth() && !(isJustOver && date < near);
  const staysInPlace = (date: Date) =>
    date.getFullYear() === near.getFullYear() && (month ? looksBack : staysInMonth(date));
  const distance = (date: Date) => (staysInPlace(date) ? 0 : Math.abs(daysBetween(near, date)));
  return Array.from({ length: 2 * REACH }, (_, n) => new Date(near.getFullYear(), near.getMonth() + n - REACH, day))
    .filter((date) => fits(date) && limits.includes(date))
    .sort((one, other) => distance(one) - distance(other))[0];
}

function latestOf(days: readonly (Date | false | null | undefined)[]): Date {
  return new Date(Math.max(...days.filter((day) => !!day).map(Number)));
}

/** Turns "020426" to "260402", and "26-04-02" to "02-04-26", as `partsOf` reads them, if that year is nearer. */
function withNearerYear(text: string): string {
  const [, first = '', dash = '', month = '', last = ''] = /^(\d\d)(-?)(\d\d)\2(\d\d)$/.exec(text) ?? [];
  const [year, other] = (dash ? [last, first] : [first, last]).map(Number);
  const canTurn = new Date(fullYear(other), Number(month) - 1, year).getDate() === year;
  // in December one plans for next year, and in January one still enters what was in the last
  const distance = (one: number) => Math.max(1, Math.abs(fullYear(one) - environment.now().getFullYear()));
  return canTurn && distance(other) < distance(year) ? last + dash + month + dash + first : text;
}

/** The numbers of a typed date, in the order of the user's own dates. */
function partsOf(plain: string, pattern: string): { day?: number; month?: number; year?: number } {
  const ordered = NAMED_DATE.exec(plain) ?? (pattern.startsWith('Y') ? YEAR_FIRST.exec(plain) : null);
  if (ordered) {
    const [, year, month, day] = ordered.map(Number); // NaN where there is none
    return { day, month, year: fullYear(year) };
  }
  const typed = plain
    .replace(/\s*[-./]\s*/g, '/')
    .replace(/^(\d\d)(\d\d)((\d\d){0,2})$/, '$1/$2/$3')
    .replace(/\/$/, '');
  if (!DATE.test(typed)) return {};
  const [first = 0, second, third] = typed.split('/').map(Number);
  if (first > 99) return { year: first, month: second, day: third };
  if (second === undefined) return { day: first };
  const year = third === undefined ? third : fullYear(third);
  // who writes "2026/06/04" or "2026.06.04" means the 4th of June by "06/04", too, but not who writes "2026-06-04"
  const isDayFirst = /^[dj]|-[dj]$/.test(pattern) || (year !== undefined && pattern.startsWith('Y.'));
  return isDayFirst ? { day: first, month: second, year } : { day: second, month: first, year };
}

/** Two digits mean a year between 1951 and 2050. */
function fullYear(year: number): number {
  return year > 99 ? year : year + (year > 50 ? 1900 : 2000);
}

/**
 * The time that a typed text means, on a day without a clock change: today may lack that hour. Where the clock has AM
 * and PM, a time without them is the first such time from `from` on.
 */
export function readTypedTime(text: string, from?: Date): Date | undefined {
  const [, digits, minute = 0, half] = TIME.exec(plainSigns(text).trim()) ?? [];
  const hour = Number(digits);
  const isHour = half ? hour >= 1 && hour <= 12 : hour < 24;
  if (!isHour) return undefined;
  const at = (hours: number) => new Date(2001, 0, 15, hours, Number(minute));
  const [am, pm] = [at(hour % 12), at((hour % 12) + 12)];
  if (half) return half.toLowerCase() === 'p' ? pm : am;
  if (!from || hour < 1 || hour > 12 || !environment.timePattern.includes('A')) return at(hour);
  return [am, pm].find((time) => time >= combineDateAndTime(time, from)) ?? am;
}
