/*
 * Picks folder commands from the menu of a test panel, and checks the dialogs, the requests and
 * what the tree shows afterwards. Each test starts with newly registered controllers and a panel
 * in the newer look; the one about moving mails replaces it by the older look. Dialogs and actions
 * are loaded on demand, so tests wait with `opened` or `begun` before they go on, and use
 * `screen.pass` to let answers take effect. The server's answers are either set up by method
 * beforehand or given by hand to the last request.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { query } from '../../../../ui/query.ts';
import { MailFolderController } from '../../../mail/folders/MailFolderController.ts';
import { TestPanel } from '../../../mail/folders/testPanel.ts';
import { folder } from '../data/fakeFolders.ts';
import { GlobalDialogsController } from './GlobalDialogsController.ts';
import { durationText } from './MoveCopyAll.ts';

let screen: TestPanel;
/**
 * One mock serves the whole file; the last test expects that hiding a mail folder hasn't called
 * it.
 */
const removeContactFolder = vi.fn();
let controllers: { destroy(): void }[];
beforeEach(async () => {
  const dialogs = new GlobalDialogsController({ removeContactFolder });
  const commands = new MailFolderController();
  dialogs.init();
  commands.init();
  // Kept so that `afterEach` can destroy them: the commands are registered anew for each test.
  controllers = [dialogs, commands];
  screen = await TestPanel.start('newer');
});
afterEach(() => {
  for (const controller of controllers) controller.destroy();
  screen.end();
});

/** A dialog comes once its code is there. */
const opened = (selector: string) =>
  vi.waitFor(() => expect(document.querySelector(`${selector}:not([hidden])`)).not.toBeNull(), 10_000);

/** The command has got its code, and begins. */
const begun = () => import('./folderActions.ts');

/**
 * Null when the dialog is missing and also when it is merely hidden, so the tests needn't know
 * which way it closes.
 */
const dialog = () => document.querySelector<HTMLElement>('.createFolderDialog:not([hidden])');

test('the dialog keeps a refused name, and closes when the server has taken one', async () => {
  screen.menu('Apples', 'New Folder');
  await opened('.createFolderDialog');
  expect(dialog()?.querySelector('.panelTitle')?.textContent).toBe('New Folder');
  // The folder whose menu was used is proposed as the parent.
  expect(dialog()?.querySelector('.comboBox input')).toHaveProperty('value', 'Apples');
  expect(
    [...(dialog()?.querySelectorAll('.panelFooter button') ?? [])].map(({ textContent }) => textContent?.trim()),
  ).toEqual(['Create', 'Cancel']); // the order of Tab
  screen.type('Seeds', 'Enter');
  await screen.pass(0);
  // Kept unanswered for now, so that Escape comes while the call is still under way.
  const request = screen.server.last;
  screen.press('Escape'); // not before the answer
  // After the refusal the dialog must still hold the typed name and show the server's message, and
  // the tree must not keep a row for the folder.
  request.fail(1234, 'Taken.');
  await screen.pass(0);
  expect([screen.input.value, dialog()?.textContent]).toEqual(['Seeds', expect.stringContaining('Taken.')]);
  expect(screen.names).not.toContain('Seeds');

  screen.type('Pips', 'Enter');
  await screen.pass(0);
  screen.server.last.answer({ result: [{ inputIndex: 0, id: 'pips', watermark: 1 }] });
  await screen.pass(0);
  expect([dialog(), screen.node('Pips').parentNode?.name]).toEqual([null, 'Apples']);
  // The second try is a complete creation again, under the same parent: the refused one has left
  // nothing behind that would change it.
  expect(screen.sent.filter(([method]) => method === 'Folders.create').map(([, params]) => params)).toEqual([
    { folders: [expect.objectContaining({ name: 'Seeds', parentId: 'Apples' })] },
    { folders: [expect.objectContaining({ name: 'Pips', parentId: 'Apples' })] },
  ]);
});

test('a folder that was made in a closed place comes into sight', async () => {
  screen.server.on('Folders.create', () => ({ result: [{ inputIndex: 0, id: 'made', watermark: 1 }] }));
  screen.menu('Trash', 'New Folder');
  await opened('.createFolderDialog');
  // The parent is changed from Trash to Gone, which lies inside it. The new folder can only be
  // among the visible names if both have been opened.
  const { nestedUnder } = query('foldernamedialog') ?? {};
  nestedUnder?.setValue('Gone');
  screen.type('Found', 'Enter');
  await screen.pass(0);
  expect(screen.names).toEqual(expect.arrayContaining(['Trash', 'Gone', 'Found']));
});

