/*
 * Builds the settings page on which a user picks the folders to synchronize, out of two
 * `SyncChoices` that the caller creates and keeps. Both go through `listPanel`, which binds two
 * buttons and a `SyncFolderList` to the same choices object, so a bulk change and the rows work on
 * one state. The look is read while the page is built, and decides between tabs and two stacked
 * sections.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { Tabs } from '../../../ui/tabs/Tabs.ts';
import type { SyncChoices } from '../../common/syncFolders/SyncChoices.ts';
import { SyncFolderList } from '../../common/syncFolders/SyncFolderList.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import { Note, Section } from '../sections.ts';
import './SyncFolders.css';

/** The page of the folders that phones and other clients get: one list for each protocol. */
export class SyncFolders extends SettingsPanel {
  static override readonly alias: string = 'settingssyncfolders';
  static override readonly cls: string = 'syncFolderOptions';

  /** The newer look shows one list at a time. */
  readonly tabs: Tabs | undefined;

  constructor(calDav: SyncChoices, activeSync: SyncChoices) {
    super({ title: environment.look === 'newer' ? tr('Folder Settings', 'settings') : 'CalDAV/CardDAV' });
    const calDavText = tr('Select folders to synchronize with your iCal and CalDAV/CardDAV client:', 'settings');
    const activeSyncText = tr('Select folders to synchronize with your Exchange ActiveSync client:', 'settings');
    // Each text goes to its list as the label in both looks. The older look shows it in a note as
    // well, while the newer one has a single general note above the tabs.
    const [calDavPanel, activeSyncPanel] = [listPanel(calDav, calDavText), listPanel(activeSync, activeSyncText)];
    // `tabs` is assigned in this branch alone. In the older look it stays undefined, so callers
    // have to reach it with `?.`.
    if (environment.look === 'newer') {
      this.tabs = new Tabs({
        tabs: [
          { title: tr('iCal/CalDAV/CardDAV', 'settings'), content: calDavPanel },
          { title: tr('Exchange ActiveSync', 'settings'), content: activeSyncPanel },
        ],
      });
      const introduction = new Note(tr('Select folders to synchronize with your accounts', 'settings'));
      this.setItems([new Section('', [introduction, this.tabs])]);
    } else {
      this.setItems([
        new Section('', [new Note(calDavText), calDavPanel]),
        new Section('Exchange ActiveSync', [new Note(activeSyncText), activeSyncPanel]),
      ]);
    }
  }
}

function listPanel(choices: SyncChoices, label: string): Container {
  const button = (text: string, isChecked: boolean) =>
    new Button({ text, isFlat: true, run: () => choices.checkAll(isChecked) });
  const buttons = [
    button(environment.look === 'newer' ? tr('Select All', 'settings') : tr('Check all', 'settings'), true),
    button(environment.look === 'newer' ? tr('Unselect All', 'settings') : tr('Uncheck all', 'settings'), false),
  ];
  // The protocol is both the item id and a class, so the two panels can be told apart only while
  // their choices have different protocols.
  return new Container({
    itemId: choices.protocol,
    cls: `syncPanel ${choices.protocol}`,
    layout: 'column',
    items: [
      new Container({ cls: 'syncButtons', layout: 'row', items: buttons }),
      new SyncFolderList(choices, { label }),
    ],
  });
}

declare global {
  interface ComponentAliases {
    settingssyncfolders: SyncFolders;
  }
}
