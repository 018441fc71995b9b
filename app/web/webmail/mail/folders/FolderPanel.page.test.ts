/*
 * Drives the folder panel as a user would and compares what the rows show with what reaches the
 * server. Each test gets a new controller and then a new panel, and both are taken down
 * afterwards. The usual path is to set the server's answer, act through menus, typing and keys,
 * let some time pass, and then check names, selection, events and sent calls. Many expectations
 * are `TREE` with a few rows exchanged, so a change to the folders of `TestPanel` concerns nearly
 * the whole suite.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { noteKey } from '../../../ui/typing.ts';
import { folder } from '../../common/folders/data/fakeFolders.ts';
import { GlobalDialogsController } from '../../common/folders/panel/GlobalDialogsController.ts';
import { OWN, TestPanel } from './testPanel.ts';

let screen: TestPanel;
let controller: GlobalDialogsController;
beforeEach(async () => {
  controller = new GlobalDialogsController();
  controller.init();
  screen = await TestPanel.start('older');
});
afterEach(() => {
  controller.destroy();
  screen.end();
});

/**
 * The rows at the start, from top to bottom. FOLDERS is a heading, and the user's own folders
 * follow from index 4, so `slice(0, 5)` keeps everything up to and including Apples.
 */
const TREE = ['Inbox', 'In Inbox', 'Trash', 'FOLDERS', 'Apples', 'Pears'];
const made = () => ({ result: [{ inputIndex: 0, id: 'made', watermark: 1 }] });

test('a new folder is named in its row, and created once', async () => {
  // `isNewFolder` is read inside the listener, because it is true only while the event is raised.
  // At the end of the test the same folder has it set to false.
  const created = vi.fn();
  screen.panel.on('foldercreated', (folder) => created(folder.id, folder.isNewFolder));
  screen.server.on('Folders.create', made);
  screen.row('FOLDERS').querySelector<HTMLElement>('.addIcon')?.click();
  expect([screen.names[4], screen.input.value]).toEqual(['New Folder', 'New Folder']);
  expect(screen.node('New Folder').isSelectable()).toBe(false);
  screen.type(' Cherries ', 'Enter');
  await screen.pass(10);
  // The blanks typed around the name are gone, and there is a single call although the field was
  // both confirmed and closed.
  expect(screen.sent).toEqual([
    ['Folders.create', { folders: [expect.objectContaining({ id: '', name: 'Cherries', parentId: '' })] }],
  ]);
  expect(created.mock.calls).toEqual([['made', true]]);
  expect(screen.node('Cherries')).toMatchObject({ id: 'made', folder: { isNewFolder: false } });
  // Once created, the folder leaves the top of the list for its place in the alphabet, between
  // Apples and Pears.
  expect(screen.names).toEqual([...TREE.slice(0, 5), 'Cherries', 'Pears']);
});

test.each([
  ['FOLDERS', 'New Folder', 'Folders.create'],
  ['Apples', 'Rename', 'Folders.set'],
] as const)('a refused name opens again: %s, %s', async (name, command, method) => {
  screen.refuse(method);
  screen.menu(name, command);
  screen.type('Pears', 'Enter');
  // The typed name shows before the server has answered. Renaming Apples gives two rows called
  // Pears, while a new folder still stands above Apples, because it isn't sorted in before it is
  // created.
  expect(screen.names.slice(4, 6)).toEqual(['Pears', command === 'Rename' ? 'Pears' : 'Apples']);
  await screen.pass(0);
  expect(screen.message).toBe('Taken.');
  screen.menu('Trash'); // another folder's menu makes no difference to the name that is mended
  screen.answer('OK');
  await screen.pass(100);
  // The field opens with the refused name, not the former one, so that the user can mend it.
  expect([screen.isNaming, screen.input.value]).toEqual([true, 'Pears']);
  screen.press('Escape');
  // Escape gives up both kinds of edit: the new row disappears and the renamed one is Apples
  // again, so one expectation fits both cases.
  expect([screen.isNaming, screen.names]).toEqual([false, TREE]);
});

test('a folder that can never be renamed has its name back without a second try', async () => {
  screen.own.push(folder('Outbox', 1));
  await screen.folders.reload();
  // With this code the field stays closed after the message, unlike the refusals without a code in
  // the other tests.
  screen.refuse('Folders.set', 1003);
  screen.menu('Outbox', 'Rename');
  screen.type('Basket', 'Enter');
  await screen.pass(0);
  screen.answer('OK');
  // The same wait after which the field is open again in the test above, so a second try would
  // show here.
  await screen.pass(100);
  expect([screen.isNaming, screen.names.includes('Outbox')]).toEqual([false, true]);
});

