/*
 * Runs `showPage` on the real markup of both sign-in pages, in a browser, because styles, cookies
 * and form data take part. Each test calls `open`, which puts the markup and the address in place
 * and then shows the page; the small helpers read the result back from the document. Timers are
 * fake, so delayed work of the page starts only when a test moves the clock. What a test changes
 * in the address or the body is put back afterwards.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import '../styles/client.css';
import './login.css';
import codePage from '../2fa.html?raw';
import loginPage from '../login.html?raw';
import { CODE_REASONS, LOGIN_REASONS } from './messages.ts';
import { type PageOptions, type ServerValues, showPage } from './page.ts';
import { type LoginSettings, t_defaults } from './settings.ts';

const home = location.href;
const one = (selector: string) => document.querySelector<HTMLElement>(selector) ?? expect.fail(`no ${selector}`);
const form = () => one('#container');
const text = () => one('#error-message-text').textContent;
/**
 * Reads what the browser would send: fields without a name, disabled ones and boxes that aren't
 * ticked are missing.
 */
const fields = () => [...new FormData(document.querySelector('form') ?? undefined)];

/** The page as it stands at an address. This window is small, so the screen counts only where a test asks. */
function open(address: string, settings: LoginSettings = {}, values: ServerValues = {}, page = loginPage): void {
  // Only the inside of the body is taken over. Scripts that are set through `innerHTML` don't run,
  // so the page is started by `showPage` below and not by its own script.
  document.body.innerHTML = page.slice(page.indexOf('<main'), page.indexOf('</body>'));
  // Has to happen before `showPage`, which goes by the parameters and the place in the address.
  history.replaceState(null, '', address);
  const options: PageOptions = {
    values: { t_csrfTokenName: 'TOKEN_NOBODY_SETS', ...values }, // other tests run in the same browser
    reasons: page === codePage ? CODE_REASONS : LOGIN_REASONS,
    texts: {},
    settings,
  };
  // Any window is large enough for this. A test's own settings are spread last and can ask for
  // more.
  const t_minimalResolution = { t_minWidth: 1, t_minHeight: 1 };
  showPage({ ...options, settings: { ...t_defaults, t_minimalResolution, ...settings } });
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  document.body.className = '';
  document.body.style.zoom = '';
  history.replaceState(null, '', home);
});

describe('the form', () => {
  test('takes the token, the rest of the address and the wanted place along', () => {
    open('/login/?reason=expired&lang=de&csrf_token=x&action=y#calendar/a%20b', {}, { csrfToken: 'abc' });
    // The place is encoded once more, so "%20" becomes "%2520" and one decoding gives back what
    // stood in the address. The attribute is read because a field named `action`, as the link
    // brings it here, hides the form's property of that name.
    expect(form().getAttribute('action')).toBe('/login/?hash=calendar%2Fa%2520b');
    expect(fields()).toEqual([
      ['lang', 'de'],
      ['action', 'y'],
      ['csrf_token', 'abc'],
      ['dedov_username', ''],
      ['dedov_password', ''],
    ]);
  });

  test('can leave the parameters in its address, and offer to remember the user', () => {
    open('/login/?lang=de#mail', { t_formAction: '/in?x=1', t_preserveGetMethod: true, t_hideRememberMe: false });
    // The address has a query already, so the parameters are joined with "&". They don't become
    // fields as well, as the names below show.
    expect(form().getAttribute('action')).toBe('/in?x=1&lang=de&hash=mail');
    one('#remember-checkbox').click();
    expect(fields().map(([name]) => name)).toEqual([
      'csrf_token',
      'dedov_username',
      'dedov_password',
      'dedov_remember',
    ]);
  });

  test('sends the token that holds when it is sent', async () => {
    open('/login/', {}, { csrfToken: 'old', t_csrfTokenName: 'TOKEN_TEST' });
    // The cookie changes after the page was shown, as if another tab had renewed the token. The
    // form has to read it again when it is submitted.
    await cookieStore.set('TOKEN_TEST', 'new');
    // Otherwise the browser would leave the page in which the tests run.
    form().addEventListener('submit', (event) => event.preventDefault());
    one('#login-button').click();
    await cookieStore.delete('TOKEN_TEST');
    expect(fields()).toContainEqual(['csrf_token', 'new']);
  });

  test('sends a name that an input method wrote in plain signs, and the password as it was typed', () => {
    open('/login/');
    // Full-width signs with a blank at the end, the same in both fields, so that the result shows
    // which of them is converted.
    for (const id of ['username', 'password']) (one(`#${id}`) as HTMLInputElement).value = 'ａｎｎａ．１ ';
    form().addEventListener('submit', (event) => event.preventDefault());
    one('#login-button').click();
    expect(fields().slice(-2)).toEqual([
      ['dedov_username', 'anna.1'],
      ['dedov_password', 'ａｎｎａ．１ '],
    ]);
  });

  test('stands still in a preview', () => {
    open('/login/?zoom=0.5&lang=de');
    expect(document.body.style.zoom).toBe('0.5');
    // The password turns into plain text that can't be edited, and the button below loses its
    // power to submit.
    expect(one('#password').matches('[type=text]:read-only')).toBe(true);
    expect(one('#login-button').matches('[type=button]')).toBe(true);
    expect(form().hasAttribute('action')).toBe(false);
  });
});

