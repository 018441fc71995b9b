/*
 * Decides what the sign-in page tells its visitor, from the browser, the screen and the query of
 * the address. The checks run in a fixed order and the first finding wins, so a later one is never
 * seen beside it. A finding may also block signing in, which the page then obeys. The names and
 * version ranges come from the settings, so the names made here have to match the keys there.
 */
import type { BrowserRecord } from '../../weblib/int/lib/browserInfo.ts';
import { t_htmlEncode, t_tr } from '../../webmail/locale/translate.ts';
import type { LoginCfg } from './settings.ts';

/** Why the user is here, or why signing in isn't possible. Header and text are markup. */
export interface Finding {
  kind: 'info' | 'error';
  header: string;
  text?: string;
  /** Signing in isn't possible. */
  blocks?: boolean;
}

export interface Visit {
  /** The query of the page's address. */
  search: string;
  blocksCookies?: boolean;
  browser: BrowserRecord;
  screen: { width: number; height: number; orientation?: { angle: number; type: string } };
}

interface Browser {
  name: string;
  version: number;
}

/** The page has room for one message: the first check that finds something. */
export function findMessage(
  cfg: LoginCfg,
  { blocksCookies, browser: detected, screen, search }: Visit,
): Finding | undefined {
  // Ranges are in whole major versions, so the fraction is cut off: 22.9 becomes 22 and is below a
  // minimum of 23, while 11.4 is still within a maximum of 11.
  const browser = { name: nameOf(detected), version: Math.trunc(Number(detected.t_version)) };
  // The order carries meaning. Blocked cookies come before the reason, as they would otherwise
  // appear as an expired session. The reason comes before support and resolution, which are mere
  // advice. Handheld devices skip the resolution only if the product has a layout for them.
  return (
    testBlockedBrowser(cfg, browser) ??
    (blocksCookies ? cookiesBlocked() : undefined) ??
    testReason(search) ??
    testSupportBrowser(cfg, browser) ??
    (cfg.fitsPhones && isHandheld(detected) ? undefined : testResolutions(cfg, screen))
  );
}

/**
 * Also used by the page, which then leaves out the identity providers and shows the password form.
 */
export const hasFailedLogin = (search: string): boolean => search.includes('reason=failure');

export const blockedBrowser = (): Finding => ({
  kind: 'error',
  header: t_tr('Your browser is blocked.', 'wlibLoginPage'),
  text: t_tr('For the best user experience please use Google Chrome.', 'wlibLoginPage'),
  blocks: true,
});

const isHandheld = (browser: BrowserRecord): boolean =>
  !!(browser.t_isAndroidTablet || browser.t_isIPad || browser.t_isIPhone);

/**
 * Returns the names used as keys in the settings. Safari on an iPad or iPhone gets a key of its
 * own, so it can have its own range.
 */
function nameOf({ t_isIPad, t_isIPhone, t_name }: BrowserRecord): string {
  if (t_name === 'Safari' && (t_isIPad || t_isIPhone)) return 'Mobile Safari';
  return t_name === 'MS_Edge' ? 'Edge' : t_name === 'MSIE' ? 'IE' : t_name;
}

function testBlockedBrowser({ blockedBrowsers }: LoginCfg, { name, version }: Browser): Finding | undefined {
  const range = blockedBrowsers[name];
  // A missing minimum counts as 0 and a missing maximum as the version itself, which means no
  // upper limit. With 0 to 9 for IE, version 9 is blocked and 10 is not. A browser without an
  // entry is never blocked here.
  const isBlocked = range && version >= (range.min ?? 0) && version <= (range.max ?? version);
  return isBlocked ? blockedBrowser() : undefined;
}

/** Without cookies each way in ends with `reason=expired`. */
const cookiesBlocked = (): Finding => ({
  kind: 'error',
  header: t_tr('Your browser blocks cookies.', 'wlibLoginPage'),
  text: t_tr('Please allow cookies for this site and reload the page.', 'wlibLoginPage'),
});

function testReason(search: string): Finding | undefined {
  if (search.includes('reason=denied'))
    return { kind: 'error', header: t_tr('Access denied by administrator.', 'wlibLoginPage'), blocks: true };
  // Tested before "expired", so a query that holds both reasons reports the wrong password.
  if (hasFailedLogin(search)) return { kind: 'error', header: t_tr('Incorrect username or password', 'wlibLoginPage') };
  if (!search.includes('reason=expired')) return undefined;
  const header = t_tr('Your session has expired.', 'wlibLoginPage');
  return { kind: 'info', header, text: t_tr('Please login again.', 'wlibLoginPage') };
}

function testSupportBrowser({ supportedBrowsers }: LoginCfg, { name, version }: Browser): Finding | undefined {
  // Header and text end up as markup, so the values are encoded here before the bold tags are put
  // around them.
  const inBold = (...values: (string | number)[]) => ({
    t_args: values.map((value) => `<b>${t_htmlEncode(String(value))}</b>`),
    t_isSecure: true,
  });
  const header = t_tr('Your %1 browser is not supported', 'wlibLoginPage', inBold(name));
  const finding = (text: string): Finding => ({ kind: 'info', header, text });
  const range = supportedBrowsers[name];
  // A browser that isn't listed gets the names of all supported ones, while a listed one learns
  // which version it lacks.
  if (!range) {
    const names = t_htmlEncode(Object.keys(supportedBrowsers).join(', '));
    return finding(`${t_tr('Supported browsers:', 'wlibLoginPage')}<p>${names}</p>`);
  }
  // A missing limit takes the version itself, so its comparison can't fail. Edge 19 with a minimum
  // of 20 and no maximum fails the first test only.
  const { min = version, max = version } = range;
  if (version < min) return finding(t_tr('%1 is supported only from version %2', 'wlibLoginPage', inBold(name, min)));
  if (version > max) return finding(t_tr('%1 is supported only to version %2', 'wlibLoginPage', inBold(name, max)));
  return undefined;
}

function testResolutions({ minimalResolution }: LoginCfg, screen: Visit['screen']): Finding | undefined {
  const { minWidth, minHeight } = minimalResolution;
  const isLandscape = isDeviceOrientationLandscape(screen.orientation);
  // The sides are compared as if the screen lay on its side. An upright 768x1366 is taken as
  // 1366x768 and meets 1152x768.
  const [width, height] = isLandscape ? [screen.width, screen.height] : [screen.height, screen.width];
  if (width >= minWidth && height >= minHeight) return undefined;
  return {
    kind: 'info',
    header: t_tr('Your display resolution is too low.', 'wlibLoginPage'),
    text: t_tr('Please use the recommended resolution of %1x%2 or higher.', 'wlibLoginPage', {
      t_args: [minWidth, minHeight],
    }),
  };
}

/** A desktop's screen lies on its side without being turned. */
function isDeviceOrientationLandscape({ angle, type } = { angle: 90, type: '' }): boolean {
  // Without an orientation the default of 90 degrees applies, so width and height are compared as
  // reported. At angle 0 the type has to decide, because an upright phone reports 0 as well.
  return (angle === 0 && type === 'landscape-primary') || angle % 180 !== 0;
}
