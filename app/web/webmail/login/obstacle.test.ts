/*
 * Checks which obstacle is found for phones and a desktop browser on the same small screen, with
 * and without a layout that fits phones.
 */
import { expect, test } from 'vitest';
import { BrowserInfo } from '../../weblib/int/lib/browserInfo.ts';
import { findObstacle } from './obstacle.ts';
import { t_defaults } from './settings.ts';

const ANDROID =
  'Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/130.0 Mobile Safari/537.36';
const IPHONE =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.0 Mobile/15E148 Safari/604.1';
const DESKTOP = 'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/130.0 Safari/537.36';
const forAnyProduct = { ...t_defaults, t_fitsPhones: undefined };

// The iPhone counts as a mobile device and is judged before its size. Android isn't treated so: it
// gets as far as the size check, where `t_fitsPhones` decides. The desktop browser is refused
// there even with that setting.
test.each([
  [t_defaults, ANDROID, undefined],
  [t_defaults, IPHONE, undefined],
  [t_defaults, DESKTOP, 'resolution-small'],
  [{ ...t_defaults, t_allowMobileDevices: false }, IPHONE, 'blocked-device'],
  [forAnyProduct, ANDROID, 'resolution-small'],
  [forAnyProduct, IPHONE, 'unsupported-device'],
])('only products without a layout for small screens warn phones (%#)', (settings, userAgent, obstacle) => {
  // Below the default minimum of 1024x768 in both directions.
  const screen = { width: 360, height: 640 };
  const platform = userAgent === IPHONE ? 'iPhone' : 'Linux';
  expect(
    findObstacle(settings, new BrowserInfo(() => ({ userAgent, platform, maxTouchPoints: 5, screen })), screen),
  ).toBe(obstacle);
});
