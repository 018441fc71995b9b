/*
 * Draws the delegates as rows with a photo, a name, the access they have and a menu. It changes no
 * record itself: the checkbox and the menu items raise 'toggleinbox' or 'removedelegate' with the
 * row's delegate, and whoever listens edits the store. The newer look has the checkbox in the row
 * as well as in the menu, and shorter texts; the older one has just the menu.
 */
import { live } from 'lit-html/directives/live.js';
import { environment } from '../../../ui/environment.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { MenuRowMark } from '../../../ui/lists/MenuRowMark.ts';
import type { RowViewEvents } from '../../../ui/lists/rowViewTypes.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { PeopleList } from '../../common/people/pickers/PeopleList.ts';
import { tr } from '../../locale/translate.ts';
import type { Delegate, Delegates } from './Delegates.ts';

export interface DelegatesListEvents extends RowViewEvents<Delegate> {
  toggleinbox: [list: DelegatesList, delegate: Delegate];
  removedelegate: [list: DelegatesList, delegate: Delegate];
}

const NEWER_PHOTO_SIZE = 29;

/** The people who may act for the user, each with their rights. */
export class DelegatesList extends PeopleList<Delegate> {
  static override readonly alias: string = 'delegateslist';
  static override readonly cls: string = 'rowView peopleList delegationList';
  declare readonly events: DelegatesListEvents;

  readonly #menuMark = this.own(new MenuRowMark(this));

  constructor(store: Delegates) {
    super({
      itemId: 'settingsDelegatesList',
      store,
      selectable: false,
      loadMask: false,
      label: tr('Delegates who can act on my behalf', 'settings'),
      emptyText:
        environment.look === 'newer'
          ? html`<span class="icon delegation-icon" aria-hidden="true"></span>${tr('Empty', 'delegation', { t_comment: 'the list of delegates holds nobody' })}`
          : tr('No delegates defined', 'delegation'),
      photoSize: environment.look === 'newer' ? NEWER_PHOTO_SIZE : undefined,
      // The principal is spread last, so a type of its own would win over 'ptUser'.
      getUserDetails: (delegate) => ({ type: 'ptUser', ...delegate.get('principal') }),
      // These callbacks use `this`, which exists only after `super` has returned, so no row may be
      // drawn during construction.
      actionCellTpl: (delegate) => this.#actions(delegate),
    });
  }

  /** What the picker lies on while a row has no person yet. */
  getNameCell(delegate: Delegate): HTMLElement | undefined {
    // A row added just now may have no element yet. Refreshing first makes sure it is drawn, and
    // scrolling brings it into view before the editor is laid on it.
    this.refresh();
    this.getNode(delegate)?.scrollIntoView({ block: 'nearest' });
    return this.getNode(delegate)?.querySelector<HTMLElement>('.plDescriptionCell') ?? undefined;
  }

  protected override detailCell(delegate: Delegate): Markup {
    // A row without a person has an empty id; it shows no access text, as there is nobody it could
    // speak of.
    const access = delegate.get('principal').id ? accessText(delegate.get('isInboxRW')) : '';
    return html`${super.detailCell(delegate)}<div class="access">${access}</div>`;
  }

  #actions(delegate: Delegate): Markup {
    const name = this.getNameOrMail(delegate);
    // `live` compares with the box as it is in the page and not with the value last drawn. A click
    // changes the box before the record, so if the record stays false, a plain binding would see
    // false twice and leave the tick standing.
    const inboxBox = html`<label class="inboxAccess">
      <input type="checkbox" aria-description=${name} .checked=${live(delegate.get('isInboxRW'))}
        @change=${() => this.fire('toggleinbox', this, delegate)} />
      ${tr('Inbox access', 'delegation')}
    </label>`;
    // The description names the person, because the buttons of all rows have the same label.
    return html`${environment.look === 'newer' ? inboxBox : nothing}<button type="button" class="button flat iconOnly small"
      title=${tr('More', 'common')} aria-label=${tr('More', 'common')} aria-description=${name} aria-haspopup="menu"
      @click=${(event: Event) => this.#showMenu(delegate, event)}
    ><span class="icon more" aria-hidden="true"></span></button>`;
  }

  #showMenu(delegate: Delegate, { currentTarget }: Event): void {
    // `currentTarget` is set only while the event is being dispatched, so it is taken at once and
    // not after a wait. The check also narrows its type for `showBy`.
    if (!(currentTarget instanceof HTMLElement)) return;
    // Gives a function that raises the event when the item is chosen, not when the menu is built.
    const raise = (name: 'toggleinbox' | 'removedelegate') => () => this.fire(name, this, delegate);
    // A new menu for each opening, destroyed on closing, so the tick for the Inbox shows the
    // delegate's value of that moment.
    const menu = new Menu({
      itemId: 'delegActionMenu',
      align: 'tr-br',
      closeAction: 'destroy',
      items: [
        {
          itemId: 'shareInbox',
          text: tr('Access to Inbox', 'delegation'),
          checked: delegate.get('isInboxRW'),
          run: raise('toggleinbox'),
        },
        { itemId: 'removeDeleg', text: tr('Remove', 'common'), iconCls: 'removeIcon', run: raise('removedelegate') },
      ],
    });
    this.#menuMark.begin([delegate]);
    this.own(menu).showBy(currentTarget);
  }
}

/**
 * Calendar access is part of both texts; the flag decides only about the Inbox.
 */
function accessText(hasInbox: boolean): string {
  if (environment.look === 'newer')
    return hasInbox ? tr('(calendar + inbox access)', 'delegation') : tr('(calendar access)', 'delegation');
  return hasInbox
    ? tr('has access to my Calendar and Inbox', 'delegation', {
        t_comment: "follows on the line below a person's name",
      })
    : tr('has access to my Calendar', 'delegation');
}

declare global {
  interface ComponentAliases {
    delegateslist: DelegatesList;
  }
}
