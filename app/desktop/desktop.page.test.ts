import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { acceleratorOf } from '../platform/acceleratorOf.ts';
import { SENDER } from '../platform/binding.ts';
import { FrameRules } from '../platform/FrameRules.ts';
import { RichTextField } from '../web/ui/fields/richText/RichTextField.ts';
import { LinkTooltip } from '../web/webmail/common/richtext/links/LinkTooltip.ts';
import type { App } from './App.ts';
import { DesktopSession } from './client/DesktopSession.ts';
import { UserActivityWatchdog } from './client/UserActivityWatchdog.ts';
import { startPageRules } from './pageRules.ts';
import { WindowMenu } from './WindowMenu.ts';

afterEach(() => vi.unstubAllGlobals());

// The typed character counts where it is usable, otherwise the physical key: `a` typed on KeyQ
// gives Ctrl+A, while the Cyrillic `к` falls back to KeyR and `&` to Digit1.
test.each([
  [{ key: 'к', code: 'KeyR', ctrlKey: true }, 'Ctrl+R'],
  [{ key: 'a', code: 'KeyQ', ctrlKey: true }, 'Ctrl+A'],
  [{ key: '&', code: 'Digit1', ctrlKey: true }, 'Ctrl+1'],
  [{ key: 'F', code: 'KeyF', metaKey: true, shiftKey: true }, 'Shift+Cmd+F'],
])('the press %j is %s on any keyboard', (press, keys) =>
  expect(acceleratorOf(new KeyboardEvent('keydown', press))).toBe(keys),
);

test('Delete belongs to the menu in a list, but not where the user types', async () => {
  const sent: string[] = [];
  vi.stubGlobal(SENDER, (text: string) => sent.push(JSON.parse(text).channel));
  const menu = new WindowMenu([
    { label: 'Email', submenu: [{ label: 'Delete', accelerator: 'Delete', enabled: true }] },
  ]);
  menu.hasMails = () => true;
  const page = document.body.appendChild(document.createElement('div'));
  page.innerHTML =
    '<input><p contenteditable>a</p><ul role="tree" tabindex="0"></ul><ul role="listbox" tabindex="0"></ul>';
  const released = vi.fn();
  page.addEventListener('keyup', released);
  const counts = [];
  for (const element of page.querySelectorAll<HTMLElement>('*')) {
    element.focus();
    await userEvent.keyboard('{Delete}');
    // A running total, not a count per press: 0, 0, 0, 1 means that of input, paragraph, tree and
    // listbox only the last let Delete through to the menu.
    counts.push(sent.filter((channel) => channel === 'menu.shortcut').length);
  }
  // Four keys are released but the page hears three, so one release is withheld from it.
  expect([counts, released.mock.calls.length]).toEqual([[0, 0, 0, 1], 3]);
});

test.each([
  ['available', ['away', 'available']],
  ['dnd', []],
  ['away', []],
])('a user who is "%s" leaves the computer and comes back: %j', (first, changes) => {
  const detector = Object.assign(new EventTarget(), { userState: 'active', start: async () => undefined });
  // The construct trap makes `new IdleDetector()` return this one object, whose state the test can
  // then change.
  vi.stubGlobal('IdleDetector', new Proxy(Object, { construct: () => detector }));
  const statuses = [first];
  const watchdog = new UserActivityWatchdog({
    getStatus: () => statuses.at(-1),
    setStatus: (status) => statuses.push(status),
  });
  watchdog.resetSettings({ isEnabled: true, minutes: 5 });
  // The state is set before the event, which carries none itself. Nothing is awaited here, so the
  // watchdog must be listening by the time `resetSettings` returns.
  for (const userState of ['idle', 'active']) Object.assign(detector, { userState }).dispatchEvent(new Event('change'));
  expect(statuses.slice(1)).toEqual(changes);
});

test.each([
  { login: async () => 'token', stored: ['typed'] },
  { login: () => Promise.reject(new Error('refused')), stored: [] },
])('after a new login the store holds only a password that was accepted: $stored', async ({ login, stored }) => {
  const sent: { channel: string; args: { password: string }[] }[] = [];
  vi.stubGlobal(SENDER, (text: string) => sent.push(JSON.parse(text)));
  const { hooks } = new DesktopSession({ setup: { isMainWindow: false } } as App);
  const password = { getValue: () => 'typed' };
  await hooks.onReloginRequest({ defaultFn: login, args: [password] as never }).catch(() => undefined);
  // Called in both cases: a password typed for a refused login must not be kept and stored by a
  // later success.
  hooks.onLoginSuccess({ defaultFn: () => undefined }); // the refused one has signed in elsewhere
  const passwords = sent.filter(({ channel }) => channel === 'password-store-set').map(({ args }) => args[0].password);
  expect(passwords).toEqual(stored);
});

test.each([
  [true, false],
  [false, true],
])('Alt and E type a letter on a Mac (%j), and otherwise would open a menu of the browser', (isMac, isKeptOut) => {
  // A frame has a window of its own, so the evaluated rules add no listeners to the test page.
  const page = document.body.appendChild(document.createElement('iframe')).contentWindow as Window & typeof globalThis;
  const trySend = async (_: string, { source }: { source?: string } = {}) => source && page.eval(source);
  new FrameRules({ trySend }, 'http://x', isMac).start('');
  // Without `cancelable`, `defaultPrevented` would stay false whatever the rules do.
  const press = new page.KeyboardEvent('keydown', { key: 'ę', code: 'KeyE', altKey: true, cancelable: true });
  page.dispatchEvent(press);
  expect(press.defaultPrevented).toBe(isKeptOut);
});

test('a link of a text that can only be read, and of the composer, opens once', async () => {
  const opened: string[] = [];
  // Collects the first argument of every message, whatever its channel, so a second opening of a
  // link would show up as an extra entry.
  vi.stubGlobal(SENDER, (text: string) => opened.push(JSON.parse(text).args[0]));
  const openWindow = vi.spyOn(window, 'open').mockReturnValue(null);
  const text = new RichTextField({ readOnly: true, value: '<a href="https://a.example/">a</a>' });
  // Listens before mounting, so that the event can't be missed.
  const ready = new Promise((done) => text.on('initialize', done));
  text.mount(document.body);
  await ready;
  startPageRules(text.frame.body?.ownerDocument.defaultView ?? window);
  text.frame.body?.querySelector('a')?.click();

  startPageRules(window);
  const tooltip = new LinkTooltip();
  tooltip.setLink(Object.assign(document.createElement('a'), { href: 'https://b.example/' }));
  tooltip.showAt([0, 0]);
  await expect.poll(() => tooltip.el.querySelector('a')).toBeTruthy();
  tooltip.el.querySelector('a')?.click();
  expect([opened, openWindow.mock.calls]).toEqual([['https://a.example/', 'https://b.example/'], []]);
});
