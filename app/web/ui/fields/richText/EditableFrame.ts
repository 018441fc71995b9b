import { layer, pressedInFrame } from '../../floating/layer.ts';
import { handlePageKey } from '../../page.ts';
import { type Off, Source, type SourceEvents } from '../../Source.ts';
import { type Command, runCommand } from './commands.ts';
import { elementAt } from './nodes.ts';

export interface EditableFrameEvents extends SourceEvents {
  /** An empty document is ready: the first one, or a new one after the browser has reloaded the frame. */
  document: [body: HTMLElement];
}

// no `sandbox` in its place: some engines would silence the page's listeners in the frame as well
const POLICY = "script-src 'none'; frame-src 'none'; object-src 'none'; form-action 'none'; base-uri 'none'";
/** This document type keeps the sliced pictures of newsletters together, as mail programs do. */
const SKELETON = `<!DOCTYPE html PUBLIC "-//W3C//DTD XHTML 1.0 Transitional//EN" "http://www.w3.org/TR/xhtml1/DTD/xhtml1-transitional.dtd">
<html translate="no"><head><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${POLICY}">
<meta http-equiv="x-dns-prefetch-control" content="off"></head><body></body></html>`;

/** A frame with a document in which no script runs. Its focus events and presses reach the page as from any input. */
export class EditableFrame extends Source {
  declare readonly events: EditableFrameEvents;

  readonly el = document.createElement('iframe');
  #body: HTMLElement | undefined;
  #isWriting = false;
  #documentListeners: Off[] = [];
  /** Some browsers drop the selection of a frame that loses the focus. */
  #lastRange: Range | undefined;
  /**
   * What was selected before the frame was hidden or loaded anew, and is selected again on first use. Some browsers have
   * no selection in a hidden frame, and put the caret at the end of the text when it shows again.
   */
  #keptRange: Range | undefined;

