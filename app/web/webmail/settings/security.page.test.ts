/*
 * Runs the settings pages for passwords, the second factor, devices and certificates in a browser,
 * against a fake server that lets each test choose the answers and their moment. A test opens a
 * page with visit(), types and clicks through the helpers, and waits with asked() for the request
 * this causes. Requests without a registered handler stay open until the test answers or fails
 * them, which makes it possible to type on or leave the page in between. Many checks end with
 * typed(), since an empty result proves that no secret is left in a text box. The server and the
 * list of notices are shared variables, renewed before each test.
 */
import jsQR from 'jsqr';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { layer } from '../../ui/floating/layer.ts';
import { redrawn } from '../../ui/testWaits.ts';
import '../styles/client.css';
import { connection, hooks } from '../api/api.ts';
import { FakeServer } from '../api/calls/FakeServer.ts';
import { ErrorCodeNotPermitted } from '../api/catalogue/consts.ts';
import { certStoreStatus } from '../common/certificates/CertStoreStatus.ts';
import { certificateFor, useCertStore } from '../common/certificates/testStore.ts';
import { msg } from '../frame/application/Msg.ts';
import { statusNotifier } from '../frame/notices/status/StatusNotifier.ts';
import { appInterface } from '../frame/start/AppInterface.ts';
import { setConstants } from '../frame/start/constants.ts';
import type { AbstractSettingsController } from './AbstractSettingsController.ts';
import { AppPasswordsController } from './appPasswords/AppPasswordsController.ts';
import { generatePassword } from './appPasswords/generatePassword.ts';
import { CertificatesController } from './certificates/CertificatesController.ts';
import { DevicesController } from './devices/DevicesController.ts';
import { ChangePasswordController } from './password/ChangePasswordController.ts';
import { TwoFASetupController } from './twoFactor/TwoFASetupController.ts';

let server: FakeServer;
let notices: unknown[];

beforeEach(() => {
  // The fake takes the place of the real transport before a page is made, so the request counts
  // and the "last request" of a test start from nothing.
  connection.http = server = new FakeServer();
  notices = [];
  vi.spyOn(hooks, 'serverErrors').mockReturnValue();
  vi.spyOn(statusNotifier, 'notify').mockImplementation((text) => void notices.push(text));
  // The "#" and "?" in the login name matter to the QR code test below, where both have a meaning
  // of their own in a URI.
  const userDetails = { loginName: 'a#b?@x.org', fullName: 'Ann Lee' };
  setConstants({ userDetails, passwordPolicy: { isEnabled: true, minLength: 8 } }, 'newer');
  useCertStore('Closed');
});
afterEach(() => {
  // Hiding is repeated until no message is visible, so that a dialog left open by a failed test
  // can't cover the page of the next one.
  while (msg().isVisible()) msg().hide();
  vi.restoreAllMocks();
});

async function visit<C extends AbstractSettingsController>(controller: C): Promise<C> {
  // Registered before the page is mounted, so that a page which never finishes loading is still
  // taken down. It is deactivated first, while its viewport exists.
  onTestFinished(() => {
    controller.deactivate();
    controller.viewport.destroy();
    controller.destroy();
  });
  controller.viewport.mount(document.body);
  controller.activate();
  // The body of a page is inert while it can't be used. Waiting for the end of that keeps the
  // tests from typing into fields that don't react yet, but it also means that a page whose load
  // fails can't be opened with this helper.
  await expect.poll(() => controller.viewport.el.querySelector('.panelBody[inert]')).toBeNull();
  return controller;
}

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const fill = (name: string, text: string) => page.getByRole('textbox', { name, exact: true }).fill(text);
const shows = (text: string) => expect.element(page.getByText(text).first()).toBeVisible();
/**
 * Joins the values of all text boxes in the document, dialogs included, so one comparison with the
 * empty text covers every one of them.
 */
const typed = () =>
  [...document.querySelectorAll<HTMLInputElement>('input.textbox')].map(({ value }) => value).join('');

/** The newest request, once it is one of this method. */
async function asked(method: string) {
  // Looks at the newest request only. When the request before was of the same method, this is
  // fulfilled at once, so a test that repeats a call has to count the requests instead, as the one
  // for app passwords does.
  await expect.poll(() => server.methods.at(-1)).toBe(method);
  return server.last;
}

