/*
 * Links the chat status with the menu and the activity watchdog, and keeps the automatic Away
 * setting. That setting comes in through the constructor and later through 'resetAutoAway', and
 * the settings page's fields are filled from it. Saving the page only sends the fields' values
 * out; the kept setting changes when 'resetAutoAway' arrives.
 */
import type { AutoAway } from '../../channels.ts';
import { Checkbox } from '../../web/ui/fields/Checkbox.ts';
import { NumberField } from '../../web/ui/fields/NumberField.ts';
import type { HostAction } from '../../web/webmail/frame/start/AppActions.ts';
import { appInterface } from '../../web/webmail/frame/start/AppInterface.ts';
import { settings } from '../../web/webmail/frame/start/SettingsManager.ts';
import { tr } from '../../web/webmail/locale/translate.ts';
import { dependent, Section } from '../../web/webmail/settings/public.ts';
import { IpcEvents } from '../channel.ts';
import { UserActivityWatchdog } from './UserActivityWatchdog.ts';

const { receiveInRender, sendFromRender: send } = IpcEvents;

/**
 * The alias must end in "settingsChat", in upper or lower case: "mySettingsChat" matches,
 * "settingsChatRooms" doesn't.
 */
const isChatPage = (aliases: readonly string[]) => aliases.some((alias) => /settingsChat$/i.test(alias));
const COMMANDS = { online: 'available', away: 'away', dnd: 'dnd', offline: 'invisible' };

/** The chat status in the tray, and automatic Away with its two fields on the chat's settings page. */
export class IMStatus {
  readonly #watchdog = new UserActivityWatchdog({
    getStatus: () => appInterface.getMyStatus(),
    setStatus: (status) => appInterface.setMyStatus(status),
  });
  #autoAway: AutoAway;
  /**
   * Unset until addSettings has built the chat page; until then follow has nothing to fill or
   * save.
   */
  #fields: { isEnabled: Checkbox; minutes: NumberField } | undefined;

  constructor(autoAway: AutoAway) {
    this.#autoAway = autoAway;
  }

  start(): void {
    send('menu.setImEnabled', settings.isIMEnabled());
    if (!settings.isIMEnabled()) send('menu.removeImStatus');
    else this.#watchdog.resetSettings(this.#autoAway);
    receiveInRender('setImStatus', (command) => appInterface.setMyStatus(COMMANDS[command]));
    receiveInRender('resetAutoAway', (autoAway) => {
      // Kept even while chat is off, because the fields are filled from it.
      this.#autoAway = autoAway;
      if (settings.isIMEnabled()) this.#watchdog.resetSettings(autoAway);
    });
  }

  addSettings<T>(aliases: readonly string[], items: T[]): T[] {
    if (!isChatPage(aliases)) return items;
    const isEnabled = new Checkbox({
      name: 'autoAwayEnabled',
      boxLabel: tr('Change my status to Away when I am not at the computer', 'desktop'),
    });
    const minutes = new NumberField({
      name: 'autoAwayMinutes',
      label: tr('Minutes without activity:', 'desktop', { t_comment: 'a field with a number follows' }),
      maxWidth: 280,
      minValue: 1,
      maxValue: 1440,
      allowBlank: false,
    });
    isEnabled.on('change', () => minutes.setDisabled(!isEnabled.getValue()));
    this.#fields = { isEnabled, minutes };
    const section = new Section(tr('Automatic status', 'desktop'), [isEnabled, dependent([minutes])]);
    return [...items, section as T]; // a page's items are components
  }

  follow(action: HostAction): void {
    // Comes before the check for fields, since the menu needs the status even if the settings were
    // never opened.
    if (action.type === 'myStatusChanged') send('menu.setCurrentImStatus', action.newStatus);
    if (!this.#fields || !('panelAliases' in action) || !isChatPage(action.panelAliases)) return;
    const { isEnabled, minutes } = this.#fields;
    if (action.type === 'settingsSave') {
      // Without a value in the field, the minutes last received are sent again: if those were 10,
      // 10 goes out.
      send('setAutoAway', { isEnabled: isEnabled.getValue(), minutes: minutes.getValue() ?? this.#autoAway.minutes });
      return;
    }
    isEnabled.setValue(this.#autoAway.isEnabled);
    minutes.setValue(this.#autoAway.minutes);
    // Set directly, so that it doesn't depend on setValue firing 'change'.
    minutes.setDisabled(!this.#autoAway.isEnabled);
  }
}
