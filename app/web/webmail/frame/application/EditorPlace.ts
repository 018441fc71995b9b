import { Floating } from '../../../ui/floating/Floating.ts';
import type { ListRecord } from '../../../ui/lists/ListData.ts';
import type { ModuleView } from './ModuleView.ts';

/** Shows the editor of a module: as a dialog, in place of list and preview, or above the preview. */
export class EditorPlace<R extends ListRecord = ListRecord> {
  readonly #view: Pick<ModuleView<R>, 'editorPanel' | 'editorPart' | 'mainPart'>;

  constructor(view: Pick<ModuleView<R>, 'editorPanel' | 'editorPart' | 'mainPart'>) {
    this.#view = view;
  }

  get isOpen(): boolean {
    const editor = this.#view.editorPanel.part;
    if (editor instanceof Floating) return editor.isOpen;
    return editor !== undefined && (this.#view.mainPart.active === editor || this.isInline);
  }

  /** The editor is above the preview. */
  get isInline(): boolean {
    const { editorPanel, editorPart } = this.#view;
    return editorPanel.part !== undefined && editorPart?.active === editorPanel.part;
  }

  /** An open editor moves to its new place with all that it holds. A view without `editorPart` ignores `isInline`. */
  open(isInline = false): void {
    const { editorPanel, editorPart, mainPart } = this.#view;
    editorPanel.use((editor) => {
      if (editor instanceof Floating) {
        editor.show();
        return;
      }
      const [part, other] = editorPart && isInline ? [editorPart, mainPart] : [mainPart, editorPart];
      if (editor.owner !== part) part.add(editor);
      part.setActive(editor);
      other?.setActive(0);
    });
  }

  close(): void {
    const { editorPanel, editorPart, mainPart } = this.#view;
    editorPanel.cancel();
    if (editorPanel.part instanceof Floating) editorPanel.part.hide();
    editorPart?.setActive(0);
    mainPart.setActive(0);
  }
}
