import type { Component } from '../Component.ts';
import { Container } from '../Container.ts';
import { Menu, type MenuConfig, type MenuEntry } from '../floating/Menu.ts';
import { MenuItem } from '../floating/MenuItem.ts';
import { Button } from './Button.ts';
import { Separator } from './Separator.ts';

export interface CtxMenuConfig extends Omit<MenuConfig, 'items'> {
  /** The entries of a button's menu take the place of the button; false keeps them in a submenu. */
  serializeMenu?: boolean;
}

export interface ToolbarStateCtxMenuConfig extends CtxMenuConfig {
  container: Container & { readonly ctxMenuItems?: readonly MenuEntry[] };
}

const ITEM_WIDTH = 175; // pixels; longer texts get more

/** A context menu that repeats the buttons of a toolbar. Its clicks are raised as clicks of those buttons. */
export class ToolbarStateCtxMenu extends Menu {
  static override readonly alias: string = 'toolbarstatectxmenu';

  constructor({ container, serializeMenu = true, ...config }: ToolbarStateCtxMenuConfig) {
    const entries = container.items.flatMap((item) => entriesFor(item, serializeMenu));
    super({ ...config, items: [...entries, ...(container.ctxMenuItems ?? [])] });
  }
}

function entriesFor(source: Component, isFlat: boolean): MenuEntry[] {
  if (source instanceof Container) return source.items.flatMap((item) => entriesFor(item, isFlat));
  if (source instanceof Separator) return source.owner instanceof Menu ? ['-'] : [];
  if (!(source instanceof Button || source instanceof MenuItem)) return [];
  if (source instanceof Button && source.hideInCtxMenu) return [];
  const inner = source.menu instanceof Menu ? entriesFor(source.menu, isFlat) : undefined;
  if (inner && isFlat) return inner;
  const { iconCls, itemId, states, text } = source;
  return [
    {
      itemId,
      iconCls,
      states,
      text: (source instanceof Button && source.tooltip) || text,
      minWidth: ITEM_WIDTH,
      menu: inner,
      run: (_, event) => (source instanceof Button ? source.click(event) : source.choose(event)),
    },
  ];
}

declare global {
  interface ComponentAliases {
    toolbarstatectxmenu: ToolbarStateCtxMenu;
  }
}
