import { Button } from '../../../ui/buttons/Button.ts';
import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { parsePassive } from '../../../ui/fields/richText/passiveMarkup.ts';
import { TextField } from '../../../ui/fields/TextField.ts';
import { Editor } from '../../common/richtext/Editor.ts';
import { isInQuote } from '../../common/richtext/quotes.ts';
import { getMyMail } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { tr } from '../../locale/translate.ts';
import type { ComposeData } from '../data/composeData.ts';
import { AttachmentsEditor } from './AttachmentsEditor.ts';
import type { EmailEditorToolbar } from './EmailEditorToolbar.ts';
import { EmailHtmlToolbar } from './EmailHtmlToolbar.ts';
import { FromsField, type WantedSender } from './FromsField.ts';
import type { MailValues } from './MailValues.ts';
import type { Combo } from './recipients/Combo.ts';
import { MailAddressField } from './recipients/MailAddressField.ts';
import { acceptTokenDrops } from './recipients/MailAddressInputDragDrop.ts';

/** The fields of a mail, together with the options in the menus of its toolbar. */
export class MailForm extends Container {
  static override readonly alias: string = 'mailform';
  static override readonly cls: string = 'mailForm';
  static override readonly layout = 'column' as const;

  readonly #isOlder = environment.look === 'older';

