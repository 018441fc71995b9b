/*
 * Shows one checkbox for the assistant, an explanation below it, and a warning that is hidden at
 * first. The page decides nothing itself: its controller loads the checkbox, and disables it and
 * shows the warning when the administrator has switched the assistant off.
 */
import { Checkbox } from '../../../ui/fields/Checkbox.ts';
import { Form } from '../../../ui/fields/Form.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import { dependent, Note, Section } from '../sections.ts';

/** The page with the user's own switch for the assistant. */
export class OstrelAdmin extends SettingsPanel {
  static override readonly alias: string = 'settingsostreladmin';
  static override readonly cls: string = 'settingsostreladmin';

  override readonly form = this.own(
    new Form({
      ostrelEnabled: new Checkbox({
        itemId: 'ostrelEnabled',
        cls: 'settingsItem',
        boxLabel: tr('Enable Ostrel AI', 'settings'),
      }),
    }),
  );
  /**
   * Kept as a field because the controller shows or hides it after each successful load.
   */
  readonly adminDisabledNote = new Note(tr('Ostrel AI has been disabled by your administrator.', 'settings'), {
    itemId: 'adminDisabledNote',
    cls: 'settingsWarning',
    hidden: true,
  });

  constructor() {
    super({ title: tr('Ostrel AI', 'settings') });
    const description = new Note(
      tr('When enabled, Ostrel AI provides intelligent email filtering, routing, and automated responses.', 'settings'),
    );
    const items = [this.form.fields.ostrelEnabled, dependent([description]), this.adminDisabledNote];
    // Comes last, since the form and the warning exist only after `super` has returned.
    this.setItems([new Section(tr('Ostrel AI Configuration', 'settings'), items)]);
  }
}

declare global {
  interface ComponentAliases {
    settingsostreladmin: OstrelAdmin;
  }
}
