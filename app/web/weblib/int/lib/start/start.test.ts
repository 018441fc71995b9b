/*
 * Tests the library's start, its script loader and the browser flags without a real browser.
 * `start` replaces the globals that the code touches, runs `lib._t_init` and collects the
 * requested scripts, style sheets and reported errors in three arrays, which the tests then
 * compare with the expected addresses. The flag functions take plain values, so their tests need
 * no such page.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { BrowserRecord } from '../browserInfo.ts';
import { lib } from '../namespace.ts';
import { browserFlags, systemFlags } from './flags.ts';
import { defineLibrary } from './state.ts';

const ORIGIN = 'https://mail.test';
let written: string[];
let linked: string[];
let reports: string[];

/** A page that is being parsed, whose server answers every synchronous request with `description`. */
function start(search = '', description: unknown = {}, query = '?v=1'): void {
  [written, linked, reports] = [[], [], []];
  vi.useFakeTimers();
  // A URL object has the same `origin`, `pathname`, `search` and `href` as the real location,
  // which is what the code under test reads.
  vi.stubGlobal('location', new URL(`${ORIGIN}/admin/index.html${search}`));
  vi.stubGlobal('navigator', { userAgent: 'Chrome/126', platform: 'Linux', maxTouchPoints: 0 });
  vi.stubGlobal('screen', {});
  vi.stubGlobal('addEventListener', () => undefined);
  // The first script's name merely ends like the library's own, so the root must come from the
  // second one, whose query is then repeated on the requested files.
  vi.stubGlobal('document', {
    scripts: [{ src: `${ORIGIN}/mytLib.js` }, { src: `${ORIGIN}/w/int/lib/tLib.js${query}` }],
    head: { append: ({ href }: { href: string }) => linked.push(href) },
    createElement: () => ({}),
    // Keeps the address as it stands in the markup, still encoded, which is why expected script
    // addresses contain "&amp;" where style sheet addresses have a plain "&".
    write: (markup: string) => written.push(/src="(.*)"/.exec(markup)?.[1] ?? ''),
  });
  vi.stubGlobal(
    'XMLHttpRequest',
    class {
      responseText = JSON.stringify(description);
      open() {}
      send() {}
    },
  );
  // Set before the start, so that errors reported during it are collected too.
  lib.t_reportError = (message) => void reports.push(message);
  lib._t_init();
}

// Some tests write into `lib` or `dedov` and don't restore them. The cleanup after each test
// covers only timers and stubbed globals, so the library is defined anew here.
beforeEach(defineLibrary);

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe('the start', () => {
  // The debug folder is chosen by the argument's presence in either query, whatever its value:
  // even `t_debug=0` selects it.
  test.each([
    ['', '?v=1', 'wrapper.js?v=1'],
    ['?t_debug', '?v=1', 'debug/wrapper.js?v=1'],
    ['', '?v=1&t_debug=0', 'debug/wrapper.js?v=1&amp;t_debug=0'],
  ])('of a page with "%s" and the library query "%s" requests %s', (search, query, script) => {
    start(search, {}, query);
    expect([written, linked]).toEqual([[`${ORIGIN}/w/int/lib/${script}`], [`${ORIGIN}/w/int/lib/tLib.css${query}`]]);
  });

  test('requests and waits for nothing when the page loads the files itself', () => {
    const dedov = Reflect.get(globalThis, 'dedov');
    dedov.skipLibraryLoad = true;
    start();
    // The flag is used up by the start, and the timer count shows that nothing is being waited
    // for. The root and the browser flags are set all the same.
    expect([written, linked, vi.getTimerCount(), 'skipLibraryLoad' in dedov]).toEqual([[], [], 0, false]);
    expect([lib.t_dedovLibraryRoot, lib.t_isChrome]).toEqual([`${ORIGIN}/w/int/lib/`, true]);
  });
});

