/*
 * Creates the composer's controls as fields, and the constructor then arranges them in one of two
 * sets, chosen by the look of the environment. The controls carry out nothing themselves:
 * `EmailEditor`, for one, listens to the attachment chooser and calls the status methods around
 * saving and sending. Those methods all write to one status element, so the last call wins, and
 * `cleanInfo` wipes whatever text is there, whoever set it.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { ModuleEditorToolbar } from '../../../ui/buttons/ModuleEditorToolbar.ts';
import { MoreButton } from '../../../ui/buttons/MoreButton.ts';
import { Component } from '../../../ui/Component.ts';
import { environment } from '../../../ui/environment.ts';
import { FileChooser } from '../../../ui/fields/FileChooser.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';

/** The bar above the composer. It holds the controls and the status; composer and controller act on them. */
export class EmailEditorToolbar extends ModuleEditorToolbar {
  /**
   * Must equal the key in `ComponentAliases` at the end, which ties this alias to the type.
   */
  static override readonly alias: string = 'emaileditortoolbar';
  static override readonly cls: string = 'webmailToolbar moduleToolbar emailEditorToolbar';
  /**
   * The constructor adds Save and Cancel itself, at places of its own choice.
   */
  static override readonly hasSaveAndCancel: boolean = false;

  /**
   * Has to stay above the fields that read it: initialisers run from top to bottom, and reading a
   * private field before its turn throws.
   */
  readonly #isOlder = environment.look === 'older';

  readonly signMail = checkItem('signMail', tr('Sign', 'mail', { t_comment: 'a verb: add a digital signature' }));
  readonly encryptMail = checkItem('encryptMail', tr('Encrypt', 'mail'));
  readonly menuItemBcc = new MenuItem({ itemId: 'menuItemBcc', text: tr('Bcc', 'mail') });
  readonly menuItemHighPriority = checkItem('menuItemHighPriority', tr('High priority', 'mail'));
  readonly menuItemConfirmReading = checkItem(
    'menuItemConfirmReading',
    tr('Confirm reading', 'mail', {
      t_comment: 'ask for a confirmation that the mail was read; also a button that gives it',
    }),
  );
  readonly menuItemConfirmDelivery = checkItem(
    'menuItemConfirmDelivery',
    tr('Confirm delivery', 'mail', { t_comment: 'ask for a confirmation that the mail has arrived' }),
  );

