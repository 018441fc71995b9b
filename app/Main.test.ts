/*
 * Drives the shell on a fake platform and checks what a user or a page would notice: how it
 * starts, where the main window goes, what holds up quitting, and which messages are obeyed. The
 * tests play the system by emitting platform and window events, and play a page by sending
 * messages from its window. They then let pending work settle, or wait out a delay, before they
 * look at windows, config, log and calls to the platform.
 */
import { describe, expect, test } from 'vitest';
import { OWN_ORIGIN, PAGES } from './pages.ts';
import { QUIT_DELAY } from './QuitSequence.ts';
import { RemoteDebugging } from './RemoteDebugging.ts';
import { settle, TestShell } from './testShell.ts';
import { ANSWER_TIMEOUT } from './windows/WindowManager.ts';

const ACCOUNT = { server: 'mail.example', port: 443, username: 'anna' };

describe('the start', () => {
  // The section belongs to the instance that is running, so a second one has to exit before
  // Main.run reaches config.remove. Its config must come out unchanged and no window may open.
  test('only the primary instance clears the section of the last run', async () => {
    const config = { runtimeConfig: { lastAvailableVersion: '2.0' } };
    const second = new TestShell({ config });
    second.platform.requestSingleInstanceLock.mockResolvedValue(false);
    await second.run();
    expect([second.config, second.platform.windows]).toEqual([config, []]);
    expect(second.platform.exit).toHaveBeenCalled();
    expect((await TestShell.start({ config })).config).not.toHaveProperty('runtimeConfig');
  });

  // The switch --dev counts only when the program is not installed, while a plain port number also
  // works when it is. A mail link among the arguments rules out a port in both spellings, and so
  // does further text after the number.
  test.each([
    [['--dev'], false, '8315'],
    [['--dev'], true, null],
    [[], false, null],
    [['--remote-debugging-port=0'], true, '0'],
    [['--remote-debugging-port=1 --renderer-cmd-prefix=x'], true, null],
    [['MAILTO:a', '--remote-debugging-port=9222'], true, null],
    [['-mailto', 'a', '--dev'], false, null],
  ])('the arguments %j (installed: %s) open the debugging port %s', (args, isPackaged, port) => {
    expect(RemoteDebugging.apply({ argv: ['quorvel', ...args], isPackaged }).port).toBe(port);
  });

  test('a start page that does not start is loaded again twice', async () => {
    const { main } = await TestShell.start();
    main.hasStarted = false;
    // Three loads of the start page may cause two reloads but not a third; without that limit a
    // page that is broken for good would reload for ever.
    for (const path of [PAGES.login, PAGES.start, PAGES.start, PAGES.start]) {
      main.emit('load', OWN_ORIGIN + path);
      await settle();
    }
    expect(main.reload).toHaveBeenCalledTimes(2);
  });
});

