/*
 * Turns the detected browser and the user agent string into boolean flags that other code reads
 * straight from `lib`. `browserFlags` and `systemFlags` only compute and return records, so they
 * can be checked without a page, while the two setters copy those records into `lib`. Copying adds
 * or overwrites but removes nothing, so a flag that a record leaves out keeps whatever state it
 * had in `lib`.
 */
import type { BrowserRecord } from '../browserInfo.ts';
import { lib } from '../namespace.ts';

type Family = 'MSIE' | 'Firefox' | 'Safari' | 'Chrome' | 'MSEdge' | 'WebKit';
type Device = 'IPad' | 'IPhone' | 'AndroidTablet' | 'IPadCompatible';
type Version =
  `MSIE${7 | 8 | 9 | 10 | 11}` | `Firefox${2 | 3 | 4 | 5 | 36 | 'Less4' | '25Plus'}` | `Safari${3 | 4 | 5 | 6}`;
type System = 'Tiger' | 'Leopard' | 'SnowLeopard' | 'Lion' | 'SnowLeopardOrLater' | 'LionOrLater';

/** The version flags exist only in their own family, and the system flags only on a Mac. */
export type BrowserFlags = Record<`t_is${Family | Device}`, boolean> &
  Partial<Record<`t_is${Version | System}`, boolean>>;

export function _t_setBrowserIdFlags(): void {
  Object.assign(lib, browserFlags(lib.t_browserInfo._t_getBrowserInfo()));
}

export function _t_setSystemIdFlags(): void {
  Object.assign(lib, systemFlags(navigator.userAgent));
}

export function browserFlags(browser: BrowserRecord): BrowserFlags {
  const { t_name, t_version, t_isIPad = false, t_isIPhone = false, t_isAndroidTablet = false } = browser;
  // A version that is no number, such as "wk605", becomes NaN here, and since NaN equals nothing,
  // no version flag is set.
  const major = Math.trunc(Number(t_version));
  const versions = (...numbers: number[]) => Object.fromEntries(numbers.map((n) => [`t_is${t_name}${n}`, major === n]));
  // Version 11 of MSIE sets `t_isMSIE11` but not `t_isMSIE`. Firefox 3.6 has the major number 3,
  // so it sets `t_isFirefox3`, `t_isFirefox36` and `t_isFirefoxLess4` together.
  return {
    t_isMSIE: t_name === 'MSIE' && major !== 11,
    t_isFirefox: t_name === 'Firefox',
    t_isSafari: t_name === 'Safari',
    t_isChrome: t_name === 'Chrome',
    t_isMSEdge: t_name === 'MS_Edge',
    t_isWebKit: t_name === 'Chrome' || t_name === 'Safari',
    ...(t_name === 'MSIE' && versions(7, 8, 9, 10, 11)),
    ...(t_name === 'Firefox' && {
      ...versions(2, 3, 4, 5),
      t_isFirefox36: t_version === 3.6,
      t_isFirefoxLess4: major === 2 || major === 3,
      t_isFirefox25Plus: major >= 25,
    }),
    ...(t_name === 'Safari' && { ...versions(3, 4, 5), ...(major === 6 && { t_isSafari6: true }) }),
    t_isIPad,
    t_isIPhone,
    t_isAndroidTablet,
    t_isIPadCompatible: t_isIPad || t_isIPhone || t_isAndroidTablet,
  };
}

export function systemFlags(userAgent: string): Partial<BrowserFlags> {
  const found = /mac os x 10[_|.](\d+)/i.exec(userAgent);
  if (!found) return {};
  // Compared as a number, so "10.10" gives 10 and counts as later than Lion.
  const minor = Number(found[1]);
  return {
    t_isTiger: minor === 4,
    t_isLeopard: minor === 5,
    t_isSnowLeopard: minor === 6,
    t_isLion: minor === 7,
    t_isSnowLeopardOrLater: minor >= 6,
    t_isLionOrLater: minor >= 7,
  };
}
