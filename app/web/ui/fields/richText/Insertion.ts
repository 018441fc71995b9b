import { cleanInserted } from './cleanInserted.ts';
import { runCommand } from './commands.ts';
import type { EditableFrame } from './EditableFrame.ts';
import type { History } from './History.ts';
import { addsCells } from './inputs.ts';
import { colorsAt } from './insertedColors.ts';
import { besideInLine, isBlock, isElement, isText, withBlanks } from './nodes.ts';

export interface InsertionHost {
  /** What was pasted or dropped is about to get into the text: nothing in `content` has loaded yet. `transfer` holds its other formats. */
  beforeInsert(content: HTMLElement, transfer: DataTransfer): void;
  /** What was pasted or dropped is in the text. */
  inserted(): void;
}

/** They show without words. */
const SHOWN = 'img, br, hr, table';
const BLOCK = 'p, div, table, ul, ol, dl, pre, blockquote, hr, h1, h2, h3, h4, h5, h6';
const LETTER_STYLE = /^(?:color|background-color|font|letter|text-(?:decoration|transform|wrap)|white-space)/;
const IN_LINE = 'a, b, em, font, i, s, span, strong, u';

/** Puts what was pasted or dropped into the text of a frame, where the browser would do it wrong. */
export class Insertion {
  readonly #frame: EditableFrame;
  readonly #host: InsertionHost;
  readonly #history: History;

  constructor(frame: EditableFrame, host: InsertionHost, history: History) {
    this.#frame = frame;
    this.#host = host;
    this.#history = history;
  }

  /** Takes the event from the browser, unless that does it right. */
  take(event: InputEvent, transfer: DataTransfer, body: HTMLElement): void {
    const [place = this.#frame.range] = event.getTargetRanges();
    const markup = transfer.getData('text/html');
    const lines = transfer.getData('text/plain').split(/\r?\n/);
    if (!place || !(markup || (lines.length > 1 && addsCells(place.startContainer)))) return;
    event.preventDefault();
    const { startContainer, startOffset, endContainer, endOffset } = place;
    this.#frame.selection?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
    if (markup) this.#insertMarkup(cleanInserted(markup, colorsAt(startContainer)), transfer, body);
    else this.#insertLines(lines, body);
  }

  #insertMarkup(content: HTMLElement, transfer: DataTransfer, body: HTMLElement): void {
    this.#host.beforeInsert(content, transfer);
    removeEmptyEnd(content);
    if (!content.hasChildNodes()) return;
    if (isInLine(this.#previous) || isInLine(this.#next)) unwrapOnlyParagraph(content);
    const lineBreak = this.#lineBreak;
    this.#history.recordAnnounced(() => {
      this.#keepBlankBehind();
      if (hasTableAtEnd(content)) this.#insertTable(content, body);
      else this.#insertBlocks(content, body);
      // Firefox leaves the paragraph of an empty line behind what has taken its place
      const rest = lineBreak?.parentElement;
      if (rest?.localName !== 'p' || lineBreak?.previousSibling) return;
      if (!rest.contains(this.#frame.range?.endContainer ?? null)) (lineBreak?.nextSibling ? lineBreak : rest).remove();
    });
    // set anew, the caret is behind a link at the end; Firefox would write on in it
    this.#frame.selection?.collapseToEnd();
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

  #insertBlocks(content: HTMLElement, { ownerDocument }: HTMLElement): void {
    const lineBreak = this.#lineBreak;
    const isEmptyLine = lineBreak && !isInLine(this.#previous);
    // the next word would be glued to the last one
    const lastWords = isInLine(this.#next) ? undefined : wordsAtEnd(content);
    if (lastWords) lastWords.data = lastWords.data.replace(/\s+$/, '\u00a0');
    runCommand(ownerDocument, 'insertHTML', content.innerHTML);
    // Firefox leaves the line break of an empty line behind the blocks that have taken its place
    const before = isEmptyLine && lineBreak.previousSibling;
    if (before && before.nodeName !== 'BR' && !isInLine(before)) lineBreak.remove();
  }

  /** The caret would get into the last cell, or in front of the next line's words. So a letter keeps its place. */
  #insertTable(content: HTMLElement, { ownerDocument }: HTMLElement): void {
    runCommand(ownerDocument, 'insertText', '-');
    const { range, selection } = this.#frame;
    if (!range || !isText(range.startContainer)) return;
    const letter = range.startContainer.splitText(range.startOffset - 1);
    selection?.collapse(letter, 0);
    while (isText(content.lastChild)) content.lastChild.remove(); // blanks, which Firefox would join to the letter
    runCommand(ownerDocument, 'insertHTML', content.innerHTML);
    selection?.setBaseAndExtent(letter, 0, letter, 1);
    runCommand(ownerDocument, 'delete');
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
      selection?.setBaseAndExtent(letter, 0, letter, 1);
      const last = withBlanks(lines.at(-1) ?? '');
      if (last) runCommand(ownerDocument, 'insertText', last);
      else {
        // an empty line at the end of a cell shows only with a second break, which the browser adds
        letter.previousSibling?.remove();
        runCommand(ownerDocument, 'insertLineBreak');
      }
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
  if (content.childNodes.length > 1 || !block?.matches('p, div:not([data-frozen])') || block.querySelector(BLOCK))
    return;
  const { style } = block as HTMLElement; // by its name
  // Chromium would make a paragraph of each line
  if (style.whiteSpace.startsWith('pre')) block.innerHTML = block.innerHTML.replaceAll('\n', '<br>');
  const words = content.ownerDocument.createElement('span');
  words.append(...block.childNodes);
  for (const name of style) if (LETTER_STYLE.test(name)) words.style.setProperty(name, style.getPropertyValue(name));
  content.replaceChildren(...(words.style.length > 0 ? [words] : words.childNodes));
}

/** The last words of what will go on in the line of the caret. */
function wordsAtEnd({ lastChild }: Node): Text | undefined {
  if (isText(lastChild)) return lastChild;
  return isElement(lastChild) && lastChild.matches(IN_LINE) ? wordsAtEnd(lastChild) : undefined;
}

/** A selection often reaches into the next block without a word of it, and the next letters would get in there. */
function removeEmptyEnd(content: HTMLElement): void {
  const lineEnd = content.querySelector(':scope > .Apple-interchange-newline');
  lineEnd?.remove();
  for (let last = content.lastChild; isElement(last) && isEmpty(last); last = content.lastChild) last.remove();
  if (lineEnd && !hasTableAtEnd(content)) content.append(lineEnd);
}

function isEmpty(element: HTMLElement): boolean {
  const words = element.textContent ?? '';
  // a blank in a line was copied like any letter
  return !(element.matches(IN_LINE) ? words : words.trim()) && !element.matches(SHOWN) && !element.querySelector(SHOWN);
}

function hasTableAtEnd(content: Node): boolean {
  let { lastChild } = content;
  while (isText(lastChild) && /^[ \t\r\n]*$/.test(lastChild.data)) lastChild = lastChild.previousSibling;
  return isElement(lastChild) && (lastChild.localName === 'table' || hasTableAtEnd(lastChild));
}
