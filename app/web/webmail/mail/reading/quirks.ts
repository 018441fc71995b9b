import './quirks.css';

/** Blocks in which old mails put their spacers and sliced pictures. */
const BLOCKS = 'td, th, div, p, center';
/** A no-break space is text. */
const TEXT = /[^ \t\n\r\f]/;

/**
 * Old table mails were made for the browsers' quirks mode, but the page is in standards mode. `quirks.css` brings back
 * what they rely on; this marks elements that no selector can find. The letter must be in the page.
 */
export function markQuirks(letter: HTMLElement): void {
  for (const part of letter.querySelectorAll<HTMLElement>('.quirks')) {
    const { color } = getComputedStyle(part.matches('.ownBody') ? (part.firstElementChild ?? part) : part);
    part.style.setProperty('--body-color', color);
  }
  markTextless(letter);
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

/** In the old modes an element adds to the height of a line only with text of its own: a large `font` around small text doesn't. */
function markTextless(letter: HTMLElement): void {
  const hasLineHeight = (element: Element, value: string) => getComputedStyle(element).lineHeight === value;
  const normal = [...letter.querySelectorAll<HTMLElement>(':is(.quirks, .limitedQuirks) *')].filter((element) =>
    hasLineHeight(element, 'normal'),
  );
  for (const element of normal) {
    if (!element.firstElementChild || element.matches('table, tbody, tr, li') || needsOwnLine(element)) continue;
    element.toggleAttribute('data-textless', true);
    element.style.lineHeight = '0'; // also against a `font` in the mail's own styles
  }
  // where the mail says `inherit`, lines of text would overlap
  const collapsed = normal.filter((element) => !element.hasAttribute('data-textless') && hasLineHeight(element, '0px'));
  for (const element of collapsed) element.style.setProperty('line-height', 'normal', 'important');
}

/** Text and empty lines take their height from the element around them. */
function needsOwnLine(element: Element): boolean {
  return [...element.childNodes].some((node) =>
    node instanceof Text ? TEXT.test(node.data) : node.nodeName === 'BR' && !endsText(node),
  );
}

function endsText(lineBreak: Node): boolean {
  let node = lineBreak.previousSibling;
  while (node) {
    if (node instanceof Text) {
      if (TEXT.test(node.data)) return true;
      node = node.previousSibling;
    } else if (node instanceof Element && getComputedStyle(node).display === 'inline') node = node.lastChild;
    else return false;
  }
  return false;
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
