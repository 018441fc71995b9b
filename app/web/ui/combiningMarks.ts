/** More marks than any script puts on one letter: browsers take minutes for some ten thousand, and end the page. */
const SURPLUS = /(\p{M}{50})\p{M}+/gu;

/** A foreign text of any length, with no more accents and other marks on a letter than browsers draw in a moment. */
export function limitCombiningMarks(text: string): string {
  return text.replace(SURPLUS, '$1');
}
