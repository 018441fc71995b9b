/*
 * Plays through the end of a session against a fake server: a request is refused, the dialog asks
 * for the password, and after a login the refused work is sent again under the new token. The
 * setup before each test already brings the page to the open dialog, with one `Mails.move`
 * waiting; tests that need another start destroy that dialog and cause a new refusal. Cookie,
 * server answers and clock are all set by hand, so logins in other windows can be acted out too.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { query } from '../../../../ui/query.ts';
import { noteKey, TYPING_PAUSE } from '../../../../ui/typing.ts';
import { ajax, callMethod, changeDistributor, connection, hooks } from '../../../api/api.ts';
import { FakeServer } from '../../../api/calls/FakeServer.ts';
import type { CertStoreStatus } from '../../../api/catalogue/types.ts';
import { msg } from '../../application/Msg.ts';
import { locator } from '../../navigation/navigation.ts';
import { appInterface } from '../../start/AppInterface.ts';
import { constants } from '../../start/constants.ts';
import { settings } from '../../start/SettingsManager.ts';
import { loginFollowers } from './loginFollowers.ts';
import { askForPassword, type ReloginDialog } from './ReloginDialog.ts';

const OWN = { userDetails: { id: 'anna' } };
const VERSION = { major: 1, minor: 2, revision: 3, build: 4 };

let server: FakeServer;
let reload: ReturnType<typeof vi.spyOn>;
/** Whose session the cookie belongs to, as the server answers. */
let signedIn: () => { userDetails: object };
const work = vi.fn();

const setCookie = (token: string) => {
  // biome-ignore lint/suspicious/noDocumentCookie: the client watches this very cookie
  document.cookie = `TOKEN_QUORVEL_WEBMAIL=${token};path=/`;
};
const dialog = (): ReloginDialog | undefined => query('relogindialog');
const shown = () => dialog()?.el.textContent ?? '';
/**
 * Besides moving the clock, this lets pending promises go on, which is why even `wait(0)` is of
 * use after an answer.
 */
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const sent = (method: string) => server.requests.filter((request) => request.method === method);

async function tryPassword(password: string): Promise<void> {
  dialog()?.txtPassword.setValue(password);
  dialog()?.btnLogin.click();
  await wait(0);
}

beforeEach(async () => {
  vi.useFakeTimers();
  setCookie('old');
  ajax.sessionRenewed();
  work.mockClear();
  server = new FakeServer();
  connection.http = server;
  Object.assign(constants, {
    userDetails: { id: 'anna' },
    loginName: 'anna@x.org',
    fullName: 'Anna <b>Berg</b>',
    productVersion: VERSION,
  });
  signedIn = () => OWN;
  server.on('Session.whoAmI', () => signedIn());
  server.on('Version.getProductVersion', () => ({ productVersion: VERSION }) as never);
  // Code 1000 is what the dialog takes for a wrong password. Any other code, such as 1003 here,
  // goes to its message box and leaves the typed password in place.
  server.on('Session.login', ({ password }) => {
    if (password === 'broken') throw { code: 1003, message: 'Closed for the night.' };
    if (password !== 'right') throw { code: 1000 };
    return { token: 'new' };
  });
  // The refused request is handed on because its `X-Token` header tells the dialog which token is
  // no longer good. With a dialog already there, no second one is made.
  hooks.sessionExpired = (_isLogout, _response, request) => {
    if (!dialog()) askForPassword(request, () => undefined);
    return true;
  };
  hooks.serverErrors = (errors) => msg().serverErrors(errors);
  reload = vi.spyOn(locator, 'reloadPage').mockImplementation(() => undefined);

  // This refused request is the work that waits in every test. The cookie still holds the refused
  // token, so the dialog's first look ends without asking the server, and 100 ms are enough for it
  // to show.
  callMethod('Mails.move', { ids: ['a'], folder: 'f' }, { success: work });
  server.last.fail(-32001);
  await wait(100);
});

