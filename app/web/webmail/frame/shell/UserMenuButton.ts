/*
 * Draws the photo and name of the signed-in user, and loads the menu's code only when it is first
 * wanted. The user's record is looked up at construction and again whenever `people` reports a
 * change to the user's own address, which then redraws the button. A click goes through
 * `lazyMenu`, which creates the menu and attaches it with `setMenu`, before the inherited `click`
 * handles it.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { LazyPart } from '../../../ui/LazyPart.ts';
import { html, nothing } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import { constants } from '../start/constants.ts';
import { settings } from '../start/SettingsManager.ts';
import { narrow } from './narrow/narrow.ts';
import { contactRenderer } from './people/ContactRenderer.ts';
import type { Person } from './people/Person.ts';
import { people } from './people/people.ts';
import './UserMenuButton.css';

/** Shows who is signed in, and opens the user menu. */
export class UserMenuButton extends Button {
  static override readonly alias: string = 'usermenubutton';
  static override readonly cls: string = 'userMenuButton';

  #user: Person;
  readonly lazyMenu = this.own(
    new LazyPart(async () => {
      const menu = (await import('./userMenu.ts')).createUserMenu();
      this.setMenu(menu);
      return menu;
    }),
  );

  constructor() {
    super({ itemId: 'userMenu' });
    this.#user = currentUser();
    this.listen(people, 'update', (person) => {
      if (person.get('email')?.toLowerCase() === constants.userEmails[0]?.toLowerCase())
        this.setUserName(currentUser());
    });
  }

  setUserName(user: Person): void {
    this.#user = user;
    this.requestUpdate();
  }

  /**
   * The inherited `click` runs as a callback, so that the menu is attached by then and the first
   * click already opens it.
   */
  override click(event?: Event): void {
    this.lazyMenu.use(() => super.click(event));
  }

  protected override template() {
    const isOpen = this.menu?.isOpen ?? false;
    // These classes sit on the outer element, which the markup below doesn't cover, so each
    // drawing has to set them.
    this.el.classList.toggle('menuActive', isOpen);
    this.el.classList.toggle('hasStatus', settings.isIMEnabled());
    return html`<button type="button" aria-haspopup="menu" aria-expanded=${String(isOpen)} @click=${(event: Event) => this.click(event)}>
      ${contactRenderer.getContactPhotoWithName(this.#user, 36, true)}
      ${narrow.isOn ? html`<span class="userNameBtnText">${tr('Profile', 'common', { t_comment: "button that opens the user's own menu" })}</span>` : nothing}
      <span class="icon menuArrow" aria-hidden="true"></span>
    </button>`;
  }
}

/**
 * A full name of nothing but spaces counts as missing, and the login name stands in.
 */
function currentUser(): Person {
  const { fullName, loginName, userEmails } = constants;
  return contactRenderer.getRenderRecord({ address: userEmails[0], displayName: fullName.trim() || loginName });
}

declare global {
  interface ComponentAliases {
    usermenubutton: UserMenuButton;
  }
}