test('renaming creates nothing', async () => {
  screen.menu('Apples', 'Rename');
  await opened('.createFolderDialog');
  expect(screen.input.value).toBe('Apples');
  expect(dialog()?.querySelector('.comboBox')).toBeNull();
  // The letter takes two bytes in UTF-8, so these 49 make 98. The name is refused before any
  // request goes out, which the empty list of sent calls shows.
  screen.type('é'.repeat(49), 'Enter');
  expect([dialog()?.textContent, screen.sent]).toEqual([expect.stringContaining('too long'), []]);
  screen.type('Plums', 'Enter');
  await screen.pass(0);
  expect(screen.sent).toEqual([['Folders.set', { folders: [{ id: 'Apples', name: 'Plums' }] }]]);
  expect([dialog(), screen.names.includes('Plums')]).toEqual([null, true]);
});

const tree = () => document.querySelector<HTMLElement>('.moveCopyAll .treeView');

test('all mails go where the user says, never where they are, and once', async () => {
  // The panel from `beforeEach` is replaced, because only the older look offers the targets as a
  // tree.
  screen.end();
  screen = await TestPanel.start('older');
  const removed = vi.fn();
  screen.panel.on('localremoveall', removed);
  screen.server
    .on('Mails.get', () => ({ list: [], totalItems: 3 }))
    .on('Mails.setAllSeen', () => ({}))
    .on('Folders.copyAllMessages', () => ({}));
  // Opens the dialog for a folder and returns the name of the target that is selected from the
  // start.
  const open = async (name: string) => {
    screen.menu(name, 'Move All Messages');
    await opened('.moveCopyAll');
    return tree()?.querySelector('.selected .folderName')?.textContent;
  };
  expect(await open('Inbox')).not.toBe('Inbox');
  expect(document.querySelector('.moveCopyAll')?.textContent).toContain('move 3 messages from folder Inbox.');
  const rows = [...(tree()?.querySelectorAll<HTMLElement>('.listRow') ?? [])];
  const press = (name: string) =>
    rows
      .find((row) => row.querySelector('.folderName')?.textContent === name)
      ?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, button: 0 }));
  // The selection is read after each key: "p" leads to Pears, while "px" fits no folder and clears
  // the selection.
  const typed = [...'px'].map((key) => {
    tree()?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    return tree()?.querySelector('.selected .folderName')?.textContent;
  });
  expect(typed).toEqual(['Pears', undefined]);
  // Clearing the selection queues a microtask that would select the first folder again. It has to
  // run before Move is pressed, to show that an unknown name keeps it from doing so.
  await screen.pass(0);
  screen.answer('Move'); // nothing begins with these letters, so nothing goes anywhere
  press('Trash');
  // A press on the source is ignored, and the selection stays on Trash.
  press('Inbox');
  expect(tree()?.querySelector('.selected .folderName')?.textContent).toBe('Trash');
  screen.answer('Move');
  // The second press comes while the first call is under way, and must not send another.
  screen.answer('Move');
  await screen.pass(0);
  // The first request, left out here, is the count of mails. Since the target is Trash, the mails
  // are marked as read before they are moved.
  expect(screen.sent.slice(1)).toEqual([
    ['Mails.setAllSeen', { folderId: 'Inbox' }],
    ['Folders.copyAllMessages', { sourceId: 'Inbox', destId: 'Trash', doMove: true }],
  ]);
  expect([tree(), removed.mock.calls]).toEqual([null, [['Inbox']]]);
  expect(screen.folders.getUnreadCount('Inbox')).toBe(0);
  // Trash is remembered as the last target of a move. When Trash is itself the source it can't be
  // proposed, so the choice falls back to Inbox.
  expect(await open('Pears')).toBe('Trash');
  screen.answer('Cancel');
  expect(await open('Trash')).toBe('Inbox');
});

test('the newer look picks the target in a drop-down, and never allows the source', async () => {
  screen.server.on('Mails.get', () => ({ list: [], totalItems: 3 })).on('Folders.copyAllMessages', () => ({}));
  screen.menu('Pears', 'Copy All Messages');
  await opened('.moveCopyAll');
  const picker = document.querySelector<HTMLInputElement>('.moveCopyAll [role=combobox]');
  // The first letter fits only the source, so Copy must send nothing. After the pause "a" counts
  // as a new word rather than as "pa", and leads to Apples, the only target that is sent.
  for (const key of ['p', 'a']) {
    picker?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    screen.answer('Copy');
    await screen.pass(1000);
  }
  expect(screen.sent.slice(1)).toEqual([
    ['Folders.copyAllMessages', { sourceId: 'Pears', destId: 'Apples', doMove: false }],
  ]);
});

