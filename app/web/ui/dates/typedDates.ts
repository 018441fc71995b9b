import { type DateContext, environment } from '../environment.ts';

// what people type besides their own form, in the order in which it is tried
const MONTH_FIRST = 'm/d/Y|n/j/Y|n/j/y|m/j/y|n/d/y|m/j/Y|n/d/Y|m-d-y|m-d-Y|m/d|m-d|md|mdy|mdY|d';
const DAY_FIRST = 'd/m/Y|j/n/Y|j/n/y|j/m/y|d/n/y|j/m/Y|d/n/Y|d-m-y|d-m-Y|d/m|d-m|dm|dmy|dmY|d';
/** After a year comes the month in every language, as in the dates that one copies out of files and other programs. */
const YEAR_FIRST = 'Y-m-d|Y-m-j|Y-n-d|Y-n-j|Y/m/d|Y/m/j|Y/n/d|Y/n/j';
/** Such as "9:30 pm", "930", "9.30", "14h30", "14 Uhr" and "14時30分". */
const TIME = /^(\d{1,2})(?:\s*[:.h時时点]?\s*([0-5]\d))?\s*(?:h|uhr|ч|[時时点分])?\s*(?:([ap])\.?\s*m\.?)?$/i;

/** The day that a typed text means, at midnight. */
export function readTypedDate(
  text: string,
  context?: DateContext,
  pattern = environment.datePattern,
): Date | undefined {
  const isDayFirst = /^[dj]|[dj]$/.test(pattern);
  // who writes "2026.06.04" means the 4th of June by "06.04", too
  const ownForms = [pattern, pattern.replace(/^Y\.\s*/, '')];
  const typedForms = `${isDayFirst ? DAY_FIRST : MONTH_FIRST}|${YEAR_FIRST}`.split('|');
  return (
    environment.parseDate(text.trim(), ownForms, context) ??
    environment.parseDate(withSlashes(text.trim()), [...ownForms.map(withSlashes), ...typedForms], context)
  );
}

/** Points are typed with blanks and without, and the last one is left out or not. */
function withSlashes(date: string): string {
  return date.replace(/\s*\.\s*/g, '/').replace(/\/$/, '');
}

/** The time that a typed text means, on a day without a clock change: today may lack that hour. */
export function readTypedTime(text: string): Date | undefined {
  const [, digits, minute = 0, half] = TIME.exec(text.trim()) ?? [];
  const hour = Number(digits);
  const isHour = half ? hour >= 1 && hour <= 12 : hour < 24;
  if (!isHour) return undefined;
  const isPm = half?.toLowerCase() === 'p';
  return new Date(2001, 0, 15, half ? (hour % 12) + (isPm ? 12 : 0) : hour, Number(minute));
}
