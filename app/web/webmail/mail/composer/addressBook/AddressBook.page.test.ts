/*
 * Drives the real address book in a browser page, with keys and clicks, against two address fields
 * and a contact store filled by hand. Store and book are shared instances, so each test starts by
 * reloading the contacts and ends by destroying the fields, which takes the book they own along. A
 * pick reaches the field only after its row has faded, so what follows one is polled, while
 * searching and paging are checked at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container } from '../../../../ui/Container.ts';
import { TextField } from '../../../../ui/fields/TextField.ts';
import { constants } from '../../../frame/start/constants.ts';
import '../../../styles/client.css';
import { MailAddressStore } from '../../../common/people/addresses/MailAddressStore.ts';
import { certified, contact, group } from '../../../common/people/pickers/testPeople.ts';
import { MailAddressField } from '../recipients/MailAddressField.ts';
import { AddressBook } from './AddressBook.ts';

const johanna = contact('Johanna Ek', 'Jo@x.org', certified('Jo@x.org'));
const per = contact('Per Holm', 'per@x.org', { companyName: 'Bank' });
/**
 * Without a name it is listed by its address, and its folder id matches the constant set before
 * each test.
 */
const remembered = contact('', 'q_x@org', { folderId: 'remembered' });
/**
 * `Nobody` has no member address that could still be added, so five records give four rows.
 */
const CONTACTS = [johanna, per, remembered, group('Both', [johanna, per]), group('Nobody', [])];
/**
 * Names count up from `N 100`, so 51 contacts end at `N 150`.
 */
const many = (count: number) => Array.from({ length: count }, (_, n) => contact(`N ${100 + n}`, `${100 + n}@x.org`));

const store = MailAddressStore.getInstance();
const book = () => AddressBook.getInstance();
/**
 * Holds the rows of the current page, not all matches.
 */
const names = () =>
  book()
    .list.store?.getRange()
    .map(({ record }) => record.get('name') || record.get('mailAddress')) ?? [];
/**
 * Goes through the id that the search field announces, so a highlight counts only if its row is
 * really rendered.
 */
const highlighted = () =>
  document.getElementById(book().searchField.input.getAttribute('aria-activedescendant') ?? '')?.querySelector('.name')
    ?.textContent;
/**
 * The default is read at each call, so it is the field of the running test.
 */
const addresses = (field = to) => field.getValue().map(({ address }) => address);
const row = (position: number) => book().list.getNodes()[position];

let to: MailAddressField;
let cc: MailAddressField;
let screen: Container;

beforeEach(async () => {
  Object.assign(constants, { AUTO_COMPLETE_CONTACTS_FOLDER_ID: 'remembered' });
  await store.loadRecords(CONTACTS);
  [to, cc] = [new MailAddressField(), new MailAddressField()];
  screen = new Container({ items: [cc, to], width: 400 }).mount(document.body);
});
afterEach(() => {
  vi.restoreAllMocks();
  screen.destroy();
});

test('is opened, searched and picked from by keys alone, and begins afresh the next time', async () => {
  to.focus();
  await userEvent.keyboard('{Alt>}{ArrowDown}{/Alt}');
  await expect.poll(() => book().isShown()).toBe(true);
  // Nothing is highlighted yet, so Enter picks nothing.
  await userEvent.keyboard('{Enter}');
  expect([names(), highlighted()]).toEqual([['Johanna Ek', 'Per Holm', 'q_x@org', 'Both'], undefined]);
  // The wide letter is searched as a plain N. Backspace shortens ANN to AN, which must search all
  // offered rows again: Per Holm fits only now, by his company Bank.
  await userEvent.keyboard('aＮn{Backspace}');
  expect([names(), highlighted()]).toEqual([['Johanna Ek', 'Per Holm'], 'Johanna Ek']);
  await userEvent.keyboard('{Enter}');
  await expect.poll(names).toEqual(['Per Holm']);
  expect([to.getValue(), highlighted()]).toEqual([
    [{ name: 'Johanna Ek', address: 'Jo@x.org', contactId: 'Jo@x.org' }],
    'Per Holm',
  ]);

  // Esc while the row still fades
  for (const key of ['Enter', 'Escape']) {
    // Both events are sent without a pause, so the fade's timer can't fire between them and
    // closing has to finish the pick itself.
    book().searchField.input.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  }
  expect([addresses(), to.isDirty(), book().isShown()]).toEqual([['Jo@x.org', 'per@x.org'], true, false]);
  expect(document.activeElement).toBe(to.mailInput.combo.input);
  await to.toggleAddressBook();
  // `Both` is gone too, since the field now holds both its members.
  expect([names(), highlighted(), book().searchField.getValue()]).toEqual([['q_x@org'], undefined, '']);
});

