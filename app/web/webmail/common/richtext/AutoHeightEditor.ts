import { watchWidth } from '../../../ui/fields/watchWidth.ts';
import { Editor, type EditorConfig } from './Editor.ts';

/** An editor as high as its text, between its `minHeight` and `maxHeight`. */
export class AutoHeightEditor extends Editor {
  static override readonly alias: string = 'tautoheighthtmleditor';
  static override readonly cls: string = 'field richTextField htmlEditor autoHeightEditor';

  constructor(config: EditorConfig = {}) {
    super(config);
    // a hidden element has no width, so this also runs when the editor, or anything around it, is shown
    watchWidth(this, this.frame.el, () => this.fitToContent());
    this.on('sync', () => this.fitToContent());
  }

  fitToContent(): void {
    const body = this.getEditorBody();
    const root = body?.parentElement;
    const view = this.getWin();
    const frameHeight = this.frame.el.offsetHeight;
    if (!body || !root || !view || frameHeight === 0) return;
    // a scroll bar that is about to vanish would make the lines shorter
    root.style.overflowY = 'hidden';
    const content = Math.ceil(Math.max(root.getBoundingClientRect().height, body.scrollHeight));
    const scrollBar = Math.max(0, view.innerHeight - root.clientHeight);
    root.style.overflowY = '';
    const growth = content + scrollBar - frameHeight;
    // a pixel less is rounding, and would make the height flicker; the element's own limits bound the rest
    if (growth > 0 || growth < -1) this.el.style.height = `${this.el.offsetHeight + growth}px`;
  }

  protected override get documentRules(): string {
    return 'html { height: auto; } body { display: flow-root; min-height: 0; }';
  }

  protected override initEditor(body: HTMLElement): void {
    super.initEditor(body);
    for (const name of ['load', 'error'] as const) {
      this.frame.listenIn(body, name, () => this.fitToContent(), { capture: true });
    }
    this.fitToContent();
  }

  protected override showValue(value: string): void {
    super.showValue(value);
    this.fitToContent();
  }
}

declare global {
  interface ComponentAliases {
    tautoheighthtmleditor: AutoHeightEditor;
  }
}
