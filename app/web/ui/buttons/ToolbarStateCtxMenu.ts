import type { Component } from '../Component.ts';
import { Container } from '../Container.ts';
import { Menu, type MenuConfig, type MenuEntry } from '../floating/Menu.ts';
import { MenuItem } from '../floating/MenuItem.ts';
import { Button } from './Button.ts';
import { Separator } from './Separator.ts';

export interface ToolbarStateCtxMenuConfig extends Omit<MenuConfig, 'items'> {
  container: Container & { readonly ctxMenuItems?: readonly MenuEntry[] };
  /** The entries of a button's menu take the place of the button; false keeps them in a submenu. */
  serializeMenu?: boolean;
}

const ITEM_WIDTH = 175; // pixels; longer texts get more

type Source = Button | MenuItem;

/** A context menu that repeats the buttons of a toolbar as they are when it opens. Its clicks are raised as theirs. */
export class ToolbarStateCtxMenu extends Menu {
  static override readonly alias: string = 'toolbarstatectxmenu';

  constructor({ container, serializeMenu = true, ...config }: ToolbarStateCtxMenuConfig) {
    const sources = new Map<MenuItem, Source>();
    const entries = container.items.flatMap((item) => entriesFor(item, serializeMenu, sources));
    super({ ...config, items: [...entries, ...(container.ctxMenuItems ?? [])] });
    this.on('beforeshow', () => {
      for (const [item, { disabled, hidden }] of sources) {
        item.setVisible(!hidden);
        item.setDisabled(disabled);
      }
    });
  }
}

/** Makes the menu for a toolbar, which ends it; it loads apart from the toolbars, most of which have none. */
export function createCtxMenu(
  container: ToolbarStateCtxMenuConfig['container'],
  config: Omit<ToolbarStateCtxMenuConfig, 'container'> = {},
): ToolbarStateCtxMenu {
  return container.own(new ToolbarStateCtxMenu({ ...config, container }));
}

function entriesFor(source: Component, isFlat: boolean, sources: Map<MenuItem, Source>): MenuEntry[] {
  if (source instanceof Container) return source.items.flatMap((item) => entriesFor(item, isFlat, sources));
  if (source instanceof Separator) return source.owner instanceof Menu ? ['-'] : [];
  if (!(source instanceof Button || source instanceof MenuItem)) return [];
  if (source instanceof Button && source.hideInCtxMenu) return [];
  const inner = source.menu instanceof Menu ? entriesFor(source.menu, isFlat, sources) : undefined;
  if (inner && isFlat) return inner;
  const { iconCls, itemId, text } = source;
  const item = new MenuItem({
    itemId,
    iconCls,
    text: (source instanceof Button && source.tooltip) || text,
    minWidth: ITEM_WIDTH,
    menu: inner && new Menu({ items: inner }),
    run: (_, event) => (source instanceof Button ? source.click(event) : source.choose(event)),
  });
  sources.set(item, source);
  return [item];
}

declare global {
  interface ComponentAliases {
    toolbarstatectxmenu: ToolbarStateCtxMenu;
  }
}
