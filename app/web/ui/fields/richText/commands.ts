import { environment } from '../../environment.ts';
import { elementAt, isElement } from './nodes.ts';

/** The browser's editing commands. They are deprecated without a successor, so only this file calls them. */
export type Command =
  | (typeof LETTER_FORMATS)[number]
  | 'backColor'
  | 'insertUnorderedList'
  | 'insertOrderedList'
  | 'indent'
  | 'outdent'
  | 'insertParagraph'
  | 'insertLineBreak'
  | 'insertText'
  | 'delete'
  | 'insertHTML';

/** The formats that can be chosen for the next letter, with the caret alone. */
const LETTER_FORMATS = [
  'bold',
  'italic',
  'underline',
  'strikeThrough',
  'subscript',
  'superscript',
  'foreColor',
  'fontName',
  'fontSize',
] as const;

/** What changes whole lines. */
const LINE_COMMANDS: readonly Command[] = ['insertUnorderedList', 'insertOrderedList', 'indent', 'outdent'];

/** As Chromium writes it. */
const INDENT_STYLE = 'margin: 0 0 0 40px; border: none; padding: 0px;';

export function runCommand(doc: Document, command: Command, value?: string): void {
  const selection = doc.getSelection();
  if (!selection?.isCollapsed || !LINE_COMMANDS.includes(command)) {
    execute(doc, command, value);
    return;
  }
  keepLetterFormats(doc, () => {
    // Chromium would move a caret to the front of the line, but leaves a selection where it is
    selection.modify('extend', 'backward', 'lineboundary');
    const words = wordsIn(selection);
    execute(doc, command);
    // Firefox leaves a caret between elements, as after a paste, behind the new list
    const isBetween = words !== '' && isElement(selection.getRangeAt(0).endContainer);
    if (isBetween || wordsIn(selection) !== words) selectFromLineStart(selection, words.length);
    selection.collapseToEnd();
  });
}

function wordsIn(selection: Selection): string {
  return selection.getRangeAt(0).toString();
}

/** In a table, Chromium counts the gaps between cells as letters, and its selection is then off by one. */
function selectFromLineStart(selection: Selection, length: number): void {
  selection.collapseToStart();
  selection.modify('move', 'backward', 'lineboundary');
  for (let step = 0; step < length && wordsIn(selection).length < length; step++) {
    selection.modify('extend', 'forward', 'character');
  }
}

function execute(doc: Document, command: Command, value?: string): void {
  const quotes = new Set<Element>(command === 'indent' ? doc.querySelectorAll('blockquote') : []);
  // Safari raises `beforeinput` for commands, too, and they would be taken for the user's own input
  doc.addEventListener('beforeinput', stopEvent, { capture: true });
  doc.execCommand(command, false, value);
  doc.removeEventListener('beforeinput', stopEvent, { capture: true });
  if (command.endsWith('List')) joinToNeighbours(doc);
  if (LINE_COMMANDS.includes(command)) replaceParagraphs(doc);
  if (command !== 'indent') return;
  // Firefox indents by a quote like those of mails
  for (const quote of doc.querySelectorAll('blockquote:not([class], [style])')) {
    if (!quotes.has(quote)) quote.setAttribute('style', INDENT_STYLE);
  }
}

function stopEvent(event: Event): void {
  event.stopImmediatePropagation();
}

/** Chromium joins a new list to those beside it. In Firefox each would stay alone, and begin with 1. */
function joinToNeighbours(doc: Document): void {
  const selection = doc.getSelection();
  const list = elementAt(selection?.anchorNode)?.closest('ol, ul');
  const { parentElement } = list ?? {};
  if (!selection || !list || !parentElement) return;
  // the block of the former line may still be around the list
  const block = parentElement.localName === 'div' && parentElement.childNodes.length === 1 ? parentElement : list;
  const { nextSibling, previousSibling } = block;
  if (![previousSibling, nextSibling].some((node) => node?.nodeName === list.nodeName)) return;
  keepSelection(selection, () => {
    block.replaceWith(list);
    joinToNext(list);
    if (previousSibling) joinToNext(previousSibling);
  });
}

