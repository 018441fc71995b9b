/*
 * Checks whose address a read receipt carries as its sender, for the same mail opened in three
 * folders. Folders, the user's addresses and the delegation are put into shared state first,
 * because `createReceipt` looks them up there.
 */
import { expect, test } from 'vitest';
import { folder } from '../../common/folders/data/fakeFolders.ts';
import { startFolders } from '../../common/folders/data/startFolders.ts';
import { constants } from '../../frame/start/constants.ts';
import { MailFromStore, setDelegationSource } from '../data/MailFromStore.ts';
import { MailModel } from '../data/MailModel.ts';
import { createReceipt } from './readReceipt.ts';

test.each([
  ['the user for a copy of what went to the boss', 'Inbox', 'anna@y.org'],
  ["the boss in the boss's mailbox", "Boss's", 'boss@x.org'],
  ["the user in a colleague's mailbox", "Ben's", 'anna@x.org'],
])('the one who confirms reading is %s', (_, folderId, from) => {
  Object.assign(constants, { fullName: 'Anna', userEmails: ['anna@x.org', 'anna@y.org'] });
  const owned = (name: string, emailAddress: string) => folder(name, 1, { emailAddress, placeType: 'FPlacePeople' });
  const all = [folder('root', 0), folder('Inbox', 1), owned("Boss's", 'boss@x.org'), owned("Ben's", 'ben@x.org')];
  startFolders().loadDataFromParentStore({ getValues: () => all, getUnreadCount: () => 0, setUnreadCount() {} });
  setDelegationSource(async () => []);
  // The boss is the one principal here, so Ben's mailbox, though it has an owner too, falls back
  // to the user's first address.
  MailFromStore.getInstance().resetData([{ accepted: true, principal: { mailAddress: 'boss@x.org' } }]);
  const people = (...addresses: string[]) => addresses.map((address) => ({ name: '', address }));
  // The user's address stands in `cc`, behind the boss in `to`: the Inbox case fails if order
  // alone decides.
  const mail = new MailModel({ folderId, to: people('boss@x.org', 'ben@x.org'), cc: people('anna@y.org') });
  expect(createReceipt(mail).get('from').address).toBe(from);
});