describe('the change of password', () => {
  async function submit(): Promise<ChangePasswordController> {
    server.on('Session.canUserChangePassword', () => ({ isEligible: true }));
    const controller = await visit(new ChangePasswordController());
    await fill('Current password', 'old');
    // "weak" has 4 characters where the policy asks for 8, and the request goes out all the same:
    // the page leaves the verdict to the server.
    await fill('New password', 'weak');
    await fill('Confirm password', 'weak');
    await userEvent.keyboard('{Enter}');
    await asked('Session.setPassword');
    return controller;
  }

  test('tells the host the password that was sent, and nothing else', async () => {
    const [changed, dispatch] = [vi.spyOn(appInterface, 'onPasswordChanged'), vi.spyOn(appInterface, 'dispatch')];
    await submit();
    // Typed while the request is open. The host must get "weak", the password that was sent, and
    // not what the field holds when the answer comes.
    await fill('New password', 'typed on');
    server.last.answer({});
    await expect.poll(() => changed.mock.calls).toEqual([['weak']]);
    // The general dispatch is searched as text, so the password would be found at any depth of an
    // action. Only onPasswordChanged may carry it.
    expect([typed(), JSON.stringify(dispatch.mock.calls).includes('weak')]).toEqual(['', false]);
  });

  // Each row has the error code and, in the order of the fields, which of them then show an error:
  // 1004 marks the first field, 4002 the other two, and -1 none.
  test.each([
    [1004, [true, false, false]],
    [4002, [false, true, true]],
    [-1, [false, false, false]],
  ])('refused with %i marks %j, and keeps the input until the page is left', async (code, marks) => {
    const controller = await submit();
    server.last.fail(code);
    await expect.poll(() => controller.isSaving).toBe(false);
    const { fields } = controller.viewport;
    // The values are joined in the order of the document: "old", "weak" and "weak" give
    // "oldweakweak". No notice may appear in addition to the marks.
    expect([fields.map((field) => field.getActiveErrors().length > 0), typed(), notices]).toEqual([
      marks,
      'oldweakweak',
      [],
    ]);
    controller.deactivate();
    expect(typed()).toBe('');
  });

  test('has a hint that is neutral for an untouched field and leaves the focus there', async () => {
    server.on('Session.canUserChangePassword', () => ({ isEligible: true }));
    const { newPassword } = (await visit(new ChangePasswordController())).viewport;
    const marks = () => [...document.querySelectorAll('.passwordValidationHint li')].map(({ className }) => className);
    await userEvent.click(newPassword.input);
    await expect.poll(marks).toEqual(['', '', '']);
    // Goes to whatever has the focus, so this also proves that the hint has not taken it from the
    // field. With 3 of the required 8 characters one entry is "notMet" while the other two are
    // "met".
    await userEvent.keyboard('aB3');
    await expect.poll(marks).toEqual(['notMet', 'met', 'met']);
    await userEvent.keyboard('{Backspace>3/}');
    await expect.poll(marks).toEqual(['', '', '']);
  });
});

describe('app passwords', () => {
  const stored = { description: '<b>Phone</b>', creationDate: 1, password: 'opaque' };

  test('are drawn without a preference for the first characters', () => {
    // The expected text fits an alphabet of 66 characters: 3 × 66 = 198, so 198 and 255 are
    // skipped, as they would favour the first characters. 197 leaves 65 and gives "9", while 0 and
    // 66 both leave 0 and give "a".
    const bytes = [198, 255, 197, 0, 66];
    // The mock returns an array of its own and doesn't fill the one passed in, so the generator
    // has to read the returned one.
    vi.spyOn(crypto, 'getRandomValues').mockImplementation(() => Uint8Array.from(bytes));
    // Each round of five bytes yields three characters, so six rounds make 18, of which 16 are
    // kept.
    expect(generatePassword()).toBe('9aa'.repeat(6).slice(0, 16));
  });

  test('are never replaced by the empty list of a failed load', async () => {
    const controller = new AppPasswordsController();
    // visit() is not used here, because it would wait for a page that becomes usable, and this
    // load fails.
    onTestFinished(() => controller.viewport.destroy());
    controller.viewport.mount(document.body);
    controller.activate();
    (await asked('Session.getAppPasswords')).fail(1000);
    await shows('The settings could not be loaded.');
    controller.viewport.addButton.click();
    controller.viewport.cancelButton.click();
    // The single request in the list is the proof: a save that went out now would overwrite the
    // stored passwords with an empty list.
    expect([await controller.startSave(), server.methods]).toEqual(['failed', ['Session.getAppPasswords']]);
  });

  test('are saved whole, not while the wizard is open, and again after a failure; a failed copy says so', async () => {
    server.on('Session.getAppPasswords', () => ({ appPasswords: [stored] }));
    // Makes the copy command report a failure, which the page has to pass on as a notice.
    vi.spyOn(document, 'execCommand').mockReturnValue(false);
    const controller = await visit(new AppPasswordsController());
    await shows('<b>Phone</b>');
    controller.resetForm(); // "Discard", after which the page stays
    await press('App Password');
    await fill('Password', 'secret');
    await press('copy');
    expect(notices).toEqual(['The password could not be copied.']);
    // The wizard is still open, so its password is not yet part of the list and the save is
    // refused.
    expect(await controller.startSave()).toBe('failed');
    await press('OK');
    await fill('App name', ' Watch');
    await userEvent.keyboard('{Enter}');
    // The stored entry goes back unchanged with its opaque password, next to the new one. The
    // blank before "Watch" is kept.
    const whole = { appPasswords: [stored, { description: ' Watch', creationDate: 0, password: 'secret' }] };
    for (const outcome of ['failed', 'saved']) {
      // Taken before the save, because both saves send the same parameters. The index makes sure
      // that the second round waits for a request of its own and not for the failed one.
      const count = server.requests.length;
      const saving = controller.startSave();
      await expect.poll(() => server.requests[count]?.call.params).toEqual(whole);
      if (outcome === 'failed') server.last.fail(1000);
      else server.last.answer({});
      expect(await saving).toBe(outcome);
    }
  });
});

