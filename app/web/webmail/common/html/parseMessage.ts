import { MARK, STYLE_ATTRIBUTE } from './dom.ts';

/** Browsers read so many tags in no time, however they are nested. */
const HARMLESS_TAGS = 8000;
/** Below some 500 levels browsers put elements side by side anyway. */
const MAX_OPEN_TAGS = 600;
const TAG = /<(\/?)([a-z][^\s/>]*)/gi;
/** Elements that hold nothing or close each other; senders leave their end tags out. */
const SELF_CLOSING =
  /^(?:area|base|br|caption|col|colgroup|dd|dt|embed|hr|img|input|li|link|meta|option|p|param|source|t[dhr]|tbody|tfoot|thead|track|wbr)$/i;

/**
 * Reads a stranger's markup into an `html` element; nothing in it runs or loads.
 *
 * Browsers parse styles while they read, and there a few dozen nested functions or some thousand nested rules hang or
 * crash the page, at each start of the client. So the element stays outside its document, where a style sheet is mere
 * text, and the style attributes get another name. So do event handlers: they wouldn't run, but the page's policy
 * reports each of them. And so does `noscript`, of which Firefox would read the content as text.
 */
export function parseMessage(content: string): HTMLElement {
  const root = document.implementation.createHTMLDocument('').createElement('html');
  root.innerHTML = withoutBottomlessTags(content)
    .replace(/style(?=[\t\n\f\r ]*=)/gi, STYLE_ATTRIBUTE)
    .replace(/on(?=[a-z]+[\t\n\f\r ]*=)/gi, `$&${MARK}`)
    .replace(/<\/?noscript/gi, `$&${MARK}`);
  // the one attribute of the outermost tag that readers notice; a part of a document is read without it
  root.dir = /\sdir=["']?(rtl|ltr)/i.exec(/<html\b[^<>]*/i.exec(content)?.[0] ?? '')?.[1] ?? '';
  return root;
}

/** The mode in which a browser would show the markup as a page of its own. The client reads all in standards mode. */
export function documentModeOf(content: string): 'quirks' | 'limitedQuirks' | 'standards' {
  const doctype = /<!doctype[^<>]*>/i.exec(content.slice(0, 2000))?.[0] ?? '';
  // in Safari an empty document has no mode yet
  if (new DOMParser().parseFromString(`${doctype}<p>`, 'text/html').compatMode === 'BackCompat') return 'quirks';
  return /transitional|frameset/i.test(doctype) ? 'limitedQuirks' : 'standards';
}

/** The time to read a tag grows with the tags that are open: beyond the limit all others become empty ones. */
function withoutBottomlessTags(content: string): string {
  if (!hasMoreTags(content, HARMLESS_TAGS)) return content;
  const open = new Map<string, number>();
  let total = 0;
  return content.replace(TAG, (tag: string, end: string, written: string) => {
    const name = written.toLowerCase();
    if (SELF_CLOSING.test(name)) return tag;
    const count = open.get(name) ?? 0;
    if (end ? count === 0 : total >= MAX_OPEN_TAGS) return end ? tag : '<wbr';
    open.set(name, count + (end ? -1 : 1));
    total += end ? -1 : 1;
    return tag;
  });
}

function hasMoreTags(content: string, limit: number): boolean {
  let count = 0;
  for (let at = content.indexOf('<'); at >= 0; at = content.indexOf('<', at + 1)) {
    if (content[at + 1] !== '/' && ++count > limit) return true;
  }
  return false;
}
