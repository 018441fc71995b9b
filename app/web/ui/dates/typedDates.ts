import { type DateContext, environment } from '../environment.ts';

// what people type besides their own form, in the order in which it is tried
const MONTH_FIRST =
  'm/d/Y|n/j/Y|n/j/y|m/j/y|n/d/y|m/j/Y|n/d/Y|m-d-y|m-d-Y|m/d|m-d|md|mdy|mdY|d|Y-d-m|Y-j-m|Y-d-n|Y-j-n|Y/d/m|Y/j/m|Y/d/n|Y/j/n';
const DAY_FIRST =
  'd/m/Y|j/n/Y|j/n/y|j/m/y|d/n/y|j/m/Y|d/n/Y|d-m-y|d-m-Y|d/m|d-m|dm|dmy|dmY|d|Y-m-d|Y-m-j|Y-n-d|Y-n-j|Y/m/d|Y/m/j|Y/n/d|Y/n/j';
const TIMES = 'gi A|giA|Gi|gA|g A|G|g:i A|g:iA|G:i';

/** The day that a typed text means, at midnight. */
export function readTypedDate(
  text: string,
  context?: DateContext,
  pattern = environment.datePattern,
): Date | undefined {
  const isDayFirst = /^[dj]|[dj]$/.test(pattern);
  // who writes "2026.06.04" means the 4th of June by "06.04", too
  const ownForms = [pattern, pattern.replace(/^Y\.\s*/, '')];
  const typedForms = [...ownForms.map(withSlashes), ...(isDayFirst ? DAY_FIRST : MONTH_FIRST).split('|')];
  return (
    environment.parseDate(text.trim(), ownForms, context) ??
    environment.parseDate(withSlashes(text.trim()), typedForms, context)
  );
}

/** Points are typed with blanks and without, and the last one is left out or not. */
function withSlashes(date: string): string {
  return date.replace(/\s*\.\s*/g, '/').replace(/\/$/, '');
}

/** The time that a typed text means. It is read on a day without a clock change: today may lack that hour. */
export function readTypedTime(text: string, pattern = environment.timePattern): Date | undefined {
  const patterns = [pattern, ...TIMES.split('|')].map((one) => `Y-m-d ${one}`);
  return environment.parseDate(`2001-01-15 ${text.trim()}`, patterns);
}