  readonly fromsField = new FromsField(
    this.#isOlder ? tr('From:', 'mail') : tr('From', 'mail', { t_comment: 'the sender of a mail' }),
  );
  readonly toInput = addressField(
    'to',
    this.#isOlder ? tr('To:', 'mail') : tr('To', 'mail', { t_comment: 'the recipients of a mail' }),
  );
  readonly ccInput = addressField('cc', this.#isOlder ? tr('Cc:', 'mail') : tr('Cc', 'mail'));
  readonly bccInput = addressField('bcc', this.#isOlder ? tr('Bcc:', 'mail') : tr('Bcc', 'mail'));
  readonly addressFields = [this.toInput, this.ccInput, this.bccInput];
  readonly subjectInput = new TextField({
    itemId: 'inputSubject',
    name: 'subject',
    label: this.#isOlder ? tr('Subject:', 'mail') : tr('Subject', 'mail'),
  });
  readonly attachments = new AttachmentsEditor({ itemId: 'attachmentsPlace' });
  readonly htmlEditorToolbar = new EmailHtmlToolbar();
  readonly htmlEditor = new Editor({
    itemId: 'mailhtmleditor',
    name: 'body',
    tooltip: tr('Message text', 'mail'),
    splitBlockquotes: true,
    preventMark: true,
  });
  /** Replaces the text while the form is locked. */
  readonly encMailBodyMsg = new Container({ itemId: 'encMailBodyMsg', cls: 'encMailBodyMsg', hidden: true });

  readonly #toolbar: EmailEditorToolbar;
  /** Where the user last had the caret in this mail. */
  #lastEntry: HTMLElement | undefined;
  readonly #ccButton = rowButton('btnCc', tr('Cc', 'mail'), tr('Add Cc', 'mail'));
  readonly #bccButton = rowButton('btnBcc', tr('Bcc', 'mail'), tr('Add Bcc', 'mail'));

  constructor(toolbar: EmailEditorToolbar) {
    super({ itemId: 'mailForm' });
    this.#toolbar = toolbar;
    const { attachments, encMailBodyMsg, htmlEditor, htmlEditorToolbar } = this;
    const header = new Container({
      cls: 'mailFormHeader',
      items: [this.fromsField, this.#firstRowButtons(), ...this.addressFields, this.subjectInput],
    });
    // Tab leads from the subject into the text, and inserts blanks there: so the files come before both
    for (const part of [attachments, header, htmlEditorToolbar, htmlEditor, encMailBodyMsg]) this.add(part);
    htmlEditor.setTooltip(''); // it names the text for screen readers only

    htmlEditorToolbar.bindHtmlEditor(htmlEditor);
    acceptTokenDrops(htmlEditor, () => htmlEditor.isEditable);
    htmlEditorToolbar.setVisible(this.#isOlder);
    this.#showCcInput(this.#isOlder);
    this.listen(this.el, 'focusin', ({ target }) => {
      if (target instanceof HTMLElement && !target.matches('button')) this.#lastEntry = target;
    });
    // not to the last entry: the keys pass From on their way to the files, and there letters choose the sender
    const leaveFiles = () => {
      getSelection()?.removeAllRanges(); // or the sender would still show as selected
      (this.toInput.isEmpty() && !typedIn(this.toInput) ? this.toInput : htmlEditor).focus();
    };
    attachments.on('emptied', leaveFiles);
    // the user goes on typing after a press on "Save" or "High priority"
    this.listen(toolbar.el, 'mousedown', (event) => {
      if (this.el.contains(document.activeElement)) event.preventDefault();
      if (attachments.el.contains(document.activeElement)) leaveFiles();
    });
    this.listen(toolbar.btnTextToolbar, 'toggle', (_, isOn) => htmlEditorToolbar.setVisible(isOn));
    this.listen(toolbar.btnlinkToolbar, 'click', () => htmlEditor.openLinkEditor());
    this.listen(toolbar.btnImageToolbar, 'change', () => htmlEditor.selectImages(toolbar.btnImageToolbar));
    this.#ccButton.on('click', () => {
      this.#showCcInput(true);
      this.ccInput.focus();
    });
    const addBcc = () => {
      this.#showBccInput(true);
      this.after(0, () => this.bccInput.focus()); // a closing menu gives the focus back to its button
    };
    this.#bccButton.on('click', addBcc);
    this.listen(toolbar.menuItemBcc, 'click', addBcc);
  }

  /** Replaces all values of the form; those missing in `data` are empty, or come from the user's settings. */
  setValues(data: ComposeData, css = '', sender?: WantedSender): void {
    const { attachments = [], bcc = [], body = '', cc = [], notificationTo, requestDSN, subject = '', to = [] } = data;
    const { menuItemConfirmDelivery, menuItemConfirmReading, menuItemHighPriority } = this.#toolbar;
    this.#lastEntry = undefined;
    this.fromsField.want(sender);
    for (const [index, recipients] of [to, cc, bcc].entries()) {
      this.addressFields[index].setValue(recipients);
      this.addressFields[index].clearInvalid();
    }
    this.#showCcInput(this.#isOlder || cc.length > 0);
    this.#showBccInput(bcc.length > 0);
    this.subjectInput.setValue(subject, { initial: true, silent: true });
    this.htmlEditor.setCSS(css);
    this.htmlEditor.setValue(body, { initial: true });
    this.htmlEditor.resetCaretPosition();
    this.attachments.removeAttachments();
    this.attachments.addAttachments(attachments);
    menuItemHighPriority.setChecked(data.priority === 'High');
    menuItemConfirmReading.setChecked(
      Boolean(notificationTo ? notificationTo.address : settings.get('webmail.readReceipt')),
    );
    menuItemConfirmDelivery.setChecked((requestDSN ?? settings.get('webmail.deliveryReceipt')) === true);
  }

  getValues(): MailValues {
    const { encryptMail, menuItemConfirmDelivery, menuItemConfirmReading, menuItemHighPriority, signMail } =
      this.#toolbar;
    const from = this.fromsField.getValue();
    const [to, cc, bcc] = this.addressFields.map((field) => field.getValue().map((recipient) => ({ ...recipient })));
    return {
      ...{ from, to, cc, bcc },
      wantedFrom: this.fromsField.wantedAddress,
      sender: this.fromsField.useSender(from.address) ? getMyMail() : {},
      typedText: { to: typedIn(this.toInput), cc: typedIn(this.ccInput), bcc: typedIn(this.bccInput) },
      subject: this.subjectInput.getValue(),
      body: this.htmlEditor.getValue(),
      css: this.htmlEditor.getCSS(),
      attachments: this.attachments.getItemsForSaveToServer(),
      priority: menuItemHighPriority.checked ? 'High' : 'Normal',
      notificationTo: menuItemConfirmReading.checked ? from : {},
      requestDSN: menuItemConfirmDelivery.checked,
      sign: signMail.checked,
      encrypt: encryptMail.checked,
    };
  }

  /** Puts a quoted mail into its quote, which was empty so far, or below everything. Undo leaves it there. */
  fillQuote(markup: string, css: string): void {
    const { htmlEditor } = this;
    const body = htmlEditor.getEditorBody();
    const added = parsePassive(markup);
    const isBlank = (quote: Element) => isInQuote(quote) && !quote.textContent?.trim() && !quote.querySelector('img');
    const empty = [...(body?.querySelectorAll('blockquote') ?? [])].findLast(isBlank);
    const text = added.querySelector('blockquote');
    htmlEditor.amend(() => {
      if (!empty || !text) body?.append(...added.childNodes);
      else {
        empty.className = text.className; // with style rules of its own the text has another class
        empty.replaceChildren(...text.childNodes);
      }
    });
    htmlEditor.setCSS(css);
  }

  /** Turns the addresses that are typed into recipients. */
  commitAddresses(): void {
    for (const field of this.addressFields) field.commitText();
  }

  /** Nothing can be changed; the values stay, and can be read and copied. */
  setReadOnly(isReadOnly: boolean): void {
    for (const field of [this.fromsField, ...this.addressFields, this.subjectInput, this.htmlEditor]) {
      field.setReadOnly(isReadOnly);
    }
    for (const part of [this.attachments, this.#ccButton, this.#bccButton]) part.setDisabled(isReadOnly);
    this.htmlEditorToolbar.disableItems(isReadOnly);
    this.#toolbar.setDisabledButtons(isReadOnly);
    // a text that is read-only loses its caret
    if (!isReadOnly && document.activeElement === this.htmlEditor.frame.el) this.htmlEditor.focus();
  }

  /** Where the caret was, as after a look at another module; at first To while it is empty, else the top of the text. */
  override focus(): void {
    const last = this.#lastEntry?.checkVisibility() ? this.#lastEntry : undefined;
    if (last && last !== this.htmlEditor.frame.el) last.focus({ preventScroll: true });
    else if (!last && this.toInput.isEmpty()) this.toInput.focus();
    else this.htmlEditor.focus();
  }

  /** Puts text where `focus` leads. From recipients and subject, Tab leads on to the next field. */
  typeText(text: string): void {
    const { htmlEditor, subjectInput } = this;
    const parts = text.split('\t');
    if (this.toInput.isEmpty()) {
      for (const field of this.addressFields.filter(({ hidden }) => !hidden)) {
        field.focus();
        typeAddresses(field.mailInput.combo, parts);
        // what is no address yet stays without the comma, and so finds people
        if (parts.length > 0 || /[\n\t]$/.test(text)) field.commitText();
        if (parts.length === 0) return;
      }
      subjectInput.focus();
      const subject = parts.shift()?.replaceAll('\n', '');
      if (subject) subjectInput.setValue(subject);
      else subjectInput.selectText(); // as Tab does
      if (parts.length === 0) return;
      htmlEditor.focus();
    }
    // of several lines at once, Chromium would take the quote along into the last one
    for (const [index, line] of parts.join('\t').split('\n').entries()) {
      if (index > 0) htmlEditor.execCmd('insertLineBreak');
      htmlEditor.execCmd('insertText', line);
    }
  }

  #showCcInput(isShown: boolean): void {
    this.ccInput.setVisible(isShown);
    this.#ccButton.setVisible(!isShown);
  }

  #showBccInput(isShown: boolean): void {
    this.bccInput.setVisible(isShown);
    for (const control of [this.#bccButton, this.#toolbar.menuItemBcc]) control.setVisible(!isShown);
  }

  #firstRowButtons(): Container {
    const fullScreen = new Button({
      itemId: 'btnMailFullscreen',
      cls: 'btnMailFullscreen',
      iconCls: 'fullScreen',
      tooltip: tr('Toggle fullscreen mode', 'mail'),
      isFlat: true,
      isTabStop: false,
      hidden: environment.isInWindow,
    });
    this.listen(fullScreen.el, 'mousedown', (event) => event.preventDefault()); // the caret stays where it is
    const items = [this.#ccButton, this.#bccButton, fullScreen];
    const cls = tr('Bcc', 'mail').length > 6 ? 'firstRowButtons hasLongWords' : 'firstRowButtons';
    return new Container({ cls, layout: 'row', items, hidden: this.#isOlder });
  }
}

function addressField(name: string, label: string): MailAddressField {
  return new MailAddressField({ itemId: `${name}Field`, name, label, isPlain: true });
}

/** Takes the parts between Tabs that belong to this field. */
function typeAddresses(combo: Combo, parts: string[]): void {
  for (let stays = true; stays; ) {
    // letter by letter: many at once count as pasted, which would cut off an address that is half typed
    for (const letter of parts.shift() ?? '') combo.typeText(letter === '\n' ? ',' : letter); // both end an address
    // Tab would have taken a suggestion, and stayed here; nobody has seen whom, so it only ends the address
    stays = parts.length > 0 && combo.findsPeople;
    if (stays) combo.typeText(',');
  }
}

const typedIn = (field: MailAddressField) => field.getTypedText().trim();

/** It can be reached by Tab: without a mouse there is no other way to the Cc field. */
function rowButton(itemId: string, text: string, tooltip: string): Button {
  return new Button({ itemId, text, tooltip, isFlat: true });
}

declare global {
  interface ComponentAliases {
    mailform: MailForm;
  }
}
