import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { EngineOptions } from './Platform.ts';

export const WINDOW_CLASS = 'Quorvel';
export const SYSTEM_LOCALE = Intl.DateTimeFormat().resolvedOptions().locale;

/** What every start needs, also one that only opens a window of the running Chromium. */
export function commonArguments(profile: string): string[] {
  return [
    `--user-data-dir=${profile}`,
    '--test-type', // suppresses the warning about the other switches
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    // under Wayland a program can't hide or place its windows
    ...(process.platform === 'linux' && process.env.DISPLAY ? ['--ozone-platform=x11'] : []),
  ];
}

export function engineArguments(profile: string, { debuggingPort, isDark, origin, port }: EngineOptions): string[] {
  return [
    ...commonArguments(profile),
    '--remote-debugging-pipe',
    '--no-startup-window',
    `--class=${WINDOW_CLASS}`,
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    '--disable-extensions',
    '--disable-popup-blocking',
    '--password-store=basic',
    '--disable-background-timer-throttling',
    '--disable-renderer-backgrounding',
    '--disable-back-forward-cache',
    '--disable-hang-monitor',
    // pages for an address bar that no window has, each with a process of its own; and a button that opens a browser
    '--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup,PdfSaveToDrive',
    '--autoplay-policy=no-user-gesture-required',
    `--host-resolver-rules=MAP ${new URL(origin).hostname} 127.0.0.1:${port}`,
    ...(debuggingPort === null ? [] : [`--remote-debugging-port=${debuggingPort}`]),
    ...(isDark ? ['--force-dark-mode'] : []),
    ...(process.platform === 'darwin' ? ['--disable-gpu', '--disable-gpu-compositing'] : []),
  ];
}

/** Switches off what would make a window look like a browser's. Chromium reads the file only when it starts. */
export function writePreferences(profile: string, { origin, placements }: EngineOptions): void {
  const file = join(profile, 'Default', 'Preferences');
  const preferences = readPreferences(file);
  // Chromium checks spelling only in languages of this list, to which the user may have added some
  const languages = String(Object(preferences.intl).selected_languages ?? '').split(',');
  const wanted: Record<string, unknown> = {
    // the client's language for users who have chosen none; without it Chromium may report English
    'intl.selected_languages': [...new Set([SYSTEM_LOCALE, SYSTEM_LOCALE.slice(0, 2), ...languages])]
      .filter(Boolean)
      .join(),
    credentials_enable_service: false,
    'autofill.profile_enabled': false,
    'autofill.credit_card_enabled': false,
    'translate.enabled': false,
    'browser.custom_chrome_frame': false,
    'profile.exit_type': 'Normal',
    'profile.default_content_setting_values.automatic_downloads': 1,
    'download.prompt_for_download': true,
    'download_bubble.partial_view_enabled': false,
  };
  for (const [path, { x, y, width, height, isMaximized = false }] of Object.entries(placements)) {
    const placement = { left: x, top: y, right: x + width, bottom: y + height, maximized: isMaximized };
    wanted[`browser.app_window_placement.${new URL(origin).hostname}_${path}`] = placement;
  }
  for (const [path, value] of Object.entries(wanted)) setAt(preferences, path.split('.'), value);
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  writeFileSync(file, JSON.stringify(preferences));
}

function readPreferences(file: string): Record<string, unknown> {
  try {
    return { ...JSON.parse(readFileSync(file, 'utf8')) };
  } catch {
    return {}; // the first start; Chromium fills in the rest
  }
}

function setAt(tree: Record<string, unknown>, [name, ...rest]: string[], value: unknown): void {
  if (rest.length === 0) {
    tree[name] = value;
    return;
  }
  const branch = { ...Object(tree[name]) };
  tree[name] = branch;
  setAt(branch, rest, value);
}