/** Chromium puts lists and indents into paragraphs, where no parser leaves them: others would see them without its look. */
function replaceParagraphs(doc: Document): void {
  const selection = doc.getSelection();
  if (!selection) return;
  keepSelection(selection, () => {
    for (const paragraph of doc.querySelectorAll('p:has(ul, ol, blockquote)')) {
      const block = doc.createElement('div');
      for (const { name, value } of paragraph.attributes) block.setAttribute(name, value);
      block.append(...paragraph.childNodes);
      paragraph.replaceWith(block);
    }
  });
}

/** Makes a change that moves selected nodes. */
function keepSelection(selection: Selection, change: () => void): void {
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
  change();
  if (anchorNode && focusNode) selection.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset);
}

/** If two lists of a kind follow each other, they become one. */
export function joinToNext(list: Node): void {
  const next = list.nextSibling;
  if (!isElement(list) || !list.matches('ol, ul') || !isElement(next) || next.localName !== list.localName) return;
  list.append(...next.childNodes);
  next.remove();
}

/**
 * Makes a change that sets the caret anew. Browsers then forget what was chosen for the next letter. `isElsewhere`: the
 * caret leaves its text, whose own formats stay behind. `hasOtherSize`: the next letter wasn't to have the size of those
 * beside it.
 */
export function keepLetterFormats(doc: Document, change: () => void, isElsewhere = false, hasOtherSize = false): void {
  // Firefox would colour the whole block
  const formats = environment.isFirefox ? LETTER_FORMATS : ([...LETTER_FORMATS, 'backColor'] as const);
  const read = () =>
    formats.map(
      (format) =>
        (format === 'foreColor' && colorAroundLink(doc)) || commandValue(doc, format) || commandState(doc, format),
    );
  const chosen = read();
  const size = sizeAt(doc);
  if (isElsewhere) forgetChosen(doc);
  const own = isElsewhere ? read() : [];
  change();
  const left = read();
  // 12 to 14 px are one step of the scale that the command knows
  if (hasOtherSize || sizeAt(doc) !== size) left[formats.indexOf('fontSize')] = undefined;
  for (const [index, format] of formats.entries()) {
    if (chosen[index] === left[index] || chosen[index] === own[index]) continue;
    // Chromium ignores the transparent ground that it reports
    runCommand(doc, format, String(chosen[index]).replace('rgba(0, 0, 0, 0)', 'initial'));
  }
}

function sizeAt(doc: Document): string | undefined {
  const place = elementAt(doc.getSelection()?.anchorNode);
  return place && getComputedStyle(place).fontSize;
}

/** Letters that are written behind a link don't get its colour. */
function colorAroundLink(doc: Document): string | undefined {
  const around = elementAt(doc.getSelection()?.anchorNode)?.closest('a')?.parentElement;
  return around ? getComputedStyle(around).color : undefined;
}

export function forgetChosen(doc: Document): void {
  const selection = doc.getSelection();
  if (!selection?.rangeCount) return;
  const range = selection.getRangeAt(0);
  selection.removeAllRanges();
  selection.addRange(range);
}

/** Known by its input events: they hold only markup that the browser has made, and can't be given anything else. */
export function isSafari(): boolean {
  return !new InputEvent('beforeinput', { dataTransfer: new DataTransfer() }).dataTransfer;
}

/** Whether a command is on at the selection; undefined when the browser can't say. */
export function commandState(doc: Document, command: Command): boolean | undefined {
  return orNothing(() => doc.queryCommandState(command));
}

export function commandValue(doc: Document, command: Command): string | undefined {
  return orNothing(() => doc.queryCommandValue(command));
}

function orNothing<T>(query: () => T): T | undefined {
  try {
    return query();
  } catch {
    return undefined;
  }
}
