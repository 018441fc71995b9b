/*
 * Acts for the add buttons last handed to standFor(), whose number decides whether it shows and
 * what a press does. A single button is clicked directly; several become the rows of a menu, and
 * each row clicks its own button, so the work itself stays with them.
 */
import { Button } from '../../../../ui/buttons/Button.ts';
import { Menu } from '../../../../ui/floating/Menu.ts';
import { tr } from '../../../locale/translate.ts';

/** The round "+" over a list. It presses the module's own add button, which is hidden with the folders, or lets choose. */
export class FloatingAddButton extends Button {
  static override readonly alias: string = 'floatingaddbutton';
  static override readonly cls: string = 'floatingAddButton';

  #addButtons: readonly Button[] = [];
  #choice: Menu | undefined;

  constructor() {
    super({ iconCls: 'plusIcon', hidden: true, run: () => this.#add() });
  }

  /** Without a button it hides. */
  standFor(addButtons: readonly Button[]): void {
    this.#addButtons = addButtons;
    const [first, ...others] = addButtons;
    if (first) this.setTooltip(others.length > 0 ? tr('Add', 'common') : first.overflowText);
    this.setVisible(first !== undefined);
    // It is disabled only if each of them is. every() is also true for an empty list, but the
    // button is hidden then.
    this.setDisabled(addButtons.every(({ disabled }) => disabled));
  }

  #add(): void {
    const [first, ...others] = this.#addButtons;
    if (others.length === 0) {
      first?.click();
      return;
    }
    this.#choice?.destroy();
    const items = this.#addButtons.map((button) => ({ text: button.overflowText, run: () => button.click() }));
    this.#choice = this.own(new Menu({ items }));
    this.#choice.toggleBy(this);
  }
}

declare global {
  interface ComponentAliases {
    floatingaddbutton: FloatingAddButton;
  }
}
