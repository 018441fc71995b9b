/*
 * Makes a flat button with a menu: a list of entries is wrapped in a new menu, while a finished
 * menu is used as it is.
 */
import { environment } from '../environment.ts';
import { Menu, type MenuEntry } from '../floating/Menu.ts';
import { Button, type ButtonConfig } from './Button.ts';
import './MoreButton.css';

/** Three dots that open a menu below, at the end of a bar or row. */
export class MoreButton extends Button {
  static override readonly alias: string = 'morebutton';
  static override readonly cls: string = 'webmailButton moreBtn';

  constructor({ menu, ...config }: Omit<ButtonConfig, 'menu'> & { menu?: Menu | readonly MenuEntry[] } = {}) {
    const { more } = environment.texts;
    // The rest of the config comes last, so a caller's icon or tooltip wins over these; `menu` was
    // taken out of it before.
    super({
      iconCls: 'more',
      tooltip: more,
      overflowText: more,
      isFlat: true,
      menu: menu instanceof Menu ? menu : new Menu({ items: menu, align: 'tr-br' }),
      ...config,
    });
  }
}

declare global {
  interface ComponentAliases {
    morebutton: MoreButton;
  }
}
