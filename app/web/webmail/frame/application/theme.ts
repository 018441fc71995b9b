import { reportFault } from '../../../ui/faults.ts';
import { locator } from '../navigation/navigation.ts';
import { appInterface } from '../start/AppInterface.ts';
import { constants, type Look } from '../start/constants.ts';
import { settings } from '../start/SettingsManager.ts';
import { saveSettings } from '../start/saveSettings.ts';

/** The sheets of the themes lie here, unless the host has a place of its own. */
const FOLDER = 'resource/themes/';
/** Until then the sheet before stays, so that nothing is seen without colours. */
const KEPT_FOR = 30_000;
const USER_STYLE = 'webmail.userStyle';
const DARK_MODE = 'webmail.darkMode';

/** The mode is a setting of its own; names from earlier clients still hold it. */
const plainFile = (file: unknown) => (typeof file === 'string' ? file.replace(/-dark$/, '') : '');

/** The name of the user's theme, if the server still offers it. It may belong to the other look. */
export function currentTheme(): string | undefined {
  const file = plainFile(settings.get(USER_STYLE));
  const themes = constants.THEMES ?? [];
  return (
    themes.find((theme) => plainFile(theme.file) === file) ?? themes.find(({ name }) => file.endsWith(`-${name}`))
  )?.name;
}

/** Shows the user's theme where the page doesn't carry it already. */
export function showUserTheme(): void {
  const file = plainFile(settings.get(USER_STYLE));
  if (file) showTheme(file);
}

/** Saves the choice and shows it once the server has it. */
export async function switchTheme(name: string): Promise<void> {
  const file = constants.THEMES?.find((theme) => theme.name === name)?.file;
  if (file && (await saveSettings({ [USER_STYLE]: file }))) showTheme(plainFile(file));
}

/** Dark or light, before anything is drawn. */
export function showMode(isDark = Boolean(settings.get(DARK_MODE))): void {
  document.documentElement.dataset.mode = isDark ? 'dark' : 'light';
}

/** Saves the other mode (light or dark), and shows it once the server has accepted. */
export async function switchMode(): Promise<void> {
  await saveSettings({ [DARK_MODE]: settings.get(DARK_MODE) ? 0 : 1 });
  showMode();
}

/** Saves the look and reloads the page, because each look has components of its own. False when saving failed. */
export async function switchLook(look: Look): Promise<boolean> {
  const isSaved = await saveSettings({ 'webmail.webmailVersion': look === 'older' ? 2 : 3 });
  if (isSaved) locator.reloadPage();
  return isSaved;
}

function showTheme(file: string): void {
  if (!/^[a-z\d-]+$/i.test(file)) return; // it becomes part of an address
  let address: string;
  try {
    address = new URL(appInterface.getThemeFile(file), new URL(FOLDER, document.baseURI)).href;
  } catch (error) {
    reportFault(error);
    return;
  }
  const before = document.getElementById('themeStyle');
  if (before instanceof HTMLLinkElement && before.href === address) return;
  const link = document.createElement('link');
  link.id = 'themeStyle';
  link.rel = 'stylesheet';
  link.href = address;
  if (before) {
    before.id = 'themeStylePrev';
    setTimeout(() => before.remove(), KEPT_FOR);
  }
  document.head.append(link);
}