describe('the second factor', () => {
  // Settings common to the answers below; each test adds the status, and the first one also
  // overrides twoFAEnabled.
  const domain = { twoFAEnabled: true, twoFAEnforced: false, twoFAExpirationDays: 30 };

  // The setup can begin in one case only: the feature is enabled and the status is cleared, here
  // spelled in small letters. The first row has that status too, but with the feature off.
  test.each([
    [false, 'TFAPCleared', 'not enabled', false],
    [true, 'tfapcleared', 'is enabled', true],
    [true, 'TFAPLocked', 'is enabled', false],
    [true, 'TFAPExpired', 'now enrolled', false],
  ])('enabled: %s, with %s says "%s"; the setup can begin: %s', async (twoFAEnabled, performStatus, text, canBegin) => {
    server.on('Session.isTwoFAEnabled', () => ({
      ...domain,
      twoFAEnabled,
      performStatus: performStatus as 'TFAPCleared',
    })); // in any letter case
    const { button } = (await visit(new TwoFASetupController())).viewport;
    await shows(text);
    expect(button.disabled).toBe(!canBegin);
  });

  test('has a QR code from which an app reads the secret, whatever the login name; leaving erases both', async () => {
    server.on('Session.isTwoFAEnabled', () => ({ ...domain, performStatus: 'TFAPCleared' as const }));
    server.on('Session.setupUserTwoFA', () => ({ status: true, secretKey: 'KEY234' }));
    const controller = await visit(new TwoFASetupController());
    await press('SET UP');
    await press('Yes');
    // Reads the drawn pixels back with a QR decoder, as a phone would. It gives undefined when
    // there is no canvas or no legible code on it, which the last check relies on.
    const scan = () => {
      const pixels = document.querySelector('canvas')?.getContext('2d')?.getImageData(0, 0, 264, 264);
      return pixels && jsQR(pixels.data, 264, 264)?.data;
    };
    await expect
      .poll(scan)
      .toBe('otpauth://totp/Quorvel:a%23b%3F@x.org?secret=KEY234&issuer=Quorvel&algorithm=SHA1&digits=6');
    // Six characters but only five digits, so a check of the length alone would let it pass. It is
    // refused on the page: the last request is still the one for the setup.
    await fill('Enter the code', ' 12345');
    await press('Submit');
    await press('Yes');
    await shows('Wrong 2FA token.');
    controller.deactivate();
    expect([scan(), typed(), server.methods.at(-1)]).toEqual([undefined, '', 'Session.setupUserTwoFA']);
  });
});

test('the dialog that resets a device stays after a refusal, and leaves no password behind', async () => {
  const device = { os: '<i>Phone</i>', deviceId: '7', protocolVersion: '16.1', status: 'OK' } as const;
  server.on('Session.getMobileDeviceList', () => ({ list: [device], totalItems: 1 }));
  await visit(new DevicesController());
  await shows('<i>Phone</i>');
  await press('More');
  await page.getByRole('menuitem', { name: 'Reset Account' }).click();
  await fill('Account password:', 'guess');
  // Enter is pressed twice, yet the final count is 2 requests: the list and a single reset.
  await userEvent.keyboard('{Enter}{Enter}');
  (await asked('Session.wipeMobileAccount')).fail(1004, 'Not yours.');
  await shows('Not yours.');
  await userEvent.keyboard('{Escape}');
  expect([typed(), server.requests.length]).toEqual(['', 2]);
});

