/*
 * Turns the reason for a user's being on a sign-in page into the words to show there. A code comes
 * from one of the two tables, which translate the address's `reason`, or from `findObstacle`,
 * which looks at browser, device and screen; settings can name one too. `messageOf` then builds
 * the message, with the help of the functions below it for numbers, screen sizes and lists of
 * browsers. The texts are translated at each call, so they have to be loaded before.
 */
import { type BrowserInfo, type BrowserVersions, isAlwaysSupported } from '../../weblib/int/lib/browserInfo.ts';
import { tr } from '../locale/translate.ts';
import type { LoginSettings } from './settings.ts';

export type ErrorCode =
  | 'session-expired'
  | 'access-denied'
  | 'incorrect-username'
  | 'cookies-blocked'
  | 'unsupported-browser'
  | 'blocked-browser'
  | 'unsupported-device'
  | 'blocked-device'
  | 'resolution-small'
  | 'must-wait'
  | 'invalid-token'
  | 'invalid-setup-token'
  | 'recovery-sent'
  | 'recovery-no-primary-email'
  | 'recovery-email-problem';

/** Why the user is here, and what to do about it. */
export interface Message {
  kind: 'error' | 'warning' | 'info' | 'success';
  headline: string;
  /** Paragraphs, and lists of browsers. */
  details?: (string | string[])[];
}

/** The meaning of the address's parameter `reason` on each page. */
export const LOGIN_REASONS: Readonly<Record<string, ErrorCode>> = {
  failure: 'incorrect-username',
  denied: 'access-denied',
  expired: 'session-expired',
};

/**
 * `denied` and `expired` mean the same on both pages. The others belong to one page alone:
 * `failure` says nothing here.
 */
export const CODE_REASONS: Readonly<Record<string, ErrorCode>> = {
  invalidtoken: 'invalid-token',
  invalidsetuptoken: 'invalid-setup-token',
  recoverysent: 'recovery-sent',
  recoverynoprimary: 'recovery-no-primary-email',
  recoveryemailproblem: 'recovery-email-problem',
  mustwait: 'must-wait',
  denied: 'access-denied',
  expired: 'session-expired',
};

/** @param numbers `attempts` and `for` (seconds to wait), from the address */
export function messageOf(
  code: ErrorCode,
  settings: LoginSettings,
  browser: BrowserInfo,
  numbers: { attempts?: string; for?: string } = {},
): Message {
  // Translated ahead of the choice because two codes share each of these headlines, one as a
  // warning and one as an error.
  const wrongBrowser = tr('Your browser or its version is not supported.', 'wlibLoginPage');
  const wrongDevice = tr('Your device is not supported.', 'wlibLoginPage');
  // There is no default: a new code needs its own case, or the strict type check finds a way out
  // without a message.
  switch (code) {
    case 'session-expired':
      return {
        kind: 'info',
        headline: tr('Your session has expired.', 'wlibLoginPage'),
        details: [tr('Please login again.', 'wlibLoginPage')],
      };
    case 'access-denied':
      return { kind: 'error', headline: tr('Access denied by administrator.', 'wlibLoginPage') };
    case 'incorrect-username':
      return { kind: 'error', headline: tr('Incorrect username or password', 'wlibLoginPage') };
    case 'cookies-blocked':
      return {
        kind: 'error',
        headline: tr('Your browser blocks cookies.', 'wlibLoginPage'),
        details: [tr('Please allow cookies for this site and reload the page.', 'wlibLoginPage')],
      };
    case 'unsupported-browser':
      return {
        kind: 'warning',
        headline: wrongBrowser,
        details: [tr('Supported browsers:', 'wlibLoginPage'), supportedBrowsers(settings, browser)],
      };
    case 'blocked-browser':
      return {
        kind: 'error',
        headline: wrongBrowser,
        details: [
          tr('Please use one of the supported browsers:', 'wlibLoginPage'),
          supportedBrowsers(settings, browser),
          tr('For the best user experience please use Google Chrome.', 'wlibLoginPage'),
        ],
      };
    case 'unsupported-device': {
      const advice = 'The functionality is very limited. Using PC or Mac is recommended instead.';
      return { kind: 'warning', headline: wrongDevice, details: [tr(advice, 'wlibLoginPage')] };
    }
    case 'blocked-device':
      return { kind: 'error', headline: wrongDevice, details: [tr('Please use PC or Mac.', 'wlibLoginPage')] };
    case 'resolution-small': {
      const { t_minWidth, t_minHeight } = minimalResolution(settings);
      // Width comes first, then height: with the default size the text ends in "1024x768 or
      // higher".
      const size = tr('Please use the recommended resolution of %1x%2 or higher.', 'wlibLoginPage', {
        t_args: [t_minWidth, t_minHeight],
      });
      return {
        kind: 'warning',
        headline: tr('Your display resolution is too low.', 'wlibLoginPage'),
        details: [size],
      };
    }
    case 'must-wait': {
      const text = tr('Please wait for $val$ seconds before your next attempt.', 'wlibLoginPage');
      // A missing or empty number leaves "…" in the sentence: "Please wait for … seconds".
      return { kind: 'warning', headline: withNumber(text, numbers.for || '…') };
    }
    case 'invalid-token': {
      // Without a count the sentence about the attempt would have a gap, so the same advice is
      // given without it.
      if (!numbers.attempts) return messageOf('invalid-setup-token', settings, browser);
      const text = tr(
        'Wrong 2FA code. Please try again. If error persists, contact your administrator (attempt: $val$)',
        'wlibLoginPage',
      );
      return { kind: 'error', headline: withNumber(text, numbers.attempts) };
    }
    case 'invalid-setup-token': {
      const text = 'Wrong 2FA code. Please try again. If error persists, contact your administrator.';
      return { kind: 'error', headline: tr(text, 'wlibLoginPage') };
    }
    case 'recovery-sent':
      return { kind: 'success', headline: tr('Recovery code sent. Please check your email.', 'wlibLoginPage') };
    case 'recovery-no-primary-email': {
      const text = 'Recovery email not set for your account. Recovery code not sent. Please contact admin.';
      return { kind: 'error', headline: tr(text, 'wlibLoginPage') };
    }
    case 'recovery-email-problem': {
      const text = 'Internal problem while sending recovery email. Please contact admin.';
      return { kind: 'error', headline: tr(text, 'wlibLoginPage') };
    }
  }
}