test('a name that no folder can have never leaves the field', async () => {
  screen.menu('Apples', 'Rename');
  screen.type('  ', 'Enter');
  expect(screen.message).toBe('The folder name cannot be empty');
  screen.answer('OK');
  await screen.pass(100);
  expect([screen.isNaming, document.activeElement === screen.input]).toEqual([true, true]);
  screen.type(' Apples ', 'Enter'); // the name that it has
  await screen.pass(200);
  // Nothing was sent at all: the blank name was stopped in the field, and the unchanged one needs
  // no call.
  expect([screen.isNaming, screen.sent]).toEqual([false, []]);
});

test('one more folder waits until the name before is saved, and Esc drops it', async () => {
  const answer = async () => {
    // The request is answered by hand, so the test decides how long the first folder remains
    // unsaved.
    screen.server.requests.findLast(({ method }) => method === 'Folders.create')?.answer(made());
    await screen.pass(0);
  };
  screen.menu('FOLDERS', 'New Folder');
  screen.type('First', 'Enter');
  screen.menu('Apples', 'New Folder');
  // Only the latest request is kept: the field opens below Pears later, and the one for Apples is
  // forgotten.
  screen.menu('Pears', 'New Folder');
  expect(screen.isNaming).toBe(false);
  await answer();
  await screen.pass(150);
  expect(screen.isNaming).toBe(true);
  expect(screen.node('New Folder').parentNode?.name).toBe('Pears');
  screen.press('Escape');
  // A long wait, to show that after Escape the replaced request for Apples doesn't come up either.
  await screen.pass(1000);
  expect([screen.isNaming, screen.names.includes('New Folder')]).toEqual([false, false]);
});

test('another name can be edited once the one before is settled, also by leaving it as it was', async () => {
  screen.refuse('Folders.set');
  screen.menu('Apples', 'Rename');
  screen.type('Plums', 'Enter');
  screen.menu('Pears', 'Rename');
  expect(screen.isNaming).toBe(false);
  await screen.pass(0);
  screen.answer('OK');
  await screen.pass(100);
  // The refused name goes first; Pears has to wait until it is settled.
  expect(screen.input.value).toBe('Plums');
  // Apples is the name the folder had before, so there is nothing to save, and the field for Pears
  // opens at once without any time passing.
  screen.type('Apples', 'Enter');
  expect(screen.input.value).toBe('Pears');
});

test.each([
  ['presses a mail', () => document.body.dispatchEvent(new PointerEvent('pointerdown'))],
  [
    'types in a frame',
    () => {
      const text = document.createElement('input'); // outside the page, which doesn't hear of its keys
      text.addEventListener('keydown', noteKey);
      text.dispatchEvent(new KeyboardEvent('keydown', { key: 'a' }));
    },
  ],
])('a name that has waited takes no keys from who %s meanwhile', async (_, goOn) => {
  screen.menu('Apples', 'Rename');
  screen.type('Plums', 'Enter');
  screen.menu('Pears', 'Rename');
  // This falls into the time in which Pears waits for Plums to be saved. The save still goes
  // through, but the waiting field is dropped, as it would catch keys meant for something else.
  goOn();
  await screen.pass(5000);
  expect([screen.names.includes('Plums'), screen.isNaming]).toEqual([true, false]);
});

test('what others change waits for the end of a name, and the selection stays', async () => {
  const selected = vi.fn();
  // Selected before the listener is added, so `selected` counts only what the reloads cause.
  screen.panel.getSelectionModel().select(screen.node('Pears'));
  screen.panel.on('select', selected);
  screen.menu('Apples', 'Rename');
  screen.type('App');
  // Pears keeps its id and only changes its name, which is why it counts as the same folder and
  // stays selected as Plums without an event.
  screen.own = [...OWN().slice(0, -1), folder('Pears', 1, { name: 'Plums' }), folder('Nuts', 1)];
  await screen.folders.reload();
  expect([screen.names, screen.input.value]).toEqual([TREE, 'App']);
  screen.press('Escape');
  expect(screen.names).toEqual([...TREE.slice(0, 5), 'Nuts', 'Plums']);
  expect([screen.selected, selected.mock.calls]).toEqual([['Plums'], []]);

  // Now the selected folder itself is gone. Its neighbour Apples takes over, and this time one
  // event has to tell of it.
  screen.own = OWN().slice(0, -1);
  await screen.folders.reload();
  await screen.pass(0);
  expect([screen.selected, selected.mock.calls.length]).toEqual([['Apples'], 1]);
});

test('a load leaves the rows where the user has scrolled them', async () => {
  const view = screen.panel.getView();
  // The panel must be lower than its rows, or there would be nothing to scroll.
  screen.panel.el.style.height = '70px';
  await vi.waitFor(() => expect(view.el.clientHeight).toBe(70));
  view.setScrollTop(60);
  screen.own.push(folder('Nuts', 1));
  await screen.folders.reload();
  await screen.pass(100);
  // The selected Inbox is the first row, yet the reload must not scroll back up to it.
  expect([screen.selected, view.el.scrollTop]).toEqual([['Inbox'], 60]);
});

