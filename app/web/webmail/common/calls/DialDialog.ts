/*
 * Lets the user pick a line and leaves its id in a field that the opener reads once the window has
 * closed. A default line that is gone or unregistered is reported as soon as the window is built.
 * The chosen line is checked again on dialling, and a refusal keeps the window open.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Checkbox } from '../../../ui/fields/Checkbox.ts';
import { ComboBox } from '../../../ui/fields/ComboBox.ts';
import { ErrorField } from '../../../ui/fields/ErrorField.ts';
import { Window } from '../../../ui/floating/Window.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { saveSettings } from '../../frame/start/saveSettings.ts';
import { tr } from '../../locale/translate.ts';
import './calls.css';
import type { DialRecord } from './DialRecord.ts';
import { choicesOf, type Extension, findLine, preselectedLine } from './lines.ts';

/** Asks from which line to dial. */
export class DialDialog extends Window {
  /** Set when the user has pressed "Dial". */
  chosenLine: string | undefined;

  /**
   * Kept for the check in `#dial`, as the combo box returns only an id.
   */
  readonly #lines: readonly Extension[];
  readonly #line: ComboBox<string>;
  /**
   * The box is the reverse of the setting. It starts ticked when the dialog was switched off but
   * had to open because no line could dial unasked.
   */
  readonly #remember = new Checkbox({
    boxLabel: tr('Do not show this dialog again', 'click2call'),
    value: !settings.get('webmail.click2call.showDialog'),
  });
  readonly #error = new ErrorField({ label: undefined, hidden: true });

  constructor(lines: readonly Extension[], { contactDisplayName, number }: DialRecord) {
    const callee = contactDisplayName ? `${contactDisplayName} (${number})` : number;
    super({
      cls: 'callDialog',
      title: tr('Call to %1', 'click2call', {
        t_args: [callee],
        t_comment: 'title of the question before a call; a name or a number',
      }),
      width: 400,
    });
    const defaultLine = settings.get('webmail.click2call.defaultLine');
    this.#lines = lines;
    this.#line = this.defaultFocus = this.add(
      new ComboBox({
        label: tr('Dial From:', 'click2call', { t_comment: "label before the user's own phone lines" }),
        labelAbove: true,
        choices: choicesOf(lines),
        value: preselectedLine(lines, defaultLine),
      }),
    );
    this.add(this.#remember);
    this.add(this.#error);
    this.footer.add(new Button({ text: tr('Dial', 'click2call'), isDefault: true, run: () => this.#dial() }));
    this.footer.add(new Button({ text: tr('Cancel', 'click2call'), isCancel: true, run: () => this.close() }));
    // The message is about the line selected until now, so another choice removes it.
    this.#line.on('change', () => this.#error.hide());

    const line = findLine(lines, defaultLine);
    // With the default "gone" and the lines "desk" and "home", the list preselects "desk" and this
    // message says why.
    if (defaultLine && !line) {
      this.#showError(tr('The default line not found. Please select another line.', 'click2call'));
    } else if (line && !line.isRegistered) {
      this.#showError(
        tr('The default is not registered. Please select another line.', 'click2call', {
          t_comment: 'the default phone line',
        }),
      );
    }
  }

  #dial(): void {
    const id = this.#line.getValue();
    // An empty id finds no line and is refused like an unregistered one.
    if (!findLine(this.#lines, id)?.isRegistered) {
      this.#showError(tr('Cannot dial call from unregistered extension.', 'click2call'));
      return;
    }
    // Saves only if the box was changed; otherwise the chosen line counts for this call alone. The
    // line is saved along with the box, so that later calls have a default to dial from without
    // asking.
    if (this.#remember.isDirty()) {
      void saveSettings({
        'webmail.click2call.showDialog': !this.#remember.checked,
        'webmail.click2call.defaultLine': id,
      });
    }
    this.chosenLine = id;
    this.close();
  }

  #showError(text: string): void {
    this.#error.setValue(text);
    this.#error.show();
  }
}
