import { environment } from '../../environment.ts';
import { shortcutLetter } from '../../shortcuts.ts';
import { type Command, isSafari, joinToNext, keepLetterFormats, runCommand } from './commands.ts';
import type { EditableFrame } from './EditableFrame.ts';
import { History, type Run } from './History.ts';
import { Insertion, type InsertionHost } from './Insertion.ts';
import { changesLettersOnly, isInsertion, mayJoinLines, runOf } from './inputs.ts';
import {
  besideInLine,
  elementAt,
  isBlock,
  isElement,
  isText,
  itemBegunBy,
  looseLine,
  nodeBefore,
  nodesAround,
  topLevelOf,
} from './nodes.ts';

export interface EditingHost extends InsertionHost {
  isEditable(): boolean;
  /** These nodes, and what is in them, are about to change in more than their letters. */
  beforeChange(nodes: readonly Node[]): void;
  /** The text has changed; `elements` were added or have other attributes. */
  changed(elements: readonly Element[]): void;
  /** A command has run, which may change the format at the caret also without changing the text. */
  commandDone(): void;
}

/** A text before or after the selection, and its words before that was replaced. */
type TextBeside = [text: Text, words: string, isBefore: boolean];

const SHORTCUTS: Readonly<Record<string, Command | undefined>> = { b: 'bold', i: 'italic', u: 'underline' };

/** The one way by which the text of a frame changes: the browser's own edits, commands, scripts, undo and redo. */
export class TextEditing {
  readonly history: History;

  readonly #frame: EditableFrame;
  readonly #host: EditingHost;
  readonly #insertion: Insertion;
  /** After a command or a deletion the browser may hold a style ready, and wraps the next letter in it. */
  #mayHaveTypingStyle = false;
  /** Dragged text has left its place and not arrived yet. */
  #isMoving = false;
  /** Only for Safari, whose `beforeinput` names the place from which the dragged text came. */
  #dropPlace: Range | null = null;
  #isComposing = false;
  #beside: TextBeside[] = [];
  /** What the browser is about to insert. Chromium no longer tells it afterwards if that was pasted without its formats. */
  #typed: string | undefined;

  constructor(frame: EditableFrame, host: EditingHost) {
    this.#frame = frame;
    this.#host = host;
    this.history = new History({ beforeRevert: host.beforeChange, changed: host.changed });
    this.#insertion = new Insertion(frame, host, this.history);
  }