describe('the main window', () => {
  // Lies to the right of the first screen, so the saved x of 2000 is visible only while this
  // monitor is connected.
  const SECOND = { x: 1920, y: 0, width: 1920, height: 1080 };
  // Without a usable position the window is centred: (1920 - 1280) / 2 = 320 and (1080 - 700) / 2
  // = 190, or 260 and 140 for 1400 by 800. A size of 4000 by 3000 is cut to the screen, which
  // leaves 0 and 0.
  test.each([
    ['nothing saved', {}, undefined, [320, 190, 1280, 700]],
    ['a saved place', { windowSize: [1400, 800], windowPosition: [2000, 50] }, SECOND, [2000, 50, 1400, 800]],
    [
      'a monitor that has gone',
      { windowSize: [1400, 800], windowPosition: [2000, 50] },
      undefined,
      [260, 140, 1400, 800],
    ],
    ['a size beyond the screen', { windowSize: [4000, 3000], windowPosition: 'left' }, undefined, [0, 0, 1920, 1080]],
  ])('is placed with %s', async (_, config, second, bounds) => {
    const screens = [{ ...SECOND, x: 0 }, ...(second ? [second] : [])];
    const { x, y, width, height } = (await TestShell.start({ config, screens })).main.bounds;
    expect([x, y, width, height]).toEqual(bounds);
  });

  test('never has to be larger than a small screen', async () => {
    const { main } = await TestShell.start({ screens: [{ x: 0, y: 0, width: 1024, height: 768 }] });
    // The minimum width may not exceed the screen's 1024, and a height of 700 fits within 768.
    expect(main.minimumSize).toEqual({ width: 1024, height: 700 });
  });

  test('hides unasked, keeps its bounds while maximised, and comes back at a second start', async () => {
    const shell = await TestShell.start({ config: { windowSize: [1400, 800], windowPosition: [5, 6] } });
    const { main, platform } = shell;
    // Needed for the mail link below: while a sign-in is due, a mail link would show the main
    // window.
    await shell.logIn();
    // The page would refuse to close, yet hiding must not even ask it. The full-screen bounds must
    // not replace the saved size and place, which are those to return to after maximising.
    Object.assign(main, { state: 'maximized', bounds: platform.screens[0], mayClose: false });
    await main.send('closeRequested');
    expect([main.isVisible, main.got('mayClose')]).toEqual([false, []]);
    expect(shell.config).toMatchObject({ windowMaximized: true, windowSize: [1400, 800], windowPosition: [5, 6] });

    // A mail gets its own window, so this start leaves the main one hidden; the start without
    // arguments brings it back.
    platform.emit('secondInstance', ['quorvel', 'mailto:a']);
    await settle();
    expect(main.isVisible).toBe(false);
    platform.emit('secondInstance', ['quorvel']);
    await settle();
    expect(main.isVisible).toBe(true);
  });

  test('stays when its page has refused a reload by key', async () => {
    const { main } = await TestShell.start();
    // Covers a single close request: the first belongs to the refused reload and leaves the window
    // alone, the second hides it as usual.
    main.isReloadingByKey = true;
    await main.send('closeRequested');
    expect(main.isVisible).toBe(true);
    await main.send('closeRequested');
    expect(main.isVisible).toBe(false);
  });

  test('on Windows shows the last count on its button again', async () => {
    const { main, platform } = await TestShell.start({ os: 'win32' });
    await main.send('AppEventBus', { type: 'dockBadge/setOverlayIcon', count: 25 });
    // Emptied by hand, so the last check passes only if showing the window sets the image again. A
    // count of 25 uses the image named overlay10.
    main.overlay = undefined;
    platform.tray?.emit('click');
    await settle();
    expect(main.overlay).toMatch(/overlay10\.ico$/);
  });
});

describe('quitting', () => {
  test('waits for every window with unsaved work, the main one last', async () => {
    const shell = await TestShell.start();
    const { main, platform } = shell;
    const [attachment, draft] = [shell.openChild('/webmail/api/download/a.pdf'), shell.openChild()];
    draft.mayClose = main.mayClose = false;
    // Hides the main window, so that its return during the second quit can be seen.
    await main.send('closeRequested');

    await shell.chooseInTray('Quit');
    // A refusal has no time limit: even after ten timeouts the draft is open, and the main window
    // has not been asked.
    await shell.wait(10 * ANSWER_TIMEOUT);
    expect([attachment.isClosed, draft.isClosed, main.got('mayClose')]).toEqual([true, false, []]);
    // Ends this quit. The draft's later closing must not take it up again, so the main window is
    // still not asked.
    await draft.send('closeCanceled');
    await draft.send('closeWindow'); // later, and of its own accord
    expect(main.got('mayClose')).toEqual([]);

    await shell.chooseInTray('Quit');
    expect(main.isVisible).toBe(true);
    // Closing one editor only leads to the next question. As mayClose is still false, the program
    // has to stay.
    await main.send('closeWindow'); // one editor is done, another one asks
    await shell.wait(QUIT_DELAY);
    expect([main.isVisible, platform.exit.mock.calls]).toEqual([true, []]);
    main.mayClose = true;
    await main.send('closeWindow');
    await shell.wait(QUIT_DELAY);
    expect([main.isClosed, platform.exit.mock.calls]).toEqual([true, [[{ relaunch: false }]]]);
  });

  test('waits for the answer to a question about a file, unless nobody can answer it', async () => {
    const shell = await TestShell.start();
    const [drawing, printed] = [shell.openChild('/webmail/api/download/a.pdf'), shell.openChild()];
    // Hidden, but with a question to put, so quitting has to show this window for the user to
    // answer.
    Object.assign(drawing, { mayClose: false, isVisible: false });
    // No page of the program is loaded here, so nobody could answer, and the window is closed
    // despite its refusal.
    Object.assign(printed, { mayClose: false, url: 'about:blank' });
    await shell.chooseInTray('Quit');
    await shell.wait(10 * ANSWER_TIMEOUT);
    expect([printed.isClosed, drawing.isClosed, drawing.isVisible]).toEqual([true, false, true]);
    // The user's choice to stay calls off the whole quit, not just the closing of this window.
    drawing.emit('stay');
    await shell.wait(QUIT_DELAY);
    expect(shell.platform.exit).not.toHaveBeenCalled();
    await shell.chooseInTray('Quit');
    // A window that goes away counts as an answer too, and the second quit continues.
    await drawing.destroy(); // the user leaves it
    await shell.wait(QUIT_DELAY);
    expect(shell.platform.exit).toHaveBeenCalled();
  });

  test('is not blocked by a page that hangs', async () => {
    const shell = await TestShell.start();
    // Never settles, unlike a refusal. A missing answer is waited for only until ANSWER_TIMEOUT,
    // after which the quit goes on.
    shell.openChild().mayClose = new Promise(() => undefined);
    await shell.chooseInTray('Quit');
    await shell.wait(ANSWER_TIMEOUT);
    await shell.wait(QUIT_DELAY);
    expect(shell.platform.exit).toHaveBeenCalled();
  });

  test('after a crash restarts only at the wish of the user', async () => {
    const asked = await TestShell.start();
    asked.platform.emit('uncaughtError', new Error('Boom'));
    await settle();
    // Had this answer been taken, the exit below would show relaunch: false.
    await asked.main.send('quitProcess', false); // no page but the dialog's may answer
    await asked.platform.windows[1].send('quitProcess', true);
    expect(asked.platform.exit.mock.calls).toEqual([[{ relaunch: true }]]);

    const broken = await TestShell.start();
    // Set after the start, so it is the crash dialog that fails to open. The program must still
    // exit, and without a restart.
    broken.platform.openWindow.mockRejectedValue(new Error('No window'));
    broken.platform.emit('uncaughtError', new Error('Boom'));
    await settle();
    expect(broken.platform.exit.mock.calls).toEqual([[{ relaunch: false }]]);
  });
});

