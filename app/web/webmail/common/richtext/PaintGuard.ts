import { Source } from '../../../ui/Source.ts';
import { isSlowToPaint, removeStyles } from '../html/paintCost.ts';
import type { Editor } from './Editor.ts';

/** A mail whose styles would stop the window loses them in the editor too, as it does in the reading view. */
export class PaintGuard extends Source {
  readonly #editor: Editor;
  readonly #beforeRemoving: () => void;
  /** Reports an element that is observed anew once it has a size: after the layout, and before the paint. */
  readonly #laidOut = new ResizeObserver(([{ contentRect }]) => contentRect.width > 0 && this.#judge());

  constructor(editor: Editor, beforeRemoving: () => void) {
    super();
    this.#editor = editor;
    this.#beforeRemoving = beforeRemoving;
    this.own(() => this.#laidOut.disconnect());
  }

  /** The text or its rules are new. */
  check(): void {
    this.#laidOut.disconnect();
    this.#laidOut.observe(this.#editor.frame.el);
  }

  #judge(): void {
    const editor = this.#editor;
    const body = editor.getEditorBody();
    this.#laidOut.disconnect();
    const source = editor.getCSS() + editor.getValue();
    if (!body || !/[{]| style="/.test(source) || !isSlowToPaint(body, source)) return;
    const wasDirty = editor.isDirty();
    this.#beforeRemoving();
    editor.amend(() => removeStyles(body));
    editor.setCSS('');
    this.#laidOut.disconnect();
    if (!wasDirty) editor.resetOriginalValue();
  }
}
