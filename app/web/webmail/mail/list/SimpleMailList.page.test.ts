/*
 * Drives the mail list as a user would and checks what its rows, pager and requests to the server
 * then hold. A test puts a `TestList` with its mails and look into the shared `screen`, opens a
 * folder, and then clicks, reloads or changes the page; `afterEach` ends that list. Answers of the
 * server can be replaced during a test with `screen.server.on`. Work that goes on without a
 * promise to await is given time with `screen.pass`, which has to come before the expectations
 * that depend on it.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { redrawn } from '../../../ui/testWaits.ts';
import * as api from '../../api/api.ts';
import { Folder } from '../../common/folders/data/Folder.ts';
import { sortProvider } from '../../common/sorting/SortProvider.ts';
import { dragText } from './MailListDrag.ts';
import { TestList } from './testList.ts';

/**
 * The three dates lie a day apart, so the text in a row tells which field it came from. Noon in
 * UTC is the same calendar day in time zones from -12 to +11. The sender has a name and the
 * recipients only addresses, so the two can't be confused either.
 */
const MAIL: api.Mail = {
  id: 'm1',
  folderId: 'inbox',
  subject: 'Soup',
  from: { name: 'Ben Ortiz', address: 'ben@north.example' },
  to: [{ address: 'anna@north.example' }, { address: 'eve@north.example' }],
  receiveDate: '20260103T120000+0000',
  sendDate: '20260102T120000+0000',
  modifiedDate: '20260101T120000+0000',
  isSeen: false,
  isDraft: false,
  hasAttachment: true,
  size: 2048,
};
/**
 * Ids count from `m1`. `values` is spread last and goes into each copy, so an id given there would
 * be the same for all of them.
 */
const mails = (count: number, values: api.Mail = {}) =>
  Array.from({ length: count }, (_, n) => ({ ...MAIL, id: `m${n + 1}`, ...values }));

let screen: TestList;
// Every test has to assign `screen` itself; one that didn't would end the list of the test before
// it a second time.
afterEach(() => screen.end());

describe.each(['newer', 'older'] as const)('%s look', (look) => {
  test.each([
    ['FSubInbox', 'Ben Ortiz', '1/3/2026'],
    ['FSubSentItems', 'anna@north.example', '1/2/2026'],
    ['FSubDrafts', 'anna@north.example', '1/1/2026'],
  ] as const)('%s shows whom and when it is about', async (subType, person, date) => {
    // The second mail has a blank subject and neither sender nor recipients, which brings out the
    // texts that stand in for them.
    screen = new TestList(look, [MAIL, { ...MAIL, id: 'm2', subject: ' ', from: {}, to: [] }]);
    await screen.open({ id: subType, subType });
    expect([screen.text('from'), screen.text('date'), screen.text('subject')]).toEqual([person, date, 'Soup']);
    const nobody = subType === 'FSubInbox' ? 'Unknown' : '(No Recipient)';
    expect([screen.text('from', 1), screen.text('subject', 1)]).toEqual([nobody, '(No Subject)']);
    // The pattern leaves the size at the end optional, so a row that doesn't speak it passes too.
    // The marks have to come first, then person, date and subject.
    expect(screen.row()).toHaveAccessibleName(new RegExp(`^Unread, Attachment, ${person} ${date} Soup( \\d+ ?k?B)?$`));
  });

  test('the small things in a row act without selecting it', async () => {
    screen = new TestList(look, [{ ...MAIL, priority: 'High' }]);
    await screen.open();
    const { list, store } = screen;
    const opened = vi.fn();
    const removed = vi.fn();
    list.on('removeItems', ({ id }) => removed(id));
    // A double click on a flag or another small part raises this event as well. `isForPart` tells
    // the two apart, so only double clicks meant for the mail itself are counted.
    list.on('itemdblclick', (view, _mail, item, _index, event) => {
      if (!view.isForPart(item, event)) opened();
    });
    const [mail] = store.records;

    // A press that ends on another element is no click, and the right button doesn't set a flag:
    // after both the mail is still unflagged.
    screen.click('.mailFlag', { released: '.subject' });
    screen.click('.mailFlag', { button: 2 });
    expect(mail.isFlagged()).toBe(false);
    // The bead marks the mail as read and leaves the focus on the list's view, so the keyboard
    // goes on working there.
    screen.click('.beadContent');
    expect([mail.isSeen(), document.activeElement]).toEqual([true, list.getView().el]);
    // In the older look the mail ends up unflagged but still carries 'Blue'; in the newer one it
    // stays flagged and has gone on to 'Red'.
    screen.click('.mailFlag', { times: 2 });
    // the second click takes the flag off, or gives it the next colour
    expect([mail.isFlagged(), mail.get('flagColor')]).toEqual(look === 'older' ? [false, 'Blue'] : [true, 'Red']);
    if (look === 'newer') screen.click('.mailHighPriority', { times: 2 });
    screen.click('.removeItem', { button: 2 });
    expect(removed).not.toHaveBeenCalled();
    screen.click('.removeItem');
    expect([removed.mock.calls, opened.mock.calls, list.getSelection()]).toEqual([[['m1']], [], []]);
    // The counterpart to the small parts: a double click on the subject opens the mail once and
    // does select it.
    screen.click('.subject', { times: 2 });
    expect([opened.mock.calls.length, list.getSelection()]).toEqual([1, [mail]]);
  });

  test('a folder that is busy or fails to load says so, and offers to try again', async () => {
    screen = new TestList(look, [MAIL]);
    // Stands in for the general report of server errors, so that the test can count which failures
    // reach it.
    const told = vi.spyOn(api.hooks, 'serverErrors').mockImplementation(() => undefined);
    const emptyText = () => screen.list.el.querySelector('.emptyText:not([hidden])')?.textContent?.trim();
    await screen.open();
    // The handler reads `code` at the moment it throws, so changing the variable is enough to make
    // the next reload fail in another way. With 4100 the list shows the server's own message and
    // nothing is reported; with 1234 it shows a general text and the error is reported once.
    let code = 4100;
    screen.server.on('Mails.get', () => {
      throw Object.assign(new Error('The folder is being indexed.'), { code });
    });
    await screen.store.reload();
    expect([emptyText(), told.mock.calls.length]).toEqual(['The folder is being indexed.Try again', 0]);
    code = 1234;
    await screen.store.reload();
    expect([emptyText(), told.mock.calls.length]).toEqual(['The list could not be loaded.Try again', 1]);
    // From here on the server answers with an empty folder. The click returns no promise, hence
    // the polling for the new text.
    screen.server.on('Mails.get', () => ({ list: [], totalItems: 0 }));
    screen.list.el.querySelector<HTMLElement>('.loadError button')?.click();
    await expect.poll(emptyText).toBe('No messages');
    told.mockRestore();
  });
});

