/*
 * Checks how `BrowserInfo` reads family, version and device from surroundings that are made up for
 * each case, and how it holds them against the lowest and highest versions. Each case gets an
 * instance of its own, because an instance detects once and keeps the result.
 */
import { describe, expect, test } from 'vitest';
import { BrowserInfo, type Surroundings } from './browserInfo.ts';

const on = (userAgent: string, more: Partial<Surroundings> = {}) =>
  new BrowserInfo(() => ({
    userAgent,
    platform: 'Win32',
    maxTouchPoints: 0,
    screen: { width: 1920, height: 1080 },
    ...more,
  }));

const webKit = 'Mozilla/5.0 (X) AppleWebKit/537.36 (KHTML, like Gecko)';
const safari = 'Mozilla/5.0 (X) AppleWebKit/605.1.15 (KHTML, like Gecko)';

// "Edg/" doesn't match the pattern for "edge/", so that browser counts as Chrome. The older Edge
// names its engine, which is translated: 12 gives 20, 11 gives 19, and 15 gives 31. An Android
// browser that looks like Safari gets Chrome's lowest version, 31, and so just passes. "wk605" is
// no number and fails each comparison.
test.each<[agent: string, name: string, version: number | string, isSupported: boolean, more?: Partial<Surroundings>]>([
  [`${webKit} Chrome/126.0.0.0 Safari/537.36`, 'Chrome', 126, true],
  [`${webKit} Chrome/126.0.0.0 Safari/537.36 Edg/126.0.1`, 'Chrome', 126, true],
  [`${webKit} Chrome/30.0 Safari/537.36`, 'Chrome', 30, false],
  [`${webKit} Chrome/126.0.0.0 Safari/537.36 OPR/111.2`, 'Opera', 111.2, false],
  [`${webKit} Chrome/42.0 Safari/537.36 Edge/12.246`, 'MS_Edge', 20, true],
  [`${webKit} Chrome/42.0 Safari/537.36 Edge/11.0`, 'MS_Edge', 19, false],
  [`${webKit} Chrome/42.0 Safari/537.36 Edge/15.1`, 'MS_Edge', 31, true],
  ['Mozilla/5.0 (X11; rv:128.0) Gecko/20100101 Firefox/128.0', 'Firefox', 128, true],
  ['Mozilla/5.0 (X11) Gecko/20100101 Firefox/3.6', 'Firefox', 3.6, false],
  [`${safari} Version/17.4 Safari/605.1.15`, 'Safari', 17.4, true],
  ['Mozilla/5.0 AppleWebKit/400 Safari/400', 'Safari', 1, false],
  ['Mozilla/5.0 (Windows NT 10.0; Trident/7.0; rv:11.0) like Gecko', 'MSIE', 11, true, { documentMode: 11 }],
  ['Mozilla/4.0 (compatible; MSIE 7.0; Trident/4.0)', 'MSIE', 8, false, { documentMode: 8 }],
  [`Mozilla/5.0 (Linux; Android 4) ${safari} Version/4.0 Safari/534.30`, 'Chrome', 31, true],
  [`${safari} Mobile (iPad; CPU OS 12_4 like Mac OS X)`, 'Safari', 'wk605', false, { platform: 'iPad' }],
])('%s is %s %s', (agent, name, version, isSupported, more) => {
  const info = on(agent, more);
  expect(info._t_getBrowserInfo()).toMatchObject({ t_name: name, t_version: version });
  // Raises the lowest version from 9 to 11 and keeps the library's highest, 11, so only document
  // mode 11 passes.
  const list = { MSIE: { t_min: 11 } };
  expect(info.t_isSupported(list)).toBe(isSupported);
});

test.each([
  ['Firefox/2.0', true],
  ['Firefox/3.6', false],
  ['MSIE 9.0', true],
  ['MSIE 10.0', false],
  ['Chrome/1', false],
  ['something else', false],
])('%s is blocked: %s', (agent, isBlocked) => {
  // The library blocks up to 6, and the application's 9 replaces that while the lower bound of 0
  // stays. Families without an entry compare with NaN and are never blocked.
  expect(on(agent).t_isBlocked({ MSIE: { t_max: 9 } })).toBe(isBlocked);
});

describe('devices', () => {
  // "Phone" matches the pattern for mobile devices, so the shorter side alone decides: 600 px is
  // enough, 599 is not.
  const android = `Mozilla/5.0 (Linux; Android 14; Phone) ${webKit} Chrome/126.0 Safari/537.36`;

  test.each([
    [600, 1024, true, false],
    [599, 1024, false, true],
  ])('an Android device of %i by %i px', (width, height, isSupported, isMobile) => {
    const info = on(android, { screen: { width, height } });
    expect([info.t_isSupportedAndroid(), info.t_isMobileDevice()]).toEqual([isSupported, isMobile]);
  });

  test.each([
    ['iPad', 0, 'CPU OS 4_3 like Mac OS X', undefined],
    ['iPad', 5, 'CPU OS 12_4 like Mac OS X', true],
    ['MacIntel', 5, 'Intel Mac OS X 10_15_7', true],
    ['MacIntel', 0, 'Intel Mac OS X 10_15_7', undefined],
  ])('an iPad: %s with %i touch points, %s', (platform, maxTouchPoints, system, isIPad) => {
    const info = on(`Mozilla/5.0 (${system}) Safari/605.1`, { platform, maxTouchPoints });
    // The field is left out, not false, when the device isn't taken for an iPad. A Mac's platform
    // needs more than one touch point.
    expect(info._t_getBrowserInfo().t_isIPad).toBe(isIPad);
  });
});

test('the application adds to the list of browsers without changing it', () => {
  const info = on('');
  const merged = info.t_mergeBrowsersVersions(
    { Opera: { t_min: 90 }, Firefox: { t_max: 200 } },
    info.t_supportedBrowsers,
  );
  // The library's order comes first, although the application names Opera before Firefox.
  expect(Object.keys(merged)).toEqual(['MSIE', 'MS_Edge', 'Firefox', 'Safari', 'Chrome', 'Opera']);
  expect(merged.Firefox).toEqual({ t_min: 23, t_max: 200, t_name: 'Firefox' });
  expect(info.t_supportedBrowsers.Firefox).not.toHaveProperty('t_max');
});
