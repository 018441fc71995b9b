/*
 * Builds the settings page for email and keeps its fields in one form, from which the controller
 * loads and reads values by field name. The constructor arranges these fields in sections, binds
 * the toolbar to the signature and keeps dependent parts in step: the radio group follows the
 * checkbox `markAsRead`, and the unit follows the chosen delay. Fields that belong to the newer
 * look are still created in the older one, but hidden. `bareAddress` serves both the validators
 * here and the controller, so both agree on what a valid address is.
 */
import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import type { Verdict } from '../../../ui/fields/BaseField.ts';
import { Checkbox } from '../../../ui/fields/Checkbox.ts';
import { ComboBox } from '../../../ui/fields/ComboBox.ts';
import { Form } from '../../../ui/fields/Form.ts';
import { RadioGroup } from '../../../ui/fields/RadioGroup.ts';
import { TextField } from '../../../ui/fields/TextField.ts';
import { MailAddressParser } from '../../common/addresses/MailAddressParser.ts';
import { plainAddresses } from '../../common/addresses/typedAddresses.ts';
import { DEFAULT_FONT_SIZE } from '../../common/richtext/defaultFont.ts';
import { EditorToolbar } from '../../common/richtext/EditorToolbar.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import { dependent, Note, Section } from '../sections.ts';
import { LayoutSwitcher } from './LayoutSwitcher.ts';
import { SignatureEditor } from './SignatureEditor.ts';
import './MailOptions.css';

/**
 * Milliseconds. It has to stay one of the values that `#delay` offers, and 3000 is the choice
 * shown as "3".
 */
export const DEFAULT_DELAY = 3000;

/** The page "Email": signature, reading and composing. */
export class MailOptions extends SettingsPanel {
  static override readonly alias: string = 'settingsmailoptions';
  static override readonly cls: string = 'mailOptions';

