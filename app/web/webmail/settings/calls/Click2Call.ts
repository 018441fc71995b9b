/*
 * Offers a choice between selecting a line before each call and using a default line, and has a
 * login form as a second card in the same panel. `showLines` and `showLogin` switch between the
 * two; each sets the card, the title and the one visible footer button together, so these can't
 * drift apart.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Container } from '../../../ui/Container.ts';
import { ComboBox } from '../../../ui/fields/ComboBox.ts';
import { Form } from '../../../ui/fields/Form.ts';
import { RadioGroup } from '../../../ui/fields/RadioGroup.ts';
import { TelephonyLogin } from '../../common/calls/TelephonyLogin.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import './Click2Call.css';

/** The page of the telephone lines; without a telephony login it asks for that first. */
export class Click2Call extends SettingsPanel {
  static override readonly alias: string = 'settingsclick2call';
  static override readonly cls: string = 'click2CallOptions';

  /**
   * Stands above the form because it is used there twice: beside the second option, and as the
   * field `defaultLine`. It starts disabled to match the initial choice `showDlg`.
   */
  readonly #line = new ComboBox<string>({ value: '', width: 250, disabled: true });
  override readonly form = this.own(
    new Form({
      rbClick2call: new RadioGroup<'showDlg' | 'selectDefaultLine'>({
        itemId: 'fonvelSettingsTab',
        isColumn: true,
        value: 'showDlg',
        options: [
          { value: 'showDlg', text: tr('Always select extension before dialing', 'click2call') },
          { value: 'selectDefaultLine', text: tr('Select default extension:', 'click2call'), beside: [this.#line] },
        ],
      }),
      defaultLine: this.#line,
    }),
  );
  readonly login = new TelephonyLogin('above');
  readonly loginButton = new Button({ itemId: 'btnClick2CallLogin', text: tr('Login', 'common'), isDefault: true });

  readonly #cards = new Container({
    itemId: 'fonvelSettingsTabs',
    layout: 'cards',
    items: [this.form.fields.rbClick2call, this.login],
  });

  constructor() {
    super();
    // Joins Save in the footer; which of the two shows depends on the card.
    this.footer.add(this.loginButton);
    this.#line.input.ariaLabel = tr('Select default extension:', 'click2call');
    // The line can be chosen only while the default line is the selected option.
    this.form.fields.rbClick2call.on('change', (_, value) => this.#line.setDisabled(value === 'showDlg'));
    this.setItems([this.#cards]);
    // Also gives the page its first title, as none is passed to `super`.
    this.showLines();
  }

  showLines(): void {
    this.#cards.setActive(this.form.fields.rbClick2call);
    this.setTitle(tr('Click to Call', 'settings'));
    this.showOnlyButton('settingsSaveBtn');
  }

  showLogin(): void {
    this.#cards.setActive(this.login);
    this.setTitle(tr('Login to Fonvel', 'click2call'));
    this.showOnlyButton(this.loginButton.itemId);
  }
}

declare global {
  interface ComponentAliases {
    settingsclick2call: Click2Call;
  }
}
