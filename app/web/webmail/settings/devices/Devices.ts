/*
 * Lays out the settings page for mobile devices: an introductory note above the list. The actions
 * pass straight through to the list, which is public so that the controller can fill it after each
 * load. The page has no footer.
 */
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import { Note, Section } from '../sections.ts';
import { type DeviceActions, DevicesList } from './DevicesList.ts';

export class Devices extends SettingsPanel {
  static override readonly alias: string = 'settingsdevices';
  static override readonly cls: string = 'devices';

  readonly list: DevicesList;

  constructor(actions: DeviceActions) {
    super({ title: tr('Mobile Devices', 'settings'), footer: false });
    const introduction = new Note(tr('List of Exchange ActiveSync devices registered with this mailbox:', 'settings'));
    this.list = new DevicesList(actions);
    this.setItems([new Section('', [introduction, this.list])]);
  }
}

declare global {
  interface ComponentAliases {
    settingsdevices: Devices;
  }
}
