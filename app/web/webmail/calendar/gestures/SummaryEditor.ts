import { Editor } from '../../../ui/fields/Editor.ts';
import { TextField } from '../../../ui/fields/TextField.ts';
import { tr } from '../../locale/translate.ts';

/** Room to type into, in pixels, however narrow the box is. */
const NARROWEST = 100;

/** The field in which an event is named, over its box. */
export class SummaryEditor extends Editor {
  static override readonly alias: string = 'caleditor';

  constructor() {
    super({ field: new TextField({ cls: 'calEventEditor', validateOnBlur: false }) });
    this.field.input.ariaLabel = tr('Subject', 'mail');
  }

  /** Without a value it begins with the present text, selected, so that typing replaces it. */
  openOver(summary: HTMLElement, width: number, value?: string): void {
    this.setWidth(Math.max(width, NARROWEST));
    this.startEdit(summary, value);
    const { input } = this.field;
    input.setSelectionRange(value === undefined ? 0 : input.value.length, input.value.length);
  }
}

declare global {
  interface ComponentAliases {
    caleditor: SummaryEditor;
  }
}
