import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { setEnvironment } from '../../../ui/environment.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { registerFeatures } from '../../features.ts';
import { setConstants } from '../../frame/start/constants.ts';
import { mailCommands } from '../commands/mailCommands.ts';
import { MailContextMenu } from './MailContextMenu.ts';
import { MailToolbar } from './MailToolbar.ts';
import type { MailToolbarState } from './MailToolbarState.ts';

beforeAll(registerFeatures);

const ONE_UNREAD: MailToolbarState = {
  containsSeen: false,
  containsUnseen: true,
  containsFlagged: false,
  containsUnflagged: true,
  containsSpam: false,
  containsNotSpam: true,
  containsDraft: false,
  containsReadOnly: false,
  multiselect: false,
  selected: true,
  isInWindow: false,
  isAttachment: false,
  singleFolder: true,
  isChatUser: false,
};
const TWO = { multiselect: true, containsSeen: true, containsFlagged: true };
const NONE = {
  selected: false,
  containsUnseen: false,
  containsUnflagged: false,
  containsNotSpam: false,
};

let toolbar: MailToolbar;
let menu: MailContextMenu;
const start = (learnsSpam = true) => {
  setConstants({ constants: { IS_SPAM_LERNING_ENABLED: learnsSpam } }, 'older');
  toolbar = new MailToolbar();
  menu = new MailContextMenu();
};
beforeEach(() => {
  setEnvironment({ look: 'older' });
  start();
});
afterEach(() => {
  toolbar.destroy();
  menu.destroy();
});

const shownIn = (items: readonly { itemId?: string; hidden: boolean }[]) =>
  items.filter(({ hidden, itemId }) => itemId && !hidden).map(({ itemId }) => itemId?.slice(3));
/** What a bar or menu is to show, less what can't be carried out yet. */
const possible = (names: string) =>
  names.split(' ').filter((name) => ['More', 'CollapseFolderPanel'].includes(name) || mailCommands.has(`btn${name}`));

test.each<[string, Partial<MailToolbarState>, bar: string, more: string]>([
  [
    'one unread mail',
    {},
    'CollapseFolderPanel NewItem Reply ReplyAll Forward RemoveItem Spam More Print',
    'EditItem InviteRecipients MarkAsFlagged MarkAsRead',
  ],
  [
    'two different ones',
    TWO,
    'CollapseFolderPanel NewItem RemoveItem Spam More',
    'MarkAsFlagged UnmarkAsFlagged MarkAsRead MarkAsUnread',
  ],
  ['two with a read-only one', { ...TWO, containsReadOnly: true }, 'CollapseFolderPanel NewItem', ''],
  [
    'a draft',
    { containsDraft: true },
    'CollapseFolderPanel NewItem Open RemoveItem More Print',
    'EditItem InviteRecipients MarkAsFlagged MarkAsRead',
  ],
  [
    'spam',
    { containsSpam: true, containsNotSpam: false },
    'CollapseFolderPanel NewItem Reply ReplyAll Forward RemoveItem NotSpam More Print',
    'EditItem InviteRecipients MarkAsFlagged MarkAsRead',
  ],
  [
    'a mail attached to another',
    { isAttachment: true, isInWindow: true },
    'CollapseFolderPanel Reply ReplyAll Forward More Print',
    'EditItem',
  ],
  ['nothing', NONE, 'CollapseFolderPanel NewItem', ''],
])('the toolbar for %s', (_, state, bar, more) => {
  toolbar.setState({ ...ONE_UNREAD, ...state });
  expect(shownIn(toolbar.items)).toEqual(possible(bar));
  const button = toolbar.items.find(({ itemId }) => itemId === 'btnMore');
  const { items } = (button as unknown as { menu: MailContextMenu }).menu; // the button is a `MoreButton`
  expect(shownIn(items)).toEqual(possible(more));
});

test('several drafts can not be opened at once', () => {
  const open = toolbar.items.find(({ itemId }) => itemId === 'btnOpen');
  const states = [false, true, false].map((multiselect) => {
    toolbar.setState({ ...ONE_UNREAD, containsDraft: true, multiselect });
    return [open?.hidden, open?.disabled];
  });
  expect(states).toEqual([
    [false, false],
    [false, true],
    [false, false],
  ]);
});

test.each<[string, Partial<MailToolbarState>, string]>([
  [
    'one unread mail',
    { isChatUser: true },
    'Reply ReplyAll ReplyByMessage Forward SendSourceAsAttachment EditItem Print MarkAsRead MarkAsFlagged Spam RemoveItem Move ViewSource',
  ],
  [
    'two, one of them spam, in two folders',
    { ...TWO, containsSpam: true, singleFolder: false },
    'SendSourceAsAttachment MarkAsRead MarkAsUnread MarkAsFlagged UnmarkAsFlagged Spam NotSpam RemoveItem',
  ],
  [
    'a read-only one',
    { containsReadOnly: true },
    'Reply ReplyAll Forward SendSourceAsAttachment EditItem Print ViewSource',
  ],
])('the menu for %s', (_, state, names) => {
  menu.setState({ ...ONE_UNREAD, ...state });
  expect(shownIn(menu.items.filter((item) => item instanceof MenuItem))).toEqual(possible(names));
});

test('without a server that learns from it nobody marks spam', () => {
  toolbar.destroy();
  menu.destroy();
  start(false);
  for (const containsSpam of [true, false]) {
    toolbar.setState({ ...ONE_UNREAD, containsSpam });
    menu.setState({ ...ONE_UNREAD, containsSpam });
    expect(shownIn([...toolbar.items, ...menu.items])).not.toContain(containsSpam ? 'NotSpam' : 'Spam');
  }
});
