import { keepReadableColors, type PlaceColors } from './insertedColors.ts';
import { parsePassive } from './passiveMarkup.ts';
import { textMarkup } from './textMarkup.ts';

/** In a text they make no sense, or would not work. */
const UNWANTED =
  'title, template, noscript, input, select, textarea, svg, canvas, audio, video, datalist, progress, meter';
/** Blanks between the parts of these are never shown. */
const SCAFFOLD = /^(?:table|thead|tbody|tfoot|tr|colgroup|ul|ol|dl)$/;
const KEEPS_BLANKS = 'pre, [style*="white-space: pre"]';
/** They lead nowhere from the recipient's computer, or run something. */
const DEAD_LINK = /^(?:javascript|vbscript|data|blob|[\w-]+-extension):$/;
/** Whatever is no mere words in a line. */
const NO_WORDS = ':not(a, b, br, em, font, i, s, span, strike, strong, sub, sup, u)';
/** It says nothing of gaps above paragraphs that have none, where browsers would make one. */
const WITHOUT_GAPS = /<meta name="generator" content="(?:Libre|Open)Office/;
const MARKER = /^(?:Start|End)Fragment$/;
/** Not every mail program shows these elements so, and browsers would put the next letters into them. */
const LOOKS = `
mark { background-color: yellow } code, kbd, samp, tt { font-family: monospace } cite, dfn, var { font-style: italic }
del { text-decoration: line-through } ins { text-decoration: underline }
small { font-size: smaller } big { font-size: larger }`;

/**
 * What was copied or dragged, as it may get into a text. Browsers hand over whole pieces of pages: players, drawings and
 * the controls of forms give way to what can be read of them, and a link to a script leads nowhere.
 */
export function cleanInserted(markup: string, place?: PlaceColors): HTMLElement {
  const gaps = WITHOUT_GAPS.test(markup) ? 'p, h1 { margin-top: 0 }' : '';
  const body = parsePassive(`<style>${LOOKS} ${gaps}</style>${markup}`);
  moveRulesIntoElements(body);
  for (const element of body.querySelectorAll(UNWANTED)) element.replaceWith(readableText(element));
  cutOutFragment(body);
  body.replaceChildren(textMarkup(body));
  removeIndents(body);
  unwrapOnlyCell(body);
  const items = body.querySelectorAll(':scope > li');
  // Firefox hands over the items of a list without the list
  if (items.length > 0) {
    const list = body.ownerDocument.createElement('ul');
    items[0].before(list);
    list.append(...items);
  }
  for (const link of body.querySelectorAll<HTMLAnchorElement>('a[href], area[href]')) {
    if (DEAD_LINK.test(link.protocol)) link.removeAttribute('href');
  }
  keepReadableColors(body, place);
  // Chromium drops a span at the very front, with its colour and font, in a list, a table or a heading
  if (body.firstChild?.nodeName === 'SPAN') body.prepend(body.ownerDocument.createElement('span'));
  return body;
}

/** The picture, if nothing else was copied. */
export function onlyPicture(content: HTMLElement): HTMLImageElement | undefined {
  const pictures = content.querySelectorAll('img');
  return pictures.length === 1 && !content.textContent?.trim() ? pictures[0] : undefined;
}