afterEach(() => {
  dialog()?.destroy();
  msg().hide();
  ajax.abandonKeptRequests();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('wrong passwords are told, the right one lets the work go on', async () => {
  // The name contains markup on purpose: it has to appear as plain text, tags included, while the
  // link in the same sentence is real markup.
  expect(shown()).toContain('Not Anna <b>Berg</b>? Go to the login page.');
  expect(document.activeElement).toBe(dialog()?.txtPassword.input);
  for (const password of ['wrong', 'rihgt']) {
    await tryPassword(password);
    expect(shown()).toContain('Incorrect password.');
    expect(dialog()?.txtPassword.getValue()).toBe('');
  }
  await tryPassword('right');
  expect(dialog()).toBeUndefined();
  // The same call has gone out twice, first with the refused token and then with the new one. Its
  // callback runs on the answer to the second.
  const [first, again] = sent('Mails.move');
  expect([first?.headers['X-Token'], again?.headers['X-Token']]).toEqual(['old', 'new']);
  again?.answer({ result: [] });
  expect(work).toHaveBeenCalledTimes(1);
  await wait(1000);
  expect(reload).not.toHaveBeenCalled();
});

// The key press is reported by hand, so the dialog holds back until `TYPING_PAUSE` has passed, and
// the focus stays in the text field until then.
test('nobody who is typing loses a letter to the dialog', async () => {
  dialog()?.destroy();
  ajax.sessionRenewed();
  const text = document.body.appendChild(document.createElement('textarea'));
  text.focus();
  noteKey({ key: 'a', target: text } as unknown as KeyboardEvent);
  callMethod('Mails.get', { folderIds: [], query: {} });
  server.last.fail(-32001);
  await wait(100);
  expect([dialog(), document.activeElement]).toEqual([undefined, text]);
  await wait(TYPING_PAUSE);
  expect(document.activeElement).toBe(dialog()?.txtPassword.input);
  text.remove();
});

test('a second attempt takes the place of the first', async () => {
  // Without a handler both logins stay open, which lets the test see that the second one aborts
  // the first.
  server.on('Session.login', undefined as never); // the test answers by itself
  await tryPassword('one');
  await tryPassword('two');
  expect(sent('Session.login').map(({ isOver }) => isOver)).toEqual([true, false]);
  server.last.answer({ token: 'new' });
  await wait(0);
  expect(dialog()).toBeUndefined();
});

// The dialog has a message box of its own, since the common one may still hold an unanswered
// question. The layers are then common box, dialog, own box, and just the topmost may take input.
test('of box and dialog the one shown last lies on top, also while a question waits below', async () => {
  dialog()?.destroy();
  ajax.sessionRenewed();
  msg().show({ title: 'Delete?', msg: 'For ever', buttons: 'YESNO' });
  callMethod('Mails.get', { folderIds: [], query: {} });
  server.last.fail(-32001);
  await wait(100);
  expect([msg().el.inert, dialog()?.el.inert]).toEqual([true, false]);

  await tryPassword('broken');
  const box = query('relogindialog msg');
  expect(box?.el.textContent).toContain('Closed for the night.');
  // The mask is put on what the page holds when the dialog opens. This box came later, so it must
  // be free of the filter.
  expect([dialog()?.el.inert, box?.el.inert, getComputedStyle(box?.el ?? document.body).filter]).toEqual([
    true,
    false,
    'none',
  ]);
  box?.hide();
  expect(dialog()?.txtPassword.getValue()).toBe('broken');
  await tryPassword('right');
  expect([msg().isVisible(), msg().el.inert]).toEqual([true, false]);
});

// Ten seconds hold two looks at the cookie. A token that belongs to nobody or to another user is
// remembered as refused, so the second look doesn't ask again: two tokens make two requests. A
// failed answer decides nothing, so both looks ask and the count rises to four. The next look
// after the server recovers ends the question.
test('a login elsewhere ends the question, if it is the same user', async () => {
  signedIn = () => {
    throw { code: -32001 };
  };
  setCookie('form-token-of-the-login-page');
  await wait(10_000);
  signedIn = () => ({ userDetails: { id: 'ben' } });
  setCookie('session-of-ben');
  await wait(10_000);
  expect(sent('Session.whoAmI')).toHaveLength(2);
  signedIn = () => {
    throw { code: -1 };
  };
  setCookie('new');
  await wait(10_000);
  expect(sent('Session.whoAmI')).toHaveLength(4);
  expect([Boolean(dialog()), msg().isVisible(), sent('Mails.move').length]).toEqual([true, false, 1]);
  signedIn = () => OWN;
  await wait(5000);
  expect([Boolean(dialog()), sent('Mails.move').at(-1)?.headers['X-Token']]).toEqual([false, 'new']);
});

// The request carried the old token although the cookie is newer by the time it is refused. The
// first look finds the difference, the server confirms the user, and the dialog is closed before
// it was ever shown.
test('who has signed in elsewhere before is not asked here', async () => {
  dialog()?.destroy();
  ajax.sessionRenewed();
  setCookie('new');
  callMethod('Mails.get', { folderIds: [], query: {} });
  server.last.fail(-32001);
  expect(dialog()).toBeUndefined();
  await wait(0);
  expect([dialog(), ...sent('Mails.get').map(({ headers }) => headers['X-Token'])]).toEqual([undefined, 'old', 'new']);
});

// The first notice removes the dialog's listener, so the later ones find nobody to resume the work
// again. Two calls in all are the refused one and its single repetition.
test('however a login becomes known, the work goes out once', async () => {
  const announce = () => changeDistributor.fireReloginStateChanged('new');
  setCookie('new');
  await wait(5000); // the cookie is seen
  announce(); // another window tells of it too
  announce();
  await wait(5000);
  expect([dialog(), sent('Mails.move').length]).toEqual([undefined, 2]);
});

// A store not known as opened causes no request. An opened one is closed if it doesn't use the
// login password; if it does, its status decides, and a failure to open brings the question for
// the former password.
test.each<[known: string, actual: CertStoreStatus, usesLogin: boolean, calls: string[], isAsked: boolean]>([
  ['Uninitialized', 'Opened', false, [], false],
  ['Opened', 'Opened', false, ['getStatus', 'close'], false],
  ['Opened', 'Opened', true, ['getStatus'], false],
  ['Opened', 'FailedToOpen', true, ['getStatus'], true],
])('a certificate store known as %s that is %s, by the login password: %s', async (...row) => {
  const [known, status, usesLogin, calls, isAsked] = row;
  settings.set('webmail.smime.usedLoginPassword', usesLogin);
  const verifyIdentity = vi.fn();
  Object.assign(loginFollowers, { verifyIdentity, certStoreStatus: () => known });
  vi.spyOn(appInterface, 'getServerWithProtocol').mockReturnValue('https://x.org');
  server.on('Certificates.getStatus', () => ({ status }));
  await tryPassword('right');
  // As long as `IDENTITY_DELAY`, after which the question for the former password is due.
  await wait(1500);
  expect(server.methods.filter((method) => method.startsWith('Certificates.'))).toEqual(
    calls.map((name) => `Certificates.${name}`),
  );
  expect(verifyIdentity).toHaveBeenCalledTimes(isAsked ? 1 : 0);
  // The object is shared by the whole module, so entries left here would reach the tests that
  // follow.
  Object.assign(loginFollowers, { verifyIdentity: undefined, certStoreStatus: undefined });
});

// The build differs by one, 5 against 4, which is enough for a reload. When the version can't be
// learned, the page stays.
test.each([
  ['another version', () => ({ productVersion: { ...VERSION, build: 5 } }), 1],
  [
    'no answer',
    () => {
      throw { code: -1 };
    },
    0,
  ],
])(
  'with %s from the server the page reloads %i times, and not before everything is done',
  async (_, version, times) => {
    server.on('Version.getProductVersion', version as never);
    await tryPassword('right');
    await wait(5000);
    expect(reload).not.toHaveBeenCalled();
    // Two things hold the reload back in turn: the repeated request that has no answer yet, and
    // then this open box. Once both are gone, it comes within a second.
    msg().show({ title: 'Name of the folder?', buttons: 'OK' });
    sent('Mails.move').at(-1)?.answer({ result: [] });
    await wait(5000);
    expect(reload).not.toHaveBeenCalled();
    msg().hide();
    await wait(1000);
    expect([reload.mock.calls.length, msg().isVisible()]).toEqual([times, false]);
  },
);