test('a whole address that is typed is highlighted, and not a longer one above it', async () => {
  // Al's address contains the typed one and he is listed first, so the highlight must move from
  // position 0 to 1.
  await store.loadRecords([contact('Al', 'per@x.org.au'), ...CONTACTS]);
  to.focus();
  await to.toggleAddressBook();
  await userEvent.keyboard('Per@x.org');
  expect([names(), highlighted()]).toEqual([['Al', 'Per Holm'], 'Per Holm']);
});

test('a double click adds once, a removed token is listed again, and the buttons toggle it', async () => {
  await userEvent.click(to.bookButton.el);
  await expect.poll(names).toHaveLength(4);
  // Kept, so that both clicks hit the same row while it fades.
  const both = row(3);
  both.click();
  both.click();
  await expect.poll(names).toEqual(['q_x@org']);
  expect(addresses()).toEqual(['Jo@x.org', 'per@x.org']);
  await userEvent.click(to.el.querySelector('.removeBtn') ?? document.body);
  expect([book().isShown(), names()]).toEqual([true, ['Johanna Ek', 'q_x@org', 'Both']]);

  await userEvent.click(cc.bookButton.el);
  await expect.poll(() => [book().isShown(), book().getAddressField() === cc, names().length]).toEqual([true, true, 4]);
  await userEvent.click(cc.bookButton.el);
  await expect.poll(() => book().isShown()).toBe(false);

  // whoever was writing elsewhere goes on there, but not in another address field
  const subject = screen.add(new TextField());
  // Each pair is what has the focus before opening and what must have it after closing.
  for (const [from, after] of [
    [subject, subject.input],
    [cc, to.mailInput.combo.input],
  ] as const) {
    from.focus();
    await to.toggleAddressBook();
    book().close();
    expect(document.activeElement).toBe(after);
  }
});

test('has a pager from 51 rows on; picking the only row of the last page goes back one', async () => {
  await store.loadRecords(many(51));
  await to.toggleAddressBook();
  expect([names().length, book().pager.el.textContent]).toEqual([50, expect.stringContaining('of 2')]);
  book().pager.goTo(2);
  expect(names()).toEqual(['N 150']);
  await userEvent.click(row(0));
  // 50 contacts are left, which is one page, so page 2 is cut down to page 1.
  await expect.poll(() => [names().length, book().pager.hidden]).toEqual([50, true]);
  await userEvent.keyboard('{PageDown}{ArrowDown}');
  // The pick left the highlight at position 0; six visible rows for PageDown and one for ArrowDown
  // make 7.
  expect(highlighted()).toBe('N 107');
});

test('a remembered address is deleted, not added, and the list follows the store', async () => {
  const remove = vi.spyOn(store, 'removeAutocreatedContacts').mockResolvedValue(true);
  await to.toggleAddressBook();
  expect(
    book()
      .list.getNodes()
      .filter((node) => node.querySelector('.removeTool')),
  ).toHaveLength(1);
  await userEvent.hover(row(2));
  await userEvent.click(row(2).querySelector('.removeTool') ?? document.body);
  await expect.poll(() => remove.mock.calls).toEqual([[['q_x@org']]]);
  await store.loadRecords([]);
  // No address in the field shows that the click on the tool didn't pick the row as well.
  expect([addresses(), book().el.querySelector('.emptyText:not([hidden])')?.textContent]).toEqual([[], 'No contacts.']);
});
