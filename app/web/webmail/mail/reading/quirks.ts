import './quirks.css';

/** Blocks in which old mails put their spacers and sliced pictures. */
const BLOCKS = 'td, th, div, p, center';
/** A no-break space is text. */
const TEXT = /[^ \t\n\r\f]/;

/**
 * Old table mails were made for the browsers' quirks mode, and stand in a page in standards mode. `quirks.css` brings back
 * what they rely on; this marks what no selector can find. The letter stands in the page.
 */
export function markQuirks(letter: HTMLElement): void {
  for (const part of letter.querySelectorAll<HTMLElement>('.quirks')) {
    const { color } = getComputedStyle(part.matches('.ownBody') ? (part.firstElementChild ?? part) : part);
    part.style.setProperty('--body-color', color);
  }
  const pictures = [...letter.querySelectorAll(':is(.quirks, .limitedQuirks) img')];
  for (const picture of pictures) if (isSpacerLine(picture)) picture.classList.add('spacerLine');
  for (const block of new Set(pictures.map((picture) => picture.closest(BLOCKS)))) {
    if (!block || TEXT.test(block.textContent)) continue;
    block.classList.add('picturesOnly');
    for (const lineBreak of block.querySelectorAll('br')) {
      if (!lineBreak.previousElementSibling?.matches(':not(br)')) lineBreak.classList.add('emptyLine');
    }
  }
}

/** A narrow picture alone in its line, which puts a few pixels between two lines of text. */
function isSpacerLine(picture: Element): boolean {
  if (!/^\d$/.test(picture.getAttribute('width') ?? '')) return false;
  const neighbour = (way: 'previousSibling' | 'nextSibling') => {
    let node = picture[way];
    while (node instanceof Text && !TEXT.test(node.data)) node = node[way];
    return node?.nodeName;
  };
  return neighbour('nextSibling') === 'BR' && (neighbour('previousSibling') ?? 'BR') === 'BR';
}