test('a renamed folder stays in sight, unless the user goes on with another one', async () => {
  const view = screen.panel.getView();
  screen.own.push(folder('Nuts', 1), folder('Olives', 1));
  await screen.folders.reload();
  screen.panel.el.style.height = '70px';
  await vi.waitFor(() => expect(view.el.clientHeight).toBe(70));
  view.scrollToRow(screen.node('Pears'));
  const { scrollTop } = view.el;
  screen.menu('Pears', 'Rename');
  screen.type('Almonds');
  // The press on Olives comes before the blur that saves the name, as with a real mouse. It tells
  // the panel that the user has moved on.
  screen.row('Olives').dispatchEvent(new MouseEvent('mousedown', { bubbles: true, button: 2 }));
  screen.input.blur();
  await screen.pass(10);
  // Almonds is sorted to the very top, but the view doesn't follow it there.
  expect([screen.node('Almonds').index, view.el.scrollTop]).toEqual([0, scrollTop]);
  screen.menu('Olives', 'Rename');
  screen.type('Anise', 'Enter');
  expect(screen.names).toContain('Anise');
  // Enter leaves the user with the renamed folder, so here the view scrolls up after Anise.
  expect(view.el.scrollTop).toBeLessThan(scrollTop);
});

test('menus and keys concern their own folder, and leave the selection alone', async () => {
  expect(screen.selected).toEqual(['Inbox']);
  expect(screen.menu('Pears')).toContain('Rename');
  expect(screen.row('Pears').classList.contains('ctxMenuOpened')).toBe(true);
  screen.panel.getContextMenu().hide();
  expect(screen.row('Pears').classList.contains('ctxMenuOpened')).toBe(false);

  // somebody else deletes the folder
  screen.menu('Pears');
  screen.own.pop();
  await screen.folders.reload();
  expect(screen.panel.getContextMenu().isOpen).toBe(false);
  // Focus and selection are set apart on purpose: F2 has to rename the focused Apples while Inbox
  // stays selected.
  screen.panel.getSelectionModel().setLastFocused(screen.node('Apples'));
  screen.press('F2', screen.panel.getView().el);
  expect([screen.input.value, screen.selected]).toEqual(['Apples', ['Inbox']]);
  screen.press('Escape');
  screen.panel.getSelectionModel().setLastFocused(screen.node('Inbox'));
  screen.press('F2', screen.panel.getView().el);
  // The Inbox can't be renamed, so the same key opens no field.
  expect(screen.isNaming).toBe(false);
});

test('a deleted folder goes to the trash, and from there for good', async () => {
  const deleted = vi.fn();
  screen.panel.on('folderdeleted', deleted);
  screen.server.on('Folders.moveByType', () => ({})).on('Folders.removeByType', () => ({}));
  screen.menu('Apples', 'Delete');
  expect(screen.message).toBe('Do you really want to delete Apples?');
  screen.answer('Cancel');
  await screen.pass(0);
  expect(screen.sent).toEqual([]);
  screen.panel.getSelectionModel().select(screen.node('Apples'));
  screen.own[6] = folder('Apples', 2);
  screen.menu('Apples', 'Delete');
  screen.answer('Delete');
  await screen.pass(0);
  // Apples is now hidden in the closed trash, so `moveToTrash` selects the nearest row instead.
  expect(screen.selected).toEqual(['Pears']);
  // Gone lies in the trash and has no row to open a menu on until the trash is expanded.
  screen.panel.store.expandNode(screen.node('Trash'));
  screen.menu('Gone', 'Delete');
  screen.answer('Delete');
  await screen.pass(0);
  // The first deletion is only a move, the second removes the folder. Calls of `Folders.set` are
  // left out, as they don't matter here.
  expect(screen.sent.filter(([method]) => method !== 'Folders.set')).toEqual([
    ['Folders.moveByType', { ids: ['Apples'], targetId: 'Trash' }],
    ['Folders.removeByType', { ids: ['Gone'] }],
  ]);
  expect(deleted.mock.calls).toEqual([['Apples'], ['Gone']]);
});

test('a folder that moves into a closed one stays in sight', async () => {
  const moving = screen.panel.moveFolder(screen.node('Apples').folder, screen.node('Pears').folder);
  await screen.pass(0);
  await moving;
  // Pears was closed, and without being expanded by `moveFolder` it would hide Apples. The child's
  // row follows its parent's.
  expect(screen.names.slice(-2)).toEqual(['Pears', 'Apples']);
});

test('a folder that the server keeps out of the trash is back in its place, and nothing waits', async () => {
  screen.refuse('Folders.moveByType');
  void screen.panel.moveFolder(screen.node('Apples').folder, screen.node('Trash').folder);
  // The row goes before the server has answered, so a refusal has to bring it back.
  expect(screen.names).not.toContain('Apples');
  await screen.pass(1000);
  expect(screen.names).toEqual(TREE);
  // `moveToTrash` reports a refusal by returning false, so `moveFolder` still reaches the line
  // that takes the mask away.
  expect(screen.panel.el.querySelector('.mask')).toBeNull();
});
