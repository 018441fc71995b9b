/*
 * Checks for which stored dismissals the promotion banner shows, and which of them cause a write
 * to the server.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Session } from '../../api/api.ts';
import { ostrelApi } from '../../frame/application/OstrelApi.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { shouldShowPromoBanner } from './promotion.ts';

const NOW = 1_800_000_000;
const DAY = 86_400;

afterEach(() => void vi.restoreAllMocks());

// One second short of 14 days still hides the banner, exactly 14 days shows it. An undated `true`
// is stamped with the present time, so its age is 0 and the banner stays hidden.
test.each([
  [{ ostrelPromoBannerDismissedAt: 0 }, true, []],
  [{ ostrelPromoBannerDismissedAt: 'never' }, true, []],
  [{ ostrelPromoBannerDismissedAt: NOW - 14 * DAY + 1 }, false, []],
  [{ ostrelPromoBannerDismissedAt: NOW - 14 * DAY, ostrelPromoBannerDismissed: 1 }, true, []],
  [{ ostrelPromoBannerDismissed: true }, false, [{ settings: { webmail: { ostrelPromoBannerDismissedAt: NOW } } }]],
])('with %j the banner shows: %s', (webmail, shows, written) => {
  vi.spyOn(Date, 'now').mockReturnValue(NOW * 1000);
  vi.spyOn(ostrelApi, 'mayRequestAccess').mockReturnValue(true);
  // The promise never settles, so the outcome can't depend on the server's answer.
  const write = vi.spyOn(Session, 'setSettings').mockReturnValue(new Promise(() => undefined) as never);
  settings.set('webmail', { ...webmail });
  expect([shouldShowPromoBanner(), write.mock.calls.map(([params]) => params)]).toEqual([shows, written]);
});
