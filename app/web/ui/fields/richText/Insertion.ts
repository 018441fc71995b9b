import { environment } from '../../environment.ts';
import { cleanInserted } from './cleanInserted.ts';
import { commandValue, forgetChosen, isSafari, keepLetterFormats, runCommand } from './commands.ts';
import type { EditableFrame } from './EditableFrame.ts';
import type { History } from './History.ts';
import { blockAround } from './inputs.ts';
import { colorsAt } from './insertedColors.ts';
import { besideInLine, elementAt, isBlock, isElement, isText, withBlanks } from './nodes.ts';

export interface InsertionHost {
  /** The markup for files that came without any; empty leaves them to the browser. */
  markupOf(files: FileList): string;
  /** What was pasted or dropped is about to get into the text: nothing in `content` has loaded yet. `transfer` holds its other formats. */
  beforeInsert(content: HTMLElement, transfer: DataTransfer): void;
  /** What was pasted or dropped is in the text. */
  inserted(): void;
}

/** They show without words. */
const SHOWN = 'img, br, hr, table';
const BLOCK = 'p, div, table, ul, ol, dl, pre, blockquote, hr, h1, h2, h3, h4, h5, h6';
/** Lines below would go on with the look of these. */
const OWN_LOOK =
  'table, ul, ol, dl, pre, blockquote, center, h1, h2, h3, h4, h5, h6, ' +
  ':is(p, div):is([align], [style*="border"], [style*="background"], [style*="align: center"], [style*="align: right"])';
/** Here browsers make a block of each plain line. Elsewhere they tear cells and quotes, or misplace the caret. */
const PLAIN_LINE = 'body, body > div:not([style]), li:not(:has(a)), li:not(:has(a)) > *';
const PARAGRAPH = 'p, pre, h1, h2, h3, h4, h5, h6, div:not([data-frozen])';
const LETTER_STYLE = /^(?:color|background-color|font|letter|text-(?:decoration|transform|wrap)|white-space)/;
const IN_LINE = 'a, b, em, font, i, s, span, strong, u';
/** By this Chromium knows a line that was copied with its end. */
const LINE_END = environment.isFirefox ? '' : '<br class="Apple-interchange-newline">';

/** Puts what was pasted or dropped into the text of a frame, where the browser would do it wrong. */
export class Insertion {
  readonly #frame: EditableFrame;
  readonly #host: InsertionHost;
  readonly #history: History;
  /**
   * The name that Chromium has for the size of a text without one of its own. The first letter behind what was pasted
   * gets it written down.
   */
  #plainSize: string | undefined;

  constructor(frame: EditableFrame, host: InsertionHost, history: History) {
    this.#frame = frame;
    this.#host = host;
    this.#history = history;
  }

