import { layer } from '../floating/layer.ts';
import type { Question } from '../Source.ts';
import { Editor, type EditorConfig, type EditorEvents } from './Editor.ts';

export interface InlineEditorEvents extends EditorEvents {
  /** A press elsewhere in the page during an edit. */
  outsideclick: [event: Event];
  /** A refusal keeps the edit open and returns the focus to the field. */
  beforeblur: Question<[event: FocusEvent, editor: InlineEditor]>;
  /** The editor has dealt with the loss of the focus. */
  afterblur: [event: FocusEvent, editor: InlineEditor];
}

/** An editor as wide as its row, whose owner can refuse that it loses the focus. */
export class InlineEditor extends Editor {
  static override readonly alias: string = 'inlineeditor';
  declare readonly events: InlineEditorEvents;

  constructor(config: EditorConfig = {}) {
    super({ matchesWidth: true, ...config });
    this.own(layer.onPressOutside(this, (event) => this.editing && this.fire('outsideclick', event)));
  }

  protected override onBlur(event: FocusEvent): void {
    if (!this.editing) return;
    if (!this.ask('beforeblur', event, this)) {
      this.takeFocusBack();
      return;
    }
    super.onBlur(event);
    this.fire('afterblur', event, this);
  }
}

declare global {
  interface ComponentAliases {
    inlineeditor: InlineEditor;
  }
}