test('a folder opens in its order and with its filters, by one read and no write', async () => {
  screen = new TestList('newer', [MAIL]);
  const { list, server } = screen;
  const plans = new Folder({ id: 'plans' });
  sortProvider.setSort(plans, { property: 'subject', direction: 'Asc' }); // as the older look can do it
  sortProvider.setFilters(plans, ['isFlagged']);
  // Requests sent by storing the order and the filters are let out and then dropped, so that the
  // count below covers the opening alone.
  await screen.pass(0);
  server.requests.length = 0;
  await screen.open({ id: 'plans' });
  expect(server.methods).toEqual(['Mails.get']);
  // The stored order by subject becomes one by date, since this look sorts by nothing else, but
  // its direction is kept: 'Asc' gives the oldest mails first.
  expect(server.last.call.params).toMatchObject({
    folderIds: ['plans'],
    query: {
      orderBy: [{ columnName: 'receiveDate', direction: 'Asc' }],
      conditions: [{ value: 'is:flagged' }],
    },
  });
  const { sortByDate, sortByField } = list.pager;
  expect([sortByDate?.text, sortByField?.el.classList.contains('filtersEnabled')]).toEqual(['Oldest', true]);
  // A folder with nothing stored must take over neither the filter nor the direction of the one
  // before it.
  await screen.open({ id: 'other' });
  expect(server.last.call.params).not.toHaveProperty('query.conditions');
  expect([sortByDate?.text, sortByField?.el.classList.contains('filtersEnabled')]).toEqual(['Recent', false]);
});

