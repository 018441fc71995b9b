import type { BrowserList } from '../../weblib/int/lib/browserInfo.ts';
import { tr } from '../locale/translate.ts';
import type { ErrorCode } from './messages.ts';

/** What one product's sign-in pages are like. A server can send its own values over those of the product. */
export interface LoginSettings {
  t_title?: string;
  t_name?: string;
  t_favIconUrl?: string;
  /** The icon for the home screen of an iPad. */
  t_iOsAppIcon?: string;
  /** Further style sheets and scripts. */
  t_css?: string[];
  t_scripts?: string[];
  /** Where the files of the widget library lie. */
  t_weblibRoot?: string;
  /** Only `false` leaves the widget library out of the files that are fetched while the user types. */
  t_preloadFramework?: boolean;
  /** Folder of the login pages' texts. */
  t_pathToTranslations?: string;
  /** Addresses to fetch while the user types; without them, those of the web client. */
  t_preloadScripts?: string[];
  t_hideRememberMe?: boolean;
  /** Markup for the places around the form. */
  t_upperMessage?: string;
  t_lowerMessage?: string;
  t_lowerMessage2FALogin?: string;
  t_loginAdditionalInfo?: string;
  t_logoUrl?: string;
  t_loginButtonTextColor?: string;
  t_loginButtonBackgroundColor?: string;
  /** Id of the element that has the focus at first. */
  t_defaultItem?: string;
  t_errorCode?: ErrorCode;
  t_formAction?: string;
  /** Parameters of the address go on in the form's address, not in hidden fields. */
  t_preserveGetMethod?: boolean;
  t_allowAllBrowsers?: boolean;
  /** Only `false` keeps phones out; otherwise they are warned. */
  t_allowMobileDevices?: boolean;
  /** The product has a layout for small screens: no phone is warned. */
  t_fitsPhones?: boolean;
  t_supportedBrowsers?: BrowserList;
  t_blockedBrowsers?: BrowserList;
  t_minimalResolution?: { t_minWidth: number; t_minHeight: number };
  t_onAfterLoad?: () => void;
  /** The address for codes that replace a lost second factor, if the server has one. */
  primaryEmail?: string;
}

/** The sign-in pages of the mail client. */
export const t_defaults: LoginSettings = {
  t_title: 'Halvern Quorvel® Client',
  t_name: 'Halvern Quorvel® Client',
  t_pathToTranslations: '../translations',
  t_iOsAppIcon: '/apple-touch-icon-precomposed.png',
  t_preloadFramework: false,
  t_hideRememberMe: true,
  t_lowerMessage: '<a href="/integration/" id="integrationLinks">Integration</a>',
  t_lowerMessage2FALogin: '<div id="2FAInfo">%2FAInfo%</div>',
  t_fitsPhones: true,
  t_supportedBrowsers: {
    Firefox: { t_min: 23 },
    Chrome: { t_min: 31 },
    Safari: { t_min: 6 },
    MS_Edge: { t_min: 20, t_max: 20, t_name: 'Microsoft Edge' },
    MSIE: { t_min: 11, t_max: 11 },
  },
  t_blockedBrowsers: { MSIE: { t_min: 0, t_max: 9 } },
  t_minimalResolution: { t_minWidth: 1152, t_minHeight: 768 },
  t_onAfterLoad() {
    const links = document.getElementById('integrationLinks');
    if (links) links.textContent = integrationText(navigator.userAgent);
    for (const link of document.querySelectorAll<HTMLAnchorElement>('#additional-message-container a')) {
      link.target = '_blank';
      link.rel = 'noopener';
    }
    const info = document.getElementById('2FAInfo');
    if (info) {
      const text = tr('Please enter 2FA Code using Google or Microsoft Authenticator Apps', 'wlibLoginPage');
      info.textContent = info.textContent.replace('%2FAInfo%', () => text);
    }
  },
};

export function integrationText(userAgent: string): string {
  if (/android|iphone|ipad|windows phone|bb10/i.test(userAgent))
    return tr('Integration with device', 'wlibLoginPage', {
      t_comment: "a link to the settings for other programs; the device isn't known",
    });
  if (/windows|win32/i.test(userAgent)) return tr('Integration with Windows', 'wlibLoginPage');
  if (/macintosh|mac os x/i.test(userAgent)) return tr('Integration with Mac', 'wlibLoginPage');
  if (/linux/i.test(userAgent)) return tr('Integration with Linux', 'wlibLoginPage');
  return tr('Integration with device', 'wlibLoginPage');
}
