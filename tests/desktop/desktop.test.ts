/*
 * Drives the built program as a user would and checks it from three sides: Playwright sees the
 * pages, the test desktop sees windows, keys, tray and processes, and the test server tells what
 * was sent and causes failures on request. `startDesktop` and `startServer` tie their cleanup to
 * the running test, so each test has its own home folder and server. Within a test, steps build on
 * the windows, drafts and files that earlier steps left, so their order matters. Most checks poll,
 * because the program, the window manager and the server each work at their own pace.
 */
import { existsSync, mkdirSync, readFileSync, realpathSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import { install, placesOf } from '../../tools/desktop/install.ts';
import { pack } from '../../tools/desktop/pack.ts';
import { certificateOptions } from '../../tools/localCertificate.ts';
import { findViolations } from '../axe.ts';
import { TestClient } from '../client.ts';
import { answer, composer, press, subject, text } from '../composer.ts';
import { folderId, list, mailsIn } from '../mailbox.ts';
import { NoticeHost } from './NoticeHost.ts';
import { TestDesktop, until } from './TestDesktop.ts';
import { BUILT_PROGRAM, chooseInMenu, dataFolderOf, logOf, SHELL, TestProgram } from './TestProgram.ts';

/**
 * The title may begin with a count in brackets: both `Quorvel` and `(3) Quorvel` match.
 */
const MAIN = /^(?:\(\d+\) )?Quorvel/;
const COMPOSER = /^Email composer/;
/**
 * The autosave timer is recognised by this delay alone, so it must be the very number that the
 * page gives to `setTimeout`.
 */
const AUTOSAVE_PERIOD = 60_000;

async function startDesktop(): Promise<TestDesktop> {
  const desktop = await TestDesktop.start();
  onTestFinished(async ({ task }) => {
    // Has to come before `stop`, which deletes the home folder and the log in it.
    if (task.result?.state === 'fail') console.error(logOf(desktop).slice(-4000));
    await desktop.stop();
  });
  return desktop;
}

async function startServer(...args: string[]): Promise<TestClient> {
  const client = await TestClient.start(...args);
  onTestFinished(() => client.leave());
  // their pop-ups, and the assistant's calls, would come at any time
  await client.side('state', {
    user: 'anna.berg',
    reminders: 'dismissed',
    invitations: 'dismissed',
    assistantUser: { provisioning: 'unknown' },
  });
  return client;
}

const titles = async (desktop: TestDesktop) => (await desktop.windows()).map(({ title }) => title);
const offlineNotice = (page: Page) => page.getByText('Unable to connect to server.');

/** Otherwise the machine's speed would decide what is unsaved. A save ends the timer that runs already. */
async function saveAndStopAutosave(writer: Page): Promise<void> {
  // From here on, a timer of exactly this period is never set and its caller gets 0 as the id; all
  // others run as usual. This comes before the save, so that a timer started after it is caught
  // too.
  await writer.evaluate((period) => {
    const later = setTimeout;
    Object.assign(window, { setTimeout: (run: () => void, ms = 0) => (ms === period ? 0 : later(run, ms)) });
  }, AUTOSAVE_PERIOD);
  await press(writer, 'Save');
  // The address changes from compose to edit once the draft exists, so the save is complete when
  // this returns.
  await writer.waitForURL(/window\/mail\/edit/);
}

test('the installed program: shortcuts, the tray, mail links, and a draft that survives every way out', async () => {
  const [desktop, client] = await Promise.all([startDesktop(), startServer()]);
  const { tray } = desktop;
  const draftSubjects = async () => (await mailsIn(client, folderId('drafts'))).map((draft) => draft.subject);
  const dataHome = join(desktop.home, '.local', 'share');
  const { current, launcher } = install(BUILT_PROGRAM, dataHome);
  const update = join(desktop.home, 'update.zip');
  // The update is the same build packed under a higher version, so the folder name that `current`
  // leads to tells which one runs.
  writeFileSync(update, pack(BUILT_PROGRAM, { version: '9.0.0', build: 1 }));
  const { publicKey } = await client.side('update', { offer: 'good', version: '9.0.0.1', file: update });
  const description = JSON.parse(readFileSync(join(current, 'package.json'), 'utf8'));
  // The installed copy has to know the test server's key and address to take its update.
  writeFileSync(
    join(current, 'package.json'),
    JSON.stringify({ ...description, updateKey: publicKey, updateServer: client.origin }),
  );
  expect(readFileSync(placesOf(dataHome).entry, 'utf8')).toContain(`Exec=${launcher} %u`);

  // a mail link waits for the sign-in
  const program = await TestProgram.start(desktop, [launcher]);
  // Makes sure that the link below meets a program that already runs and shows its sign-in page.
  await program.page(/login\.html/);
  // The first percent sign has no hex digits after it, so a plain `decodeURIComponent` would throw
  // on this subject. It must stay as it is while `%20` becomes a space: `100%%20Quince` gives
  // `100% Quince`. The capital in `Subject` and the comma after the address are deliberate
  // oddities too.
  await desktop.run(launcher, 'mailto:ben@north.example,?Subject=100%%20Quince&body=Ripe%3F%20Yes?');
  const main = await program.signIn(client.origin, 'anna.berg', client.password);
  const writer = await program.page(/window\/mail\/compose/);
  await expect.poll(() => subject(writer).inputValue()).toBe('100% Quince');
  await expect.poll(() => text(writer).innerText()).toContain('Ripe? Yes?');
  await saveAndStopAutosave(writer);

  // the menu's Undo reaches the editor's own history, and a shortcut works in the editor's frame
  await desktop.focus(COMPOSER);
  await text(writer).click();
  await writer.keyboard.type('Medlar');
  await chooseInMenu(writer, 'Edit', 'Undo');
  await expect.poll(() => text(writer).innerText()).not.toContain('Medlar');
  await chooseInMenu(writer, 'Edit', 'Redo');
  await expect.poll(() => text(writer).innerText()).toContain('Medlar');
  // Each way out is answered with Cancel, so the same composer must still be there for the next
  // one.
  for (const leave of [
    () => desktop.press('ctrl+w'),
    () => desktop.clickCloseButton(COMPOSER),
    () => tray.choose('Quit'),
  ]) {
    await leave();
    await answer(writer, 'Save draft?', 'Cancel');
  }

  // each shortcut acts once, and none of the browser's does
  const inbox = await mailsIn(client, folderId('inbox'));
  await desktop.focus(MAIN);
  await list(main).getByRole('option').first().click();
  await main.locator('.emailPreview .header-subject').waitFor();
  // Only Delete may have an effect. If it removes one mail, the second of the old list becomes the
  // first, which the next line checks by id; a second removal would bring up the third.
  await desktop.press('ctrl+t', 'ctrl+h', 'F5', 'Delete');
  await expect.poll(async () => (await mailsIn(client, folderId('inbox')))[0].id).toBe(inbox[1].id);
  // F10 goes to the menu bar and `v` opens a menu; End and Up then reach the last entry but one,
  // which must lead to the notes.
  await desktop.press('F10', 'v', 'End', 'Up', 'Return');
  await main.waitForURL(/#notes/);
  await desktop.press('ctrl+1');
  await main.waitForURL(/#mail/);
  expect((await mailsIn(client, folderId('inbox'))).length).toBe(inbox.length - 1);
  // The length above shows that one mail went; the log shows that the key also caused just one
  // action.
  expect(logOf(desktop).match(/messageAction: .*/g)).toEqual(['messageAction: btnRemoveItem']);
  await chooseInMenu(main, 'Help', 'Quorvel Knowledge Base');
  await expect.poll(() => desktop.openedOutside).toEqual([`${client.origin}/help/1331`]);
  // The main window and the composer, both without tabs: ctrl+t and ctrl+h have opened no browser
  // window.
  expect((await desktop.windows()).map(({ isAppWindow }) => isAppWindow)).toEqual([true, true]);

  // closing hides the main window, which goes on counting mails; the icon outlives its panel
  await desktop.run('wmctrl', '-ir', (await desktop.window(MAIN)).id, '-e', '0,40,60,1400,800');
  // The bounds are read back and not computed, because the window manager may shift what it was
  // asked for. Index 2 is the width.
  const { bounds } = await until('the new size', async () =>
    (await desktop.windows()).find((one) => one.bounds[2] === 1400),
  );
  await desktop.clickCloseButton(MAIN);
  await expect.poll(() => titles(desktop)).toEqual([expect.stringMatching(COMPOSER)]);
  // The new panel knows no icon, so `hasIcon` holds only after the program has registered again by
  // itself.
  await tray.restart();
  await until('the icon', () => tray.hasIcon());
  await client.side('deliver', { to: 'anna.berg', mail: { subject: 'Sloe' } });
  const unread = async () => (await mailsIn(client, folderId('inbox'))).filter(({ isSeen }) => !isSeen).length;
  // The expected number is asked of the server in each round, since the mail just delivered
  // changes it.
  await expect.poll(async () => (await tray.toolTip()) === `Quorvel - ${await unread()} unread messages`).toBe(true);
  await tray.clickIcon();
  const mainBounds = async () => (await desktop.window(MAIN)).bounds;
  await expect.poll(mainBounds).toEqual(bounds);
  await desktop.focus(MAIN);
  await desktop.press('F11');
  // The whole virtual screen, with the size that `TestDesktop` gives to Xvfb.
  const fullScreen = [0, 0, 1600, 1000];
  await expect.poll(mainBounds).toEqual(fullScreen);
  await desktop.clickCloseButton(MAIN);
  await expect.poll(() => titles(desktop)).toEqual([expect.stringMatching(COMPOSER)]);
  await tray.clickIcon();
  // Hiding and showing keeps the full screen, and leaving it afterwards must still lead back to
  // the earlier bounds.
  await expect.poll(mainBounds).toEqual(fullScreen);
  await desktop.focus(MAIN);
  await desktop.press('F11');
  await expect.poll(mainBounds).toEqual(bounds);

  // a lost answer is told in every window and isn't asked for again; an expired session is renewed unasked
  await subject(writer).fill('Damson');
  await client.side('fault', { kind: 'lost', match: { method: 'Mails.set', subject: 'Damson' } });
  // Both waits begin together with the save, because the notices vanish again by themselves and
  // could be missed by a later look.
  await Promise.all([offlineNotice(main).waitFor(), offlineNotice(writer).waitFor(), press(writer, 'Save')]);
  expect(await writer.getByRole('alertdialog').count()).toBe(0);
  await offlineNotice(writer).waitFor({ state: 'hidden' });
  const { list: writes } = await client.side('log', { method: 'Mails.set' });
  // The server did get the write and only its answer was lost, so a second entry would mean that
  // the program had repeated it.
  expect(writes.filter((write: object) => JSON.stringify(write).includes('Damson'))).toHaveLength(1);
  await subject(writer).fill('Quince');
  await client.side('session', { user: 'anna.berg', do: 'expire' });
  await press(writer, 'Save');
  await expect.poll(draftSubjects).toContain('Quince');

  // an update waits for the draft
  await chooseInMenu(main, 'Help', 'Check for updates…');
  const restart = (await program.page(/update\.html/)).getByRole('button', { name: 'Restart' });
  await restart.waitFor();
  await subject(writer).fill('Quince and medlar');
  await restart.click();
  await writer.getByRole('alertdialog', { name: 'Save draft?' }).waitFor();
  // While the question is open, `current` must still lead to the old version.
  expect(basename(realpathSync(current))).toBe('1.0.0.1');
  // Noted before the answer, since the old process may be gone right after it.
  const [firstShell] = desktop.processes(SHELL);
  await writer.getByRole('alertdialog').getByRole('button', { name: 'Save', exact: true }).click();

  // the new version signs in by itself, in the same place
  await until('the restart', () => desktop.processes(SHELL).some((id) => id !== firstShell));
  // The count in the title is required here, which a sign-in page wouldn't show, so this also
  // waits for the new session.
  expect((await desktop.window(/^\(\d+\) Quorvel/)).bounds).toEqual(bounds);
  expect(basename(realpathSync(current))).toBe('9.0.0.1');
  expect(await draftSubjects()).toContain('Quince and medlar');
  await until('the icon', () => tray.hasIcon());
  await tray.choose('Quit');
  await program.ended();

  // ten starts at once give one program
  for (let n = 0; n < 9; n++) desktop.spawn(launcher);
  desktop.spawn(launcher, 'MAILTO:?subject=Rowan');
  await desktop.window(/Rowan/);
  await expect.poll(() => desktop.processes(SHELL)).toHaveLength(1);
  expect(await desktop.windows()).toHaveLength(2);
  // Neither the password nor what was written or addressed may be in the log, in whatever case.
  expect(logOf(desktop)).not.toMatch(new RegExp(`${client.password}|Quince|Medlar|Rowan|ben@`, 'i'));
}, 480_000);

test('the notices of a hidden program are the shell’s: each opens its mail, and they go with the session', async () => {
  const [desktop, client] = await Promise.all([startDesktop(), startServer()]);
  const notices = await NoticeHost.start(String(desktop.env.DBUS_SESSION_BUS_ADDRESS));
  onTestFinished(() => notices.stop());
  const program = await TestProgram.start(desktop);
  const main = await program.signIn(client.origin, 'anna.berg', client.password);
  // The session must be up before the window is hidden, or no new mail would be noticed.
  await list(main).waitFor();
  await desktop.clickCloseButton(MAIN);
  const subjects = ['Quince jam', 'Medlar & sloe <jam>'];
  for (const name of subjects) {
    await client.side('deliver', {
      to: 'anna.berg',
      mail: { from: [{ address: 'ben@north.example' }], subject: name },
    });
  }
  await until('both notices', () => notices.shown.length === 2);
  // Notification servers may read the text as markup, so `&` and `<` have to arrive as entities to
  // be shown as typed.
  const shown = ['Quince jam', 'Medlar &amp; sloe &lt;jam&gt;'];
  expect(notices.shown.map(({ text }) => text)).toEqual(shown);
  expect(JSON.stringify(notices.shown)).not.toContain('localhost');
  notices.click('Quince jam');
  await desktop.window(/Quince jam/);
  // The click also closed its notice, so only the second is left for the logout to remove.
  expect(notices.shown.map(({ text }) => text)).toEqual([shown[1]]);
  await main.locator('.userMenuButton').getByRole('button', { name: 'Anna Berg' }).click();
  await main.getByRole('menuitem', { name: 'Logout' }).click();
  await until('the end of the other notice', () => notices.shown.length === 0);
});

test('files are shown, printed and saved, or the user learns why not, also at Quit', async () => {
  const [desktop, client] = await Promise.all([startDesktop(), startServer()]);
  const program = await TestProgram.start(desktop);
  const main = await program.signIn(client.origin, 'anna.berg', client.password);
  await list(main).getByRole('option', { name: 'Photographs of the week' }).click();
  // The server is told first how to treat this file, so that the download that follows meets it.
  const download = async (file: string, fault: object) => {
    await client.side('fault', { match: { method: 'download', path: file }, ...fault });
    await main.locator('.attachmentItem', { hasText: file }).click({ button: 'right' });
    await main.getByRole('menuitem', { name: 'Download' }).click();
  };

  // the windows that show a file open nothing of the browser's
  const opened: string[] = [];
  const open = async (file: string) => {
    await main.locator('.attachmentItem', { hasText: file }).click({ button: 'right' });
    await main.getByRole('menuitem', { name: 'Open' }).click();
  };
  // Listens before the first file is opened, so that pages opened by a shortcut would be recorded
  // too.
  program.browser.contexts()[0].on('page', (page) => opened.push(page.url()));
  for (const file of ['harbour-evening', 'permissions']) {
    await open(file);
    await desktop.focus(/^(?:harbour-evening|Who has said yes)/);
    // The first three would open a tab, a window and the developer tools; the last closes the
    // file's window, which leaves only the main one.
    await desktop.press('ctrl+t', 'ctrl+n', 'F12', 'ctrl+w');
    await expect.poll(async () => (await desktop.windows()).length).toBe(1);
  }
  expect(opened).toEqual([expect.stringContaining('harbour-evening'), expect.stringContaining('permissions')]);

  // what was drawn into a PDF isn't lost unasked
  await open('permissions');
  const pdf = await program.page(/permissions/);
  // Chromium shows a PDF in a frame of its built-in extension, which appears some time after the
  // page.
  const viewer = await until('the viewer', () => pdf.frames().find((frame) => /^chrome-extension/.test(frame.url())));
  await viewer.getByRole('button', { name: 'Draw' }).click();
  await viewer.getByRole('radio', { name: 'Pen' }).waitFor();
  const undo = viewer.getByRole('button', { name: 'Undo' });
  // The pen may not take the first stroke yet, so the line is drawn again until Undo shows that
  // one has arrived.
  await until('a line', async () => {
    await pdf.mouse.move(400, 400);
    await pdf.mouse.down();
    await pdf.mouse.move(450, 450, { steps: 3 });
    await pdf.mouse.up();
    return undo.isEnabled();
  });
  // The two dismissed questions must leave the window open, or the next round would have nothing
  // to close; the accepted one lets it go.
  for (const [leave, decision] of [
    [() => desktop.clickCloseButton(/^Who has/), 'dismiss'],
    [() => desktop.tray.choose('Quit'), 'dismiss'],
    [() => desktop.clickCloseButton(/^Who has/), 'accept'],
  ] as const) {
    // The wait is set up before the attempt to leave, so the question can't come unheard.
    const [question] = await Promise.all([pdf.waitForEvent('dialog'), leave()]);
    await question[decision]();
  }
  await expect.poll(async () => (await desktop.windows()).length).toBe(1);

  // a mail's print window goes with its dialog
  const saveFile = async (name: string) => {
    await desktop.focus(/^Save File/);
    await desktop.press('alt+s');
    // The file can exist before its content does, so its first bytes are checked as well.
    return until(`the file ${name}`, () => {
      const path = join(desktop.home, 'Downloads', name);
      return existsSync(path) && readFileSync(path, 'latin1').startsWith('%PDF');
    });
  };
  await desktop.focus(MAIN);
  await desktop.press('ctrl+p');
  await desktop.focus(/^Photographs/);
  // Return is pressed in each round until the title of the save dialog turns up among the windows.
  await until('the save dialog', async () => {
    await desktop.press('Return'); // the print dialog takes it when its preview is ready
    return (await titles(desktop)).some((title) => title.startsWith('Save File'));
  });
  await saveFile('Photographs of the week.pdf');
  await expect.poll(async () => (await desktop.windows()).length).toBe(1);

  // One answer is an error and the other never arrives; both must end in the same message, which
  // names the file.
  for (const [file, fault] of [
    ['riverside-park', { kind: 'status', code: 500 }],
    ['darkroom-sign', { kind: 'lost' }],
  ] as const) {
    await download(file, fault);
    const failure = main.getByRole('alertdialog', { name: 'Error' });
    await failure.getByText(new RegExp(`^${file}\\..* could not be downloaded\\.$`)).waitFor();
    await failure.getByRole('button', { name: 'OK' }).click();
  }

  // The server holds the answer back, so the download is still under way when Quit is chosen.
  await download('permissions', { kind: 'hold' });
  await main.locator('.toaster').getByText('Downloading permissions.pdf…').waitFor();
  await desktop.clickCloseButton(MAIN);
  await expect.poll(() => titles(desktop)).toEqual([]);
  await desktop.tray.choose('Quit');
  // Cancel keeps the program and its download alive. The main window was hidden until now, and the
  // focus on the next line succeeds only if it shows again.
  await answer(main, 'Unsaved changes', 'Cancel');
  await desktop.focus(MAIN);
  await client.side('fault', { kind: 'release' });
  await saveFile('permissions.pdf');
  await main.getByText('permissions.pdf has been saved.').waitFor();
  // With the file saved, nothing is pending, so this Quit must end the program without a question.
  await desktop.tray.choose('Quit');
  await program.ended();
}, 240_000);

test('an unknown certificate, a second factor, files from another program, and a crash', async () => {
  const desktop = await startDesktop();
  const client = await startServer(...(await certificateOptions()));
  await client.side('state', { bootstrap: false });
  const program = await TestProgram.start(desktop);

  // nothing is sent before the user trusts the certificate
  const main = await program.signIn(client.secureOrigin ?? '', 'code', client.password);
  const refused = await program.page(/certificate\.html/);
  await refused.getByRole('button', { name: 'Do not connect' }).click({ noWaitAfter: true });
  await main.getByText('Invalid certificate').waitFor();
  // The server's log proves that refusing the certificate kept the login, and with it the
  // password, from being sent.
  expect((await client.side('log', { method: 'Session.login' })).list).toEqual([]);
  await main.getByRole('button', { name: 'Login' }).click();
  // The refused page may still be listed for a moment, so it is left out by identity and not by
  // its address.
  const question = await until('the second question', () =>
    program.pages.find((page) => page !== refused && /certificate/.test(page.url())),
  );
  for (const page of [main, question]) expect(await findViolations(page.locator('body'))).toEqual([]);
  await question.getByRole('button', { name: 'Trust and connect' }).click({ noWaitAfter: true });

  const code = main.getByRole('textbox', { name: '2FA Code' });
  await code.fill('wrong');
  await code.press('Enter');
  await main.getByText('Wrong 2FA code').waitFor();
  // The form must still work after a wrong code; the right one comes from the test server.
  await code.fill((await client.side('code', { user: 'code' })).code);
  await code.press('Enter');
  await list(main).waitFor();

  // an attachment's copy is taken; any other file is neither attached nor deleted
  const handOver = join(desktop.home, 'tmp', 'QuorvelDesktopApp');
  // One file lies in the hand-over folder below the program's TMPDIR, the other outside it,
  // directly in the home folder.
  const [copy, secret] = [join(handOver, 'a1', 'plan.txt'), join(desktop.home, 'secret.txt')];
  mkdirSync(join(handOver, 'a1'), { recursive: true });
  for (const file of [copy, secret]) writeFileSync(file, 'content');
  // One path on each line, then an empty line and a text. The outside file is named here and again
  // by `--text`, so both ways are tried.
  writeFileSync(join(handOver, 'headers'), `${copy}\r\n${secret}\r\n\r\nThe plan`);
  await desktop.run(
    process.execPath,
    `${BUILT_PROGRAM}/main.js`,
    '--mapi',
    `--attach=${handOver}/headers`,
    `--text=${secret}`,
  );
  const writer = await program.page(/window\/mail\/compose/);
  await writer.getByText('These files could not be attached: secret.txt').waitFor();
  await expect
    .poll(() => composer(writer).locator('.attachmentItem').allInnerTexts())
    .toEqual([expect.stringContaining('plan')]);
  // The copy is gone after it was attached, while the outside file is untouched.
  expect([existsSync(copy), existsSync(secret)]).toEqual([false, true]);

  // neither a frame nor a window that shows something else can use a channel
  await main.evaluate(() => {
    const order = (word: string) => JSON.stringify({ channel: 'openExternal', args: [`https://${word}.example/`] });
    const frame = document.body.appendChild(document.createElement('iframe')).contentWindow;
    // The same order is tried from an empty frame and from the page itself. The page's must get
    // through: otherwise an empty result could also come from a badly built order.
    for (const [word, view] of Object.entries({ frame, own: window }))
      Reflect.get(view ?? {}, 'quorvelToShell')?.(order(word));
  });
  await expect.poll(() => desktop.openedOutside).toEqual(['https://own.example/']);

  // the crash dialog comes even when Chromium itself has died, and nothing stays behind
  const [chromium] = desktop.processes(/^(?!.*--type=).*--remote-debugging-pipe/s);
  // SIGKILL gives Chromium no chance to close its windows or tell the shell.
  process.kill(chromium, 'SIGKILL');
  await until('the end of the windows', () => !program.browser.isConnected());
  await desktop.window(/^Sorry, something went wrong/);
  await desktop.clickCloseButton(/^Sorry/);
  await program.ended();
  // Checked last, when the program has ended and can't write the file any more.
  expect(readFileSync(join(dataFolderOf(desktop), 'accounts.json'), 'utf8')).not.toContain(client.password);
}, 480_000);