export function minimalResolution({ t_minimalResolution }: LoginSettings) {
  // Used by `findObstacle` as well, so the size that is demanded is also the size that the message
  // names. The default replaces the pair as a whole, not a single side.
  return t_minimalResolution ?? { t_minWidth: 1024, t_minHeight: 768 };
}

/**
 * The search is a plain string, so its dollar signs are literal and only the first `$val$` is
 * replaced. The function matters: in a replacement string, signs such as `$&` would have a meaning
 * of their own.
 */
const withNumber = (text: string, number: string) => text.replace('$val$', () => number);

function supportedBrowsers({ t_allowAllBrowsers, t_supportedBrowsers }: LoginSettings, browser: BrowserInfo): string[] {
  // `findObstacle` doesn't judge browsers in this case either, so an empty list can only appear
  // with a code that came from elsewhere.
  if (t_allowAllBrowsers) return [];
  // The list contains the browsers that the settings name together with those that `BrowserInfo`
  // knows itself.
  const list = browser.t_mergeBrowsersVersions(t_supportedBrowsers, browser.t_supportedBrowsers);
  return Object.entries(list).map(([family, versions]) => versionText(family, versions));
}

function versionText(family: string, { t_name, t_min = 0, t_max }: BrowserVersions): string {
  const name = t_name ?? family;
  // Without an upper limit, the lower one is open to the top: a minimum of 9999 gives "Chrome 9999
  // and newer". Families that are always supported are worded this way even if a maximum is set.
  if (isAlwaysSupported(family) || t_max === undefined) {
    return `${name} ${t_min} ${tr('and newer', 'wlibLoginPage', { t_comment: 'follows a browser and its version' })}`;
  }
  if (t_max === t_min) return `${name} ${t_min}`;
  const t_args = [name, t_min, t_max];
  // Equal versions have been dealt with, so a difference of one means two neighbours: 8 and 9
  // become "Opera 8 and 9", while 8 and 11 become "Opera 8 to 11".
  return t_max - t_min <= 1
    ? tr('%1 %2 and %3', 'wlibLoginPage', { t_args, t_comment: 'a browser with two versions: "Chrome 100 and 101"' })
    : tr('%1 %2 to %3', 'wlibLoginPage', { t_args });
}
