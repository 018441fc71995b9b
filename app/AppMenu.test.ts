import { expect, test } from 'vitest';
import { allItems, type ShownItem } from './platform/menus.ts';
import { TestShell } from './testShell.ts';

const RULED = ['Print…', 'Find', 'Reply', 'Delete', 'Logout'];
const enabledOf = (menu: ShownItem[]) =>
  RULED.filter((label) => allItems(menu).find((item) => item.label === label)?.enabled);
const keysOf = (menu: ShownItem[], label: string) => allItems(menu).find((item) => item.label === label)?.accelerator;

test.each([
  ['mail', undefined, 1, RULED],
  ['mail', undefined, 2, ['Find', 'Delete', 'Logout']],
  ['calendar', undefined, 1, ['Print…', 'Find', 'Logout']],
  ['settings', undefined, 1, ['Logout']],
  ['', 'MailPreview-1', 1, ['Reply', 'Delete', 'Logout']],
  ['', undefined, 1, ['Find', 'Logout']],
])('module "%s" in window %s with %i selected enables %j', async (module, window, count, enabled) => {
  const shell = await TestShell.start();
  await shell.logIn();
  await shell.main.send('setCurrentModule', module, window, false);
  await shell.main.send('menu.mailListSelectionChange', Array(count).fill('id'));
  expect(enabledOf(await shell.menu())).toEqual(enabled);
});

test('a shortcut follows the state, and goes to the window that it was pressed in', async () => {
  const shell = await TestShell.start();
  const [main, child] = [shell.main, shell.openChild()];
  await main.send('menu.shortcut', 'Ctrl+1');
  await shell.logIn();
  await main.send('menu.setImEnabled', false);
  for (const keys of ['Ctrl+2', 'Ctrl+6', 'Ctrl+R']) await main.send('menu.shortcut', keys);
  expect([main.got('switchModule'), main.got('messageAction')]).toEqual([['calendar'], []]);

  await child.send('menu.setMenuByWindow', 'MailPreview-1', true);
  expect(keysOf(await shell.menu(), 'New Email')).toBe('Ctrl+N');
  await child.send('menu.setMenuByWindow', 'MailPreview-1', false);
  await child.send('menu.mailListSelectionChange', ['id']);
  for (const keys of ['Ctrl+N', 'Ctrl+Shift+R']) await child.send('menu.shortcut', keys);
  expect([main.got('newItem'), child.got('messageAction')]).toEqual([[], ['btnReplyAll']]);
});

test('a server that is back restores the last reported login state', async () => {
  const shell = await TestShell.start();
  const { main } = shell;
  const child = shell.openChild();
  await main.send('connectionStatus', false);
  await shell.choose('File', 'Logout');
  await child.send('connectionStatus', true);
  expect(enabledOf(await shell.menu())).toEqual([]);
  await shell.logIn();
  await main.send('connectionStatus', false);
  await main.send('connectionStatus', true);
  await shell.choose('File', 'Logout');
  expect(main.got('logout')).toEqual([true, false]);
  expect(child.got('setOffline')).toEqual([true, false, true, false]);
});

test.each([
  ['linux', ['File', 'Edit', 'View', 'Email', 'Window', 'Developer', 'Tools', 'Help'], 'Ctrl+Shift+F'],
  ['darwin', ['Quorvel', 'File', 'Edit', 'View', 'Email', 'Developer', 'Window', 'Help'], 'Shift+Cmd+F'],
] as const)('%s has its own menus, and no shortcut twice', async (os, labels, forward) => {
  const menu = await (await TestShell.start({ os, config: { debug: true } })).menu();
  const keys = allItems(menu).flatMap(({ accelerator }) => accelerator ?? []);
  expect([menu.map(({ label }) => label), keysOf(menu, 'Forward')]).toEqual([labels, forward]);
  expect(new Set(keys).size).toBe(keys.length);
});

test.each([
  ['de-DE', undefined, 'Über Quorvel'],
  ['en-US', 'de', 'Über Quorvel'],
  ['de-DE', 'default', 'Über Quorvel'],
  ['de-DE', 'fi', 'About Quorvel'],
  ['en-US', '..', 'About Quorvel'],
])('with the locale %s and the choice %s the menu says "%s"', async (locale, choice, label) => {
  const table = 'dedov.lib.translation = {"t_currentLanguage":"de","menu":{"About %1":"Über %1"}};';
  const files = { 'app/web/webmail/translations/de.js': table, 'app/web/webmail/translations/...js': table };
  const shell = await TestShell.start({ locale, files });
  if (choice) await shell.main.send('setLanguage', choice, '');
  expect((await shell.menu()).at(-1)?.submenu?.at(-1)?.label).toBe(label);
});

test.each([
  ['available', 'im-available.png', ['Online']],
  ['invisible', 'im-offline.png', ['Offline']],
  ['asleep', 'badge-32.png', []],
])('the tray shows the status "%s" as %s', async (status, image, checked) => {
  const { main, platform } = await TestShell.start();
  await main.send('menu.setCurrentImStatus', status);
  expect(platform.tray?.image).toBe(image);
  expect(allItems(platform.tray?.menu ?? []).flatMap((item) => (item.checked ? item.label : []))).toEqual(checked);
});

test('macOS has a dock menu in place of the tray', async () => {
  const shell = await TestShell.start({ os: 'darwin' });
  const { main, platform } = shell;
  await shell.logIn();
  allItems(platform.dockMenu)
    .find(({ label }) => label === 'Online')
    ?.click?.(undefined);
  await main.send('menu.setImEnabled', false);
  expect([platform.tray, main.got('setImStatus'), platform.dockMenu.at(-1)?.label]).toEqual([
    undefined,
    ['online'],
    'New Note',
  ]);
});
