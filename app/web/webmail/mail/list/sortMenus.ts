/*
 * Builds the menus that set the order, the quick filter and the shown address of a mail list.
 * `MailSortMenu` adds two address choices to the items it is created with; a click on one goes
 * through `setAddress`, which adapts the visible orders and then fires `switchaddress` for whoever
 * renders the rows. The private fields are set only after the base constructor has returned, so
 * `setAddress` must not be called from there.
 */
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { FilterItem, SortByFieldMenu, SortItem, type SortMenuEvents } from '../../common/sorting/SortByFieldMenu.ts';
import { tr } from '../../locale/translate.ts';

type Address = 'from' | 'to';

export interface MailSortMenuEvents extends SortMenuEvents {
  /**
   * Fired after the menu has been updated, and only if the address is a different one.
   */
  switchaddress: [menu: MailSortMenu, address: Address];
}

/** A menu of the mail list's pager, which also sets which address the rows show. */
export class MailSortMenu extends SortByFieldMenu {
  static override readonly alias: string = 'sortbyfieldmenumail';
  declare readonly events: MailSortMenuEvents;

  /**
   * The start value ticks nothing by itself. A first `setAddress('from')` ticks its choice and
   * hides the order by recipient, but fires no event, as the address hasn't changed.
   */
  #address: Address = 'from';
  readonly #choices = {
    to: this.#addChoice(
      'showTo',
      tr('Display To', 'mail', { t_comment: 'a verb: show the recipients in the list' }),
      'to',
    ),
    from: this.#addChoice('showFrom', tr('Display From', 'mail'), 'from'),
  };

  /** Of the orders by address, only the one by the shown address is offered from now on. */
  setAddress(address: Address, isSilent = false): void {
    this.#choices[address].setChecked(true, true);
    for (const item of this.items) {
      if (item.itemId === 'toItem' || item.itemId === 'fromItem') item.setVisible(item.itemId === `${address}Item`);
    }
    // Only the event depends on a change; tick and visible orders are already renewed above. From
    // 'from', `setAddress('to')` shows `toItem`, hides `fromItem` and fires once; a second 'to'
    // fires nothing.
    if (address === this.#address) return;
    this.#address = address;
    // A silent call has stored the address too, so a later call with the same one stays without an
    // event.
    if (!isSilent) this.fire('switchaddress', this, address);
  }

  #addChoice(itemId: string, text: string, address: Address): MenuItem {
    // The choice starts hidden, and `setAddress` ticks it without making it visible.
    const item = this.add(new MenuItem({ itemId, text, group: 'column', checked: false, hidden: true }));
    item.on('click', () => this.setAddress(address));
    return item;
  }
}

/** The orders of the older look's mail list. */
export function createMailSortMenu(): MailSortMenu {
  // The ids `toItem` and `fromItem` are a contract with `setAddress`, which builds them from the
  // address; with other ids both orders would stay visible.
  return new MailSortMenu({
    items: [
      // each folder has its own date for sorting
      new SortItem({ itemId: 'sendDate', text: tr('Date', 'mail'), value: 'sendDate' }),
      new SortItem({ text: tr('Subject', 'mail'), value: 'subject' }),
      new SortItem({ text: tr('Size', 'mail'), value: 'size' }),
      new SortItem({ itemId: 'toItem', text: tr('To', 'mail'), value: 'to' }),
      new SortItem({ itemId: 'fromItem', text: tr('From', 'mail'), value: 'from' }),
      new SortItem({ itemId: 'unread', text: tr('Unread', 'mail'), value: 'isSeen' }),
      new SortItem({ itemId: 'attachments', text: tr('Attachments', 'mail'), value: 'hasAttachment' }),
      new SortItem({ itemId: 'priority', text: tr('Priority', 'mail'), value: 'priority' }),
      new SortItem({ itemId: 'flag', text: tr('Flag', 'common'), value: 'isFlagged' }),
    ],
  });
}

/** The quick filters of the newer look's mail list. */
export function createMailFilterMenu(): MailSortMenu {
  // "Unread" names the field `isSeen`, which has the opposite sense; the search term beside it
  // says `is:unread`.
  return new MailSortMenu({
    items: [
      new MenuItem({ text: tr('Filter By', 'mail'), isHeading: true }),
      new FilterItem({
        itemId: 'unread',
        text: tr('Unread', 'mail'),
        value: 'isSeen',
        fullTextFilter: 'is:unread',
      }),
      new FilterItem({
        itemId: 'attachments',
        text: tr('Has attachments', 'mail'),
        value: 'hasAttachment',
        fullTextFilter: 'has:attachment',
      }),
      new FilterItem({
        itemId: 'flag',
        text: tr('Has flag', 'mail'),
        value: 'isFlagged',
        fullTextFilter: 'is:flagged',
      }),
    ],
  });
}

/** Newest or oldest first: the two orders of the newer look's mail list. */
export function createMailDateMenu(): SortByFieldMenu {
  // Both items sort by `sendDate` and differ in direction, so the value alone can't tell which is
  // chosen. This is the plain menu, without the address choices.
  return new SortByFieldMenu({
    toggleSelection: false,
    items: [
      new SortItem({
        itemId: 'sendDate',
        cls: 'recentItem',
        text: tr('Recent (Newest on top)', 'mail'),
        value: 'sendDate',
        direction: 'Desc',
      }),
      new SortItem({
        itemId: 'sendDateAsc',
        cls: 'oldestItem',
        text: tr('Oldest  (Oldest on top)', 'mail'),
        value: 'sendDate',
        direction: 'Asc',
      }),
    ],
  });
}

declare global {
  interface ComponentAliases {
    /**
     * The key must equal the static `alias` of the class.
     */
    sortbyfieldmenumail: MailSortMenu;
  }
}
