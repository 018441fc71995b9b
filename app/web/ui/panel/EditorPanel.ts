import type { Component } from '../Component.ts';
import { Container, type ContainerConfig } from '../Container.ts';
import './EditorPanel.css';
import { FirstFocus } from './FirstFocus.ts';
import type { HandledKeys } from './keys.ts';

/** What a module asks of whatever edits one of its items. */
export interface Editor<R> {
  readonly form: Component;
  /** Fills the form; the first field then takes the focus. */
  setData(record: R | undefined): void;
  /** Differs from what was set last. */
  isChanged(): boolean;
  /** Discards what was typed. */
  reset(): void;
}

export interface EditorPanelConfig extends ContainerConfig {
  toolbar: Component;
  form: Component;
}

/** A toolbar above a form. A derived class fills the form in `setData` and then calls the one here. */
export class EditorPanel<R = unknown> extends Container implements Editor<R> {
  static override readonly alias: string = 'editorpanel';
  static override readonly cls: string = 'editorPanel';
  static override readonly layout = 'column' as const;
  static override readonly handleKeys: HandledKeys = true;

  readonly toolbar: Component;
  readonly form: Component;
  readonly #focus = this.own(new FirstFocus());
  /** Where the user last was in the form. */
  #lastEntry: HTMLElement | undefined;

  constructor({ form, toolbar, ...config }: EditorPanelConfig) {
    super({ ...config, items: [toolbar, form] });
    this.toolbar = toolbar;
    this.form = form;
    form.el.classList.add('editorPanelFormCt');
    this.listen(form.el, 'focusin', ({ target }) => {
      if (target instanceof HTMLElement) this.#lastEntry = target;
    });
    for (const seen of ['activate', 'show'] as const) this.on(seen, () => this.focusItem());
  }

  setData(_record: R | undefined): void {
    this.focusItem();
  }

  /** The user comes back to an item that is being edited. */
  override focus(): void {
    if (this.#lastEntry?.isConnected) this.#lastEntry.focus({ preventScroll: true });
    else super.focus();
  }

  isChanged(): boolean {
    return false;
  }

  reset(): void {}

  protected focusItem(): void {
    this.#focus.give(this.form);
  }
}

declare global {
  interface ComponentAliases {
    editorpanel: EditorPanel;
  }
}