  /**
   * `EmailEditor` takes the files on `change` and then resets the chooser, so the next choice
   * starts from an empty one. The newer look gives it no text, which leaves the tooltip to name
   * it.
   */
  readonly btnAttachment = new FileChooser({
    itemId: 'btnAttachment',
    buttonText: this.#isOlder ? tr('Attachment', 'mail', { t_comment: 'a noun' }) : '',
    buttonIconCls: 'attachment',
    buttonConfig: { isFlat: !this.#isOlder },
    tooltip: tr('Attach a file', 'mail'),
    isResponsive: true,
    isFormField: false,
  });
  /** Hidden until signing and encryption have joined the composer. */
  readonly security = new Button({
    ...(this.#isOlder
      ? {
          itemId: 'security',
          text: tr('Security', 'mail', { t_comment: 'button with the choices "Sign" and "Encrypt"' }),
        }
      : { itemId: 'btnSecurityToolbar', tooltip: tr('Security', 'mail'), isFlat: true }),
    iconCls: 'security',
    menu: new Menu({ items: [this.signMail, this.encryptMail] }),
    showMenuArrow: false,
    hidden: true,
  });

  // these three show in the newer look only; the older one has them in the formatting bar
  readonly btnTextToolbar = new Button({
    itemId: 'btnTextToolbar',
    iconCls: 'textFormat',
    tooltip: tr('Text formatting', 'mail'),
    enableToggle: true,
    isFlat: true,
  });
  readonly btnImageToolbar = new FileChooser({
    itemId: 'btnImageToolbar',
    buttonIconCls: 'addInlineImg',
    buttonConfig: { isFlat: true },
    tooltip: tr('Insert image', 'mail'),
    allowedMimeTypes: ['image/*'],
    isFormField: false,
  });
  readonly btnlinkToolbar = new Button({
    itemId: 'btnlinkToolbar',
    iconCls: 'linkEditorIcon',
    tooltip: tr('Insert a link or edit the selected link', 'mail'),
    isFlat: true,
  });

  readonly #send = new Button({
    itemId: 'btnSend',
    cls: 'btnSend',
    text: tr('Send', 'mail'),
    iconCls: 'send',
    isDefault: true,
  });
  readonly #save = new Button({ itemId: 'btnSave', text: tr('Save', 'common'), iconCls: 'save' });
  readonly #more = new MoreButton({
    itemId: 'btnMore',
    menu: new Menu({
      items: [this.menuItemBcc, this.menuItemHighPriority, this.menuItemConfirmReading, this.menuItemConfirmDelivery],
    }),
  });
  readonly #status = new Component({ itemId: 'statusInfo', cls: 'statusInfo', flex: 1 });

  constructor() {
    // Ids stand here because the fields don't exist until `super` has returned. In the older look
    // only `btnSave` of these matches, as the security button has another id there and the other
    // three aren't added.
    super({
      hideCollapseFolderButton: true,
      overflowsFirst: ['btnSecurityToolbar', 'btnlinkToolbar', 'btnTextToolbar', 'btnImageToolbar', 'btnSave'],
    });
    const { btnAttachment, btnImageToolbar, btnlinkToolbar, btnTextToolbar, security } = this;
    // Shared so that the id is the same in both looks: `EmailEditor` focuses `buttons.btnCancel`
    // while the form is locked.
    const cancel = { itemId: 'btnCancel', cls: 'btnCancel', iconCls: 'cancel', isCancel: true };
    const between = this.#isOlder ? [btnAttachment] : [btnTextToolbar, btnAttachment, btnImageToolbar, btnlinkToolbar];
    const last = this.#isOlder
      ? [new Button({ ...cancel, text: tr('Cancel', 'common') }), openInWindowButton()]
      : [new Button({ ...cancel, tooltip: tr('Cancel', 'common'), isFlat: true })];
    // These fields exist in the older look too, but don't join the bar there, so the toolbar owns
    // them directly.
    for (const item of [btnImageToolbar, btnlinkToolbar, btnTextToolbar]) if (this.#isOlder) this.own(item);
    // The order here is the order in the bar. The older look gives Send, Save, Attachment,
    // Security, More, status, Cancel, open in window; the status has `flex: 1` and takes the free
    // room, which puts the last buttons at the far end.
    for (const item of [this.#send, this.#save, ...between, security, this.#more, this.#status, ...last])
      this.add(item);
    // Makes the element a live region, so screen readers announce new texts without a move of the
    // focus.
    this.#status.el.setAttribute('role', 'status');
  }

  /**
   * Sets plain text, so markup in it isn't interpreted; without an argument it empties the status.
   */
  updateInfo(text = ''): void {
    this.#status.el.textContent = text;
  }

  cleanInfo(): void {
    this.updateInfo();
  }

  setSendingInfo(): void {
    this.updateInfo(tr('Sending…', 'mail'));
  }

  setSavingInfo(): void {
    this.updateInfo(tr('Saving…', 'mail'));
  }

  updateSaveInfo(date: Date): void {
    this.updateInfo(
      tr('Draft has been saved: %1', 'mail', { t_args: [formatDate(date, 'time')], t_comment: '%1 is a time' }),
    );
  }

  /** The ways out stay usable. */
  setDisabledButtons(disable: boolean): void {
    const editing = [this.btnAttachment, this.btnImageToolbar, this.btnlinkToolbar, this.security, this.#more];
    for (const item of [this.#send, this.#save, ...editing]) item.setDisabled(disable);
  }
}

/**
 * For choices that are on or off, and off at first; `menuItemBcc` is built without `checked`.
 */
function checkItem(itemId: string, text: string): MenuItem {
  return new MenuItem({ itemId, text, checked: false });
}

function openInWindowButton(): Button {
  return new Button({
    itemId: 'btnOpenInWindow',
    iconCls: 'external',
    tooltip: tr('Open in new window', 'mail'),
    isFlat: true,
    hidden: environment.isInWindow,
  });
}

declare global {
  interface ComponentAliases {
    emaileditortoolbar: EmailEditorToolbar;
  }
}
