import { type MergedText, mergeAs } from './mergeTexts.ts';
import type { MergedLine } from './mergeVersions.ts';

export { mergeLines } from './mergeTexts.ts';

/** They begin a line of their own. */
const BLOCKS =
  'address, blockquote, caption, colgroup, dd, div, dl, dt, h1, h2, h3, h4, h5, h6, hr, li, ol, p, pre, table, tbody, tfoot, thead, tr, ul';
/** Parts the words of a line from what else distinguishes it. */
const MARK = '\n';

interface Line {
  key: string;
  markup: string;
  /** The lists, tables and other elements around it that hold several lines, the outermost first. */
  within: readonly Element[];
  /** How many of them hold the line before, too. */
  shared: number;
}

/**
 * Merges formatted texts line by line. A line is known by its words and pictures, because editors write the same markup in
 * different ways; where both sides have the line, the user's formatting counts if he has changed it. `Clash` holds words.
 */
export function mergeHtml(...texts: [before: string, own: string, theirs: string]): MergedText {
  const versions = texts.map((html) => linesOf(parse(html)));
  const keys = versions.map((lines) => lines.map(({ key }) => key));
  const { clashes, ...merged } = mergeAs(keys, (lines) => join(lines.flatMap((line) => formatted(line, versions))));
  const words = (key: string) => key.split(MARK, 1)[0];
  return {
    ...merged,
    clashes: clashes.map((one) => ({ before: words(one.before), theirs: one.theirs && words(one.theirs) })),
  };
}

/** In a document of its own, where nothing loads or runs. What is shown later passes the sanitizer. */
const parse = (html: string) => new DOMParser().parseFromString(html, 'text/html').body;

function formatted({ before = -1, own = -1, theirs = -1 }: MergedLine, versions: readonly (readonly Line[])[]): Line[] {
  const same = [before, own, theirs].map((index, version): Line | undefined => versions[version][index]);
  const [then, mine, now] = same;
  const line = (mine?.markup === then?.markup ? now : mine) ?? now;
  return line ? [{ ...line, shared: Math.max(...same.map((one) => one?.shared ?? 0)) }] : [];
}

/** Each line comes to stand in elements like those that it was in: a row never leaves its table. */
function join(lines: readonly Line[]): string {
  let html = '';
  const open: { start: string; end: string }[] = [];
  const closeFrom = (depth: number) => {
    for (const { end } of open.splice(depth).reverse()) html += end;
  };
  for (const { markup, within, shared } of lines) {
    const tags = within.map(tagsOf);
    const other = tags.findIndex(({ start }, depth) => depth >= shared || open[depth]?.start !== start);
    const depth = other < 0 ? tags.length : other;
    closeFrom(depth);
    for (const tag of tags.slice(depth)) {
      open.push(tag);
      html += tag.start;
    }
    html += markup;
  }
  closeFrom(0);
  return html;
}

function tagsOf(element: Element): { start: string; end: string } {
  const shell = (element.cloneNode(false) as Element).outerHTML;
  const place = shell.lastIndexOf('</');
  return { start: shell.slice(0, place), end: shell.slice(place) };
}

function linesOf(element: Element, within: readonly Element[] = []): Line[] {
  const lines: Line[] = [];
  const add = (line: Line) => {
    const around = lines.at(-1)?.within ?? within.slice(0, -1);
    const other = line.within.findIndex((one, depth) => one !== around[depth]);
    lines.push({ ...line, shared: other < 0 ? line.within.length : other });
  };
  const newLine = () => element.ownerDocument.createElement('div');
  let line = newLine();
  const end = () => {
    // the last one, too: another may come to stand behind it
    if (line.hasChildNodes()) add(lineOf(line, `${line.innerHTML}<br>`, within));
    line = newLine();
  };
  for (const node of element.childNodes) {
    const isBlock = node instanceof Element && (node.matches(BLOCKS) || node.querySelector(BLOCKS));
    if (!isBlock) {
      if (node.nodeName !== 'BR') line.append(node.cloneNode(true));
      else if (line.hasChildNodes()) end();
      else add({ key: '', markup: '<br>', within, shared: 0 });
      continue;
    }
    end();
    const inner = node.matches('tr') ? [] : linesOf(node, [...within, node]);
    if (inner.length > 1 || (inner.length > 0 && node.querySelector(BLOCKS))) for (const one of inner) add(one);
    else add(lineOf(node, node.outerHTML, within));
  }
  end();
  return lines;
}

function lineOf(element: Element, markup: string, within: readonly Element[]): Line {
  const pictures = [...element.querySelectorAll('img')].map((picture) => picture.getAttribute('src'));
  const words = (element.textContent ?? '').replace(/\s+/g, ' ').trim();
  const isDrawn = element.matches('hr, colgroup');
  return { key: [words, ...pictures, ...(isDrawn ? [markup] : [])].join(MARK), markup, within, shared: 0 };
}