  constructor() {
    super();
    this.listen(this.el, 'load', () => this.#body && this.open());
    this.listen(window, 'keydown', (event) => this.#takeEarlyKey(event), { capture: true });
    const sizes = new ResizeObserver(() => {
      if (this.el.offsetWidth === 0) this.#keptRange ??= this.#lastRange?.cloneRange();
    });
    sizes.observe(this.el);
    this.own(() => sizes.disconnect());
  }

  get body(): HTMLElement | undefined {
    return this.#body;
  }

  get selection(): Selection | undefined {
    return this.el.contentWindow?.getSelection() ?? undefined;
  }

  /** What is selected, or was last; else a caret at the start. */
  get range(): Range | undefined {
    const { body, selection } = this;
    if (!body || !selection) return undefined;
    if (this.#keptRange) {
      selection.removeAllRanges();
      selection.addRange(this.#keptRange);
      this.#lastRange = this.#keptRange;
      this.#keptRange = undefined;
    }
    const current = selection.rangeCount > 0 ? selection.getRangeAt(0) : this.#lastRange;
    if (current && body.contains(current.commonAncestorContainer)) {
      if (selection.rangeCount === 0) selection.addRange(current);
    } else if (current?.intersectsNode(body) && !current.collapsed) selection.selectAllChildren(body);
    else selection.collapse(body, 0);
    return selection.rangeCount > 0 ? selection.getRangeAt(0) : undefined;
  }

  /** Writes the document, unless it is there already. The frame must be in the page. */
  open(): void {
    const doc = this.el.contentDocument;
    if (!doc || this.#isWriting || this.#body?.getRootNode() === doc) return;
    this.#isWriting = true;
    doc.open();
    doc.write(SKELETON);
    doc.close();
    this.#isWriting = false;
    for (const off of this.#documentListeners.splice(0)) off();
    const restoreSelection = this.#takeSelection(doc.body);
    this.#body = doc.body;
    this.#lastRange = this.#keptRange = undefined;
    this.#relayEvents(doc);
    this.fire('document', doc.body);
    restoreSelection();
    if (document.activeElement === this.el) this.#focusBody();
  }

  /** Listens to the present document, until it is replaced. */
  listenIn<K extends keyof DocumentEventMap>(
    target: EventTarget,
    name: K,
    run: (event: DocumentEventMap[K]) => unknown,
    options?: AddEventListenerOptions,
  ): void {
    // the name decides the type of the event
    this.#documentListeners.push(this.listen(target, name as string, run as (event: Event) => unknown, options));
  }

  /** Sets the rules of a style element, which is made on first use. As text, nothing in them can end the element. */
  setRules(id: string, rules: string): void {
    const head = this.#body?.previousElementSibling;
    if (!head) return;
    const style =
      head.querySelector(`#${id}`) ?? head.appendChild(Object.assign(document.createElement('style'), { id }));
    if (style.textContent !== rules) style.textContent = rules;
  }

  focus(): void {
    if (!this.#body || (document.activeElement === this.el && this.#body.matches(':focus'))) return;
    this.el.contentWindow?.focus();
    this.#focusBody();
  }

  clearSelection(): void {
    this.#lastRange = this.#keptRange = undefined;
    this.selection?.removeAllRanges();
  }

  /** Browsers follow the caret only after edits of their own. */
  scrollToCaret(): void {
    const { range } = this;
    const view = this.el.contentWindow;
    if (!range || !view) return;
    const { bottom, top } = caretRect(range);
    const margin = 8;
    if (top < 0) view.scrollBy(0, top - margin);
    else if (bottom > view.innerHeight) view.scrollBy(0, Math.min(top, bottom - view.innerHeight + margin));
  }

  /** Gives the function that puts the last selection into the next document once the text has moved there. */
  #takeSelection(next: HTMLElement): () => void {
    const former = this.#body;
    const range = this.#keptRange ?? this.#lastRange;
    if (!range) return () => undefined;
    const { startContainer, startOffset, endContainer, endOffset } = range;
    const [start, end] = [startContainer, endContainer].map((node) => (node === former ? next : node));
    return () => {
      if (!next.contains(start) || !next.contains(end)) return;
      this.#keptRange = next.ownerDocument.createRange();
      this.#keptRange.setStart(start, startOffset);
      this.#keptRange.setEnd(end, endOffset);
      this.scrollToCaret();
    };
  }

  #focusBody(): void {
    // focusing alone would put the caret at the start
    if (this.range) this.#body?.focus({ preventScroll: true });
  }

  /** A key that was pressed just before the focus came here: Safari gives it to the page, and then drops its letter. */
  #takeEarlyKey(event: KeyboardEvent): void {
    const body = this.#body;
    // an input method writes by itself
    if (!body || !event.isTrusted || document.activeElement !== this.el || event.keyCode === 229) return;
    event.stopImmediatePropagation();
    const { altKey, ctrlKey, key, metaKey, shiftKey } = event;
    const write = (command: Command, data?: string, inputType: string = command) => {
      // the text may break its line in a way of its own, and notes what to undo
      const input = new InputEvent('beforeinput', { inputType, data, bubbles: true, cancelable: true });
      if (body.dispatchEvent(input)) runCommand(body.ownerDocument, command, data);
    };
    if (!body.dispatchEvent(new KeyboardEvent('keydown', event))) event.preventDefault();
    else if ((ctrlKey && !altKey) || metaKey) return;
    else if (/^.$/u.test(key)) write('insertText', key);
    else if (key === 'Enter') write(shiftKey ? 'insertLineBreak' : 'insertParagraph');
    else if (key === 'Backspace') write('delete', undefined, 'deleteContentBackward');
  }

  /**
   * A triple click selects a line. Chromium's selection ends at the front of the next one, which would then be joined or
   * formatted with it.
   */
  #keepToClickedLines(): void {
    const { selection } = this;
    if (!selection?.rangeCount || !selection.toString().endsWith('\n')) return;
    const { endContainer, endOffset, startContainer, startOffset } = selection.getRangeAt(0);
    selection.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
    selection.modify('extend', 'backward', 'character');
  }

  #relayEvents(doc: Document): void {
    const relay = (name: string) => this.el.dispatchEvent(new FocusEvent(name, { bubbles: true }));
    this.listenIn(doc, 'focusin', () => relay('focusin'));
    this.listenIn(doc, 'focusout', () => relay('focusout'));
    // a dialog that closes gives the focus back to the frame only, where letters would go nowhere
    this.listenIn(doc.defaultView ?? doc, 'focus', () => this.#body?.isContentEditable && this.#focusBody());
    this.listenIn(doc, 'pointerdown', () => pressedInFrame(this.el));
    this.listenIn(doc.defaultView ?? doc, 'keydown', handlePageKey, { capture: true });
    this.listenIn(doc, 'keydown', (event) => {
      if (event.key !== 'Escape') return;
      const { depth } = layer;
      pressedInFrame(this.el);
      if (layer.depth < depth) event.preventDefault(); // what it has closed was meant, and not the editor too
    });
    this.listenIn(doc, 'mouseup', ({ detail }) => detail > 2 && this.#keepToClickedLines());
    this.listenIn(doc, 'selectionchange', () => {
      const { selection } = this;
      if (selection?.rangeCount) this.#lastRange = selection.getRangeAt(0);
    });
  }
}

/** Where a range begins on screen. A caret between elements has no box of its own, so a neighbour lends one. */
export function caretRect(range: Range): DOMRect {
  const [own] = range.getClientRects();
  if (own) return own;
  const { startContainer, startOffset } = range;
  const beside = startContainer.childNodes[startOffset] ?? startContainer.lastChild;
  if (beside) {
    const around = range.cloneRange();
    around.selectNode(beside);
    const [rect] = around.getClientRects();
    if (rect) return rect;
  }
  const { height = 0, left = 0, top = 0 } = elementAt(startContainer)?.getBoundingClientRect() ?? {};
  return new DOMRect(left, top, 0, Math.min(height, 20));
}