/** The style rules of a pasted document would act on the whole text, and on the mail that quotes it. */
export function moveRulesIntoElements(body: HTMLElement): void {
  const rules: [weight: number, selector: string, declarations: string][] = [];
  for (const element of body.querySelectorAll('style')) {
    element.remove();
    if (!matchMedia(element.media).matches) continue;
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(element.textContent ?? '');
    for (const rule of sheet.cssRules) {
      if (!(rule instanceof CSSStyleRule) || rule.style.length === 0) continue;
      const { selectorText, style } = rule;
      // a comma in quotes, brackets or an escape divides nothing
      const selectors = /["(\\]/.test(selectorText) ? [selectorText] : selectorText.split(',');
      for (const selector of selectors) rules.push([weightOf(selector), selector, style.cssText]);
    }
  }
  const styles = new Map<Element, string>();
  for (const [, selector, declarations] of rules.sort(([one], [other]) => one - other)) {
    for (const element of body.querySelectorAll(selector)) {
      styles.set(element, (styles.get(element) ?? '') + declarations);
    }
  }
  const { style } = body.ownerDocument.createElement('p');
  const merged = new Map<string, string>();
  for (const [element, declarations] of styles) {
    const all = declarations + (element.getAttribute('style') ?? '');
    if (!merged.has(all)) {
      style.cssText = all;
      merged.set(all, style.cssText);
    }
    element.setAttribute('style', merged.get(all) ?? '');
  }
}

/** By how much a rule with this selector precedes others: the ids count first, then the classes, then the elements. */
function weightOf(selector: string): number {
  const count = (parts: RegExp) => selector.match(parts)?.length ?? 0;
  return 10_000 * count(/#/g) + 100 * count(/[.[]|(?<!:):(?!:)/g) + count(/(?<![-\w.#:[])[a-z]/gi);
}

/** Some programs hand over the document around what was copied, and mark that by comments. */
function cutOutFragment(body: HTMLElement): void {
  const walker = body.ownerDocument.createTreeWalker(body, NodeFilter.SHOW_COMMENT);
  const comments: Comment[] = [];
  while (walker.nextNode()) comments.push(walker.currentNode as Comment); // the walker shows nothing else
  const [start, end] = comments.filter(({ data }) => MARKER.test(data));
  if (start && end) {
    const outside = body.ownerDocument.createRange();
    outside.selectNodeContents(body);
    outside.setStartAfter(end);
    outside.deleteContents();
    outside.selectNodeContents(body);
    outside.setEndBefore(start);
    outside.deleteContents();
  }
  for (const comment of comments) comment.remove();
  body.normalize();
}

/**
 * One cell of a spreadsheet is copied for its words, which go on with the user's sentence. Spreadsheets describe their
 * columns; without that it is a box around a text, as in signatures.
 */
function unwrapOnlyCell(body: HTMLElement): void {
  const [cell, ...others] = body.querySelectorAll('td, th');
  if (!cell || others.length > 0 || !body.querySelector('col, colgroup')) return;
  if (cell.textContent !== body.textContent || cell.querySelector(NO_WORDS)) return;
  for (const format of cell.querySelectorAll(':not(a, br)')) format.replaceWith(...format.childNodes);
  body.replaceChildren(...cell.childNodes);
}

/** The caret would stand among these blanks, not behind the last word. */
function removeIndents(body: HTMLElement): void {
  const walker = body.ownerDocument.createTreeWalker(body, NodeFilter.SHOW_TEXT);
  const blanks: Text[] = [];
  while (walker.nextNode()) {
    const text = walker.currentNode as Text; // the walker shows nothing else
    const isAtEdge =
      text.parentNode === body && !(text.previousSibling && text.nextSibling) && text.data.includes('\n');
    if ((isAtEdge || SCAFFOLD.test(text.parentElement?.localName ?? '')) && /^[ \t\n\r]*$/.test(text.data))
      blanks.push(text);
  }
  for (const text of blanks) text.remove();
  walker.currentNode = body;
  const first = walker.nextNode() as Text | null;
  // Chromium would show a line break at the front of the first paragraph as a blank
  const block = first?.parentElement;
  if (first && block && block !== body && !block.closest(KEEPS_BLANKS)) {
    first.data = first.data.replace(/^\n[ \t\n]*/, '');
  }
}

/** What can be read of an unwanted element: the text that a selection or a text area shows. */
function readableText(element: Element): string {
  if (element.localName === 'textarea') return element.textContent ?? '';
  return [...element.querySelectorAll('option:checked')].map(({ textContent }) => textContent).join(', ');
}
