import { describe, expect, test } from 'vitest';
import { QUIT_DELAY } from './QuitSequence.ts';
import { settle, TestShell } from './testShell.ts';

const [MINUTE, HOUR] = [60_000, 3_600_000];
const accounts = { serverVersion: '9.1&x=1' };
const UPDATE = { version: '2.0.0.1', notes: 'New' };

describe('automatic checks', () => {
  test('wait for the version of the server, and go on after one that throws', async () => {
    const shell = await TestShell.start({ os: 'win32', config: { instanceGuid: 'g', updateChannel: 'early birds' } });
    const { checkForUpdates } = shell.facility;
    await shell.wait(3 * MINUTE);
    await shell.main.send('setServerVersion', '9.1');
    checkForUpdates.mockImplementationOnce(() => {
      throw new Error('No https');
    });
    await shell.wait(MINUTE + HOUR);
    const query =
      'server=9.1&client=1.2.3.4&target=win32-x64&channel=early%20birds&previousChannel=&instanceGuid=g&userGuid=NA';
    expect(checkForUpdates.mock.calls).toEqual(
      Array(2).fill([`https://update.example/quorvel/client/latest?${query}`, { allowsLower: false }]),
    );
  });

  test.each([
    ['linux', {}],
    ['win32', { updateAllowed: false }],
  ] as const)('never run on %s with %j', async (os, config) => {
    const shell = await TestShell.start({ os, config, accounts });
    await shell.main.send('setUpdateChannel', 'beta');
    await shell.wait(2 * HOUR);
    expect(shell.facility.checkForUpdates).not.toHaveBeenCalled();
  });

  test('announce a version once, and rest while the announcement stands', async () => {
    const shell = await TestShell.start({ os: 'darwin', accounts });
    const { facility, main } = shell;
    await main.send('setUpdateChannel', 'beta');
    await shell.wait(0);
    expect(facility.checkForUpdates).toHaveBeenCalledWith(expect.stringContaining('server=9.1%26x%3D1&'), {
      allowsLower: true,
    });
    facility.emit('downloaded', UPDATE);
    await shell.wait(2 * HOUR);
    expect(facility.checkForUpdates).toHaveBeenCalledOnce();
    await main.send('updateNotificationHidden');
    await shell.wait(HOUR);
    facility.emit('downloaded', UPDATE);
    expect(main.got('updateAvailable')).toEqual([{ currentAvailableVersion: '2.0.0.1', releaseNotes: 'New' }]);
    expect(main.got('alreadyDownloaded')).toHaveLength(1);
  });
});

test('a manual check tells "no update" from a failure, and a draft postpones the restart', async () => {
  const shell = await TestShell.start({ accounts });
  const { facility, platform } = shell;
  await shell.choose('Help', 'Check for updates…');
  const dialog = platform.windows[1];
  const outcomes = [
    () => facility.emit('notAvailable'),
    () => facility.emit('failed', new Error('Altered'), 'updateFailed'),
    () => facility.emit('downloaded', UPDATE),
  ];
  const steps = [];
  for (const end of outcomes) {
    await dialog.send('dialogAnswer', 'retry');
    end();
    steps.push(Object(dialog.got('setDialogState').at(-1)).step);
  }
  expect(steps).toEqual(['updateNotAvailable', 'updateFailed', 'done']);

  const draft = shell.openChild();
  draft.mayClose = false;
  await dialog.send('dialogAnswer', 'restart');
  await draft.send('closeCanceled');
  await shell.wait(QUIT_DELAY);
  expect(facility.install).not.toHaveBeenCalled();
  draft.mayClose = true;
  await shell.main.send('restartWithUpdate');
  await shell.wait(QUIT_DELAY);
  expect([facility.install.mock.calls.length, platform.exit.mock.calls]).toEqual([1, [[{ relaunch: true }]]]);
});

describe('on Windows', () => {
  const files = { 'Update.exe': '', 'app.ico': '', 'app/resources/extensions/mapiDll/registerClient.cmd': '' };
  const actionsOf = ({ platform }: TestShell) => [
    ...platform.programs.run.mock.calls.map(([command]) => /cmd" (\w+)/.exec(command)?.[1]),
    ...platform.programs.start.mock.calls.map(([, args]) => args.join(' ')),
  ];

  test.each([
    [
      '--squirrel-install',
      true,
      ['install', '--createShortcut Quorvel.exe'],
      { installHookVersion: '1.2.3.4', shownSetAsDefault: true },
    ],
    [
      '--squirrel-updated',
      false,
      ['install', '--createShortcut Quorvel.exe'],
      { installHookVersion: 'old', shownSetAsDefault: true },
    ],
    ['--squirrel-uninstall', true, ['uninstall', '--removeShortcut Quorvel.exe'], { shownSetAsDefault: false }],
  ])('the hook %s (script succeeds: %s) runs %j and starts nothing', async (hook, succeeds, actions, config) => {
    const shell = new TestShell({
      os: 'win32',
      argv: ['quorvel', hook],
      files,
      config: { installHookVersion: 'old', shownSetAsDefault: true },
    });
    if (!succeeds) shell.platform.programs.run.mockRejectedValue(new Error('Exit code 1'));
    await shell.run();
    expect([actionsOf(shell), shell.config]).toEqual([actions, config]);
    expect(shell.platform.requestSingleInstanceLock).not.toHaveBeenCalled();
  });

  test("a start repeats the hook's work, and offers to become the default client until that has worked", async () => {
    const shell = await TestShell.start({ os: 'win32', files });
    const { main, platform } = shell;
    expect(shell.config.installHookVersion).toBe('1.2.3.4');
    await shell.openChild().send('webInitialized');
    for (const succeeds of [false, true, true]) {
      await main.send('webInitialized');
      await shell.wait(100);
      if (shell.config.shownSetAsDefault) break;
      if (!succeeds) platform.programs.run.mockRejectedValueOnce(new Error('Exit code 1'));
      await main.send('registerAsDefault', true);
      await shell.wait(1000);
    }
    await settle();
    expect(main.got('showDefaultAppNotification')).toHaveLength(2);
    expect(actionsOf(shell).slice(1, -1)).toEqual(['isregistered', 'register', 'isregistered', 'register']);
  });
});
