import { limitCombiningMarks } from '../../../ui/combiningMarks.ts';
import { t_htmlEncode } from '../../locale/translate.ts';

/** Letters of scripts that run from right to left, or without blanks. */
const INTRICATE = /[\u0590-\u08ff\u0e00-\u0eff\u1000-\u109f\u1780-\u17ff]/;
/** Browsers lay out a paragraph of such letters in a time that grows with the square of its length. */
const LONG_PARAGRAPH = 20_000;
/** Some thousand letters, up to the next end of a line if that is near, else of a word. */
const PIECES = /[\s\S]{1,5000}(?:.{0,2000}(?:\n|$)|\S{0,2000}\s)?/gu;

/** A stranger's text as markup. A very long paragraph may come in several. */
export function escapeText(text: string, write = t_htmlEncode): string {
  if (text.length <= 1000) return write(text);
  const clean = limitCombiningMarks(text);
  if (clean.length <= LONG_PARAGRAPH || !INTRICATE.test(clean)) return write(clean);
  // the end of a block ends the line as well
  const pieces = clean.match(PIECES)?.map((piece) => write(piece.replace(/([^\n])\n$/, '$1')));
  return `<span style="display:block">${pieces?.join('</span><span style="display:block">')}</span>`;
}
