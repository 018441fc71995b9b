import { Floating } from '../../../ui/floating/Floating.ts';
import type { ListRecord } from '../../../ui/lists/ListData.ts';
import type { ModuleView } from './ModuleView.ts';

/** These take the whole part of the module, even where an answer is written beside the list. */
const WHOLE: readonly (string | undefined)[] = ['mail/compose', 'asnew'];

/** Shows the editor of a module: as a dialog, in place of list and preview, or above the preview. */
export class EditorPlace<R extends ListRecord = ListRecord> {
  constructor(private readonly view: Pick<ModuleView<R>, 'editorPanel' | 'editorPart' | 'mainPart'>) {}

  get isOpen(): boolean {
    const { editorPanel, editorPart, mainPart } = this.view;
    if (editorPanel instanceof Floating) return editorPanel.isOpen;
    return mainPart.active === editorPanel || editorPart?.active === editorPanel;
  }

  open(action: string | undefined): void {
    const { editorPanel, editorPart, mainPart } = this.view;
    if (editorPanel instanceof Floating) {
      editorPanel.show();
      return;
    }
    const part = editorPart && !WHOLE.includes(action) ? editorPart : mainPart;
    if (editorPanel.owner !== part) part.add(editorPanel);
    part.setActive(editorPanel);
  }

  close(): void {
    const { editorPanel, editorPart, mainPart } = this.view;
    if (editorPanel instanceof Floating) editorPanel.hide();
    editorPart?.setActive(0);
    mainPart.setActive(0);
  }
}