  /**
   * The values are milliseconds while the texts are seconds, so the choice "2" has the value 2000.
   * This field and `#delayUnit` must be declared before `form`, because class fields are
   * initialised in order and the form's initialiser uses both.
   */
  readonly #delay = new ComboBox({
    width: 72,
    value: DEFAULT_DELAY,
    choices: [1, 2, 3, 4, 5].map((seconds) => ({ value: seconds * 1000, text: String(seconds) })),
  });
  /**
   * Empty at first, since the word depends on the delay. `#showDelayUnit` fills it before the
   * constructor ends.
   */
  readonly #delayUnit = new Note('');

  /**
   * The names given here are the ones the controller works with. A new field needs an entry in its
   * table `PLAIN_KEYS`, or a place among its translated fields, otherwise the type check there
   * fails. `#delay` appears twice on purpose: it stands beside the second radio option, and as
   * `markAsReadDelay` it is loaded and read like the other fields.
   */
  override readonly form = this.own(
    new Form({
      signature: new SignatureEditor(),
      emailPreviewPlace: new LayoutSwitcher(),
      pageSize: new ComboBox<number | null>({
        label: tr('Emails per page', 'settings'),
        entryWidth: 100,
        value: null,
        choices: [50, 100, 250, 500].map((value) => ({ value, text: String(value) })),
      }),
      showFirstMail: new Checkbox({ boxLabel: tr('Always display message preview', 'settings') }),
      showMailListBody: new Checkbox({
        boxLabel: tr('Enable message preview in the list', 'settings'),
        hidden: environment.look !== 'newer',
      }),
      markAsRead: new Checkbox({ boxLabel: tr('Mark displayed messages as read', 'settings') }),
      markAsReadRb: new RadioGroup<0 | 1>({
        value: 1,
        isColumn: true,
        options: [
          { value: 0, text: tr('Immediately on display', 'settings') },
          {
            value: 1,
            text: tr('After displaying for', 'settings', {
              t_comment: 'a field with a number follows, and then "seconds"',
            }),
            beside: [this.#delay, this.#delayUnit],
          },
        ],
      }),
      markAsReadDelay: this.#delay,
      mailImgAllowRemote: new Checkbox({ boxLabel: tr('Display images from other websites', 'settings') }),
      mailHdrFrom: addressField(tr('Default From address', 'settings')),
      mailHdrReplyTo: addressField(tr('Special Reply-To address', 'settings')),
      // hosts use this spelling
      defaultConfirmReeading: new Checkbox({ boxLabel: tr('Request a read receipt', 'settings') }),
      defaultConfirmDelivery: new Checkbox({ boxLabel: tr('Request a delivery receipt', 'settings') }),
      defaultFontFamily: new RadioGroup<string>({
        label: tr('Default font', 'settings'),
        labelAbove: true,
        hidden: environment.look !== 'newer',
        value: '',
        options: [
          { value: '', text: tr('Default', 'settings', { t_comment: 'the usual font' }) },
          { value: 'Arial', text: tr('Arial', 'settings') },
          { value: 'Times New Roman', text: tr('Times', 'settings', { t_comment: 'name of a font' }) },
          { value: 'Courier New', text: tr('Courier', 'settings', { t_comment: 'name of a font' }) },
        ],
      }),
      defaultFontSize: new RadioGroup<string>({
        label: tr('Default font size', 'settings'),
        labelAbove: true,
        hidden: environment.look !== 'newer',
        value: DEFAULT_FONT_SIZE,
        options: [
          { value: '13px', text: tr('13px', 'settings') },
          { value: '16px', text: tr('16px', 'settings') },
          { value: '18px', text: tr('18px', 'settings') },
        ],
      }),
    }),
  );

  constructor() {
    super({ title: environment.look === 'newer' ? tr('Email Settings', 'settings') : tr('Signature', 'settings') });
    const { fields } = this.form;
    const toolbar = new EditorToolbar({ enableEditSource: true, enableInsertImage: true });
    // Starts disabled, and from then on only the change event of `markAsRead` switches it. The
    // delay lies within the radio group, beside its second option.
    const markAsReadGroup = dependent([fields.markAsReadRb], { disabled: true });
    toolbar.bindHtmlEditor(fields.signature);
    fields.markAsRead.on('change', (_, isOn) => markAsReadGroup.setDisabled(!isOn));
    // The delay has no label of its own, as the text of the radio option stands before it. The
    // input gets the same words as its name for screen readers.
    this.#delay.input.ariaLabel = tr('After displaying for', 'settings');
    this.#delay.on('change', () => this.#showDelayUnit());
    // No change event has come for the initial value, so the unit must be set once by hand.
    this.#showDelayUnit();
    this.setItems([
      new Section(environment.look === 'newer' ? tr('Signature', 'common') : '', [
        new Container({ cls: 'signatureBox', layout: 'column', items: [toolbar, fields.signature] }),
      ]),
      fields.emailPreviewPlace,
      new Section(tr('Email List', 'settings'), [fields.pageSize]),
      new Section(tr('Reading', 'settings', { t_comment: 'heading: settings for reading mails' }), [
        fields.showFirstMail,
        fields.showMailListBody,
        fields.markAsRead,
        markAsReadGroup,
        fields.mailImgAllowRemote,
        new Note(tr('Displaying images in spam may cause more spam in future', 'settings')),
      ]),
      new Section(tr('Composing', 'settings', { t_comment: 'heading: settings for writing mails' }), [
        new Container({ cls: 'senderAddresses', items: [fields.mailHdrFrom, fields.mailHdrReplyTo] }),
      ]),
      new Section(
        tr('Confirm requests', 'settings', {
          t_comment: 'heading: ask for confirmations that a mail was read or has arrived',
        }),
        [fields.defaultConfirmReeading, fields.defaultConfirmDelivery],
      ),
      fields.defaultFontFamily,
      fields.defaultFontSize,
    ]);
  }

  /**
   * Divides by 1000 to get the count that decides between singular and plural: 1000 gives 1 and
   * thus "second", 3000 gives 3 and thus "seconds".
   */
  #showDelayUnit(): void {
    this.#delayUnit.setText(
      tr('[second|seconds]', 'settings', {
        t_pluralityBy: this.#delay.getValue() / 1000,
        t_comment: 'unit after a field with a number',
      }),
    );
  }
}

/** The one valid address in a text, without a name; nothing for any other text. */
export function bareAddress(text: string): string | undefined {
  // A second entry makes the whole text unfit, even if the first one is valid. When the parser
  // finds nothing, `first` is undefined and so is the result. A display name does no harm: only
  // mailbox and domain go into the result.
  const [first, ...more] = MailAddressParser.parseAddresses(text);
  return first?.valid && more.length === 0 ? `${first.mailbox}@${first.domain}` : undefined;
}

/**
 * Makes a text field whose validator gives true or the message to show. The conditions are tried
 * in order: an empty text passes, then an unchanged one, and only an edited text has to hold
 * exactly one valid address. A name typed along with the address passes too, and `isValid` of the
 * controller then cuts the text down to the bare address.
 */
function addressField(label: string): TextField {
  const field = new TextField({ label, labelAbove: true, read: plainAddresses });
  field.input.spellcheck = false;
  // what is stored passes as it is
  field.validator = (text): Verdict =>
    !text ||
    !field.isDirty() ||
    bareAddress(text) !== undefined ||
    tr('Please enter a valid email address.', 'settings');
  return field;
}

declare global {
  interface ComponentAliases {
    settingsmailoptions: MailOptions;
  }
}