test('the pages of a folder are offered in a menu that begins at the present one', async () => {
  // 320 mails in pages of 50 make seven pages, the last of them with only 20: 301 to 320.
  screen = new TestList('newer', mails(50));
  screen.total = 320;
  screen.store.pageSize = 50;
  await screen.open();
  const { pager } = screen.list;
  expect(pager.displayItem.text).toBe('1 - 50 of 320');
  await screen.store.loadPage(3);
  pager.displayItem.click();
  const items = [...document.querySelectorAll<HTMLElement>('.pageMenu .menuItem')];
  expect(items.map(({ textContent }) => textContent?.trim()).slice(-2)).toEqual(['251 - 300', '301 - 320']);
  // Page 3 is the third entry, at index 2, and has the focus when the menu opens.
  expect(document.activeElement).toBe(items[2]);

  const chosen = vi.fn();
  pager.on('gotopageitemclick', () => chosen());
  // A listener that returns false stops the change of page. The choice in the menu is still
  // announced once, but the list stays on page 3 until the listener is taken off.
  const off = pager.on('beforechange', () => false);
  items[6].click();
  await screen.pass(0);
  expect([screen.store.currentPage, chosen.mock.calls.length]).toEqual([3, 1]);
  off();
  pager.goTo(7);
  await screen.pass(0);
  expect(screen.store.currentPage).toBe(7);
});

test('the older look has no pager for an empty folder', async () => {
  screen = new TestList('older');
  await screen.open();
  expect(screen.list.pager.hidden).toBe(true);
  screen.mails = [MAIL];
  await screen.store.reload();
  expect(screen.list.pager.hidden).toBe(false);
});

test('a refresh keeps what is selected, and selects by itself only what takes the place of a deleted mail', async () => {
  screen = new TestList('newer', mails(3));
  screen.total = 6;
  screen.store.pageSize = 3;
  await screen.open();
  const { list, store } = screen;
  const selected = () => list.getSelection().map(({ id }) => id);
  expect(selected()).toEqual([]);
  // Selects by index, so this is `m2`. Once it is taken out, `m3` moves up to index 1 and is
  // selected in its place.
  list.getSelectionModel().select(1);
  store.takeOut(list.getSelection());
  await screen.pass(10);
  expect(selected()).toEqual(['m3']);

  // The server now gives `m4` to `m6` for whichever page is asked. No mail was deleted this time,
  // so the new page starts without a selection, until `setShowFirst(true)` makes the first mail,
  // `m4`, the selected one.
  screen.mails = mails(3).map((mail, n) => ({ ...mail, id: `m${n + 4}` }));
  await store.loadPage(2);
  await screen.pass(10);
  expect(selected()).toEqual([]);
  list.getSelectionModel().setShowFirst(true);
  await store.loadPage(1);
  await screen.pass(10);
  expect(selected()).toEqual(['m4']);
});

test('when all mails of a page were read among the unread ones, the next page opens none by itself', async () => {
  screen = new TestList('newer', mails(3));
  screen.total = 6;
  screen.store.pageSize = 3;
  await screen.open();
  const { list, store } = screen;
  store.queryFilters.set('isSeen', 'is:unread');
  list.getSelectionModel().select(1);
  // None of the three matches the filter any longer, so what would have been page 2 of the unread
  // mails is now page 1.
  for (const mail of store.records) mail.markAsRead();
  screen.mails = mails(3).map((mail, n) => ({ ...mail, id: `m${n + 4}` }));
  await store.loadPage(2);
  await screen.pass(10);
  // its mails have moved up by a page
  expect([store.currentPage, list.getSelection()]).toEqual([1, []]);
});

test('a drag says what it carries', async () => {
  // Each of these characters takes two UTF-16 units. The text is cut after 200 whole characters,
  // that is 400 units; a cut by units would leave only 100 of them.
  screen = new TestList('newer', [
    { ...MAIL, id: 'd1', subject: '🙂'.repeat(250) },
    { ...MAIL, id: 'd2', subject: ' ' },
  ]);
  await screen.open();
  const [long, blank] = screen.store.records;
  expect([[long], [blank], [long, blank]].map(dragText)).toEqual(['🙂'.repeat(200), '(No Subject)', '2 messages']);
});

test.each(['newer', 'older'] as const)(
  'in a narrow list of the %s look the figures of the pager stay whole',
  async (look) => {
    screen = new TestList(look, [MAIL]);
    await screen.open();
    const { el, displayItem } = screen.list.pager;
    screen.list.el.style.width = '290px';
    displayItem.setText('9951 - 10000 of 10412');
    // The widths are measured only after the new text has been laid out.
    await redrawn();
    const figures = displayItem.el.querySelector('.text') ?? expect.unreachable();
    // A difference of 0 means that nothing overflows, neither in the figures nor in the whole bar.
    expect([figures.scrollWidth - figures.clientWidth, el.scrollWidth - el.clientWidth]).toEqual([0, 0]);
  },
);
