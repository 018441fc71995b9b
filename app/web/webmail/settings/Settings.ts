import { Button } from '../../ui/buttons/Button.ts';
import { Container } from '../../ui/Container.ts';
import { environment } from '../../ui/environment.ts';
import { Checkbox } from '../../ui/fields/Checkbox.ts';
import { Panel } from '../../ui/panel/Panel.ts';
import { folderColumns } from '../frame/application/FolderColumns.ts';
import { places } from '../frame/application/Locations.ts';
import { tr } from '../locale/translate.ts';
import { type PageEntry, pageEntries } from './pages.ts';
import { SettingsMenu } from './SettingsMenu.ts';
import { SettingsPanel } from './SettingsPanel.ts';
import './Settings.css';

const MENU_WIDTH = 229;

/** The view of the settings module: the menu with the two switches, and the page shown. */
export class Settings extends Container {
  static override readonly alias: string = 'settings';
  static override readonly cls: string = 'settingsModule';
  static override readonly layout = 'row';

  readonly menu: SettingsMenu;
  readonly menuPanel: Panel;
  /** In place of a page that can't be opened. */
  readonly failedPage = new SettingsPanel({ cls: 'failedPage', footer: false });
  readonly optionsPanel = new Container({
    itemId: 'optionsPanel',
    cls: 'optionsPanel fills',
    layout: 'cards',
    items: [this.failedPage],
  });
  readonly switchModeButton = new Button({ itemId: 'switchModeButton', isFlat: true });
  readonly useOldWebmail = new Checkbox({
    itemId: 'useOldWebmail',
    boxLabel: tr('Use old webmail', 'settings'),
    value: environment.look === 'older',
  });

  constructor(entries: readonly PageEntry[] = pageEntries()) {
    super();
    this.menu = new SettingsMenu(entries);
    this.menuPanel = new Panel({
      itemId: 'settingsMenu',
      cls: 'settingsMenu',
      title: environment.look === 'older' ? tr('Settings', 'settings') : undefined,
      width: MENU_WIDTH,
      scrolls: true,
      resizable: { edge: 'east', min: 160, max: 500, stateId: 'settings', label: tr('Settings', 'settings') },
      items: [this.menu],
      bottom: [new Container({ cls: 'settingsSwitches', items: [this.switchModeButton, this.useOldWebmail] })],
    });
    this.add(this.menuPanel);
    this.add(this.optionsPanel);
    if (environment.look === 'older') return;
    // the button at the side shows and hides the left column of every module
    const follow = () => this.el.classList.toggle('hidesMenu', !folderColumns.isVisible(places.SETTINGS_MODULE));
    this.listen(folderColumns, 'change', follow);
    follow();
  }

  /** The button names the mode in use. */
  showMode(isDark: boolean): void {
    this.switchModeButton.setText(isDark ? tr('Dark mode', 'settings') : tr('Light mode', 'settings'));
    this.switchModeButton.setIconCls(isDark ? 'darkMode' : 'lightMode');
  }

  /** A narrow screen has room for the menu or for the page; without a part both show. */
  showOnly(part: 'menu' | 'page' | undefined): void {
    this.el.classList.toggle('showsOnlyMenu', part === 'menu');
    this.el.classList.toggle('showsOnlyPage', part === 'page');
  }
}

declare global {
  interface ComponentAliases {
    settings: Settings;
  }
}
