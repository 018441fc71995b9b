const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

/** Plain text as markup, for the inside of elements and of double-quoted attributes. */
export function escapeHtml(text: string): string {
  return /[&<>"]/.test(text) ? text.replace(/[&<>"]/g, (character) => ENTITIES[character] ?? character) : text;
}

/** More accents than any script puts on one letter: browsers take minutes for some ten thousand. */
const PILE = /(\p{M}{50})\p{M}+/gu;

/** A stranger's text as markup. */
export function escapeText(text: string): string {
  return escapeHtml(text.length > 1000 ? text.replace(PILE, '$1') : text);
}