describe('the channels', () => {
  test('a password goes to the client of its own account only, and never into the log', async () => {
    const shell = await TestShell.start({ accounts: ACCOUNT });
    const { main, platform } = shell;
    const login = { account: 'login' } as const;
    await main.send('password-store-set', { ...login, password: 'quince' });
    expect(await main.send('password-store-get', login)).toEqual({ password: 'quince' });

    // The first path ends like a page's file name but is a download; the second is a page of the
    // program that has no right to this channel. Neither may get an answer.
    for (const path of ['/webmail/api/download/index.html', PAGES.about]) {
      expect(await shell.openChild(path).send('password-store-get', login)).toBeUndefined();
    }
    expect(await main.sendUnchecked('password-store-get', { account: 'bank', service: 'Other' })).toBeUndefined();
    // Refused because the main window is not at the login page; the same channel works once its
    // url is changed below.
    expect(await main.send('setAccount', { server: 'evil.example', username: 'anna' })).toBeUndefined();

    main.url = OWN_ORIGIN + PAGES.login;
    await main.send('setAccount', { server: 'mail.example', username: 'anna' });
    // The account has port 443, so a server named without a port is the same one, and password and
    // site data stay. Port 8443 makes it another server, and both are cleared.
    expect([platform.stored.size, main.clearSiteData.mock.calls]).toEqual([1, []]);
    await main.send('setAccount', { server: 'mail.example:8443', username: 'anna' });
    expect([platform.stored.size, main.clearSiteData.mock.calls]).toEqual([0, [['storage']]]);
    expect(shell.log).not.toContain('quince');
  });

  test('a store that fails is one without passwords', async () => {
    const { main, platform } = await TestShell.start({ accounts: ACCOUNT });
    const fail = () => Promise.reject(new Error('No store'));
    // IpcEvents replies only when a handler's promise is fulfilled. A rejection let through would
    // leave the page without an answer, so both channels must turn it into a normal result.
    Object.assign(platform.passwords, { get: fail, set: fail });
    expect(await main.send('password-store-set', { account: 'login', password: 'a' })).toEqual({ success: false });
    expect(await main.send('password-store-get', { account: 'login' })).toEqual({ password: '' });
  });

  // An address at the program's own origin is moved to the mail server. The double slash must stay
  // part of the path; resolved as a relative address it would name another host. Phone numbers may
  // have separators and an extension, but no star or hash codes and no quotes. Other schemes and
  // plain text open nothing.
  test.each([
    ['https://site.example/a?b', ['https://site.example/a?b']],
    [`${OWN_ORIGIN}//evil.example/help`, ['https://mail.example//evil.example/help']],
    ['tel:+47 (55) 00-12%2034;ext=5', ['tel:+47 (55) 00-12%2034;ext=5']],
    ['tel:*21*0900#', []],
    ['tel:1" --run', []],
    ['file:///etc/passwd', []],
    ['--help', []],
  ])('%s opens %j outside', async (address, opened) => {
    const { main, platform } = await TestShell.start({ accounts: ACCOUNT });
    await main.send('openExternal', address);
    // Joins the arguments of all calls, so an empty list means that no program was started.
    expect(platform.programs.open.mock.calls.flat()).toEqual(opened);
  });
});
