/*
 * Builds the user menu from a list of entries and connects it with its commands. The list is
 * completed first, with the chat statuses and the entry for the operating system where they apply;
 * then `appInterface` may change it, and only its result reaches the `Menu`. Clicks are bound
 * afterwards by item id. The theme submenu is apart from this: its colour picker calls
 * `switchTheme` itself.
 */
import { bind } from '../../../ui/bindings.ts';
import { Menu, type MenuEntry } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { child } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import { currentTheme, switchTheme } from '../application/themeChoice.ts';
import { userMenuCommands } from '../application/userMenuCommands.ts';
import { appInterface } from '../start/AppInterface.ts';
import { constants } from '../start/constants.ts';
import { settings } from '../start/SettingsManager.ts';
import { colorName } from '../utils/colorName.ts';
import { ColorPicker } from './ColorPicker.ts';
import './userMenu.css';

/** The menu below the user's name. Its commands go by the item ids, also of entries that a host has added. */
export function createUserMenu(): Menu {
  const { osName } = constants;
  const items: MenuEntry[] = [
    ...(settings.isIMEnabled() ? statusEntries() : []),
    { itemId: 'settings', text: tr('Settings', 'mail'), iconCls: 'settings' },
    {
      itemId: 'outOfOffice',
      text: tr('Out of Office', 'mail', { t_comment: 'the automatic reply while the user is away' }),
      iconCls: 'outOfOffice-icon',
    },
    { itemId: 'changeThemeBtn', text: tr('Change theme', 'mail'), iconCls: 'theme', menu: createThemeMenu() },
    { itemId: 'help', text: tr('Help', 'mail'), iconCls: 'help' },
    {
      itemId: 'about',
      text: tr('About', 'common', { t_comment: "menu item: shows the client's version" }),
      iconCls: 'about',
    },
    '-',
    { itemId: 'twoFASetup', text: tr('2FA Setup', 'common'), iconCls: 'security-icon' },
    '-',
    { itemId: 'logout', text: tr('Logout', 'mail'), iconCls: 'logoutMenu', cls: 'logoutMenu' },
  ];
  if (osName) {
    const text = tr('Integration with %1', 'mail', { t_args: [osName], t_comment: '%1 is an operating system' });
    // Separators are plain strings, hence the test for an object. `about` is in the list above, so
    // the index is never -1 and the new entry lands between it and the separator.
    const about = items.findIndex((item) => typeof item === 'object' && item.itemId === 'about');
    items.splice(about + 1, 0, { itemId: 'integration', text, iconCls: 'integration' });
  }
  const menu = new Menu({
    itemId: 'userMenuComponent',
    cls: 'userMenu userMenuItems',
    align: 'tr-br',
    items: appInterface.modifyMainMenuItems(items),
  });
  // The keys of `userMenuCommands` have to equal the item ids, because the selector is made from
  // them.
  for (const [itemId, run] of Object.entries(userMenuCommands)) {
    menu.own(bind(`#userMenu menuitem#${itemId}`, 'click', run));
  }
  return menu;
}

/**
 * A function, so that the texts are translated when the menu is built. The separator at the end
 * belongs to the group and is missing along with it.
 */
const statusEntries = (): MenuEntry[] => [
  { itemId: 'onlineStatus', text: tr('Online', 'status'), iconCls: 'online' },
  { itemId: 'awayStatus', text: tr('Away', 'status'), iconCls: 'away' },
  { itemId: 'dndStatus', text: tr('Do not disturb', 'status'), iconCls: 'dnd' },
  { itemId: 'offlineStatus', text: tr('Offline', 'status'), iconCls: 'offline' },
  '-',
];

/** The colours that the server offers. */
function createThemeMenu(): Menu {
  const colors = constants.THEME_PICKER_COLORS;
  // The colours come without `#`; the name is followed by the code, which tells apart colours of
  // the same name.
  const nameOf = (color: string) => `${colorName(color)} #${color}`;
  const picker = new ColorPicker({ itemId: 'changeColor', colors, nameOf, label: tr('Change theme', 'mail') });
  // The whole picker is the content of one menu item, which is hidden when there are no colours to
  // offer.
  const pickerItem = new MenuItem({ cls: 'colors', text: child(picker), staysOpen: true, hidden: colors.length === 0 });
  pickerItem.own(picker);
  // The menu doesn't wait for the switch to finish.
  picker.on('select', (_, name) => void switchTheme(name));
  // Focus that arrives at the item is handed on to the picker inside it.
  pickerItem.el.addEventListener('focus', () => picker.focus());
  const menu = new Menu({
    cls: 'themeMenu',
    alignOrder: ['left', 'right', 'bottom', 'top'],
    items: [pickerItem],
  });
  // a change may have come from elsewhere, or have been refused by the server
  menu.on('beforeshow', () => {
    // Set again at each opening; without a current theme the first colour on offer is marked.
    picker.select(currentTheme() ?? colors[0] ?? '', true);
  });
  return menu;
}
