/*
 * Cuts the text of notes down to what a list row or a drag label can show.
 */
import { shortened } from '../frame/utils/texts.ts';
import { tr } from '../locale/translate.ts';

const LONGEST_IN_ROW = 1000;
const LONGEST_DRAG_TEXT = 200;

/** The first lines of a note that aren't blank. */
export function firstLines(text: string, count: number): string[] {
  // Shortening comes before splitting, so a line beyond the limit is missing even if fewer than
  // `count` were found.
  return shortened(text, LONGEST_IN_ROW, '...')
    .split('\n')
    .filter((line) => line.trim() !== '')
    .slice(0, count);
}

export function dragText(texts: readonly string[]): string {
  const { length } = texts;
  if (length !== 1) return tr('%1 [note|notes]', 'notes', { t_args: [length], t_pluralityBy: length });
  return shortened(firstLines(texts[0], 1).join(''), LONGEST_DRAG_TEXT);
}
