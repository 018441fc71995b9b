/*
 * Lays out the spam settings: a form of three checkboxes, an editable list of addresses and a
 * button that adds a row to it. The checkboxes belong to the form, while the list stands beside
 * it. Loading the form or reading its values therefore leaves the addresses out, and the
 * controller has to move them separately.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Checkbox } from '../../../ui/fields/Checkbox.ts';
import { Form } from '../../../ui/fields/Form.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import { Note, Section } from '../sections.ts';
import { Whitelist } from './Whitelist.ts';
import './Spam.css';

/** The page for spam: where it goes, and the trusted senders. */
export class Spam extends SettingsPanel {
  /**
   * Has to match the key in ComponentAliases at the end, which ties the alias to this class for
   * the type checker.
   */
  static override readonly alias: string = 'settingsspam';

  /**
   * The keys are the names of the settings themselves: the controller loads and reads the form by
   * them, so renaming one means changing both.
   */
  override readonly form = this.own(
    new Form({
      isEnabled: new Checkbox({
        itemId: 'isEnabled',
        boxLabel: tr('Deliver spam messages to the Spam folder', 'settings'),
        value: true,
      }),
      whiteListContacts: new Checkbox({
        itemId: 'whiteListContacts',
        boxLabel: tr('Trust senders from my Contact folder', 'settings'),
      }),
      autoupdateWhiteList: new Checkbox({
        itemId: 'autoupdateWhiteList',
        boxLabel: tr('Add the email address of the original sender while sending a reply', 'settings'),
      }),
    }),
  );
  readonly whitelist = new Whitelist();

  constructor() {
    super({ title: tr('Spam', 'settings') });
    const { autoupdateWhiteList, isEnabled, whiteListContacts } = this.form.fields;
    this.setItems([
      new Section('', [isEnabled]),
      new Section(tr('Spam whitelist', 'settings'), [whiteListContacts, autoupdateWhiteList]),
      new Section(
        '',
        [
          new Note(
            tr('If the sender of the email message is on the following list, do not treat it as spam', 'settings'),
          ),
          this.whitelist,
          new Button({
            itemId: 'addSpamRuleBtn',
            iconCls: 'addIcon',
            text: tr('Add whitelist rule', 'settings'),
            // Also safe to press during an edit: addRow() then finishes the open row first, or
            // warns about it.
            run: () => this.whitelist.addRow(),
          }),
        ],
        { cls: 'spamSenders' },
      ),
    ]);
  }
}

declare global {
  interface ComponentAliases {
    settingsspam: Spam;
  }
}
