import { locator } from '../navigation/navigation.ts';
import { constants, type Look } from '../start/constants.ts';
import { settings } from '../start/SettingsManager.ts';
import { saveSettings } from '../start/saveSettings.ts';
import { DARK_MODE, plainFile, showMode, showTheme, USER_STYLE } from './theme.ts';

/** The name of the user's theme, if the server still offers it. It may belong to the other look. */
export function currentTheme(): string | undefined {
  const file = plainFile(settings.get(USER_STYLE));
  const themes = constants.THEMES ?? [];
  return (
    themes.find((theme) => plainFile(theme.file) === file) ?? themes.find(({ name }) => file.endsWith(`-${name}`))
  )?.name;
}

/** Saves the choice and shows it once the server has it. */
export async function switchTheme(name: string): Promise<void> {
  const file = constants.THEMES?.find((theme) => theme.name === name)?.file;
  if (file && (await saveSettings({ [USER_STYLE]: file }))) showTheme(plainFile(file));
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
