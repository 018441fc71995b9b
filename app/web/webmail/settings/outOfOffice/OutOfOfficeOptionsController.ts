import type * as api from '../../api/catalogue/types.ts';
import { msg } from '../../frame/application/Msg.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { loadSettings, saveSettings } from '../../frame/start/saveSettings.ts';
import { asMarkup } from '../../locale/markup.ts';
import { t_tr, tr } from '../../locale/translate.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { OutOfOfficeOptions } from './OutOfOfficeOptions.ts';

const KEYS = ['isEnabled', 'isTimeRangeEnabled', 'text', 'timeRangeStart', 'timeRangeEnd'] as const;

/** Reads and writes the record of the automatic reply, which the server sends by itself. */
export class OutOfOfficeOptionsController extends AbstractSettingsController<OutOfOfficeOptions> {
  /** What the server held when the page was filled, and how the page shows it. */
  #read: api.OutOfOfficeSettings = {};
  #shown: api.OutOfOfficeSettings = {};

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
    this.#show();
    return true;
  }

  /** What another client has changed since stays, unless it was changed here, too: the reply mustn't go on again. */
  protected override async save(): Promise<SaveResult> {
    const read = this.#read;
    const reply = this.viewport.getReply();
    if (!(await loadSettings(['outOfOffice']))) return 'failed';
    const stored = settings.get('outOfOffice') ?? {};
    const kept = KEYS.filter((key) => stored[key] !== read[key] && reply[key] === this.#shown[key]);
    const outOfOffice = { ...reply, ...Object.fromEntries(kept.map((key) => [key, stored[key]])) };
    // a save that fails may have been stored all the same: what was changed here stays the user's
    for (const key of KEYS) if (reply[key] !== this.#shown[key]) delete this.#shown[key];
    if (!(await saveSettings({ outOfOffice }))) return 'failed';
    this.#shown = reply;
    this.#read = { ...outOfOffice, ...Object.fromEntries(kept.map((key) => [key, read[key]])) };
    return 'saved';
  }

  /** What another client has changed shows now, or, where the user has typed on, after his next save. */
  protected override onAfterSave(): void {
    if (!this.isDirty()) this.#show();
  }

  protected override showInvalidFieldWarning(): void {
    if (!this.#isBlankReply) {
      super.showInvalidFieldWarning();
      return;
    }
    const text = t_tr('The Out of Office message is required.<br/>Please fill it in.', 'mail');
    msg().alert(tr('Out of Office', 'mail'), asMarkup(text));
  }

  #show(): void {
    const reply = settings.get('outOfOffice') ?? {};
    this.viewport.setReply({ ...reply, text: reply.text && inOwnWords(reply.text) });
    this.#read = { ...reply };
    this.#shown = this.viewport.getReply();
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
