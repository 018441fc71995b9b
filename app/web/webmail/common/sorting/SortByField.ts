import { Button, type ButtonConfig, type ButtonEvents } from '../../../ui/buttons/Button.ts';
import { type FilterItem, type SortByFieldMenu, SortItem } from './SortByFieldMenu.ts';
import type { FolderSort, SortDirection } from './SortProvider.ts';

export interface SortByFieldEvents extends ButtonEvents {
  /** The user wants another order. */
  sortchanged: [field: SortByField, property: string, direction: SortDirection];
  /** The user has switched a quick filter on or off. */
  filterschanged: [field: SortByField, filters: readonly FilterItem[]];
}

export interface SortByFieldConfig extends Omit<ButtonConfig, 'menu' | 'tooltip'> {
  menu: SortByFieldMenu;
  /** Comes before the name of the field in the tooltip, such as "Sort by:". */
  sortByText: string;
}

/**
 * The button of a list that opens its orders and filters. It only raises events; the present order is set without one.
 */
export class SortByField extends Button {
  static override readonly alias: string = 'sortByField';
  static override readonly cls: string = 'webmailButton sortByField';
  declare readonly events: SortByFieldEvents;
  declare readonly menu: SortByFieldMenu;

  protected readonly sortByText: string;

  constructor({ sortByText, ...config }: SortByFieldConfig) {
    super({ isFlat: true, tooltip: sortByText, ...config });
    this.sortByText = sortByText;
    config.menu.on('select', (_, item) => this.#onSelect(item));
  }

  /** Shows the present order. With `fullMatch` the menu must offer it as it is, with its direction. */
  setSort({ property, direction }: Pick<FolderSort, 'property' | 'direction'>, fullMatch = false): void {
    if (!this.menu.canSort) return; // it only filters
    const item = this.menu.selectItemByValue(property, direction, fullMatch);
    this.showSort(item, direction, property);
  }

  /** Sets the field that "date" means in the shown folder. */
  setSendDateItemValue(value: string): void {
    for (const item of this.menu.items) {
      if (item instanceof SortItem && item.itemId?.startsWith('sendDate')) item.value = value;
    }
  }

  /** Shows which quick filters are on. */
  setFilters(ids: readonly string[]): void {
    this.menu.setFilters(ids);
    this.#showFilters();
  }

  /** `property`: the name of an order that the menu doesn't offer. */
  protected showSort(item: SortItem | undefined, direction: SortDirection, property = ''): void {
    this.setTooltip(`${this.sortByText} ${item?.text ?? property}`);
    this.el.classList.toggle('asc', direction === 'Asc');
    this.el.classList.toggle('desc', direction !== 'Asc');
  }

  #showFilters(): void {
    const isOn = this.menu.filters.some((item) => item.filterSelected);
    this.el.classList.toggle('filtersEnabled', isOn);
  }

  #onSelect(item: SortItem | FilterItem): void {
    if (item instanceof SortItem) {
      this.showSort(item, item.direction);
      this.fire('sortchanged', this, item.value, item.direction);
    } else {
      this.#showFilters();
      this.fire('filterschanged', this, this.menu.filters);
    }
  }
}

declare global {
  interface ComponentAliases {
    sortByField: SortByField;
  }
}
