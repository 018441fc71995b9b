const LINE_BREAK = /\r?\n\s*/g;
const SCHEME = /\b(?:https?|ftp|m-files):\/\//i;
const NOT_IN_LINK = /[\s<>"']/;
const PARAMETER = /[?&]?[a-z\d][\w.~-]*=/iy;

/** What matters of the link that ends a line. */
interface Link {
  hasTarget: boolean;
  hasQuery: boolean;
  endsInSeparator: boolean;
}

/**
 * Mail programs break long links before their query parameters; this joins them again. The text is a stranger's, so
 * each character is read a bounded number of times.
 */
export function joinWrappedLinks(text: string): string {
  if (!text.includes('://')) return text;
  let result = '';
  let lineStart = 0;
  let joined: Link | undefined;
  for (const { 0: lineBreak, index } of text.matchAll(LINE_BREAK)) {
    const line = text.slice(lineStart, index);
    lineStart = index + lineBreak.length;
    const link = linkAtEnd(line, joined);
    joined = link && continues(link, text, lineStart) ? link : undefined;
    result += joined ? line : line + lineBreak;
  }
  return result + text.slice(lineStart);
}

/** `joined`: the link of which the line's first word is a part. */
function linkAtEnd(line: string, joined: Link | undefined): Link | undefined {
  let start = line.length;
  while (start > 0 && !NOT_IN_LINK.test(line[start - 1])) start--;
  const before = start === 0 ? joined : undefined;
  let target = line.slice(start);
  if (!before) {
    const scheme = SCHEME.exec(target);
    if (!scheme) return undefined;
    target = target.slice(scheme.index + scheme[0].length);
  }
  return {
    hasTarget: target !== '',
    hasQuery: before?.hasQuery || target.includes('?'),
    endsInSeparator: target.endsWith('?') || target.endsWith('&'),
  };
}

function continues(link: Link, text: string, at: number): boolean {
  PARAMETER.lastIndex = at;
  if (!PARAMETER.test(text)) return false;
  if (text[at] === '?') return link.hasTarget;
  return link.endsInSeparator || (text[at] === '&' && link.hasQuery);
}
