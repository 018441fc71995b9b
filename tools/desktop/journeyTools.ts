import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { installSystemPackages } from '../systemPackages.ts';

/** The programs that make a desktop for the journeys, with their Debian packages. */
const TOOLS = {
  Xvfb: 'xvfb',
  openbox: 'openbox',
  'dbus-daemon': 'dbus',
  xdotool: 'xdotool',
  wmctrl: 'wmctrl',
  'gnome-keyring-daemon': 'gnome-keyring',
  'xdg-open': 'xdg-utils',
};

function missingPackages(): string[] {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return Object.entries(TOOLS).flatMap(([tool, name]) =>
    folders.some((folder) => existsSync(join(folder, tool))) ? [] : name,
  );
}

/** Installs missing tools where that needs no question. Otherwise prints what is missing, and returns false. */
export function needDesktopTools(): boolean {
  if (missingPackages().length > 0) installSystemPackages('a desktop', missingPackages(), ['--no-install-recommends']);
  const missing = missingPackages();
  if (missing.length > 0)
    console.log(`The journeys of the desktop program are skipped: they need Linux with ${missing.join(', ')}.`);
  return missing.length === 0;
}
