import { hasSameLines, type MergedText, mergeParts } from './mergeTexts.ts';

export { mergeLines } from './mergeTexts.ts';

/** They begin a line of their own. */
const BLOCKS = 'address, blockquote, dd, div, dl, dt, h1, h2, h3, h4, h5, h6, hr, li, ol, p, pre, table, tbody, tr, ul';
/** Parts the words of a line from what else distinguishes it. */
const MARK = '\n';

/**
 * Merges formatted texts line by line. A line is known by its words and pictures, because editors write the same markup in
 * different ways; where both sides have the line, the user's formatting counts if he has changed it. `Clash` holds words.
 */
export function mergeHtml(before: string, own: string, theirs: string): MergedText {
  const versions = [before, own, theirs].map((html) => linesOf(parse(html)));
  const [common, mine, others] = versions.map((lines) => lines.map(({ key }) => key));
  const markupsOf = (keys: readonly string[]) =>
    keys.map((key, place) => {
      // lines with the same words may have formats of their own
      const earlier = keys.slice(0, place).filter((one) => one === key).length;
      const [then, mine, now] = versions.map((lines) => {
        const same = lines.filter((line) => line.key === key);
        return (same[earlier] ?? same.at(-1))?.markup;
      });
      return (mine === then ? now : mine) ?? now ?? mine ?? then ?? '';
    });
  const words = (key?: string) => key?.split(MARK, 1)[0];
  const { clashes, ...merged } = mergeParts(common, mine, others);
  const ownMarkups = markupsOf(merged.own);
  return {
    clashes: clashes.map((one) => ({
      before: words(one.before) ?? '',
      own: words(one.own),
      theirs: words(one.theirs),
    })),
    own: ownMarkups.join(''),
    both: markupsOf(merged.both).join(''),
    isHeld:
      clashes.length === 0 &&
      hasSameLines(
        ownMarkups,
        versions[2].map(({ markup }) => markup),
      ),
  };
}

/** In a document of its own, where nothing loads or runs. What is shown later passes the sanitizer. */
const parse = (html: string) => new DOMParser().parseFromString(html, 'text/html').body;

interface Line {
  key: string;
  markup: string;
}

/** The lines of an element. The tags of lists, tables and other elements that hold several lines are lines, too. */
function linesOf(element: Element): Line[] {
  const lines: Line[] = [];
  let line = document.createElement('div');
  const end = () => {
    // the last one, too: another may come to stand behind it
    if (line.hasChildNodes()) lines.push(lineOf(line, `${line.innerHTML}<br>`));
    line = document.createElement('div');
  };
  for (const node of element.childNodes) {
    if (!(node instanceof Element) || !node.matches(BLOCKS)) {
      if (node.nodeName !== 'BR') line.append(node.cloneNode(true));
      else if (line.hasChildNodes()) end();
      else lines.push({ key: '', markup: '<br>' });
      continue;
    }
    end();
    if (!node.querySelector(BLOCKS) || node.matches('tr')) {
      lines.push(lineOf(node, node.outerHTML));
      continue;
    }
    const shell = (node.cloneNode(false) as Element).outerHTML;
    const [start, close] = [shell.slice(0, shell.lastIndexOf('</')), shell.slice(shell.lastIndexOf('</'))];
    lines.push({ key: MARK + start, markup: start }, ...linesOf(node), { key: MARK + close, markup: close });
  }
  end();
  return lines;
}

function lineOf(element: Element, markup: string): Line {
  const pictures = [...element.querySelectorAll('img')].map((picture) => picture.getAttribute('src'));
  const words = (element.textContent ?? '').replace(/\s+/g, ' ').trim();
  return { key: [words, ...pictures].join(MARK), markup };
}
