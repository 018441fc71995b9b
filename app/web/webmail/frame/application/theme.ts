import { reportFault } from '../../../ui/faults.ts';
import { appInterface } from '../start/AppInterface.ts';
import { settings } from '../start/SettingsManager.ts';

/** The sheets of the themes lie here, unless the host has a place of its own. */
const FOLDER = 'resource/themes/';
/** Until then the sheet before stays, so that nothing is seen without colours. */
const KEPT_FOR = 30_000;
export const USER_STYLE = 'webmail.userStyle';
export const DARK_MODE = 'webmail.darkMode';

/** The mode is a setting of its own; names from earlier clients still hold it. */
export const plainFile = (file: unknown) => (typeof file === 'string' ? file.replace(/-dark$/, '') : '');

/** Shows the user's theme where the page doesn't carry it already. */
export function showUserTheme(): void {
  const file = plainFile(settings.get(USER_STYLE));
  if (file) showTheme(file);
}

/** Dark or light, before anything is drawn. */
export function showMode(isDark = Boolean(settings.get(DARK_MODE))): void {
  document.documentElement.dataset.mode = isDark ? 'dark' : 'light';
}

export function showTheme(file: string): void {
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