  /** Takes the event from the browser, unless that does it right. */
  take(
    event: InputEvent,
    transfer: DataTransfer,
    body: HTMLElement,
    place: AbstractRange | undefined = this.#frame.range,
  ): void {
    const text = transfer.getData('text/plain');
    const markup = transfer.getData('text/html') || (text ? '' : this.#host.markupOf(transfer.files));
    const lines = text.split(/\r?\n/);
    // Safari would make markup also of a single line
    const isLeft = lines.length > 1 ? elementAt(place?.startContainer)?.matches(PLAIN_LINE) : !text || !isSafari();
    if (!place || (!markup && isLeft)) return;
    event.preventDefault();
    const { startContainer, startOffset, endContainer, endOffset } = place;
    // a caret that is set anew forgets the look that a paste before has chosen for it
    if (!place.collapsed || event.inputType === 'insertFromDrop') {
      this.#frame.selection?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
    }
    if (markup) {
      const block = blockAround(startContainer) ?? body; // browsers end the formats in the line before what they insert
      this.#insertMarkup(cleanInserted(markup, colorsAt(block)), transfer, body);
    } else this.#insertLines(lines, body);
  }

  /** Text that has no size of its own may be read in another one, and the letters that were just typed go with it. */
  dropPlainSize(typed: string | undefined): void {
    const { range, selection } = this.#frame;
    const { startContainer: text, startOffset } = range ?? {};
    if (!this.#plainSize || !isText(text)) return;
    const font = text.parentElement?.closest(`font[size="${this.#plainSize}"]`);
    this.#plainSize = undefined;
    if (!font || font.textContent?.length !== typed?.length) return;
    this.#history.announce('typing', true);
    font.removeAttribute('size');
    if (font.attributes.length === 0) font.replaceWith(...font.childNodes);
    selection?.collapse(text, startOffset);
  }

  #insertMarkup(content: HTMLElement, transfer: DataTransfer, body: HTMLElement): void {
    const { ownerDocument } = body;
    this.#host.beforeInsert(content, transfer);
    const hasLineEnd = removeEmptyEnd(content);
    if (!content.hasChildNodes()) return;
    const isSentence = isInLine(this.#previous) || isInLine(this.#next);
    if (isSentence && (!hasLineEnd || environment.isFirefox)) unwrapOnlyParagraph(content);
    const lineBreak = this.#lineBreak;
    const place = this.#frame.range?.startContainer ?? body;
    let plainSize = this.#plainSize;
    const insert = () => {
      plainSize = plainSizeAt(place) ?? plainSize;
      this.#keepBlankBehind();
      if (endsAbove(content, place, hasLineEnd)) this.#insertAbove(content, body);
      else this.#insertBlocks(content, body, hasLineEnd, formatsAt(place));
    };
    this.#history.recordAnnounced(() => {
      // what is written next has the look of the text before
      if (environment.isFirefox) insert();
      else keepLetterFormats(ownerDocument, insert, false, this.#plainSize !== undefined);
      // Firefox leaves the paragraph of an empty line behind what has taken its place
      const rest = lineBreak?.parentElement;
      if (rest?.localName !== 'p' || lineBreak?.previousSibling) return;
      if (!rest.contains(this.#frame.range?.endContainer ?? null)) (lineBreak?.nextSibling ? lineBreak : rest).remove();
    });
    this.#plainSize = plainSize;
    this.#frame.scrollToCaret();
    this.#host.inserted();
  }

  /** Once the word before it is replaced, Chromium would drop a single blank in front of a format or a link. */
  #keepBlankBehind(): void {
    const { endContainer, endOffset = 0 } = this.#frame.range ?? {};
    if (isText(endContainer) && endContainer.data.slice(endOffset) === ' ') {
      endContainer.replaceData(endOffset, 1, '\u00a0');
    }
  }

  #insertBlocks(
    content: HTMLElement,
    { ownerDocument }: HTMLElement,
    hasLineEnd: boolean,
    formats: readonly HTMLElement[],
  ): void {
    const lineBreak = this.#lineBreak;
    const isEmptyLine = lineBreak && !isInLine(this.#previous);
    // Firefox would write on with the colours and font of the paragraph
    const { lastChild } = content;
    if (isElement(lastChild) && lastChild.matches('p, div') && environment.isFirefox) moveLookToWords(lastChild);
    // the next word would be glued to the last one
    const lastWords = isInLine(this.#next) ? undefined : wordsAtEnd(content);
    if (lastWords) lastWords.data = lastWords.data.replace(/\s+$/, '\u00a0');
    runCommand(ownerDocument, 'insertHTML', content.innerHTML + (hasLineEnd ? LINE_END : ''));
    if (environment.isFirefox) {
      this.#goOnIn(formats);
      if (hasLineEnd) runCommand(ownerDocument, 'insertParagraph');
    }
    // Firefox leaves the line break of an empty line behind the blocks that have taken its place
    const before = isEmptyLine && lineBreak.previousSibling;
    if (before && before.nodeName !== 'BR' && !isInLine(before)) lineBreak.remove();
  }

  /** The caret would get into the last cell or item, or in front of the next line's words. So a letter keeps its place. */
  #insertAbove(content: HTMLElement, { ownerDocument }: HTMLElement): void {
    runCommand(ownerDocument, 'insertText', '-');
    const { range, selection } = this.#frame;
    if (!range || !isText(range.startContainer)) return;
    const text = range.startContainer;
    const letter = text.splitText(range.startOffset - 1);
    // in a cell, Chromium would drop the blank that ends the line now
    if (text.data.endsWith(' ')) text.replaceData(text.length - 1, 1, '\u00a0');
    selection?.collapse(letter, 0);
    while (isText(content.lastChild)) content.lastChild.remove(); // blanks, which Firefox would join to the letter
    const lineEnd = endsWith(content, isTable) ? '' : LINE_END;
    runCommand(ownerDocument, 'insertHTML', content.innerHTML + lineEnd);
    selection?.setBaseAndExtent(letter, 0, letter, 1);
    runCommand(ownerDocument, 'delete');
  }

  /** Firefox would write on in the last format or link of what was inserted, but writes into empty ones, too. */
  #goOnIn(formats: readonly HTMLElement[]): void {
    const { range, selection } = this.#frame;
    if (!range) return;
    const last = formatEndedBy(range);
    if (last) range.setStartAfter(last);
    for (const format of formats) {
      range.insertNode(format);
      range.selectNodeContents(format);
    }
    selection?.collapse(range.startContainer, range.startOffset);
  }

  get #previous(): ChildNode | null {
    return besideInLine(this.#frame.range, 'previousSibling');
  }

  get #next(): ChildNode | null {
    return besideInLine(this.#frame.range, 'nextSibling');
  }

  get #lineBreak(): ChildNode | undefined {
    const next = this.#next;
    return next?.nodeName === 'BR' ? next : undefined;
  }

