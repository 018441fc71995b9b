/*
 * Builds the HTML for a selection without the looks of the client. `Copy` walks the displayed
 * nodes of each range, asks computed styles what is visible, selectable and set apart, and writes
 * bare words, links and line breaks into a separate document. A message takes another path:
 * `letterPart` clones it, moves its style rules into the elements and cuts out the selected part,
 * which is then cleaned. The state of the last words is shared by all ranges, so their order
 * matters.
 */
import { cleanInserted, moveRulesIntoElements } from '../../../ui/fields/richText/cleanInserted.ts';
import { elementAt, isBlock, isElement, isText, withBlanks } from '../../../ui/fields/richText/nodes.ts';
import { parseInert } from '../../../ui/fields/richText/passiveMarkup.ts';
import { letterRules } from '../html/letterRules.ts';
import { restoreBelow } from '../richtext/dark/undoRecords.ts';

/** Text that others have written and formatted. */
const FOREIGN = '.foreign';
const WITHOUT_WORDS = 'input, textarea, select, iframe, svg, script, style';
const LINK = /^(?:https?|mailto|tel):/;
/** Without these, their parts are no list and no table. */
const HOLDERS = 'table, thead, tbody, tfoot, tr, ul, ol, dl';
const TEXT_STYLES = ['color', 'font-family', 'font-size', 'font-style', 'font-weight', 'white-space'];

/** What a selection says: the words and links of the client's own screens, and the text of messages as it was written. */
export function copiedMarkup(selection: Selection): string {
  const copy = new Copy();
  // Firefox has a range for each piece between texts that can't be selected
  for (let at = 0; at < selection.rangeCount; at++) copy.add(selection.getRangeAt(at));
  return copy.body.innerHTML;
}

class Copy {
  readonly body = parseInert();
  /** The words that were written last. */
  #last: Text | undefined;
  /** Whether the next words begin a new part of the screen, and the line breaks before them. */
  #isApart = false;
  #breaks = 0;

  add(range: Range): void {
    if (range.getBoundingClientRect().height === 0) return; // selected in a module that the user has left
    const root = elementAt(range.commonAncestorContainer);
    const letter = root?.closest<HTMLElement>(FOREIGN);
    this.#isApart = true;
    if (letter) this.#addLetter(letter, range);
    else if (root) this.#addNode(range.commonAncestorContainer, range, isSelectable(root), linkOf(root.closest('a')));
  }

  #addNode(node: Node, range: Range, canSelect: boolean, link?: string): void {
    if (!range.intersectsNode(node)) return;
    if (isText(node)) {
      if (canSelect) this.#addWords(node, range, link);
    } else if (isElement(node) && !node.matches(WITHOUT_WORDS)) {
      const { display, webkitUserSelect: userSelect } = getComputedStyle(node);
      if (display === 'none') return;
      if (node.matches(FOREIGN)) this.#addLetter(node, range);
      else if (node.localName === 'br') this.#breaks++;
      else {
        const isApart = !/^(?:inline|contents)$/.test(display);
        // With `auto` the parent's answer holds, so a child marked `text` is copied even inside a
        // part marked `none`.
        const canSelectChildren = userSelect === 'auto' || !userSelect ? canSelect : userSelect !== 'none';
        // Set before and after the children, so that words behind a block are parted from it too.
        // Items of a flex row count as blocks: `To:` and `Anna` are apart, though on one line.
        this.#isApart ||= isApart;
        for (const child of node.childNodes) this.#addNode(child, range, canSelectChildren, linkOf(node) ?? link);
        this.#isApart ||= isApart;
      }
    }
  }

  #addWords(text: Text, range: Range, link: string | undefined): void {
    const end = text === range.endContainer ? range.endOffset : text.length;
    const words = text.data.slice(text === range.startContainer ? range.startOffset : 0, end);
    const style = text.parentElement && getComputedStyle(text.parentElement);
    // Asked of the element right around the text, since a visible child may stand in a hidden
    // parent.
    if (style?.visibility !== 'visible') return;
    const keepsBlanks = /^(?:pre|break)/.test(style.whiteSpace);
    // Where line ends are kept, each becomes a break: `b`, two line ends and `c` give two breaks
    // between the letters. Elsewhere a run of white space shrinks to one blank.
    for (const [at, line] of (keepsBlanks ? words.split('\n') : [words.replace(/\s+/g, ' ')]).entries()) {
      if (at > 0) this.#breaks++;
      const isInLine = this.#last && !this.#breaks && !this.#isApart;
      if (!keepsBlanks) {
        if (line.trim()) this.#addLine(line, text, link);
        else if (line && isInLine) this.body.append(' ');
      } else if (line) {
        // only the first blank of a line would vanish
        this.#addLine(isInLine ? withBlanks(`.${line}`).slice(1) : withBlanks(line), text, link);
      }
    }
  }

  #addLine(line: string, text: Text, link: string | undefined): void {
    const { body } = this;
    // Parts without a break between them get a blank if they share a line on the screen, and
    // otherwise one break.
    if (this.#last && this.#isApart && !this.#breaks) {
      if (standSideBySide(this.#last, text)) body.append(' ');
      else this.#breaks = 1;
    }
    if (body.hasChildNodes())
      for (; this.#breaks > 0; this.#breaks--) body.append(body.ownerDocument.createElement('br'));
    if (link) {
      const copied = body.ownerDocument.createElement('a');
      copied.href = link;
      copied.append(line);
      body.append(copied);
    } else body.append(line);
    this.#last = text;
    this.#isApart = false;
    this.#breaks = 0;
  }

  #addLetter(letter: HTMLElement, range: Range): void {
    const content = cleanInserted(letterPart(letter, range));
    if (!this.body.hasChildNodes()) this.body.append(...content.childNodes);
    else {
      const block = this.body.ownerDocument.createElement('div');
      block.append(...content.childNodes);
      this.body.append(block);
    }
    this.#last = undefined;
  }
}

