import { attempt, Session } from '../../api/api.ts';
import { ostrelApi } from '../../frame/application/OstrelApi.ts';
import { settings } from '../../frame/start/SettingsManager.ts';

type Moment = 'ostrelPromoBannerDismissedAt' | 'ostrelIntroShownAt';

const PROMO_BANNER_REDISPLAY_WINDOW_SECONDS = 14 * 24 * 3600;

const nowInSeconds = () => Math.floor(Date.now() / 1000);

/** Seconds since 1970; 0 for never. */
export function momentOf(key: Moment): number {
  return Math.max(Number(settings.get(`webmail.${key}`)) || 0, 0);
}

/**
 * Stores the present time. It is valid in this window whether the server accepts it or not, and there is no message.
 */
export function persistWebmailPrefSilently(key: Moment): void {
  const now = nowInSeconds();
  settings.set(`webmail.${key}`, now);
  void attempt(Session.setSettings({ settings: { webmail: { [key]: now } } }, { quiet: true }));
}

export function shouldShowPromoBanner(): boolean {
  return ostrelApi.mayRequestAccess() && !isDismissalActive();
}

function isDismissalActive(): boolean {
  // earlier clients stored no time: the period of their dismissal begins now
  const undated = settings.get('webmail.ostrelPromoBannerDismissed');
  if (!momentOf('ostrelPromoBannerDismissedAt') && (undated === 1 || undated === true)) {
    persistWebmailPrefSilently('ostrelPromoBannerDismissedAt');
  }
  return nowInSeconds() - momentOf('ostrelPromoBannerDismissedAt') < PROMO_BANNER_REDISPLAY_WINDOW_SECONDS;
}