  /** Not by a command for each line, whose time grows with the lines before it. */
  #insertLines(lines: readonly string[], { ownerDocument }: HTMLElement): void {
    const fragment = ownerDocument.createDocumentFragment();
    for (const line of lines.slice(0, -1)) fragment.append(withBlanks(line), ownerDocument.createElement('br'));
    this.#history.record(() => {
      // the browser replaces the selection by a letter with the format of this place, which keeps the last line's place
      runCommand(ownerDocument, 'insertText', '-');
      const { range, selection } = this.#frame;
      if (!range || !isText(range.startContainer)) return;
      const letter = range.startContainer.splitText(range.startOffset - 1);
      letter.before(fragment);
      // not by a command, by which Firefox would take the line break in front along
      const last = withBlanks(lines.at(-1) ?? '').replace(/ $/, '\u00a0');
      letter.data = (last + letter.data.slice(1)).replace(/^ /, '\u00a0');
      selection?.collapse(letter, last.length);
      // an empty line at the end, or above a block, shows only with a second break
      const next = this.#next;
      if (!last && (!next || isBlock(next))) letter.after(ownerDocument.createElement('br'));
    });
    this.#frame.scrollToCaret();
  }
}

function isInLine(node: Node | null): boolean {
  return node !== null && node.nodeName !== 'BR' && !isBlock(node);
}

/** In a sentence the words of one paragraph go on with it. Firefox would tear it apart. */
function unwrapOnlyParagraph(content: HTMLElement): void {
  const { firstElementChild: block } = content;
  if (content.childNodes.length > 1 || !block?.matches(PARAGRAPH) || block.querySelector(BLOCK)) return;
  const { style } = block as HTMLElement; // by its name
  // Chromium would make a paragraph of each line
  if (style.whiteSpace.startsWith('pre')) block.innerHTML = block.innerHTML.replaceAll('\n', '<br>');
  moveLookToWords(block as HTMLElement);
  // the empty span is for Chromium, as in `cleanInserted`
  content.replaceChildren(block.ownerDocument.createElement('span'), ...block.childNodes);
}

function moveLookToWords(block: HTMLElement): void {
  const words = block.ownerDocument.createElement('span');
  for (const name of letterStylesOf(block)) {
    words.style.setProperty(name, block.style.getPropertyValue(name));
    block.style.removeProperty(name);
  }
  if (words.style.length === 0) return;
  if (block.style.length === 0) block.removeAttribute('style');
  words.append(...block.childNodes);
  block.append(words);
}

function letterStylesOf({ style }: HTMLElement): string[] {
  return [...style].filter((name) => LETTER_STYLE.test(name));
}

