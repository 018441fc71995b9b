import { Panel } from '../../../ui/panel/Panel.ts';

/** Shows one item of a module to read. Text in it can be marked, and has the browser's own menu. */
export class PreviewPanel<R = unknown> extends Panel {
  static override readonly alias: string = 'previewpanel';
  static override readonly cls: string = 'panel previewPanel selectable';
  static override readonly scrolls: boolean = true;

  /** A derived class draws the record. */
  setData(_record: R | undefined): void {}
}

declare global {
  interface ComponentAliases {
    previewpanel: PreviewPanel;
  }
}