/** The selected part of a message, whose style rules and formats further out come along in its elements. */
function letterPart(letter: HTMLElement, range: Range): string {
  const body = parseInert();
  const doc = body.ownerDocument;
  // The changes below are made to this copy, so the message on the screen stays as it is. The
  // rules must move into the elements before the class names that they match are removed.
  const copy = doc.importNode(letter, true);
  const rules = doc.createElement('style');
  rules.textContent = letterRules();
  body.append(rules, copy);
  restoreBelow(copy);
  moveRulesIntoElements(body);

  const part = doc.createRange();
  // The part is the whole message at first, narrowed only at an end that lies inside it. `twinOf`
  // counts child nodes, so this comes before pictures are exchanged; the range follows those
  // changes by itself.
  part.selectNodeContents(copy);
  if (letter.contains(range.startContainer))
    part.setStart(twinOf(range.startContainer, letter, copy), range.startOffset);
  if (letter.contains(range.endContainer)) part.setEnd(twinOf(range.endContainer, letter, copy), range.endOffset);

  for (const standIn of copy.querySelectorAll('.missingPicture')) restorePicture(standIn);
  // the rules of another message may know the same names
  for (const element of copy.querySelectorAll('[class]:not(.mori)')) element.removeAttribute('class');

  // `cloneContents` leaves out the common ancestor, so inline elements and holders are wrapped
  // around the content again, from the inside out: for two cells of a row, the row, the table body
  // and the table. The displayed element moves up in step with its twin, because its computed
  // styles are needed below.
  let content: Node = part.cloneContents();
  let twin = elementAt(part.commonAncestorContainer) ?? copy;
  let element = letter.contains(range.commonAncestorContainer) ? elementAt(range.commonAncestorContainer) : letter;
  while (element && element !== letter && (!isBlock(element) || element.matches(HOLDERS))) {
    const holder = twin.cloneNode();
    holder.appendChild(content);
    content = holder;
    element = element.parentElement ?? letter;
    twin = twin.parentElement ?? copy;
  }
  const context = doc.createElement('span');
  // Formats of the message as a whole are left out: a bold heading of 20px in a message of 13px
  // yields its size and weight.
  const [own, usual] = [element ?? letter, letter].map((one) => getComputedStyle(one));
  for (const name of TEXT_STYLES) {
    const value = own.getPropertyValue(name);
    if (value !== usual.getPropertyValue(name)) context.style.setProperty(name, value);
  }
  context.append(content);
  for (const picture of context.querySelectorAll('img[src]')) {
    picture.setAttribute('src', new URL(picture.getAttribute('src') ?? '', location.href).href);
  }
  return context.style.length > 0 ? context.outerHTML : context.innerHTML;
}

/** The reader may not load a picture, or not yet; those who get the copy decide for themselves. */
function restorePicture(standIn: Element): void {
  const picture = standIn.nextElementSibling;
  if (!isElement(picture) || !picture.matches('img:is([src], [extsrc])')) return;
  picture.style.removeProperty('display');
  picture.setAttribute('alt', standIn.textContent ?? '');
  if (picture.hasAttribute('data-err-title')) picture.removeAttribute('title');
  standIn.before(picture);
  standIn.remove();
}

/** The node at the same place in a copy of `root`. */
function twinOf(node: Node, root: Node, copy: Node): Node {
  // The third child of the root's second child becomes `copy.childNodes[1].childNodes[2]`, so both
  // trees must have the same child nodes.
  if (node === root || !node.parentNode) return copy;
  const { parentNode } = node;
  return twinOf(parentNode, root, copy).childNodes[Array.prototype.indexOf.call(parentNode.childNodes, node)];
}

/**
 * The browser has resolved `href`, so a relative link is copied with its full address. Links of
 * other kinds leave only their words.
 */
function linkOf(element: Element | null): string | undefined {
  return element instanceof HTMLAnchorElement && LINK.test(element.href) ? element.href : undefined;
}

function isSelectable(element: Element): boolean {
  for (let at: Element | null = element; at; at = at.parentElement) {
    const { webkitUserSelect: userSelect } = getComputedStyle(at);
    if (userSelect && userSelect !== 'auto') return userSelect !== 'none';
  }
  return true;
}

function standSideBySide(one: Text, next: Text): boolean {
  const [before, after] = [one, next].map((text) => {
    const range = document.createRange();
    range.selectNodeContents(text);
    return [...range.getClientRects()];
  });
  // Compares the last line of one text with the first line of the next. If the former reaches from
  // 100 to 120, the latter must begin before 110 and end after 100.
  const [last, first] = [before.at(-1), after[0]];
  return (
    last !== undefined && first !== undefined && first.top < last.bottom - last.height / 2 && first.bottom > last.top
  );
}
