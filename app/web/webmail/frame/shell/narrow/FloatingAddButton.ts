import { Button } from '../../../../ui/buttons/Button.ts';

/** The round "+" over a list. It presses the module's own add button, which is hidden with the folders. */
export class FloatingAddButton extends Button {
  static override readonly alias: string = 'floatingaddbutton';
  static override readonly cls: string = 'floatingAddButton';

  #addButton: Button | undefined;

  constructor() {
    super({ iconCls: 'plusIcon', hidden: true, run: () => this.#addButton?.click() });
  }

  /** Without a button it hides. */
  standFor(addButton: unknown): void {
    this.#addButton = addButton instanceof Button ? addButton : undefined;
    if (this.#addButton) this.setTooltip(this.#addButton.overflowText);
    this.setVisible(this.#addButton !== undefined);
  }
}

declare global {
  interface ComponentAliases {
    floatingaddbutton: FloatingAddButton;
  }
}
