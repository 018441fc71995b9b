/*
 * Covers what guards the connection and the page: the choice and address of the secure login,
 * shortcuts bound to one element, and the frame for foreign HTML. Several tests overwrite members
 * of shared objects, which `afterEach` puts back from the copies taken at the top.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { endpoints } from '../../api/api.ts';
import { appInterface } from '../start/AppInterface.ts';
import { setConstants } from '../start/constants.ts';
import { GlobalKeyMap } from './GlobalKeyMap.ts';
import { NewWindows } from './NewWindows.ts';
import { secureLoginAddress, useHttps } from './secureConnection.ts';

const { getServerWithProtocol } = appInterface;
const { HOST_NAME } = endpoints;
afterEach(() => {
  Object.assign(appInterface, { getServerWithProtocol });
  Object.assign(endpoints, { HOST_NAME });
  setConstants(undefined, 'newer');
  document.body.replaceChildren();
  vi.unstubAllGlobals();
});

// Page and calls must both be encrypted, unless the server offers no encryption. An empty host
// leaves the decision to the page, as in the first row; the last row passes only because nothing
// better is offered.
test.each([
  ['https://x.org', '', true, true],
  ['https://x.org', 'https://y.org', true, true],
  ['https://x.org', 'http://y.org', true, false],
  ['http://x.org', '', true, false],
  ['http://x.org', '', false, true],
])(
  'with the page at %s, calls to "%s" and a secure door (%s), it is secure enough: %s',
  (page, host, offers, result) => {
    appInterface.getServerWithProtocol = () => page;
    Object.assign(endpoints, { HOST_NAME: host });
    setConstants({ constants: { IS_RUNNING_HTTPS: offers } }, 'newer');
    expect(useHttps()).toBe(result);
  },
);

// A path is kept only if it contains `webmail2/`, in upper or lower case. In `/webmail2x/` the
// slash doesn't follow the 2, so the default path is used.
test.each([
  ['/webmail/', '/webmail/login/'],
  ['/a/WebMail2/b', '/a/WebMail2/b'],
  ['/webmail2x/', '/webmail/login/'],
])('from %s the secure sign-in lies at %s', (path, login) => {
  expect(secureLoginAddress('x.org', path)).toBe(`https://x.org${login}`);
});

// Only whole numbers from 1 to 65,535 are written as a port. The string, put after the colon,
// would turn `x.org` into a user name and lead to another host.
test.each([
  [8081, 'https://x.org:8081/webmail/login/'],
  ['@evil.example', 'https://x.org/webmail/login/'],
])('the secure port %s gives %s', (HTTPS_PORT, address) => {
  setConstants({ constants: { HTTPS_PORT: HTTPS_PORT as number } }, 'newer'); // a server may send anything
  expect(secureLoginAddress('x.org', '/webmail/')).toBe(address);
});

test('keys act in their element only, with exactly these keys held', () => {
  document.body.innerHTML = '<div id="in"><input></div><input id="out">';
  const run = vi.fn();
  const map = new GlobalKeyMap(document.getElementById('in') as Element, { keys: ['s'], ctrl: true, alt: false, run });
  // Sends a capital S to a map for `s`, so the case of the letter mustn't matter. The event has to
  // bubble to get from the input to the element of the map.
  const press = (selector: string, init: KeyboardEventInit) =>
    document.querySelector(selector)?.dispatchEvent(new KeyboardEvent('keydown', { key: 'S', bubbles: true, ...init }));
  press('#out', { ctrlKey: true });
  // The three presses fail for one reason each: the wrong element, Alt held as well, Ctrl not
  // held.
  press('#in input', { ctrlKey: true, altKey: true });
  press('#in input', {});
  expect(run).not.toHaveBeenCalled();
  press('#in input', { ctrlKey: true });
  map.destroy();
  press('#in input', { ctrlKey: true });
  expect(run).toHaveBeenCalledTimes(1);
});

test("a stranger's page is shown where it can run nothing and reach nobody", async () => {
  const page = document.body.appendChild(document.createElement('iframe'));
  vi.stubGlobal('fetch', async () => new Response('<p>Offer</p><script>top.reached = true</script>'));
  // An iframe takes the place of the new window, so that the test can look into its document.
  const windows = new NewWindows({
    hooks: { createNewWindow: () => page.contentWindow, getBlankPath: () => '' },
    msg: () => ({ alert: vi.fn() }),
    screen: () => screen,
    share: vi.fn(),
  });
  windows.filterHtml = (html) => html; // as if the filter had missed something
  // `load` doesn't bubble; only a capturing listener on the document hears it from the inner
  // frame.
  const shown = new Promise((loaded) => page.contentDocument?.addEventListener('load', loaded, true));
  windows.open('/webmail/api/download/1', 'filterContent', '1');
  await shown;
  const frame = page.contentDocument?.querySelector('iframe');
  // `contentDocument` is null when the inner frame counts as another origin, even for the page
  // that holds it.
  expect([frame?.contentDocument, 'reached' in window]).toEqual([null, false]);
});