  /**
   * Starts to work on a new document. Listeners on its body run first; they keep an event by preventing its default.
   */
  attach(body: HTMLElement): void {
    const doc = body.ownerDocument;
    this.history.attach(body);
    this.#frame.listenIn(doc, 'keydown', (event) => event.defaultPrevented || this.#onKey(event));
    this.#frame.listenIn(doc, 'beforeinput', (event) => event.defaultPrevented || this.#onBeforeInput(event, body));
    this.#frame.listenIn(doc, 'paste', (event) => event.defaultPrevented || this.#onPaste(event, body));
    this.#frame.listenIn(doc, 'drop', ({ clientX, clientY }) => {
      this.#dropPlace = isSafari() ? doc.caretRangeFromPoint(clientX, clientY) : null;
    });
    this.#frame.listenIn(doc, 'compositionend', ({ data }) => {
      this.#isComposing = false;
      this.#insertion.dropPlainSize(data);
    });
    // before others: the history closes its step as soon as one listener has run
    this.#frame.listenIn(doc, 'input', (event) => this.#onInput(event), { capture: true });
  }

  edit(change: (range: Range, body: HTMLElement) => void, touched?: readonly Node[]): void {
    if (!this.#host.isEditable()) return;
    const { body, range } = this.#frame;
    if (!body || !range) return;
    this.#host.beforeChange(touched ?? nodesAround(body, range));
    this.#mayHaveTypingStyle = true;
    this.history.record(() => change(range, body));
    this.#host.commandDone();
  }

  execCmd(command: Command, value?: string): void {
    if (!this.#host.isEditable()) return;
    this.#frame.focus();
    this.edit((_, body) => runCommand(body.ownerDocument, command, value));
  }

  step(way: 'undo' | 'redo'): void {
    if (!this.#host.isEditable()) return;
    this.history[way]();
    this.#frame.scrollToCaret();
    this.#host.commandDone();
  }

  destroy(): void {
    this.history.destroy();
  }

  #onKey(event: KeyboardEvent): void {
    const letter = shortcutLetter(event);
    if (!letter || !this.#host.isEditable()) return;
    const command = event.shiftKey ? undefined : SHORTCUTS[letter];
    if (command) this.execCmd(command);
    else if (letter === 'z') this.step(event.shiftKey ? 'redo' : 'undo');
    else if (letter === 'y' && !environment.isMac) this.step('redo');
    else return;
    event.preventDefault();
  }

  /** Safari's `beforeinput` of a paste holds no files, and markup also of plain text. So such pastes are taken here. */
  #onPaste(event: ClipboardEvent, body: HTMLElement): void {
    const { clipboardData, target } = event;
    if (!clipboardData || !elementAt(target)?.isContentEditable || !isSafari()) return;
    // of an address it makes a link
    const isRich = ['text/html', 'text/uri-list'].some((type) => clipboardData.getData(type));
    if (isRich && clipboardData.files.length === 0) return;
    const input = new InputEvent('beforeinput', { inputType: 'insertFromPaste', cancelable: true });
    this.#onBeforeInput(input, body, clipboardData);
    if (input.defaultPrevented) event.preventDefault();
  }

  #onBeforeInput(event: InputEvent, body: HTMLElement, transfer = event.dataTransfer): void {
    const { inputType } = event;
    if (inputType === 'historyUndo' || inputType === 'historyRedo') {
      event.preventDefault();
      this.step(inputType === 'historyUndo' ? 'undo' : 'redo');
      return;
    }
    this.#beside = []; // an edit that changed nothing has had no input event
    this.#typed = undefined;
    const { range } = this.#frame;
    if (!range) return;
    if (inputType === 'insertParagraph' && this.#breakLooseLine(body, range)) {
      event.preventDefault();
      return;
    }
    if (/^delete.*Backward$/.test(inputType) && range.collapsed) {
      if (this.#takeBullet(range) || this.#joinLists(body, range)) {
        event.preventDefault();
        return;
      }
    }
    const run = runOf(event);
    const isPlain = changesLettersOnly(event, range);
    // a drop or a spelling correction happens elsewhere than at the selection
    if (/^(?:deleteByDrag|insertFromDrop|insertReplacementText)$/.test(inputType))
      this.#host.beforeChange([...body.childNodes]);
    else if (!isPlain || this.#mayHaveTypingStyle) {
      this.#host.beforeChange(nodesAround(body, range, mayJoinLines(event, range)));
    }
    this.#mayHaveTypingStyle = !isPlain;
    // an input method replaces its word again and again, wherever it has put the selection meanwhile
    let continues = (inputType === 'insertFromDrop' && this.#isMoving) || (event.isComposing && this.#isComposing);
    if (/^insert(?:(?:Composition)?Text|FromPaste)$/.test(inputType) && !range.collapsed) {
      continues ||= this.#keepLineBreak(body, range, run);
      this.#beside = textsBeside(body, range);
    }
    this.history.announce(run, continues);
    this.#isMoving = inputType === 'deleteByDrag';
    this.#isComposing = event.isComposing;
    if (this.#isMoving && isSafari()) {
      // it would take a blank beside the words along; and when a command joins lines, the place of the drop gets lost
      event.preventDefault();
      this.history.recordAnnounced(() => range.deleteContents());
      this.history.announce(run, true); // it still tidies up there
    }
    if (isInsertion(event) && transfer) {
      const place = inputType === 'insertFromDrop' ? this.#dropPlace : null;
      this.#insertion.take(event, transfer, body, place ?? event.getTargetRanges()[0]);
      if (place && event.defaultPrevented) this.#keepCaret(body);
    }
    if (!event.defaultPrevented) this.#typed = event.data ?? event.dataTransfer?.getData('text/plain');
  }

  /** Safari sets the caret anew when a drop is over, also if that was prevented. */
  #keepCaret(body: HTMLElement): void {
    const { startContainer = body, startOffset = 0 } = this.#frame.range ?? {};
    setTimeout(() => this.#frame.selection?.collapse(startContainer, startOffset));
  }

  /** When the whole last line is replaced, Firefox takes the line break in front along, unless it has one of its own. */
  #keepLineBreak(body: HTMLElement, range: Range, run: Run | undefined): boolean {
    const [before, next] = [besideInLine(range, 'previousSibling'), besideInLine(range, 'nextSibling')];
    const line = before?.parentNode;
    if (before?.nodeName !== 'BR' || !line || (next && !isBlock(next)) || !environment.isFirefox) return false;
    const { endContainer, endOffset } = range;
    const last = endContainer === line ? line.childNodes[endOffset - 1] : topLevelOf(line, endContainer);
    const lineBreak = body.ownerDocument.createElement('br');
    this.history.announce(run);
    this.history.recordAnnounced(() => line.insertBefore(lineBreak, last?.nextSibling ?? null));
    return true;
  }

  /** As in word processors, the first press at the front of an item takes its bullet, and the next one joins the lines. */
  #takeBullet(range: Range): boolean {
    const item = itemBegunBy(range);
    const list = item?.parentElement;
    if (!list) return false;
    const isOut = () => !item.isConnected || item.parentElement !== list;
    this.edit((_, { ownerDocument }) => {
      runCommand(ownerDocument, 'outdent');
      if (isOut()) return;
      // Firefox moves an item of several lines only as a whole
      this.#frame.selection?.selectAllChildren(item);
      runCommand(ownerDocument, 'outdent');
      this.#frame.selection?.collapseToStart();
    });
    return isOut();
  }

  /** Once the line between two lists of a kind has joined the first one, they are one list. */
  #joinLists(body: HTMLElement, range: Range): boolean {
    const list = nodeBefore(body, range);
    if (!isElement(list) || !list.matches('ol, ul')) return false;
    this.edit(() => {
      runCommand(body.ownerDocument, 'delete');
      joinToNext(list);
    });
    return true;
  }

  #onInput(event: InputEvent): void {
    for (const beside of this.#beside.splice(0)) restoreBlank(...beside);
    if (!event.isComposing) this.#insertion.dropPlainSize(this.#typed);
    this.history.commit();
    if (isInsertion(event)) this.#host.inserted();
  }

  /**
   * Enter in a line that has no block, as at the top of a reply, would move all that follows into the new paragraph, and
   * a long quote would be laid out anew with each further one. So the line gets its block first.
   */
  #breakLooseLine(body: HTMLElement, range: Range): boolean {
    const { ownerDocument } = body;
    const line = looseLine(body, range);
    if (!line.at(-1)?.nextSibling) return false;
    this.edit(
      () => {
        if (!range.collapsed) this.#deleteSelection(ownerDocument, range);
        keepLetterFormats(ownerDocument, () => this.#wrapLooseLine(body));
        runCommand(ownerDocument, 'insertParagraph');
      },
      range.collapsed ? line : undefined,
    );
    this.#frame.scrollToCaret();
    return true;
  }

  /** Of words selected by a double click, Chromium would delete a blank beside them, too; not if they are selected anew. */
  #deleteSelection(doc: Document, { startContainer, startOffset, endContainer, endOffset }: Range): void {
    this.#frame.selection?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
    runCommand(doc, 'delete');
  }

  #wrapLooseLine(body: HTMLElement): void {
    const { range, selection } = this.#frame;
    const line = range ? looseLine(body, range) : [];
    if (!range || line.length === 0) return;
    const { startContainer, startOffset } = range;
    const offsetInLine = startOffset - [...body.childNodes].indexOf(line[0]);
    const block = body.ownerDocument.createElement('div');
    line[0].before(block);
    block.append(...line);
    if (startContainer === body) selection?.collapse(block, offsetInLine);
    else selection?.collapse(startContainer, startOffset);
  }
}

function textsBeside(body: HTMLElement, range: Range): TextBeside[] {
  const { startContainer, startOffset, endContainer } = range;
  const walker = body.ownerDocument.createTreeWalker(body, NodeFilter.SHOW_TEXT);
  walker.currentNode = startContainer;
  const isBehind = isText(startContainer) && startOffset === startContainer.length;
  const before = isBehind ? startContainer : walker.previousNode();
  walker.currentNode = endContainer;
  const after = walker.nextNode();
  // a range that ends in an element may hold the first text of it
  const texts = after && range.intersectsNode(after) ? [before] : [before, after];
  return texts.filter(isText).map((text) => [text, text.data, text === before]);
}

/** When a whole word with a format is replaced, Firefox takes the blank beside it along. */
function restoreBlank(...[text, words, isBefore]: TextBeside): void {
  const rest = isBefore ? words.trimEnd() : words.trimStart();
  const isLeft = isBefore ? text.data.startsWith(rest) : text.data.endsWith(rest);
  if (rest === words || !isLeft) return;
  const at = isBefore ? rest.length : text.length - rest.length;
  if (!/\s/.test(text.data.charAt(isBefore ? at : at - 1))) text.insertData(at, ' ');
}
