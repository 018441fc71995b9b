/*
 * Checks the way of a mail request from a mail link, program arguments or MAPI hand-over files to
 * the page that composes it. The first tests call the parsing functions directly. The later ones
 * run a `TestShell`, emit platform events such as `secondInstance`, and compare the messages that
 * the main window's page received. The signals `webInitialized` and `messageSendingReady` decide
 * when queued requests may arrive.
 */
import { existsSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mailLinkOf } from './desktop/client/mailLink.ts';
import { settle, TestShell, temporaryFolder } from './testShell.ts';
import { parseMailto } from './utils/composeRecords.ts';

// Repeated recipients add up, while the first subject that isn't empty wins. Bodies stay encoded.
// Unknown names such as `attachments` are dropped, so a link can't attach local files.
test.each([
  [
    'mailto:anna?subject=Hi&cc=ben,carl&body=x%20y',
    { to: ['anna'], subject: 'Hi', cc: ['ben', 'carl'], body: 'x%20y' },
  ],
  ['mailto:anna?to=ben&to=carl', { to: ['anna', 'ben', 'carl'] }],
  ['mailto:?subject=&subject=One&subject=Two', { to: [''], subject: 'One' }],
  ['MAILTO:anna?Subject=Hi&body=Why?Because', { to: ['anna'], subject: 'Hi', body: 'Why?Because' }],
  ['mailto:leave-anna=north@list.example', { to: ['leave-anna=north@list.example'] }],
  ['mailto:anna?attachments=/etc/passwd&attachmentCopies=/etc/passwd', { to: ['anna'] }],
  ['mailto:x=1', undefined],
  ['anna', undefined],
])('reads %s', (address, mail) => expect(parseMailto(address)).toEqual(mail));

test('the page drops empty recipients and survives broken codes', () => {
  const link = mailLinkOf({ to: ['', 'a%40b', ' c'], subject: '100% %C3%A9 %FF & \ud800' });
  expect(Object.fromEntries(new URL(link).searchParams)).toEqual({ to: 'a@b, c', subject: '100% é \ufffd & \ufffd' });
});

test('requests wait for the client, in their order, also across a reload', async () => {
  const shell = new TestShell({ argv: ['quorvel', 'mailto:own'] });
  const started = shell.run();
  await vi.waitFor(() => expect(shell.platform.requestSingleInstanceLock).toHaveBeenCalled());
  // The same link comes in two forms but is expected once, because a waiting address isn't queued
  // twice. `--mapi` without files asks for an empty mail.
  for (const args of [['-mailto', 'mailto:early'], ['mailto:early'], ['--mapi']]) {
    shell.platform.emit('secondInstance', ['quorvel', ...args]);
  }
  await started;
  const { main } = shell;
  // `splice` empties the record, so a call sees just what has come since the call before.
  const requests = () =>
    main.received
      .splice(0)
      .filter(({ channel = '' }) => /compose|newItem/i.test(channel))
      .map(({ args }) => args[0]);
  await main.send('webInitialized');
  expect(requests()).toEqual([]);
  await main.send('messageSendingReady');
  // The leading `true` is the cold-start message, sent once ahead of the first mail and not before
  // the second.
  expect(requests()).toEqual([true, { to: ['own'] }, { to: ['early'] }, 'mail']);

  // Navigation ends the page's readiness, so the late link waits for the new login and counts as a
  // cold start again.
  main.emit('navigate', main.url);
  shell.platform.emit('openUrl', 'mailto:late');
  await settle();
  expect(requests()).toEqual([]);
  await shell.logIn();
  expect(requests()).toEqual([true, { to: ['late'] }]);
  expect(shell.log).not.toMatch(/\b(?:own|early|late)\b/);
});

test('only files of the hand-over folder are read and deleted', async () => {
  const root = temporaryFolder();
  vi.stubEnv('TMP', root);
  onTestFinished(() => void vi.unstubAllEnvs());
  const inFolder = (name: string) => join(root, 'QuorvelDesktopApp', name);
  const [secret, copy, unannounced] = [join(root, 'secret'), inFolder('1/a b.txt'), inFolder('1/other.txt')];
  mkdirSync(inFolder('1'), { recursive: true });
  for (const file of [secret, copy, unannounced, inFolder('body')]) writeFileSync(file, 'Dear Ben');
  // These links lie inside the folder but lead to the file outside it, so a check of the path's
  // text alone would accept them.
  for (const link of ['link', '1/link']) symlinkSync(secret, inFolder(link));
  // The attachment paths come first, one a line, then two empty lines and the subject; what
  // follows the subject is left out.
  writeFileSync(inFolder('headers'), `${copy}\r\n${inFolder('1/link')}\r\n${secret}\r\n\r\n\r\nReport\r\nrest`);
  const shell = await TestShell.start();
  const { main, platform } = shell;
  await shell.logIn();

  for (const path of [secret, inFolder('../secret'), inFolder('link'), copy]) {
    platform.emit('secondInstance', ['quorvel', '--mapi', `--text=${path}`]);
  }
  platform.emit('secondInstance', [
    'quorvel',
    '--mapi',
    `--attach=${inFolder('headers')}`,
    `--text=${inFolder('body')}`,
  ]);
  await settle();
  // The four refused text files still lead to a new mail, an empty one.
  expect(main.got('newItem')).toHaveLength(4);
  expect(main.got('composeMail')).toMatchObject([
    { subject: 'Report', body: 'Dear%20Ben', attachments: [copy, inFolder('1/link'), secret].map(encodeURIComponent) },
  ]);

  // `secret` and `1/link` were announced but fail the folder check; `unannounced` lies in the
  // folder but no mail named it. Just `copy` meets both conditions.
  for (const path of [secret, inFolder('1/link'), unannounced, copy]) {
    expect(Boolean(await main.send('openAttachmentCopy', path))).toBe(path === copy);
    await main.send('removeAttachmentCopy', path);
  }
  const files = [secret, unannounced, copy, inFolder('body'), inFolder('headers')];
  expect(files.map(existsSync)).toEqual([true, true, false, false, false]);
});
