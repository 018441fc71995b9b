import { caretRect } from '../../../../ui/fields/richText/EditableFrame.ts';
import type { RichTextField } from '../../../../ui/fields/richText/RichTextField.ts';
import { getAnchorHref } from './linkAddress.ts';
import { linkAround, linksIn, wrapOutsideLinks } from './linkRanges.ts';
import { SelectionRect, TextSelection } from './TextSelection.ts';

/** What was selected when the link editor opened. */
export interface LinkSelection {
  /** The address of the selected link, else the selected text; empty for several links. */
  text: string;
  /** In the viewport of the editor's document. */
  rect: SelectionRect;
  range: Range;
  /** The selected link, or the first of several. */
  el?: HTMLAnchorElement;
  multiEdit?: boolean;
  /** The link that was chosen in the tooltip: only its address changes. */
  linkEl?: HTMLAnchorElement;
}

/** A selection with what the user has entered: `href` is the address, `text` what a link at a caret reads. */
export interface LinkChange extends LinkSelection {
  href: string;
}

/** A link that takes this share of the editor's width is taken to run over several lines. */
const WRAPPED_SHARE = 0.8;

/** Inserts, changes and removes the links of an editor. Capturing the selection never changes the text. */
export class ContainsLinks {
  readonly #editor: RichTextField;
  constructor(editor: RichTextField) {
    this.#editor = editor;
  }

  /** A caret in a link selects the whole of it; so does a given link. */
  beforeInsertLink(linkEl?: HTMLAnchorElement): LinkSelection | undefined {
    const { frame } = this.#editor;
    const whole = linkEl ?? (frame.range?.collapsed ? linkAround(frame.range.startContainer) : undefined);
    const range = frame.range?.cloneRange();
    if (!range) return undefined;
    if (whole) {
      range.selectNode(whole);
      TextSelection.selectRange(range, whole.ownerDocument);
    }
    const links = whole ? [whole] : linksIn(range);
    const [el] = links;
    const multiEdit = links.length > 1;
    const rect = new SelectionRect(range.collapsed ? caretRect(range) : range.getBoundingClientRect());
    if (range.collapsed) rect.setSize(1);
    const text = multiEdit ? '' : el ? getAnchorHref(el) : range.toString();
    return { text, rect: this.correctRectForMultilineLinks(rect), range, el, multiEdit, linkEl };
  }

  insertLink(change: LinkChange): void {
    const { href, linkEl, text } = change;
    const addressed = (link = document.createElement('a')) => {
      link.setAttribute('href', href);
      link.setAttribute('title', href);
      return link;
    };
    this.#editAt(change, (range) => {
      if (linkEl) addressed(linkEl);
      else if (!this.#wrap(range, addressed)) {
        const link = addressed();
        link.textContent = text;
        range.insertNode(link);
        range.setStartAfter(link);
        range.collapse(true);
        TextSelection.selectRange(range, link.ownerDocument);
      }
    });
  }

  removeLink(selection: LinkSelection): void {
    if (selection.el) this.#editAt(selection, (range) => this.#wrap(range, () => document.createElement('span')));
  }

  /** A popover for a link over several lines points at its start, not at the middle of the box around it. */
  correctRectForMultilineLinks(rect: SelectionRect): SelectionRect {
    return rect.width >= WRAPPED_SHARE * this.#editor.frame.el.clientWidth ? rect.setSize(1) : rect;
  }

  #editAt({ range }: LinkSelection, change: (range: Range) => void): void {
    TextSelection.selectRange(range, this.#editor.getDoc());
    this.#editor.edit(() => change(range.cloneRange()));
  }

  /** Leaves what it has wrapped selected; false when the range holds nothing. */
  #wrap(range: Range, makeWrapper: () => HTMLElement): boolean {
    const wrappers = wrapOutsideLinks(range, makeWrapper);
    const last = wrappers.at(-1);
    if (!last) return false;
    range.setStartBefore(wrappers[0]);
    range.setEndAfter(last);
    TextSelection.selectRange(range, last.ownerDocument);
    return true;
  }
}
