const HEADING = /^h[1-6]$/;
/** A new item ends none around the nearest of these. */
const ITEM_SCOPES = new Set(
  [
    'blockquote caption center colgroup dd dir dl fieldset form h1 h2 h3 h4 h5 h6 li ol pre',
    'table tbody td tfoot th thead tr ul',
  ].flatMap((names) => names.split(' ')),
);
const BLOCKS = new Set([...ITEM_SCOPES, 'address', 'div']);

/**
 * Whether a browser that reads this start tag ends one of the open elements first. Its closing tag would then be left
 * over, and close something that the client has put around the message.
 */
export function endsOpenElement(tag: string, open: readonly string[]): boolean {
  if (tag === 'li' || tag === 'dd') return open.findLast((name) => ITEM_SCOPES.has(name)) === tag;
  if (!HEADING.test(tag)) return false;
  // the paragraph in which a heading begins ends before it
  const nearest = open.findLastIndex((name) => name === 'p' || BLOCKS.has(name));
  const parent = open[nearest] === 'p' ? open[nearest - 1] : open.at(-1);
  return parent !== undefined && HEADING.test(parent);
}
