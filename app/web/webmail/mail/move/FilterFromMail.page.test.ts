/*
 * Tests the popover in a real page, from the keyboard or by its visible controls. The host's
 * `move` is a promise that a test answers itself, which lets it check what happens between the
 * request and the answer. Saving a rule and showing a notice are replaced by spies, and the
 * folders are loaded afresh before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { redrawn } from '../../../ui/testWaits.ts';
import { folder } from '../../common/folders/data/fakeFolders.ts';
import { startFolders } from '../../common/folders/data/startFolders.ts';
import { filterSaveHelper } from '../../common/rules/FilterSaveHelper.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import '../../styles/client.css';
import type { MailModel } from '../data/MailModel.ts';
import { mailWrites } from '../data/MailWrites.ts';
import { FilterFromMail } from './FilterFromMail.ts';

const FOLDERS = [
  folder('root', 0),
  folder('INBOX', 1, { parentId: 'root' }),
  folder('R&D', 1, { parentId: 'root' }),
  folder('Sketches', 2, { placeType: 'FPlacePeople', ownerName: 'Ben' }),
];

/**
 * Says 'saved' unless a test overrides one call; clearing the spy before each test removes its
 * calls and keeps this answer.
 */
const addFirst = vi.spyOn(filterSaveHelper, 'addFirst').mockResolvedValue('saved');
const notify = vi.spyOn(statusNotifier, 'notify').mockImplementation(() => undefined);
/**
 * One entry for each call of `move`; `answer` takes the mails that could not be moved.
 */
let moves: { mails: readonly MailModel[]; folderId: string; answer(staying: readonly MailModel[]): void }[];
let popover: FilterFromMail;

const box = () => page.getByRole('checkbox');
const pressMove = () => page.getByRole('button', { name: 'Move' }).click();

/**
 * The address doubles as the id, so equal senders give equal ids, and such mails can be told apart
 * only as objects.
 */
function open(...senders: string[]): MailModel[] {
  // the popover reads no more of a mail
  const mails = senders.map(
    (address) => ({ id: address, folderId: 'INBOX', get: () => ({ address }) }) as unknown as MailModel,
  );
  popover = new FilterFromMail(mails, {
    move: (leaving, folderId) => new Promise((answer) => moves.push({ mails: leaving, folderId, answer })),
  });
  popover.show();
  return mails;
}

async function pick(path: string): Promise<void> {
  await page.getByRole('combobox').click();
  await page.getByRole('option', { name: path }).click();
}

beforeEach(() => {
  moves = [];
  addFirst.mockClear();
  notify.mockClear();
  startFolders().loadDataFromParentStore({ getValues: () => FOLDERS, getUnreadCount: () => 0, setUnreadCount() {} });
});
afterEach(() => popover.destroy());

// The columns are the title, how many mails stay, which ids are reported gone, and the notices
// expected. In the third case no mail stays, yet there is no notice, because one was removed
// elsewhere.
test.each([
  ['the server moves', 0, [], [['Message has been moved']]],
  ['the server refuses to move', 1, [], []],
  ['another client has deleted before', 0, ['b@x.org'], []],
])('it closes at once, and tells of mails that %s', async (_, staying, gone, told) => {
  const mails = open('a@x.org', 'b@x.org');
  await userEvent.keyboard('r{Enter}');
  // Closed before the server has answered, and nothing is announced yet.
  expect([popover.destroyed, moves[0].folderId, notify.mock.calls]).toEqual([true, 'R&D', []]);
  // Must come before the answer: the popover stops listening for removed mails once `move` is
  // done.
  mailWrites.fire('gone', new Map(gone.map((id) => [id, undefined])));
  moves[0].answer(mails.slice(0, staying));
  await redrawn();
  expect(notify.mock.calls).toEqual(told);
});

// Case doesn't count in comparing senders. One empty address is a single sender too, but leaves
// nothing to make a rule from.
test.each([
  [['a@x.org', 'A@X.org'], true],
  [['a@x.org', 'b@x.org'], false],
  [[''], false],
])('the senders %j allow a rule: %s', (senders, isOffered) => {
  open(...senders);
  expect(box().query() !== null).toBe(isOffered);
});

test('a crafted address is one parameter and plain text, and mails stay in the folder that they lie in', async () => {
  const address = '"<i>a</i>,boss@x.org;"@evil.example';
  open(address);
  // If the tags in the address were parsed, they would be missing from the text content.
  expect(popover.el.querySelector('b')?.textContent).toBe(address);
  await box().click();
  await pressMove();
  // No folder was picked, so the target is the Inbox, where the mail already lies: `move` isn't
  // called, but the rule is saved.
  expect([moves, addFirst.mock.calls[0][0]]).toMatchObject([
    [],
    { description: `Move messages from ${address} to Inbox`, conditions: [{ parameters: [address] }] },
  ]);
});

test("no rule is made for somebody else's folder", async () => {
  open('a@x.org');
  // Ticked first, so that picking the shared folder has to untick the box as well as disable it.
  await box().click();
  await pick('SHARED FOLDERS/Ben/Sketches');
  await expect.element(box()).toBeDisabled();
  await pressMove();
  expect([moves.length, addFirst.mock.calls]).toEqual([1, []]);
});

test('after a refused rule, the next press moves only the mails that have stayed', async () => {
  const mails = open('a@x.org', 'a@x.org');
  addFirst.mockResolvedValueOnce('failed');
  await pick('R&D');
  await box().click();
  await pressMove();
  // The first mail has moved and the second stayed. The popover ignores presses until this answer
  // arrives, hence the wait before the next one.
  moves[0].answer([mails[1]]);
  await redrawn();
  await pressMove();
  // Compared by identity, since both mails have the same id. The second rule is saved, so the
  // popover closes.
  expect([moves[1].mails.length, moves[1].mails[0] === mails[1], popover.destroyed]).toEqual([1, true, true]);
});
