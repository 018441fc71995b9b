import { msg } from '../../frame/application/Msg.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { loadSettings, saveSettings } from '../../frame/start/saveSettings.ts';
import { asMarkup } from '../../locale/markup.ts';
import { t_tr, tr } from '../../locale/translate.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { OutOfOfficeOptions } from './OutOfOfficeOptions.ts';

/** Reads and writes the record of the automatic reply, which the server sends by itself. */
export class OutOfOfficeOptionsController extends AbstractSettingsController<OutOfOfficeOptions> {
  constructor() {
    super(new OutOfOfficeOptions());
  }

  override isValid(): boolean {
    return super.isValid() && !this.#isBlankReply;
  }

  override resetForm(): void {
    this.viewport.reset();
  }

  protected override async load(signal: AbortSignal): Promise<boolean> {
    if (!(await loadSettings(['outOfOffice'])) || signal.aborted) return false;
    const reply = settings.get('outOfOffice') ?? {};
    this.viewport.setReply({ ...reply, text: reply.text && inOwnWords(reply.text) });
    return true;
  }

  protected override async save(): Promise<SaveResult> {
    return (await saveSettings({ outOfOffice: this.viewport.getReply() })) ? 'saved' : 'failed';
  }

  protected override showInvalidFieldWarning(): void {
    if (!this.#isBlankReply) {
      super.showInvalidFieldWarning();
      return;
    }
    const text = t_tr('The Out of Office message is required.<br/>Please fill it in.', 'mail');
    msg().alert(tr('Out of Office', 'mail'), asMarkup(text));
  }

  /** Of spaces only; the field itself says when it is empty. */
  get #isBlankReply(): boolean {
    const { isEnabled, text = '' } = this.viewport.getReply();
    return isEnabled === true && text !== '' && text.trim() === '';
  }

  protected override showSaveNotification(): void {
    statusNotifier.notify(tr('Out of Office settings saved', 'settings'));
  }
}

/** Until the user stores a text of his own, the server answers its default in English. */
function inOwnWords(text: string): string {
  return text === 'I am currently out of office.' ? tr('I am currently out of office.', 'outOfOffice') : text;
}