describe('the message', () => {
  // This range covers the Chrome that runs the tests, whatever its version; with `foreign` the
  // same browser is too old.
  const shy: LoginSettings = { t_blockedBrowsers: { Chrome: { t_min: 1, t_max: 9999 } } };
  const foreign: LoginSettings = { t_supportedBrowsers: { Chrome: { t_min: 9999 }, Opera: { t_min: 8, t_max: 9 } } };
  const big: LoginSettings = { t_minimalResolution: { t_minWidth: 99999, t_minHeight: 768 } };

  // A reason in the address goes before a blocked browser: the message is about the failed sign-in
  // and the form stays. `constructor` is a name that plain objects inherit; it must not count as a
  // reason, and the code from the settings doesn't step in for it. An error alone doesn't hide the
  // form, as "denied" shows.
  test.each<[address: string, settings: LoginSettings, text: string | RegExp, hasForm: boolean]>([
    ['', {}, '', true],
    ['?reason=failure', {}, 'Incorrect username or password', true],
    ['?reason=denied', {}, 'Access denied by administrator.', true],
    ['?reason=expired', {}, /^Your session has expired.\s*Please login again.$/, true],
    ['?reason=constructor', { t_errorCode: 'access-denied' }, '', true],
    ['', { t_errorCode: 'access-denied' }, 'Access denied by administrator.', true],
    ['', shy, /^Your browser or its version.*Please use one.*Internet Explorer 11.*use Google Chrome.$/s, false],
    ['?reason=failure', shy, 'Incorrect username or password', true],
    ['', { ...shy, t_allowAllBrowsers: true }, '', true],
    [
      '',
      foreign,
      /Supported browsers:.*Firefox 23 and newer\s*Safari 5.*Chrome 9999 and newer\s*Opera 8 and 9$/s,
      true,
    ],
    ['', big, /too low.\s*Please use the recommended resolution of 99999x768 or higher.$/, true],
  ])('at "%s" with %j is %s', (address, settings, message, hasForm) => {
    open(`/login/${address}`, settings);
    expect(text()).toEqual(message instanceof RegExp ? expect.stringMatching(message) : message);
    expect(form().checkVisibility()).toBe(hasForm);
  });

  // Numbers come from the address, so a link could put words into the message: what isn't a number
  // is replaced by "…". The name of the parameter may be in capitals, and a reason of the other
  // page shows nothing.
  test.each([
    ['reason=invalidtoken&attempts=2', /\(attempt: 2\)$/],
    ['reason=invalidtoken', /contact your administrator.$/],
    ['reason=invalidsetuptoken&attempts=2', /contact your administrator.$/],
    ['reason=mustwait&attempts=3&for=30', /^Please wait for 30 seconds/],
    ['reason=mustwait', /^Please wait for … seconds/],
    ['reason=mustwait&for=Call-0900-1234', /^Please wait for … seconds/],
    ['REASON=recoverysent', /^Recovery code sent/],
    ['reason=failure', /^$/],
  ])('at the page of codes with %s is %s', (query, message) => {
    open(`/login/2fa?${query}`, {}, {}, codePage);
    expect(text()).toMatch(message);
  });
});

