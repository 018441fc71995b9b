import type { BrowserInfo } from '../../weblib/int/lib/browserInfo.ts';
import { type ErrorCode, minimalResolution } from './messages.ts';
import type { LoginSettings } from './settings.ts';

/** Why this browser, device or screen can't be used, if so. */
export function findObstacle(
  settings: LoginSettings,
  browser: BrowserInfo,
  { width, height }: { width: number; height: number },
): ErrorCode | undefined {
  const { t_isAndroidTablet: isAndroid, t_isIPad } = browser._t_getBrowserInfo();
  if (t_isIPad) return undefined;
  if (browser.t_isMobileDevice()) {
    if (settings.t_allowMobileDevices === false) return 'blocked-device';
    return settings.t_fitsPhones ? undefined : 'unsupported-device';
  }
  if (!settings.t_allowAllBrowsers) {
    if (browser.t_isBlocked(settings.t_blockedBrowsers)) return 'blocked-browser';
    if (!browser.t_isSupported(settings.t_supportedBrowsers)) return 'unsupported-browser';
  }
  const { t_minWidth, t_minHeight } = minimalResolution(settings);
  const isSmall = height < t_minHeight || width < t_minWidth;
  const mayBeSmall = browser.t_isSupportedAndroid() || (isAndroid && settings.t_fitsPhones);
  return isSmall && !mayBeSmall ? 'resolution-small' : undefined;
}

/** True when the browser has kept neither the server's nor this one. `navigator.cookieEnabled` may be true even so. */
export function blocksCookies(): boolean {
  // biome-ignore lint/suspicious/noDocumentCookie: the newer interface is missing on plain http
  document.cookie ||= 'cookies=allowed';
  return document.cookie === '';
}
