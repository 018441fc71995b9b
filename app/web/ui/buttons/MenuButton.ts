import { Menu } from '../floating/Menu.ts';
import { MenuItem } from '../floating/MenuItem.ts';
import { Button, type ButtonConfig, type ButtonEvents } from './Button.ts';

export interface MenuButtonConfig extends ButtonConfig {
  menu: Menu;
  value?: unknown;
}

/** A button that shows the entry last chosen from its menu, and has that entry's value. */
export class MenuButton extends Button {
  static override readonly alias: string = 'menubutton';
  declare readonly events: ButtonEvents;

  #value: unknown;

  constructor(config: MenuButtonConfig) {
    super({ ...config, split: false, showMenuArrow: true });
    this.#value = config.value;
    config.menu.on('click', (_, item) => item && this.#take(item));
  }

  getValue(): unknown {
    return this.#value;
  }

  /** Shows the entry with this item id. If the menu has no such entry, `value` is shown as text and is the value. */
  setValue(itemId: string, value?: unknown): void {
    const items = this.menu instanceof Menu ? this.menu.items : [];
    const item = items.find((one) => one.itemId === itemId);
    if (item instanceof MenuItem) this.#take(item, value);
    else {
      this.setText(String(value ?? itemId));
      this.#value = value ?? itemId;
    }
  }

  #take(item: MenuItem, value?: unknown): void {
    this.setText(typeof item.text === 'string' && item.text ? item.text : String(value ?? item.itemId ?? ''));
    this.#value = item.value ?? value ?? item.itemId;
  }
}

declare global {
  interface ComponentAliases {
    menubutton: MenuButton;
  }
}