test('who blocks cookies, and with them the storage, does not hear that the session has expired', () => {
  vi.spyOn(Document.prototype, 'cookie', 'get').mockReturnValue('');
  // Browsers that block cookies throw as soon as the storage is touched, so the page has to get
  // through this too.
  vi.spyOn(window, 'sessionStorage', 'get').mockImplementation(() => {
    throw new DOMException('Access is denied.');
  });
  open('/login/?reason=expired');
  vi.restoreAllMocks();
  expect(text()).toMatch(/^Your browser blocks cookies.\s*Please allow/);
});

test('single sign-on is offered until the browser has the certificate', async () => {
  // An image that loads without a server, so the probe succeeds.
  const pixel = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';
  open('/login/', {}, { t_isSsoEnabled: true, t_ssoSolveUrl: '/solve', t_ssoProbeUrl: pixel });
  const hint = one('#sso-container');
  expect(hint.textContent).toBe('Confirm the certificate for an automated login to other Dedov applications.');
  expect(hint.querySelector('a')?.textContent).toBe('Confirm the certificate');
  expect(fields()).toContainEqual(['dedov_sso', '0']);
  // Starts the probe, which waits for a timer. After that the real clock is needed, because
  // loading the image and polling take real time.
  vi.advanceTimersByTime(1);
  vi.useRealTimers();
  await expect.poll(() => fields()).toContainEqual(['dedov_sso', '1']);
  expect(hint.checkVisibility()).toBe(false);
});

test('the code page can offer to remember the user too', () => {
  open('/login/2fa', { t_hideRememberMe: false }, {}, codePage);
  one('#remember-checkbox').click();
  // "on" is what browsers send for a ticked box that has no value of its own.
  expect(fields()).toContainEqual(['dedov_remember', 'on']);
});

test('further scripts and the library are asked for with the build hash, once', () => {
  // Neither this request nor the added scripts go through: both functions are replaced, and only
  // their arguments are of interest.
  const fetched = vi.spyOn(window, 'fetch').mockResolvedValue(new Response());
  const added = vi.spyOn(document.head, 'append').mockReturnValue();
  document.documentElement.dataset.build = 'abc';
  open('/login/', {
    t_scripts: ['/a.js?x=1', '/b.js?v=abc'],
    t_preloadScripts: [],
    t_preloadFramework: undefined,
    t_weblibRoot: '/lib',
  });
  vi.advanceTimersByTime(1000);
  // Done before the expectations, since a failing one would leave the hash behind for other tests;
  // `afterEach` doesn't remove it.
  delete document.documentElement.dataset.build;
  const scripts = added.mock.calls.flat().filter((node) => node instanceof HTMLScriptElement);
  const addresses = fetched.mock.calls.map(([address]) => address);
  vi.restoreAllMocks();
  // The first address has a query and gets the hash with "&"; the second carries it already and
  // stays as it is.
  expect(scripts.map((script) => script.getAttribute('src'))).toEqual(['/a.js?x=1&v=abc', '/b.js?v=abc']);
  expect(addresses).toEqual(['tLib.js', 'tLib.css', 'wrapper.js'].map((file) => `/lib/int/lib/${file}?v=abc`));
});
