import type { RichTextField } from '../../../../ui/fields/richText/RichTextField.ts';
import { Source } from '../../../../ui/Source.ts';
import { ContainsLinks } from './ContainsLinks.ts';
import { LinkEditor } from './LinkEditor.ts';
import { LinkTooltip, openLink } from './LinkTooltip.ts';
import { linkAround } from './linkRanges.ts';
import { type SelectionRect, TextSelection } from './TextSelection.ts';

/** A popover doesn't point at the very corner of the editor. */
const MIN_INSET = 20;

/** Connects an editor with its two link popovers, which are made on first use. */
export class EditorLinks extends Source {
  readonly #editor: RichTextField;
  readonly #links: ContainsLinks;
  #linkEditor: LinkEditor | undefined;
  #tooltip: LinkTooltip | undefined;

  constructor(editor: RichTextField) {
    super();
    this.#editor = editor;
    this.#links = new ContainsLinks(editor);
  }

  /** Listens in a new document. */
  watch(body: HTMLElement): void {
    const { frame } = this.#editor;
    frame.listenIn(body, 'click', (event) => this.#onClick(event, body.ownerDocument));
    for (const name of ['keydown', 'scroll'] as const)
      frame.listenIn(body.ownerDocument, name, () => this.#tooltip?.hide());
  }

  openEditor(link?: HTMLAnchorElement): void {
    if (!this.#editor.isEditable) return;
    this.#editor.frame.scrollToCaret();
    const selection = this.#links.beforeInsertLink(link);
    if (!selection) return;
    const { rect } = selection;
    rect.add(Math.max(0, MIN_INSET - rect.left), Math.max(0, MIN_INSET - rect.top));
    this.#linkEditor ??= this.#makeEditor();
    this.#linkEditor.setParams(selection);
    this.#linkEditor.showByRect(this.#onPage(rect));
  }

  /** The text with the link is gone. */
  close(): void {
    this.#linkEditor?.hide();
    this.#tooltip?.hide();
  }

  #onClick(event: MouseEvent, doc: Document): void {
    const link = linkAround(event.target);
    if (!link?.getAttribute('href') || !this.#editor.isEditable) return;
    if (event.ctrlKey || event.metaKey) openLink(link);
    else if (TextSelection.getSelectedText(doc) === '') {
      this.#tooltip ??= this.#makeTooltip();
      this.#tooltip.setLink(link);
      const rect = this.#links.correctRectForMultilineLinks(TextSelection.getRectForElement(link));
      this.#tooltip.showByRect(this.#onPage(rect));
    }
  }

  #makeEditor(): LinkEditor {
    const linkEditor = this.own(new LinkEditor());
    linkEditor.on('insertLink', (change) => this.#links.insertLink(change));
    linkEditor.on('removeLink', (selection) => this.#links.removeLink(selection));
    // the floating layer gives the focus back to the frame or a button, not to the text
    linkEditor.on('hide', () => this.#editor.live && this.#editor.frame.focus());
    return linkEditor;
  }

  #makeTooltip(): LinkTooltip {
    const tooltip = this.own(new LinkTooltip());
    tooltip.on('changeLink', (link) => this.openEditor(link));
    return tooltip;
  }

  #onPage(rect: SelectionRect): SelectionRect {
    const { height, left, top } = this.#editor.frame.el.getBoundingClientRect();
    // of a long selection only the visible part is used
    return rect.setSize(undefined, Math.max(0, Math.min(rect.height, height - rect.top))).add(left, top);
  }
}
