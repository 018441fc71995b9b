import { findChromium } from '../app/platform/findChromium.ts';
import { installSystemPackages } from './systemPackages.ts';

/** Finds a Chromium, or installs one where the system's packages can be had without a question. */
export function needChromium(): string {
  if (!findChromium()) installSystemPackages('Chromium', ['chromium']);
  const found = findChromium();
  if (found) return found;
  throw new Error('The tests run in a real browser: install Chromium or Chrome, or name it in CHROMIUM_PATH.');
}

const UNWANTED_FEATURES = [
  // every window would render the address bar's hidden pop-ups, which costs more than starting the client does
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  // Chromium takes the last list only, so Playwright's own is repeated
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
];

/** For every Chromium that Playwright starts. */
export const CHROMIUM_ARGS = [`--disable-features=${UNWANTED_FEATURES.join(',')}`];
