/*
 * Checks which commands the toolbar, its More menu and the context menu offer for given mails.
 * Toolbar and menu are built anew in the older look before each test and destroyed after it; a
 * test hands them mails and lists the items that aren't hidden. Expected names are written without
 * their `btn` and go through `possible`, which drops those that `mailCommands` doesn't have. The
 * features are registered once, ahead of everything else.
 */
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { MoreButton } from '../../../ui/buttons/MoreButton.ts';
import { setEnvironment } from '../../../ui/environment.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { registerFeatures } from '../../features.ts';
import { PlainPerson } from '../../frame/shell/people/Person.ts';
import { people } from '../../frame/shell/people/people.ts';
import { setConstants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { mailCommands } from '../commands/mailCommands.ts';
import { MailModel } from '../data/MailModel.ts';
import type { MailFields } from '../data/mailFields.ts';
import { MailContextMenu } from './MailContextMenu.ts';
import { MailToolbar } from './MailToolbar.ts';

beforeAll(registerFeatures);

/**
 * The fields every mail starts from. The menu test also uses this sender as the one person who can
 * be reached by chat.
 */
const UNREAD = { folderId: 'inbox', isSeen: false, isDraft: false, from: { address: 'ben@x.org' } };
const READ_AND_FLAGGED = { ...UNREAD, isSeen: true, isFlagged: true };
/**
 * Ids follow the position, `mail0`, `mail1` and so on. A case's own fields come last, so it can
 * replace the id as well, as the attached mail does.
 */
const mailsOf = (fields: readonly Partial<MailFields>[]) =>
  fields.map((one, at) => new MailModel({ id: `mail${at}`, ...UNREAD, ...one }));

let toolbar: MailToolbar;
let menu: MailContextMenu;
/**
 * The constants are set first, so toolbar and menu are built with them in force.
 */
const start = (learnsSpam = true) => {
  setConstants({ constants: { IS_SPAM_LERNING_ENABLED: learnsSpam } }, 'older');
  toolbar = new MailToolbar();
  menu = new MailContextMenu();
};
beforeEach(() => {
  // Has to precede `start`: the toolbar reads the look in its constructor and would be hidden in
  // the newer one.
  setEnvironment({ look: 'older' });
  start();
});
afterEach(() => {
  toolbar.destroy();
  menu.destroy();
});

/**
 * Gives undefined rather than an empty list when there is no More button or menu, so a missing one
 * can't pass for an empty one.
 */
const moreShown = () => {
  const more = toolbar.items.find((item) => item instanceof MoreButton);
  return more?.menu instanceof Menu ? shownIn(more.menu.items) : undefined;
};
/**
 * Items without an id, such as the filler, are left out. The rest lose their first three letters:
 * `btnReply` becomes `Reply`.
 */
const shownIn = (items: readonly { itemId?: string; hidden: boolean }[]) =>
  items.filter(({ hidden, itemId }) => itemId && !hidden).map(({ itemId }) => itemId?.slice(3));
/** What a bar or menu is to show, less what can't be carried out yet. */
const possible = (names: string) =>
  names.split(' ').filter((name) => ['More', 'CollapseFolderPanel'].includes(name) || mailCommands.has(`btn${name}`));

test.each<[string, mails: Partial<MailFields>[], bar: string, more: string]>([
  [
    'one unread mail',
    [{}],
    'CollapseFolderPanel NewItem Reply ReplyAll Forward RemoveItem Spam More Print',
    'EditItem InviteRecipients MarkAsFlagged MarkAsRead',
  ],
  [
    'two different ones',
    [{}, READ_AND_FLAGGED],
    'CollapseFolderPanel NewItem RemoveItem Spam More',
    'MarkAsFlagged UnmarkAsFlagged MarkAsRead MarkAsUnread',
  ],
  ['two with a read-only one', [{ isReadOnly: true }, READ_AND_FLAGGED], 'CollapseFolderPanel NewItem', ''],
  [
    'a draft',
    [{ isDraft: true }],
    'CollapseFolderPanel NewItem Open RemoveItem More Print',
    'EditItem InviteRecipients MarkAsFlagged MarkAsRead',
  ],
  [
    'spam',
    [{ isJunk: true }],
    'CollapseFolderPanel NewItem Reply ReplyAll Forward RemoveItem NotSpam More Print',
    'EditItem InviteRecipients MarkAsFlagged MarkAsRead',
  ],
  [
    'spam and another one',
    [{ isJunk: true }, {}],
    'CollapseFolderPanel NewItem RemoveItem NotSpam More',
    'MarkAsFlagged MarkAsRead',
  ],
  ['nothing', [], 'CollapseFolderPanel NewItem', ''],
])('the toolbar for %s', (_, mails, bar, more) => {
  toolbar.setMails(mailsOf(mails));
  // The order is compared too, so a command that changes its place fails here.
  expect(shownIn(toolbar.items)).toEqual(possible(bar));
  expect(moreShown()).toEqual(possible(more));
});

test('a mail attached to another can be answered, but neither marked nor deleted', () => {
  setEnvironment({ look: 'older', isInWindow: true });
  // `beforeEach` sets only the look, so the window flag would otherwise stay on for the tests that
  // follow.
  onTestFinished(() => setEnvironment({ isInWindow: false }));
  const mails = mailsOf([{ id: 'tavrostorage://attachment/1' }]);
  toolbar.setMails(mails);
  menu.setMails(mails);
  expect(shownIn(toolbar.items)).toEqual(possible('CollapseFolderPanel Reply ReplyAll Forward More Print'));
  expect(moreShown()).toEqual(possible('EditItem'));
  expect(shownIn(menu.items)).toEqual(
    possible('Reply ReplyAll Forward SendSourceAsAttachment EditItem Print ViewSource'),
  );
});

test('several drafts can not be opened at once', () => {
  const open = toolbar.items.find(({ itemId }) => itemId === 'btnOpen');
  // The third step, a single draft again, shows that a button disabled for two drafts is enabled
  // once more.
  const states = [1, 2, 1].map((count) => {
    toolbar.setMails(mailsOf(Array(count).fill({ isDraft: true })));
    return [open?.hidden, open?.disabled];
  });
  expect(states).toEqual([
    [false, false],
    [false, true],
    [false, false],
  ]);
});

test.each<[string, mails: Partial<MailFields>[], string]>([
  [
    'one unread mail',
    [{}],
    'Reply ReplyAll ReplyByMessage Forward SendSourceAsAttachment EditItem Print MarkAsRead MarkAsFlagged Spam RemoveItem Move ViewSource',
  ],
  [
    'two, one of them spam, in two folders',
    [{ isJunk: true, folderId: 'junk' }, READ_AND_FLAGGED],
    'SendSourceAsAttachment MarkAsRead MarkAsUnread MarkAsFlagged UnmarkAsFlagged Spam NotSpam RemoveItem',
  ],
  [
    'a read-only one of an unknown sender',
    [{ isReadOnly: true, from: { address: 'unknown@x.org' } }],
    'Reply ReplyAll Forward SendSourceAsAttachment EditItem Print ViewSource',
  ],
])('the menu for %s', (_, mails, names) => {
  // Replying by chat needs both: chat switched on and a sender who is known. The first case has
  // them; in the third the address finds nobody, so `ReplyByMessage` is missing there.
  vi.spyOn(settings, 'isIMEnabled').mockReturnValue(true);
  vi.spyOn(people, 'getByEmail').mockImplementation((address) =>
    address === UNREAD.from.address ? new PlainPerson({}) : undefined,
  );
  onTestFinished(() => void vi.restoreAllMocks());
  menu.setMails(mailsOf(mails));
  expect(shownIn(menu.items)).toEqual(possible(names));
});

test('without a server that learns from it nobody marks spam', () => {
  // The pair made by `beforeEach` is destroyed here, because `start` overwrites both variables and
  // `afterEach` then reaches only the new pair.
  toolbar.destroy();
  menu.destroy();
  start(false);
  for (const isJunk of [true, false]) {
    const mails = mailsOf([{ isJunk }]);
    toolbar.setMails(mails);
    menu.setMails(mails);
    // Looks for the command that would otherwise fit: `NotSpam` for a spam mail, `Spam` for
    // another.
    expect(shownIn([...toolbar.items, ...menu.items])).not.toContain(isJunk ? 'NotSpam' : 'Spam');
  }
});