test('an empty folder has nothing to move, and a failed count opens nothing', async () => {
  screen.server.on('Mails.get', () => ({ list: [], totalItems: 0 }));
  screen.menu('Apples', 'Copy All Messages');
  await begun();
  // The tree is blocked from the start of the command, while the mails are still being counted,
  // until the dialog is closed.
  expect(screen.panel.el.inert).toBe(true);
  await opened('.moveCopyAll');
  expect(document.querySelector('.moveCopyAll')?.textContent).toContain('The folder is empty.');
  screen.answer('OK');
  expect(screen.panel.el.inert).toBe(false);
  screen.refuse('Mails.get');
  screen.menu('Apples', 'Copy All Messages');
  await begun();
  // Waiting until the tree is free again shows that the failed count has been dealt with. Without
  // this, the missing dialog might only be late.
  await vi.waitFor(() => expect(screen.panel.el.inert).toBe(false));
  expect(document.querySelector('.moveCopyAll')).toBeNull();
});

// The values lie on both sides of the limits: 500 itself gives no text but 501 does, and 200,000
// still gets the text of the limit below.
test.each([
  [500, ''],
  [501, 'It may take some time.'],
  [5000, 'It may take some time.'],
  [200_000, 'It may take tens of minutes.'],
  [200_001, 'It may take several hours.'],
])('%i mails: "%s"', (count, text) => expect(durationText(count)).toBe(text));

test('mails are marked and deleted in the folder of the menu', async () => {
  const told: unknown[] = [];
  screen.panel.on('localmarkallasread', (id) => told.push(['read', id]));
  screen.panel.on('localremoveall', (id) => told.push(['removed', id]));
  for (const method of ['Mails.setAllSeen', 'Folders.clearToItemId', 'Folders.remove'] as const) {
    screen.server.on(method, () => ({}));
  }
  screen.menu('Inbox', 'Mark All as Read');
  await screen.pass(10);
  // The row loses its unread count along with the event.
  expect([told, screen.row('Inbox').querySelector('.messageCount')]).toEqual([[['read', 'Inbox']], null]);

  screen.menu('Apples', 'Delete All Messages');
  expect(screen.message).toBe('Do you really want to delete all messages in folder Apples?');
  screen.answer('Delete');
  await screen.pass(0);
  screen.panel.getView().selection.selectByIdOrAuto('Long gone');
  screen.menu('Trash', 'Empty Trash');
  screen.answer('Empty Trash');
  await screen.pass(0);
  // The calls that change folders are filtered out, and the first entry left belongs to "Mark All
  // as Read". Emptying Trash removes the folders in it with one call before its own mails are
  // marked and cleared.
  expect(screen.sent.filter(([method]) => method !== 'Folders.set').slice(1)).toEqual([
    ['Mails.setAllSeen', { folderId: 'Apples' }],
    ['Folders.clearToItemId', { itemId: 'Apples' }],
    ['Folders.remove', { ids: ['Gone'], recursive: true }],
    ['Mails.setAllSeen', { folderId: 'Trash' }],
    ['Folders.clearToItemId', { itemId: 'Trash' }],
  ]);
  // Deleting marks the mails as read on the server too, but listeners are only told of the
  // removal.
  expect(told.slice(1)).toEqual([
    ['removed', 'Apples'],
    ['removed', 'Trash'],
  ]);
  expect([screen.names.includes('Gone'), screen.selected]).toEqual([false, ['Trash']]);
});

test('"Hide" takes one folder out of the subscriptions, or leaves them all', async () => {
  // Two folders below the top one of a colleague's mailbox, both subscribed, so that one is left
  // when the other is hidden.
  const folders = [folder('Ben', 0), folder('Fees', 1), folder('Plans', 1)].map((one) => ({
    ...one,
    placeType: 'FPlacePeople' as const,
    ownerName: 'Ben',
  }));
  const mailbox = { mailboxId: 'ben', isLoaded: true, subscribedFolderIds: ['Fees', 'Plans'], folders };
  screen.server.on('Folders.getSubscribed', () => ({ list: [mailbox] })).on('Folders.setSubscriptionList', () => ({}));
  await screen.folders.reload();
  screen.panel.store.expandNode(screen.node('Ben'));
  screen.menu('Fees', 'Hide');
  await begun();
  await screen.pass(0);
  // No answer has been set up for the list of shared mailboxes yet, so this request fails by hand.
  // The subscriptions must then stay untouched.
  screen.server.last.fail(1234);
  await screen.pass(0);
  expect(screen.sent.filter(([method]) => method === 'Folders.setSubscriptionList')).toEqual([]);
  screen.server.on('Folders.getSharedMailboxList', () => ({ mailboxes: [mailbox] }));
  screen.menu('Fees', 'Hide');
  await begun();
  await screen.pass(0);
  // What is sent is the whole list of folders that stay: Fees and Plans without Fees leaves Plans.
  // This is why nothing may be written when the current list couldn't be read.
  expect(screen.sent).toContainEqual(['Folders.setSubscriptionList', { folderIds: ['Plans'] }]);
  expect(removeContactFolder).not.toHaveBeenCalled(); // these are mails
});
