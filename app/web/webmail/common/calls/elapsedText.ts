/*
 * Formats a duration as a clock, with hours and days only once they are reached.
 */
import { tr } from '../../locale/translate.ts';

const two = (value: number) => String(value).padStart(2, '0');

/** "0:05", "12:05", "1:02:05", "1 day 1:01:01". */
export function elapsedText(milliseconds: number): string {
  // Rounds before splitting, so that 59.6 seconds give "1:00". A negative duration counts as zero.
  const seconds = Math.max(0, Math.round(milliseconds / 1000));
  const minutes = Math.floor(seconds / 60);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (hours === 0) return `${minutes}:${two(seconds % 60)}`;
  const time = `${hours % 24}:${two(minutes % 60)}:${two(seconds % 60)}`;
  return days === 0 ? time : `${tr('%1 [day|days]', 'click2call', { t_args: [days], t_pluralityBy: days })} ${time}`;
}