describe('the page of certificates', () => {
  // Enters the password and returns the open request. The method differs with the state of the
  // store, so the caller names the one it expects first.
  async function unlock(method = 'Certificates.openEdit') {
    await fill('Password:', 'secret');
    await userEvent.keyboard('{Enter}');
    return asked(method);
  }
  beforeEach(() => server.on('Certificates.get', () => ({ certificates: [certificateFor('ann@x.org')] })));

  test('has the password checked at each visit, also when the last editing could not be closed', async () => {
    const controller = await visit(new CertificatesController());
    (await unlock()).answer({});
    await shows('<ann@x.org>');
    controller.deactivate();
    (await asked('Certificates.closeEdit')).fail(1000);
    controller.activate();
    // The close that failed is made good first, and only then is the password checked by openEdit.
    (await unlock('Certificates.closeEdit')).answer({});
    (await asked('Certificates.openEdit')).fail(1000);
    await shows('Incorrect password');
    expect(controller.viewport.tab).toBe('openStoreTab');
  });

  test('closes an editing that opens after the page was left', async () => {
    const controller = await visit(new CertificatesController());
    const opening = await unlock();
    controller.deactivate();
    // The answer arrives when nobody is on the page any more. The page has to send closeEdit
    // itself, or the store would stay open for editing on the server.
    opening.answer({});
    await asked('Certificates.closeEdit');
    expect([controller.viewport.tab, typed()]).toEqual(['openStoreTab', '']);
  });

  test.each([
    ['the store closes', () => certStoreStatus.setStatus('Closed')],
    [
      'a new session has it open for reading',
      () => {
        // The status "Opened" alone is not enough to keep the page unlocked: with this flag off,
        // the store is open for reading only.
        certStoreStatus.isOpenedForEdit = false;
        certStoreStatus.setStatus('Opened');
      },
    ],
  ])('gives the host no old login password, and locks itself and its dialogs when %s', async (_, change) => {
    const saved = vi.spyOn(appInterface, 'saveCertStorePassword');
    // This status makes the page open the store with the old login password, which is the one the
    // host must not be given.
    certStoreStatus.setStatus('FailedToOpen');
    const { viewport } = await visit(new CertificatesController());
    (await unlock('Certificates.openEditWithOldLoginPassword')).answer({});
    await shows('<ann@x.org>');
    // Opens a dialog above the page, so that the check of layer.front can show that locking closes
    // it as well.
    await press('Import');
    change();
    await redrawn();
    expect([viewport.tab, viewport.list.entries, layer.front, saved.mock.calls]).toEqual([
      'openStoreTab',
      [],
      undefined,
      [],
    ]);
  });

  test("changes the store's own password only when the new one was typed twice alike", async () => {
    const saved = vi.spyOn(appInterface, 'saveCertStorePassword');
    const controller = await visit(new CertificatesController());
    (await unlock()).answer({});
    await press('Change password');
    await fill('Current password:', 'old');
    await fill('New password', 'new');
    // The confirmation is still empty, so the save fails on the page before any request is made.
    expect(await controller.startSave()).toBe('failed');
    await shows('Passwords do not match.');
    await fill('Confirm password', 'new');
    // Not awaited yet: the save ends only after both requests, the change and then the settings,
    // have been answered below.
    const saving = controller.startSave();
    const change = await asked('Certificates.changePassword');
    expect(change.call.params).toEqual({ oldPassword: 'old', newPassword: 'new', isLoginPassword: false });
    change.answer({});
    (await asked('Session.setSettings')).answer({});
    expect([await saving, saved.mock.lastCall, typed(), controller.isDirty()]).toEqual(['saved', ['new'], '', false]);
  });

  test('locks itself when another tab has ended the editing', async () => {
    const controller = await visit(new CertificatesController());
    (await unlock()).answer({});
    await press('Change password');
    // One value serves for all three fields, as the page sends the change even when the new
    // password equals the current one.
    for (const name of ['Current password:', 'New password', 'Confirm password']) await fill(name, 'new');
    const saving = controller.startSave();
    (await asked('Certificates.changePassword')).fail(ErrorCodeNotPermitted);
    expect([await saving, controller.viewport.tab, typed()]).toEqual(['failed', 'openStoreTab', '']);
  });

  test('finds a store that another session has initialised', async () => {
    certStoreStatus.setStatus('Uninitialized');
    // The status known here is out of date. The page asks the server at its visit and offers to
    // open the store instead of setting up a new one.
    server.on('Certificates.getStatus', () => ({ status: 'Closed' as const }));
    expect((await visit(new CertificatesController())).viewport.tab).toBe('openStoreTab');
  });
});
