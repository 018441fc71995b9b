/*
 * Draws a floating card with photo, name, status and job line, buttons below and a menu of further
 * requests. A press becomes an event for whoever opened the card. Later findings come in through
 * the setters: `setContact` asks for a redraw, while the others change buttons and menu items
 * directly. Menu requests, and a number chosen among several, hide the card, raise the event and
 * then close it; the footer buttons only raise theirs and leave closing to the listener.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { MoreButton } from '../../../ui/buttons/MoreButton.ts';
import { environment } from '../../../ui/environment.ts';
import { FloatingPanel, type FloatingPanelEvents } from '../../../ui/floating/FloatingPanel.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { child, html, nothing } from '../../../ui/render.ts';
import type * as api from '../../api/api.ts';
import { ContactsUtils } from '../../common/people/cache/ContactsUtils.ts';
import { contactRenderer } from '../../frame/shell/people/ContactRenderer.ts';
import { people } from '../../frame/shell/people/people.ts';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { tr } from '../../locale/translate.ts';
import { type CardAddress, contactHooks } from '../public.ts';
import './ContactsMenu.css';

/**
 * Of the events added here only `call` carries a value, the chosen entry. The others need none,
 * because the listener knows whose card it opened.
 */
export interface ContactsMenuEvents extends FloatingPanelEvents {
  sendMail: [];
  call: [phoneNumber: api.PhoneNumber];
  sendMessage: [];
  modifyContact: [];
  createContact: [];
  addSpamWhitelist: [];
}

/**
 * Each name serves both as the `itemId` of a menu item and as the event that the item raises.
 */
type MenuRequest = 'modifyContact' | 'createContact' | 'addSpamWhitelist';

/** The card of an address. It opens at once with what is known, gets the rest later, and only raises events. */
export class ContactsMenu extends FloatingPanel {
  static override readonly alias: string = 'contactsmenu';
  static override readonly cls: string = 'panel floatingPanel contactsMenu';
  static override readonly autoFocus: boolean = false;
  declare readonly events: ContactsMenuEvents;

