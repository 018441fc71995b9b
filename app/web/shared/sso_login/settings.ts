import { trLater } from '../../webmail/locale/translate.ts';

export interface Branding {
  logo?: string;
  productColor?: string;
  textColor?: string;
}

/** Whole major versions, both included. */
export interface VersionRange {
  min?: number;
  max?: number;
}

/** What one product's single sign-on page is like. */
export interface LoginCfg extends Branding {
  app: 'client' | 'admin';
  usernamePassword: { name(): string; loginURL: string };
  /** Texts by the id of their element, followed by the name of an attribute where they go into that. */
  tpls: Readonly<Record<string, () => string>>;
  translationsPath: string;
  supportedBrowsers: Readonly<Record<string, VersionRange | undefined>>;
  blockedBrowsers: Readonly<Record<string, VersionRange | undefined>>;
  /** Concerns computers alone where the product has a layout for small screens. */
  minimalResolution: { minWidth: number; minHeight: number };
  fitsPhones?: boolean;
  /** Addresses to fetch while the user signs in; without them, those of the web client. */
  preload?: readonly string[];
}

export interface IdentityProvider {
  name: string;
  /** The smallest comes first. */
  order: number;
  loginURL: string;
  method?: 'get' | 'post';
  parameters?: Readonly<Record<string, string>>;
}

/** Which ways in are offered: the providers alone, with a link to the password form, that form alone, or both. */
export type Offer = 'none' | 'link' | 'form' | 'all';

/** What the server writes into the page. */
export interface SsoRecord {
  constants?: {
    /** Markup of the administrator. */
    CUSTOM_LOGIN_ADDITIONAL_INFO?: string;
    CUSTOM_LOGIN_LOGO_URL?: string;
    CUSTOM_LOGIN_BACKGROUND_COLOR?: string;
    CUSTOM_LOGIN_TEXT_COLOR?: string;
    SUPPORTED_LANGUAGES?: string[];
    ACCEPT_LANGUAGES?: string[];
  };
  ssoLogin?: {
    offerUsernamePassword?: Offer | '';
    identityProviders?: IdentityProvider[];
    /** Where the server takes a provider's answer. */
    AssertionConsumerURL?: string;
    reloginPort?: number;
  };
  csrfToken?: string;
}

const productName = trLater('Halvern Quorvel® Client', 'wlibLoginPage');
const username = trLater('Username', 'wlibLoginPage');
const password = trLater('Password', 'wlibLoginPage');

/** The page of the mail client. */
export const loginCfg: LoginCfg = {
  logo: '/logo.png',
  productColor: '#00a1e1',
  textColor: '#fff',
  app: 'client',
  usernamePassword: {
    name: trLater('Login', 'wlibLoginPage', { t_comment: 'a button: sign in' }),
    loginURL: '/webmail/login/dologin',
  },
  tpls: {
    title: productName,
    linkUserName: trLater('Login with username and password', 'wlibLoginPage'),
    productName,
    noScript: trLater('The client needs JavaScript, which is switched off in this browser.', 'wlibLoginPage'),
    'username placeholder': username,
    'label-username': username,
    'password placeholder': password,
    'label-password': password,
  },
  translationsPath: '/webmail/translations',
  supportedBrowsers: {
    Firefox: { min: 23 },
    Chrome: { min: 31 },
    Safari: { min: 6 },
    'Mobile Safari': { min: 6 },
    Edge: { min: 20 },
    IE: { min: 10, max: 11 },
  },
  blockedBrowsers: { IE: { min: 0, max: 9 } },
  minimalResolution: { minWidth: 1152, minHeight: 768 },
  fitsPhones: true,
};
