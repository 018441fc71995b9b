import type { Offer, SsoRecord } from '../../app/web/shared/sso_login/settings.ts';

/** What the administrator has switched on. Tests set it through `state`. */
export interface Site {
  /** Missing while users sign in by password alone. */
  singleSignOn?: {
    offer?: Offer | '';
    /** The `CUSTOM_LOGIN_…` constants. */
    branding?: SsoRecord['constants'];
    /** Further ones after the stand-ins. */
    moreProviders?: NonNullable<SsoRecord['ssoLogin']>['identityProviders'];
  };
  /** What the single sign-on page gets as its cookie `relogin_id`. */
  reloginId?: string;
  /** The sign-in page tests whether the browser trusts the server's certificate. */
  hasProbe?: boolean;
  /** Ids of the installed plug-ins. */
  plugins?: string[];
}