  readonly #person: CardAddress;
  readonly #modify = this.#menuItem('modifyContact', tr('Edit contact', 'mail'));
  readonly #create = this.#menuItem('createContact', tr('Save to my contacts', 'mail'));
  readonly #whitelist = this.#menuItem('addSpamWhitelist', tr('Add to spam whitelist', 'mail'));
  /**
   * Fields are initialised in the order they are written, so the three items must stay above this
   * line.
   */
  readonly #more = this.own(new MoreButton({ menu: [this.#modify, this.#create, this.#whitelist] }));
  /**
   * Owned here and not just added to the footer, because the footer gets it only where instant
   * messaging is enabled. `setChatEnabled` can thus be called in either case.
   */
  readonly #chat = this.own(
    this.#button('sendMessage', tr('Chat', 'mail', { t_comment: 'a verb: open a chat with the person' })),
  );
  /**
   * Stays undefined where calling isn't integrated, since `setPhoneNumbers` then returns at once.
   */
  #call: Button | undefined;
  #contact: api.Contact | undefined;

  constructor(person: CardAddress) {
    super({ width: 400, disablePointer: environment.look === 'newer' });
    this.#person = person;
    this.el.setAttribute('aria-label', shownText(person.displayName) || person.address);
    this.defaultFocus = this.footer.add(
      this.#button('sendMail', tr('Email', 'mail', { t_comment: 'a verb: write to the person' })),
    );
    // Puts a disabled Call button in the footer from the start. It must follow the Email button,
    // because Call is inserted at index 1.
    this.setPhoneNumbers([]);
    if (settings.isIMEnabled()) this.footer.add(this.#chat);
    this.setChatEnabled(false);
    this.#whitelist.setVisible(contactHooks.addSpamRules !== undefined);
    // "Edit contact" and "Save to my contacts" are still hidden, so the menu has something to
    // offer only if the whitelist item is visible.
    this.#more.setDisabled(this.#whitelist.hidden);
    this.listen(people, 'update', (changed) => {
      if (changed.get('email')?.toLowerCase() === person.address.toLowerCase()) this.requestUpdate();
    });
  }

  /** Offers "Edit contact", or else "Save to my contacts". Until this is known it offers neither. */
  setIsContact(isContact: boolean): void {
    this.#modify.setVisible(isContact);
    this.#create.setVisible(!isContact);
    // One of the two items is visible from now on, so the menu can't be empty.
    this.#more.setDisabled(false);
  }

  /** For the job line. */
  setContact(contact: api.Contact | undefined): void {
    this.#contact = contact;
    this.requestUpdate();
  }

  setChatEnabled(isEnabled: boolean): void {
    this.#chat.setDisabled(!isEnabled);
  }

  /**
   * Makes a new Call button each time, because its action depends on the count: with no number it
   * is disabled, with one it calls directly, with several it opens a menu.
   */
  setPhoneNumbers(numbers: readonly api.PhoneNumber[]): void {
    if (!constants.IS_FONVEL_INTEGRATED) return;
    const call = (entry: api.PhoneNumber) => this.fire('call', entry);
    // A number 555 with the label Work reads "555 (Work)"; without a label it reads "555".
    const items = ContactsUtils.addToModelItemLabelName(numbers, 'TypeCustom').map((entry) => ({
      text: entry.labelName ? `${entry.number} (${entry.labelName})` : entry.number,
      run: () => this.#closeAfter(() => call(entry)),
    }));
    // With an empty list `numbers[0]` is undefined, but the button is disabled then and doesn't
    // run the action.
    const action = numbers.length > 1 ? { menu: new Menu({ items }) } : { run: () => call(numbers[0]) };
    const config = {
      itemId: 'call',
      iconCls: 'call',
      text: tr('Call', 'click2call', { t_comment: 'a verb: phone this person' }),
      disabled: numbers.length === 0,
    };
    // The old button goes first, so that index 1 is again the place right after Email and before
    // Chat.
    this.#call?.destroy();
    this.#call = this.footer.add(new Button({ ...config, ...action }), 1);
  }

  protected override get gap(): number {
    return 4;
  }

  protected override template() {
    // Looked up at each drawing, because an `update` of `people` only requests a redraw and puts
    // no new data into the card.
    const person = contactRenderer.getRenderRecord(this.#person);
    const status = contactRenderer.getStatusText(person);
    const { profession, companyName } = this.#contact ?? {};
    // Smith and North give "Smith, North". If one of the two is empty, the other stands alone
    // without a comma.
    const job = [shownText(profession), shownText(companyName)].filter(Boolean).join(', ');
    // a contact has its job line from the start, so that nothing moves when the job title arrives
    return html`${contactRenderer.getPhotoTpl(person)}
      <div class="cardTexts">
        <div class="name" title=${this.#person.address}><bdi>${contactRenderer.renderName(person)}</bdi></div>
        ${status ? html`<div class="presence">${status}</div>` : nothing}
        ${this.#contact ? html`<div class="jobInfo" title=${job || nothing}><bdi>${job}</bdi></div>` : nothing}
      </div>
      ${child(this.#more)}`;
  }

  #button(request: 'sendMail' | 'sendMessage', text: string): Button {
    return new Button({ itemId: request, iconCls: request, text, run: () => this.fire(request) });
  }

  /**
   * Items start hidden: the constructor decides about the whitelist item, `setIsContact` about the
   * other two.
   */
  #menuItem(request: MenuRequest, text: string): MenuItem {
    const run = () => this.#closeAfter(() => this.fire(request));
    return new MenuItem({ itemId: request, text, hidden: true, run });
  }

  /** Hides first, so that what the request opens gets the focus, and gives it back to the clicked address. */
  #closeAfter(request: () => void): void {
    this.hide();
    request();
    this.close();
  }
}

declare global {
  interface ComponentAliases {
    contactsmenu: ContactsMenu;
  }
}
