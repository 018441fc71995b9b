/*
 * Builds a toolbar for one mail and turns clicks on its buttons and menu items into a single
 * `command` event; it carries out none of the commands itself. The buttons are made as fields, the
 * menu from a list of item descriptions that is filtered once by the commands that exist.
 * `setMail` then adapts icons, tooltips, colours, visibility and disabled states to a mail, and
 * has to be called again when the mail's state changes, since nothing here listens to the model.
 * Descriptions and menu items are matched by their index.
 */
import { Button, type ButtonConfig } from '../../../ui/buttons/Button.ts';
import { Container, type ContainerEvents } from '../../../ui/Container.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { tr } from '../../locale/translate.ts';
import { mailCommands } from '../commands/mailCommands.ts';
import type { MailModel } from '../data/MailModel.ts';
import { formatColorClass } from '../data/mailTexts.ts';
import './MessageTools.css';

/** What the tools can ask for. Names that begin with "btn" are ids of `mailCommands`. */
export type MessageCommand =
  | 'back'
  | 'btnForward'
  | 'btnEditItem'
  | 'btnInviteRecipients'
  | 'btnMove'
  | 'btnOpen'
  | 'btnPrint'
  | 'btnRemoveItem'
  | 'btnReply'
  | 'btnViewAiDraft'
  | 'btnReplyAll'
  | 'flagColor'
  | 'junk'
  | 'priorityColor'
  | 'seen'
  | 'flag';

export interface MessageToolsEvents extends ContainerEvents {
  /**
   * `by` is the element that the command came from: the pressed button, or the whole toolbar for
   * an item of the menu.
   */
  command: [command: MessageCommand, by: HTMLElement];
}

/**
 * Describes a menu item and when it can be used. `fits` decides whether it is visible, `isWrite`
 * whether it is disabled for a mail that is read-only.
 */
interface ItemConfig {
  cls: string;
  text: string;
  iconCls: string;
  command: MessageCommand;
  /** Whether the item fits the mail; missing: always. */
  fits?(mail: MailModel): boolean;
  /** A mail that the user may only read stays as it is. */
  isWrite?: true;
  /**
   * Puts a separator above the item. If the item is filtered out, its separator goes with it.
   */
  startsGroup?: true;
}

/**
 * "junk" passes without a check, while "btnPrint" passes only if `mailCommands` has it.
 */
const isThere = ({ command }: { command: MessageCommand }) => !command.startsWith('btn') || mailCommands.has(command);

/** The commands of the shown mail in the newer look: a few buttons, and all of them in a menu. */
export class MessageTools extends Container {
  static override readonly alias: string = 'messagetools';
  static override readonly cls: string = 'emailToolbar';
  static override readonly layout = 'row';
  /**
   * `declare` narrows the type without creating a field, which could overwrite what the base class
   * has stored.
   */
  declare readonly events: MessageToolsEvents;

