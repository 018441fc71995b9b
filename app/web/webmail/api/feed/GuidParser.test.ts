/*
 * Pins down which strings the identifier functions accept and what they derive from them. One
 * table puts each id through the three tests of kind, the owner functions and the folder
 * derivation, so an id that matches a second kind fails too. Two smaller tables cover the mail
 * around an attachment and the ids after a move.
 */
import { expect, test } from 'vitest';
import * as guids from './GuidParser.ts';

const folder = 'tavrostorage://folder/x.org/ann/inbox';

test.each([
  ['tavrostorage://mail/x.org/ann/inbox/42', 'item', 'ann@x.org', folder],
  ['tavrostorage://occurrence/x.org/ann/inbox/42#202401310900', 'item', 'ann@x.org', folder],
  ['tavrostorage://attachment/x.org/ann/inbox/42#7/2/a b', 'item', 'ann@x.org', folder],
  ['tavrostorage://mail/x.org/.public/inbox/42', 'item', '.public@x.org', 'tavrostorage://folder/x.org/.public/inbox'],
  [folder, 'folder', undefined, undefined],
  ['tavrostorage://mailbox/x.org/ann', 'mailbox', 'ann@x.org', undefined],
  ['tavrostorage://mail/x.org/ann/inbox/42a', 'nothing', undefined, undefined],
  ['tavrostorage://mail/x.org/ann/inbox/42#', 'nothing', undefined, undefined],
  ['tavrostorage://mail/x.org/ann/inbox/', 'nothing', undefined, undefined],
  ['tavrostorage://mail/x.org/ann/inbox/new', 'nothing', undefined, undefined],
  ['TAVROSTORAGE://mail/x.org/ann/inbox/42', 'nothing', undefined, undefined],
  [undefined, 'nothing', undefined, undefined],
])('%s is the id of %s', (id, kind, owner, folderId) => {
  expect({
    item: guids.isItemId(id),
    folder: guids.isFolderId(id),
    mailbox: guids.isMailboxId(id),
  }).toEqual({ item: kind === 'item', folder: kind === 'folder', mailbox: kind === 'mailbox' });
  // The row of the folder expects no owner, because neither of these two functions matches a
  // folder id.
  expect(guids.getMailFromItemId(id) ?? guids.getMailFromMailboxId(id)).toBe(owner);
  expect(guids.folderIdFromItemId(id)).toBe(folderId);
});

// Exactly three segments must precede the number, so the numeric user 1207 and folder 2026 are not
// mistaken for it.
test.each([
  ['tavrostorage://attachment/x.org/ann/inbox/42/1/3', 'tavrostorage://mail/x.org/ann/inbox/42'],
  ['tavrostorage://attachment/x.org/1207/2026/42/1', 'tavrostorage://mail/x.org/1207/2026/42'],
  ['tavrostorage://mail/x.org/ann/inbox/42', undefined],
])('the mail around %s is %s', (id, outer) => expect(guids.outerMailId(id)).toBe(outer));

// The map knows just the outer mail. The attachment finds its entry through that and keeps its own
// `/1/3`; mail 43 has no entry and gives undefined.
test.each([
  ['tavrostorage://mail/x.org/ann/inbox/42', 'tavrostorage://mail/x.org/ann/old/7'],
  ['tavrostorage://attachment/x.org/ann/inbox/42/1/3', 'tavrostorage://attachment/x.org/ann/old/7/1/3'],
  ['tavrostorage://mail/x.org/ann/inbox/43', undefined],
])('once mail 42 has moved, %s is %s', (id, newId) => {
  const newIds = new Map([['tavrostorage://mail/x.org/ann/inbox/42', 'tavrostorage://mail/x.org/ann/old/7']]);
  expect(guids.mailIdAfterMove(id, newIds)).toBe(newId);
});
