/*
 * Moves the two chat settings between the settings store and the page's form. A load fills the
 * form, and a save sends just the fields that differ from it. Switching the chat itself asks for a
 * page reload, whereas a change of the sound alone doesn't.
 */
import { settings } from '../../frame/start/SettingsManager.ts';
import { loadSettings, saveSettings } from '../../frame/start/saveSettings.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { Chat } from './Chat.ts';

const SETTINGS_IM_ENABLED = 'webmail.im.enabled';
const SETTINGS_IM_SOUND_ENABLED = 'webmail.im.soundEnabled';

export class ChatController extends AbstractSettingsController<Chat> {
  constructor() {
    super(new Chat());
  }

  /** A disabled field isn't saved, so it is ignored. */
  override isDirty(): boolean {
    return Object.keys(this.viewport.form.changes).length > 0;
  }

  protected override async load(signal: AbortSignal): Promise<boolean> {
    // The signal is checked after the wait, so an aborted load doesn't write into the form.
    if (!(await loadSettings([SETTINGS_IM_ENABLED, SETTINGS_IM_SOUND_ENABLED])) || signal.aborted) return false;
    this.viewport.form.load({
      isChatEnabled: Boolean(settings.get(SETTINGS_IM_ENABLED)),
      isSoundEnabled: Boolean(settings.get(SETTINGS_IM_SOUND_ENABLED)),
    });
    return true;
  }

  protected override async save(): Promise<SaveResult> {
    const { isChatEnabled, isSoundEnabled } = this.viewport.form.changes;
    // Compared with undefined and not by truth, since false is a real change. Switching off only
    // the sound gives one entry, the sound setting with false; spreading the `false` of an
    // unchanged field adds nothing.
    const values = {
      ...(isChatEnabled !== undefined && { [SETTINGS_IM_ENABLED]: isChatEnabled }),
      ...(isSoundEnabled !== undefined && { [SETTINGS_IM_SOUND_ENABLED]: isSoundEnabled }),
    };
    // only fields of the host have changed, and it has their values already
    if (Object.keys(values).length === 0) return 'saved';
    if (!(await saveSettings(values))) return 'failed';
    return isChatEnabled === undefined ? 'saved' : 'needsReload';
  }

  /** After the reload the settings begin with their first page. */
  protected override reloadPage(): void {
    super.reloadPage();
  }
}
