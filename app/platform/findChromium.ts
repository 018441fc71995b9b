import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge', 'msedge'];
const PLACES = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  'C:\\Program Files (x86)\\Google\\Chrome\\Application\\chrome.exe',
  'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
];

/** The installed Chromium, Chrome or Edge, if there is one. CHROMIUM_PATH names another one. */
export function findChromium(): string | undefined {
  const named = process.env.CHROMIUM_PATH;
  if (named) return existsSync(named) ? named : undefined;
  const onPath = (process.env.PATH ?? '').split(delimiter).flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return [...onPath, ...PLACES].find((file) => existsSync(file));
}

/** What keeps the desktop program from showing a window here, as a sentence for the user. */
export function whyNoWindows(): string | undefined {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  if (!findChromium()) return 'Quorvel needs Chromium, Chrome or Edge: install one, or name it in CHROMIUM_PATH.';
  if (process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY)
    return 'Quorvel needs a display to open its window on.';
  return undefined;
}