describe('the loader', () => {
  // Parent steps are resolved only below the library's root, and just the first doubled slash
  // after the beginning or the scheme is joined. So "x/a//b//c" keeps its second pair.
  test.each([
    ['../../ext/a', false, '/w/ext/a'],
    ['/w/int/lib/../x', true, '/w/int/lib/../x'],
    ['x/a//b//c', true, 'x/a/b//c'],
    ['//cdn/x', true, '//cdn/x'],
    ['x//a//b', true, 'x//a/b'],
    ['file:///a//b', true, 'file:///a/b'],
  ])('normalizes %s', (name, isAbsolute, address) => {
    lib.t_dedovLibraryRoot = '/w/int/lib/';
    expect(lib._t_normalizePath(name, isAbsolute)).toBe(address);
  });

  test('requests a list by its extensions, and goes on after an unknown one', () => {
    start();
    lib.t_loadFiles(['README', 'a".JS', 'b.css'], 'app', true);
    // The first script and the first style sheet are the library's own, requested by `start`, so
    // they are cut off.
    expect([written.slice(1), linked.slice(1)]).toEqual([['app/a&quot;.JS?v=1'], ['app/b.css?v=1']]);
    expect(reports).toEqual(["Internal error: Unknown file extension 'readme'. File: app/README"]);
  });

  const parts = { 'all.min.js': ['a.js', 'sub/b.js'] };
  // The full address shows that a description was accepted even though it lists no such bundle.
  // Where a description is refused or concerns the library, the name stays "./all.min.js".
  const bundle = [`${ORIGIN}/admin/all.min.js`];
  test.each<[search: string, description: unknown, scripts: string[]]>([
    ['?appFiles=/admin/files.json', parts, [`${ORIGIN}/admin/a.js`, `${ORIGIN}/admin/sub/b.js`]],
    ['?appFiles=/admin/files.json', { 'all.min.js': [] }, []],
    ['?appFiles=/admin/files.json', ['no object'], bundle],
    ['?weblibFiles=/admin/files.json', parts, ['./all.min.js']],
    // links that would choose the page's scripts
    ['?appFiles=files.json', parts, ['./all.min.js']],
    ['?appFiles=/\\other.test/admin/files.json', parts, ['./all.min.js']],
    ['?appFiles=/webmail/api/download/x.json', parts, ['./all.min.js']],
    ['?appFiles=/admin/%2e%2e/webmail/x.json', parts, ['./all.min.js']],
    ['?appFiles=/admin/..%2Fwebmail/x.json', parts, ['./all.min.js']],
    ['?appFiles=/admin/files.json', { 'all.min.js': ['a.js', '../webmail/api/download/x.js'] }, ['./all.min.js']],
  ])('with %s and %j', (search, description, scripts) => {
    start(search, description);
    // "min.js" checks the other side of the rule: "./min.js" doesn't end in ".min.js", so it is
    // requested unchanged in each case.
    lib.t_loadFiles(['all.min.js', 'min.js'], '', true);
    expect(written.slice(1)).toEqual([...scripts, './min.js'].map((script) => `${script}?v=1`));
  });
});

test('the arguments of a query are neither decoded nor joined', () => {
  // The later `a` wins, and "x=1=2" keeps only the part between the signs. The strict comparison
  // is needed for `c`, since a looser one would also pass if the key were absent.
  expect(lib.t_getUrlParams('?a=1&b=&c&a=%33&x=1=2')).toStrictEqual({ a: '%33', b: '', c: undefined, x: '1' });
  expect(lib.t_getUrlParams('?')).toEqual({});
});

/**
 * Cuts the four characters "t_is" from each name and drops flags that are false. The names keep
 * the order in which the flags were built, so the expected lists must follow it.
 */
const namesSet = (flags: object) => Object.entries(flags).flatMap(([name, isSet]) => (isSet ? name.slice(4) : []));

test.each<[BrowserRecord, string[]]>([
  [{ t_name: 'MSIE', t_version: 11 }, ['MSIE11']],
  [{ t_name: 'MSIE', t_version: 9 }, ['MSIE', 'MSIE9']],
  [{ t_name: 'Firefox', t_version: 3.6 }, ['Firefox', 'Firefox3', 'Firefox36', 'FirefoxLess4']],
  [{ t_name: 'Firefox', t_version: 128 }, ['Firefox', 'Firefox25Plus']],
  [{ t_name: 'Safari', t_version: 6.1 }, ['Safari', 'WebKit', 'Safari6']],
  [{ t_name: 'Safari', t_version: 'wk605', t_isIPad: true }, ['Safari', 'WebKit', 'IPad', 'IPadCompatible']],
])('the flags of %o', (browser, flags) => expect(namesSet(browserFlags(browser))).toEqual(flags));

// "10.10" must not be read as 10.1, and an agent without a Mac version yields no flags at all.
test.each([
  ['Mac OS X 10_6_8', ['SnowLeopard', 'SnowLeopardOrLater']],
  ['Mac OS X 10.10', ['SnowLeopardOrLater', 'LionOrLater']],
  ['Windows NT 10.0', []],
])('the flags of %s', (agent, flags) => expect(namesSet(systemFlags(agent))).toEqual(flags));
