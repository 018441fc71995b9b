/*
 * Shows whether a Microsoft account is linked, with a card for the account or a button to add one.
 * The page does no linking itself: button and card menu only fire `addaccount` and
 * `removeaccount`, and whoever listens reports the outcome through `setData`. That method sets the
 * text, the card and the button together, so they always agree. Until its first call both card and
 * button are hidden.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Component } from '../../../ui/Component.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { child, html } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import { withColon } from '../../locale/withColon.ts';
import { SettingsPanel, type SettingsPanelEvents } from '../SettingsPanel.ts';
import { Note, Section } from '../sections.ts';
import './MicrosoftAccount.css';

export interface Profile {
  userPrincipalName: string;
  displayName: string;
  jobTitle: string;
  officeLocation: string;
}

export interface MicrosoftAccountEvents extends SettingsPanelEvents {
  addaccount: [];
  removeaccount: [];
}

/** The card of the linked account. */
class AccountCard extends Component {
  static override readonly cls: string = 'microsoftAccountCard';

  readonly #more: Button;
  #profile: Profile | undefined;

  /**
   * Starts hidden, as there is no profile yet. `remove` runs when the menu entry is chosen; the
   * card itself changes only through `setProfile`.
   */
  constructor(remove: () => void) {
    super({ hidden: true });
    const text = tr('Remove Account', 'common');
    const menu = new Menu({
      itemId: 'accountMenu',
      items: [{ itemId: 'accountRemove', text, iconCls: 'removeIcon', run: remove }],
    });
    // Marks the card for as long as its menu is open, so that styles can tell.
    menu.on('show', () => this.el.classList.add('menuIsOpened'));
    menu.on('hide', () => this.el.classList.remove('menuIsOpened'));
    const tooltip = tr('More', 'common');
    this.#more = this.own(new Button({ iconCls: 'more', tooltip, isFlat: true, showMenuArrow: false, menu }));
  }

  /**
   * Undefined hides the card and also drops the old profile, so its details are not drawn again.
   */
  setProfile(profile: Profile | undefined): void {
    this.#profile = profile;
    this.setVisible(profile !== undefined);
    this.requestUpdate();
  }

  protected override template() {
    // Without a profile the empty object makes all four values undefined, and the template can
    // still be drawn.
    const { userPrincipalName, displayName, jobTitle, officeLocation } = this.#profile ?? {};
    // A missing value and an empty one look the same: "not set", with the class `inactive`.
    const line = (label: string, value = '') =>
      html`<dt>${withColon(label)}</dt><dd class=${value ? '' : 'inactive'}>${value || tr('not set', 'settings', { t_comment: 'in place of a missing name or place' })}</dd>`;
    return html`<span class="icon userMenu"></span>
      <div class="details">
        <div class="principal">${userPrincipalName}</div>
        <dl>
          ${line(tr('Name', 'settings'), displayName)}${line(tr('Title', 'settings', { t_comment: "somebody's position in a firm" }), jobTitle)}
          ${line(tr('Location', 'settings', { t_comment: 'the place in which somebody works' }), officeLocation)}
        </dl>
      </div>
      ${child(this.#more)}`;
  }
}

/** The page that shows, adds and removes the link to a Microsoft account. It has nothing to save. */
export class MicrosoftAccount extends SettingsPanel {
  static override readonly alias: string = 'settingsmicrosoftaccount';
  declare readonly events: MicrosoftAccountEvents;

  /**
   * Hidden until `setData` has said that no account is linked, so that nobody is asked to add one
   * that may already be there.
   */
  readonly addButton = new Button({
    itemId: 'addAccount',
    text: tr('Add Account', 'settings'),
    isDefault: true,
    hidden: true,
    run: () => this.fire('addaccount'),
  });
  readonly #state = new Note('', { cls: 'microsoftAccountState' });
  readonly #card = new AccountCard(() => this.fire('removeaccount'));

  constructor() {
    super({ title: tr('Microsoft Account', 'settings'), cls: 'microsoftAccount', footer: false });
    this.setItems([new Section('', [this.#state, this.#card, this.addButton])]);
  }

  /**
   * A profile outweighs `needsRelink`, which matters only without one: then it chooses between the
   * text about the expired link and the one about no account. In both of these cases the button is
   * offered.
   */
  setData(profile: Profile | undefined, needsRelink = false): void {
    const unlinked = needsRelink
      ? tr('The Microsoft Account link has expired. Sign in again to renew it.', 'settings')
      : tr('You have no linked Microsoft Account', 'settings');
    this.#state.setText(profile ? tr('You have linked Microsoft Account:', 'settings') : unlinked);
    this.#card.setProfile(profile);
    this.addButton.setVisible(!profile);
  }
}

declare global {
  interface ComponentAliases {
    settingsmicrosoftaccount: MicrosoftAccount;
  }
}
