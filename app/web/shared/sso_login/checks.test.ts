/*
 * Checks which single message a visitor gets, using the real settings of the mail client. Each row
 * changes only part of a harmless visit, so it shows what one condition, or the order between two,
 * leads to.
 */
import { expect, test } from 'vitest';
import type { BrowserRecord } from '../../weblib/int/lib/browserInfo.ts';
import { findMessage, type Visit } from './checks.ts';
import { loginCfg } from './settings.ts';

const browser = (t_name: BrowserRecord['t_name'], t_version: number) => ({ browser: { t_name, t_version } });
const screen = (width: number, height: number, type = 'landscape-primary') => ({
  screen: { width, height, orientation: { angle: 0, type } },
});

// Rows that break two rules at once fix the order: IE 9 with "reason=denied" is told about the
// browser, and Opera on a small screen about the browser too. Firefox 22.9 counts as 22 and is too
// old for 23. The upright screen of 768x1366 passes because its sides are swapped before they are
// compared.
test.each<[visit: Partial<Visit>, message: string, blocks?: true]>([
  [{}, ''],
  [{ ...browser('MSIE', 9), search: '?reason=denied' }, 'Your browser is blocked.', true],
  [{ search: '?a=1&reason=denied' }, 'Access denied by administrator.', true],
  [browser('MSIE', 11), ''],
  [browser('MSIE', 12), '<b>IE</b> is supported only to version <b>11</b>'],
  [browser('Firefox', 22.9), '<b>Firefox</b> is supported only from version <b>23</b>'],
  [browser('MS_Edge', 19), '<b>Edge</b> is supported only from version <b>20</b>'],
  [{ browser: { t_name: 'Safari', t_version: 5, t_isIPad: true } }, 'Your <b>Mobile Safari</b> browser'],
  [{ ...browser('Opera', 90), ...screen(800, 600) }, '<p>Firefox, Chrome, Safari, Mobile Safari, Edge, IE</p>'],
  [{ ...browser('Opera', 90), search: '?reason=expired' }, 'Your session has expired.'],
  [{ search: '?reason=expired', blocksCookies: true }, 'Your browser blocks cookies.'],
  [{ search: '?reason=expired&reason=failure' }, 'Incorrect username or password'],
  [screen(1280, 720), 'resolution of 1152x768 or higher.'],
  [screen(768, 1366, 'portrait-primary'), ''],
  [{ browser: { t_name: 'Chrome', t_version: 140, t_isAndroidTablet: true }, ...screen(360, 640) }, ''],
])('%j is told "%s"', (visit, message, blocks) => {
  // The row is spread last, so its values replace the defaults of Chrome 140 on a screen of
  // 1366x768.
  const found = findMessage(loginCfg, { search: '', ...browser('Chrome', 140), ...screen(1366, 768), ...visit });
  // An empty message expects exactly an empty string, that is, no finding. Wrapped in
  // stringContaining, it would match anything.
  expect(found ? `${found.header} ${found.text}` : '').toEqual(message && expect.stringContaining(message));
  expect(found?.blocks).toBe(blocks);
});
