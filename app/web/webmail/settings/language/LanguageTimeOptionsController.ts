/*
 * Connects the regional settings page with the server. Loading fetches the two lists and the
 * user's settings side by side, turns the settings into a choice and hands all of it to the view.
 * Saving takes the form's values the opposite way, through `settingsOf`.
 */
import { attempt, Session } from '../../api/api.ts';
import type * as api from '../../api/catalogue/types.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { constants } from '../../frame/start/constants.ts';
import { regionalSettings } from '../../frame/start/SettingsManager.ts';
import { loadSettings, saveSettings } from '../../frame/start/saveSettings.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { LanguageTimeOptions } from './LanguageTimeOptions.ts';
import { choiceOf, settingsOf } from './regionalChoice.ts';

/**
 * The same six settings that `settingsOf` writes; a setting added there belongs here too.
 */
const KEYS = ['lang', 'timeZone', 'timeFormat', 'dateFormat', 'langExtension', 'firstWeekDay'].map(
  (name) => `webmail.${name}`,
);

/** Reads and writes the regional settings. The client takes them when it starts, so a save reloads it. */
export class LanguageTimeOptionsController extends AbstractSettingsController<LanguageTimeOptions> {
  /**
   * Both lists are kept after the first success. Undefined means not fetched yet or failed, so the
   * next load asks again.
   */
  #zones: readonly string[] | undefined;
  #languages: readonly api.LangDescription[] | undefined;

  constructor() {
    super(new LanguageTimeOptions());
  }

  override resetForm(): void {
    this.viewport.reset();
  }

  protected override async load(signal: AbortSignal): Promise<boolean> {
    const [zones, languages, hasSettings] = await Promise.all([
      this.#zones ?? attempt(Session.getAvailableTimeZones()).then(({ result }) => result?.zones),
      this.#languages ?? attempt(Session.getAvailableLanguages()).then(({ result }) => result?.languages),
      loadSettings(KEYS),
    ]);
    this.#zones = zones;
    this.#languages = languages;
    // Checked after the lists are stored: an aborted load leaves the form alone, but its lists
    // still serve the next one.
    if (!zones || !languages || !hasSettings || signal.aborted) return false;
    // Read only now, after `loadSettings` has finished.
    const choice = choiceOf(
      regionalSettings(),
      constants.DETECTED_LOCALES ?? 'en-us',
      constants.DEFAULT_TIME_ZONE ?? 'UTC',
    );
    this.viewport.setValues(choice, languages, zones);
    return true;
  }

  protected override async save(): Promise<SaveResult> {
    return (await saveSettings(settingsOf(this.viewport.form.allValues))) ? 'needsReload' : 'failed';
  }

  protected override showSaveNotification(): void {
    statusNotifier.notify(tr('Language & Region saved', 'settings'));
  }
}
