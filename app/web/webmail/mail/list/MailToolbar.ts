import { Button, type ButtonConfig } from '../../../ui/buttons/Button.ts';
import { PreviewToolbar } from '../../../ui/buttons/ModuleToolbar.ts';
import { MoreButton } from '../../../ui/buttons/MoreButton.ts';
import { Filler } from '../../../ui/buttons/Separator.ts';
import { environment } from '../../../ui/environment.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { tr } from '../../locale/translate.ts';
import { mailCommands } from '../commands/mailCommands.ts';
import type { MailModel } from '../data/MailModel.ts';

const MORE = [
  'btnEditItem',
  'btnInviteRecipients',
  'btnMarkAsFlagged',
  'btnUnmarkAsFlagged',
  'btnMarkAsRead',
  'btnMarkAsUnread',
];

/**
 * The commands for the selected mails, above list and reading view; the window's controller carries them out. In the
 * newer look the reading view has them, and this bar stays hidden.
 */
export class MailToolbar extends PreviewToolbar {
  static override readonly alias: string = 'mailtoolbar';
  static override readonly cls: string = 'webmailToolbar moduleToolbar mailToolbar';

  readonly #more: MoreButton;
  readonly #moreMenu: Menu;

  constructor() {
    const moreMenu = new Menu({ items: mailCommands.menuItems(MORE), align: 'tr-br' });
    const more = new MoreButton({ itemId: 'btnMore', menu: moreMenu });
    super({
      hidden: environment.look === 'newer',
      items: [...createButtons(), more, new Filler(), ...createLastButtons()],
    });
    this.#more = more;
    this.#moreMenu = moreMenu;
  }

  /** Shows what can be done with these mails. */
  setMails(mails: readonly MailModel[]): void {
    mailCommands.offer([...this.items, ...this.#moreMenu.items], mails, (item, fits) => item.setVisible(fits));
    this.#more.setVisible(this.#moreMenu.items.some((item) => !item.hidden));
    const { btnNotSpam, btnOpen, btnSpam } = this.buttons;
    // of mails with and without spam the spam is the exception
    if (btnNotSpam?.hidden === false) btnSpam?.hide();
    // of several drafts it stays in its place
    btnOpen?.setVisible(mails.some((mail) => mail.isDraft() && mailCommands.fits('btnOpen', [mail])));
    btnOpen?.setDisabled(mails.length > 1);
  }
}

function createButtons(): Button[] {
  return toButtons([
    { itemId: 'btnNewItem', isDefault: true },
    { itemId: 'btnReply' },
    { itemId: 'btnReplyAll' },
    { itemId: 'btnForward' },
    { itemId: 'btnOpen', hidden: true },
    { itemId: 'btnRemoveItem', tooltip: tr('Delete selected messages', 'mail') },
    { itemId: 'btnSpam', tooltip: tr('Mark as Spam', 'mail') },
    { itemId: 'btnNotSpam', hidden: true },
  ]);
}

function createLastButtons(): Button[] {
  const buttons = toButtons([{ itemId: 'btnPrint' }]);
  if (!environment.isTouch || environment.isInWindow) return buttons;
  const tooltip = tr('Full screen', 'mail');
  return [...buttons, new Button({ itemId: 'btnFullScreen', iconCls: 'fullScreen', tooltip, isFlat: true })];
}

const toButtons = (configs: readonly (ButtonConfig & { itemId: string })[]) =>
  mailCommands.buttons(configs).map((config) => new Button({ isFlat: !config.isDefault, ...config }));

declare global {
  interface ComponentAliases {
    mailtoolbar: MailToolbar;
  }
}
