import { Menu, type MenuConfig, type MenuEntry, type MenuEvents } from '../../../ui/floating/Menu.ts';
import { MenuItem, type MenuItemConfig } from '../../../ui/floating/MenuItem.ts';
import type { SortDirection } from './SortProvider.ts';
import './sorting.css';

export interface SortItemConfig extends Omit<MenuItemConfig, 'checked' | 'group' | 'iconCls' | 'value'> {
  /** The field of the records. */
  value: string;
  direction?: SortDirection;
  /** Its direction when it is chosen after another item; by default the present one stays. */
  defaultDirection?: SortDirection;
}

/** An entry by which a list can be sorted; its icon shows the direction. */
export class SortItem extends MenuItem {
  declare value: string;
  direction: SortDirection;
  readonly defaultDirection: SortDirection | undefined;

  constructor({ direction = 'Asc', defaultDirection, ...config }: SortItemConfig) {
    super({ ...config, iconCls: direction, group: 'order', checked: false });
    this.direction = direction;
    this.defaultDirection = defaultDirection;
  }
}

export interface FilterItemConfig extends Omit<MenuItemConfig, 'checked' | 'value'> {
  value: string;
  fullTextFilter: string;
}

/** An entry that leaves only some records in the list. */
export class FilterItem extends MenuItem {
  declare readonly value: string;
  /** What it adds to the search, in the server's search language. */
  readonly fullTextFilter: string;

  constructor({ fullTextFilter, ...config }: FilterItemConfig) {
    super({ ...config, checked: false });
    this.fullTextFilter = fullTextFilter;
  }

  get filterSelected(): boolean {
    return this.checked;
  }
}

export interface SortMenuEvents extends MenuEvents {
  /** Another order, or without a sort item other filters. */
  select: [menu: SortByFieldMenu, item: SortItem | FilterItem];
}

export interface SortMenuConfig extends Omit<MenuConfig, 'items'> {
  items: readonly MenuEntry[];
  /** Choosing the chosen item reverses its direction; true by default. */
  toggleSelection?: boolean;
}

/** Offers the fields by which a list can be sorted, and what it can be limited to. Sorting itself is left to others. */
export class SortByFieldMenu extends Menu {
  static override readonly alias: string = 'sortbyfieldmenu';
  static override readonly cls: string = 'panel floatingPanel wmmenu sortByFieldMenu';
  declare readonly events: SortMenuEvents;

  readonly toggleSelection: boolean;
  #selected: SortItem | undefined;

  constructor({ toggleSelection = true, ...config }: SortMenuConfig) {
    super(config);
    this.toggleSelection = toggleSelection;
    (this as SortByFieldMenu).on('click', (_, item) => {
      if (item instanceof SortItem) this.#choose(item);
      else if (item instanceof FilterItem) this.fire('select', this, item);
    });
  }

  get canSort(): boolean {
    return this.#sortItems.length > 0;
  }

  get filters(): readonly FilterItem[] {
    return this.items.filter((item) => item instanceof FilterItem);
  }

  /** Switches on exactly these filters, without an event. */
  setFilters(ids: readonly string[]): void {
    for (const item of this.filters) item.setChecked(ids.includes(item.value), true);
  }

  /** Marks the item of a field, if there is one, without an event. With `fullMatch` it must have this direction already. */
  selectItemByValue(value: string, direction: SortDirection, fullMatch = false): SortItem | undefined {
    const found = this.#sortItems.find((item) => item.value === value && (!fullMatch || item.direction === direction));
    this.selectItem(found, direction);
    return found;
  }

  /** Marks an item as the one by which the list is sorted. */
  protected selectItem(item: SortItem | undefined, direction?: SortDirection): void {
    this.#selected?.setChecked(false, true);
    this.#selected = item;
    item?.setChecked(true, true);
    if (item && direction) this.setSortDirection(item, direction);
  }

  setSortDirection(item: SortItem, direction: SortDirection): void {
    item.direction = direction;
    item.setIconCls(direction);
  }

  get #sortItems(): SortItem[] {
    return this.items.filter((item) => item instanceof SortItem);
  }

  #choose(item: SortItem): void {
    const before = this.#selected;
    let direction = this.toggleSelection ? (before?.direction ?? item.direction) : item.direction;
    if (this.toggleSelection && item === before) direction = direction === 'Asc' ? 'Desc' : 'Asc';
    else if (item !== before) direction = item.defaultDirection ?? direction;
    this.selectItem(item, direction);
    this.fire('select', this, item);
  }
}

declare global {
  interface ComponentAliases {
    sortbyfieldmenu: SortByFieldMenu;
  }
}