/** The last words of what will go on in the line of the caret. */
function wordsAtEnd({ lastChild }: Node): Text | undefined {
  if (isText(lastChild)) return lastChild;
  return isElement(lastChild) && lastChild.matches(IN_LINE) ? wordsAtEnd(lastChild) : undefined;
}

/**
 * A selection often reaches into the next block without a word of it, and the next letters would get in there. Tells
 * whether it did, so that the end of the last line was copied along.
 */
function removeEmptyEnd(content: HTMLElement): boolean {
  const lineEnd = content.querySelector(':scope > .Apple-interchange-newline');
  lineEnd?.remove();
  let hasLineEnd = lineEnd !== null;
  for (let last = content.lastChild; isElement(last) && isEmpty(last); last = content.lastChild) {
    // Firefox has no other mark
    hasLineEnd ||= !last.matches(IN_LINE) && !last.textContent && environment.isFirefox;
    last.remove();
  }
  const { lastChild } = content;
  if (isElement(lastChild) && lastChild.matches('ul, ol')) hasLineEnd = removeEmptyEnd(lastChild) || hasLineEnd;
  return hasLineEnd;
}

function isEmpty(element: HTMLElement): boolean {
  const words = element.textContent ?? '';
  // a blank in a line was copied like any letter
  return !(element.matches(IN_LINE) ? words : words.trim()) && !element.matches(SHOWN) && !element.querySelector(SHOWN);
}

/** Whether the last block of what is inserted, or one around it, is like this. */
function endsWith(content: Node, isWanted: (block: HTMLElement) => boolean): boolean {
  let { lastChild } = content;
  while (isText(lastChild) && /^[ \t\r\n]*$/.test(lastChild.data)) lastChild = lastChild.previousSibling;
  return isElement(lastChild) && (isWanted(lastChild) || endsWith(lastChild, isWanted));
}

const isTable = (block: HTMLElement) => block.localName === 'table';

const hasOwnLook = (block: HTMLElement) =>
  block.matches(OWN_LOOK) ||
  (block.matches(BLOCK) &&
    [block.style.marginLeft, block.style.textIndent].some((indent) => Number.parseFloat(indent))) ||
  // Firefox can't write on without the font of a block that is around paragraphs
  (block.querySelector(BLOCK) !== null && letterStylesOf(block).length > 0 && environment.isFirefox);

/** Whether the user goes on in the line below what is inserted, not behind its last word. */
function endsAbove(content: HTMLElement, place: Node, hasLineEnd: boolean): boolean {
  const { lastElementChild: last } = content;
  const isItem = last?.matches('ul, ol') && elementAt(place)?.closest('li');
  return hasLineEnd ? endsWith(content, (block) => block.matches(BLOCK)) : !isItem && endsWith(content, hasOwnLook);
}

function plainSizeAt(place: Node): string | undefined {
  const { ownerDocument } = place;
  const [own, around] = [elementAt(place), blockAround(place)].map((at) => at && getComputedStyle(at).fontSize);
  if (own !== around || !ownerDocument) return undefined;
  forgetChosen(ownerDocument); // or it would be the size that the user has chosen for the next letter
  return commandValue(ownerDocument, 'fontSize');
}

/** Empty copies of the formats around a place, from the outermost on. A link would end the one that it got into. */
function formatsAt(place: Node): HTMLElement[] {
  const formats: HTMLElement[] = [];
  for (let at = elementAt(place); at && !isBlock(at); at = at.parentElement ?? undefined) {
    if (at.localName !== 'a') formats.unshift(at.cloneNode() as HTMLElement); // a copy of an element
  }
  return formats;
}

/** The outermost format in a line that ends where a range does. */
function formatEndedBy({ endContainer, endOffset }: Range): Node | undefined {
  if (endOffset < (isText(endContainer) ? endContainer.length : endContainer.childNodes.length)) return undefined;
  let at: Node = endContainer;
  while (at.parentNode && !at.nextSibling && !isBlock(at.parentNode)) at = at.parentNode;
  return isElement(at) && !isBlock(at) ? at : undefined;
}