  readonly #back = this.#button('back', {
    cls: 'previewBack emailPreviewBack',
    text: tr('Back', 'common'),
    iconCls: 'back',
  });
  readonly #spam = this.#button('junk', { cls: 'markAsSpam', tooltip: tr('Mark as spam', 'mail'), iconCls: 'spam' });
  readonly #trash = this.#button('btnRemoveItem', {
    cls: 'moveToTrash',
    tooltip: tr('Mark to trash', 'mail', { t_comment: 'a verb: move the mail to the trash' }),
    iconCls: 'delete',
  });
  /**
   * Has no tooltip yet: it depends on the mail and comes with `setMail`.
   */
  readonly #seen = this.#button('seen', { cls: 'markAsSeen', iconCls: 'markAsUnread' });
  readonly #move = this.#button('btnMove', {
    cls: 'moveToFolder',
    tooltip: tr('Move to folder', 'mail'),
    iconCls: 'move',
  });
  readonly #reply = this.#button('btnReply', {
    cls: 'toolbarMailReply',
    tooltip: tr('Reply', 'mail'),
    iconCls: 'reply',
  });
  readonly #priority = this.#button('priorityColor', {
    cls: 'mailPriority',
    tooltip: tr('Categorize priority', 'mail', { t_comment: 'a verb: give the mark of an important mail a colour' }),
    iconCls: 'mailHighPriority',
  });
  readonly #flag = this.#button('flagColor', { cls: 'markAsFlag', tooltip: tr('Flag', 'mail'), iconCls: 'mailFlag' });

  /**
   * Evaluated once per toolbar, so a command that is registered later doesn't appear. `menuItems`
   * and `isThere` are constants of the module, which is fully loaded by the time a toolbar is
   * built.
   */
  readonly #items = menuItems().filter(isThere);
  /**
   * `#menuItems[at]` belongs to `#items[at]`; the click handlers and `setMail` rely on this, so
   * neither list may be filtered or sorted alone.
   */
  readonly #menuItems = this.#items.map(
    ({ cls, iconCls, text }) => new MenuItem({ cls: `moreMenuItem ${cls}`, text, iconCls }),
  );
  /**
   * The separators are added for the menu alone. In `#menuItems` they would shift the indexes.
   */
  readonly #menu = new Menu({
    cls: 'moreMenu',
    align: 'tr-br',
    items: this.#menuItems.flatMap((item, at) => (this.#items[at].startsGroup ? ['-', item] : item)),
  });

  constructor() {
    super();
    for (const [at, item] of this.#menuItems.entries()) {
      item.on('click', () => this.fire('command', this.#items[at].command, this.el));
    }
    this.add(this.#back);
    this.add(new Container({ cls: 'col', layout: 'row', items: [this.#spam, this.#trash, this.#seen, this.#move] }));
    // Reply gets a place only where its command exists. The last button opens the menu with the
    // remaining commands.
    this.add(
      new Container({
        cls: 'col',
        layout: 'row',
        items: [
          ...(mailCommands.has('btnReply') ? [this.#reply] : []),
          this.#priority,
          this.#flag,
          new Button({
            cls: 'moreMenuIcon',
            iconCls: 'moreMenuIcon',
            tooltip: tr('More', 'common'),
            isFlat: true,
            menu: this.#menu,
          }),
        ],
      }),
    );
    this.el.setAttribute('role', 'toolbar');
  }

  /** Shows what can be done with the mail, and what is done already. */
  setMail(mail: MailModel): void {
    // A read-only mail keeps its buttons in view but disabled, and shows no state on them by
    // class.
    const isReadOnly = mail.isReadOnly();
    // The buttons that are blocked for a read-only mail, each with the class for its state and
    // whether that state is on. An empty class means that the button has no state.
    const marks: [Button, string, boolean][] = [
      [this.#spam, 'isJunk', mail.isSpam()],
      [this.#seen, 'isSeen', mail.isSeen()],
      [this.#flag, 'isFlagged', mail.isFlagged()],
      [this.#trash, '', false],
      [this.#move, '', false],
    ];
    for (const [{ el }, cls, isOn] of marks) {
      // Both classes are set or removed on each call, so nothing remains of the mail shown before.
      // A flagged mail that is read-only gets `isReadOnly` but not `isFlagged`.
      el.classList.toggle('isReadOnly', isReadOnly);
      if (cls) el.classList.toggle(cls, isOn && !isReadOnly);
    }
    for (const [button] of marks) button.setDisabled(isReadOnly);
    change(
      this.#spam,
      mail.isSpam() ? 'notSpam' : 'spam',
      mail.isSpam() ? tr('Unreport Spam', 'mail') : tr('Mark as spam', 'mail'),
    );
    // Icon and tooltip name what a press will do, not what is: a seen mail offers to be marked as
    // not seen.
    change(
      this.#seen,
      mail.isSeen() ? 'markAsUnread' : 'markAsRead',
      mail.isSeen() ? tr('Mark as not seen', 'mail') : tr('Mark as seen', 'mail'),
    );
    change(this.#flag, mail.isFlagged() ? 'mailHasFlag' : 'mailFlag', tr('Flag', 'mail'));
    this.#flag.setOn(mail.isFlagged());
    // Without a flag the colour is empty, which removes the one of the previous mail.
    setColor(this.#flag, mail.isFlagged() ? formatColorClass(mail.get('flagColor')) : '');
    this.#priority.setVisible(mail.get('priority') === 'High');
    // Set even while the button is hidden, so that no old colour shows up when it comes back.
    setColor(this.#priority, formatColorClass(mail.get('exclamationColor')));
    for (const [at, { fits, isWrite }] of this.#items.entries()) {
      // `??` steps in only if there is no `fits`; a result of false still hides the item.
      this.#menuItems[at].setVisible(fits?.(mail) ?? true);
      // `isWrite` may be missing, and `Boolean` turns that into false.
      this.#menuItems[at].setDisabled(Boolean(isWrite && isReadOnly));
    }
  }

  closeMenu(): void {
    this.#menu.hide();
  }

  /**
   * Makes a flat button that reports its command with its own element. `isFlat` comes after the
   * spread, so `config` can't override it.
   */
  #button(command: MessageCommand, config: ButtonConfig): Button {
    const button = new Button({ ...config, isFlat: true });
    button.on('click', () => this.fire('command', command, button.el));
    return button;
  }
}

/**
 * A function, so the texts are translated when a toolbar is built and not when the module loads.
 * The order here is the order in the menu.
 */
const menuItems = (): ItemConfig[] => [
  { cls: 'menuReplyBtn', text: tr('Reply', 'mail'), iconCls: 'reply', command: 'btnReply' },
  { cls: 'menuReplyAllBtn', text: tr('Reply all', 'mail'), iconCls: 'replyAll', command: 'btnReplyAll' },
  { cls: 'menuForwardBtn', text: tr('Forward', 'mail'), iconCls: 'forward', command: 'btnForward' },
  { cls: 'menuDeleteBtn', text: tr('Delete', 'mail'), iconCls: 'delete', command: 'btnRemoveItem', isWrite: true },
  {
    cls: 'menuReportSpamBtn',
    text: tr('Report Spam', 'mail'),
    iconCls: 'spam',
    command: 'junk',
    isWrite: true,
    fits: (mail) => !mail.isSpam(),
  },
  {
    cls: 'menuUnreportSpamBtn',
    text: tr('Unreport Spam', 'mail'),
    iconCls: 'notSpam',
    command: 'junk',
    isWrite: true,
    // The exact opposite of the item above, with the same command: one of the two is visible at a
    // time, and whoever handles "junk" has to tell the direction from the mail.
    fits: (mail) => mail.isSpam(),
  },
  {
    cls: 'menuMarkAsRead',
    text: tr('Mark as read', 'mail'),
    iconCls: 'markAsRead',
    command: 'seen',
    isWrite: true,
    fits: (mail) => mail.isUnread(),
  },
  {
    cls: 'menuMarkAsUnread',
    text: tr('Mark as unread', 'mail'),
    iconCls: 'markAsUnread',
    command: 'seen',
    isWrite: true,
    fits: (mail) => mail.isSeen(),
  },
  {
    cls: 'menuFlag',
    text: tr('Flag', 'mail'),
    iconCls: 'mailFlag',
    command: 'flag',
    isWrite: true,
    fits: (mail) => !mail.isFlagged(),
  },
  {
    cls: 'menuUnflag',
    text: tr('Unflag', 'mail'),
    iconCls: 'mailFlag',
    command: 'flag',
    isWrite: true,
    // As with spam, this pair shares one command. It is "flag", while the button in the toolbar
    // sends "flagColor".
    fits: (mail) => mail.isFlagged(),
  },
  { cls: 'menuEditBtn', text: tr('Edit as New', 'mail'), iconCls: 'edit', command: 'btnEditItem', startsGroup: true },
  { cls: 'menuPrintBtn', text: tr('Print', 'mail'), iconCls: 'print', command: 'btnPrint' },
  {
    cls: 'menuInviteRecipients',
    text: tr('Invite Recipients', 'mail'),
    iconCls: 'calendar',
    command: 'btnInviteRecipients',
  },
];

/**
 * Touches the button only where something differs, so showing the same mail again changes nothing.
 */
function change(button: Button, iconCls: string, tooltip: string): void {
  if (button.iconCls !== iconCls) button.setIconCls(iconCls);
  if (button.overflowText !== tooltip) button.setTooltip(tooltip);
}

function setColor({ el }: Button, cls: string): void {
  // The class list is live, so the loop runs over a copy; removing from the list itself would skip
  // entries. With `mailColor1` set and `mailColor2` asked for, the first goes and the second is
  // added below. An empty `cls` removes each class that starts with "mailColor".
  for (const old of [...el.classList]) if (old.startsWith('mailColor') && old !== cls) el.classList.remove(old);
  if (cls) el.classList.add(cls);
}

/**
 * The key has to match the static `alias` of the class.
 */
declare global {
  interface ComponentAliases {
    messagetools: MessageTools;
  }
}
