import { findChromium } from '../app/platform/findChromium.ts';
import { installSystemPackages } from './systemPackages.ts';

/** Finds a Chromium, or installs one where the system's packages can be had without a question. */
export function needChromium(): string {
  if (!findChromium()) installSystemPackages('Chromium', ['chromium']);
  const found = findChromium();
  if (found) return found;
  throw new Error('The tests run in a real browser: install Chromium or Chrome, or name it in CHROMIUM_PATH.');
}
