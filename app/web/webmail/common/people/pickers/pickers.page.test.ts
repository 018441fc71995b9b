/*
 * Mounts lists and address fields into a real browser page, works them by keyboard and mouse, and
 * compares the text, values and events that come out. The shared address store is refilled before
 * a test starts, and a test may load other records while a field is open to see the field follow.
 * Components hang on one container, so destroying it ends them with the test. Spies sit on
 * singletons that outlive a test, which is why they are restored afterwards.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Component } from '../../../../ui/Component.ts';
import { Container } from '../../../../ui/Container.ts';
import { TextField } from '../../../../ui/fields/TextField.ts';
import { MemoryList } from '../../../../ui/lists/ListData.ts';
import { redrawn } from '../../../../ui/testWaits.ts';
import { people } from '../../../frame/shell/people/people.ts';
import { constants } from '../../../frame/start/constants.ts';
import '../../../styles/client.css';
import { MailAddressStore } from '../addresses/MailAddressStore.ts';
import type { ContactWrite } from '../cache/ContactWriter.ts';
import { GlobalContactStore } from '../cache/GlobalContactStore.ts';
import { UserPrincipals } from '../delegation/UserPrincipals.ts';
import { AddContactEditor } from './AddContactEditor.ts';
import { ContactAutocomplete } from './ContactAutocomplete.ts';
import { PeopleCombobox } from './PeopleCombobox.ts';
import { PeopleList } from './PeopleList.ts';
import { contact, group } from './testPeople.ts';

const ann = contact('Ann Lee', 'ann@x.org');
const inner = group('Group inner', [ann]);
/**
 * The second contact has no name and lies in the folder of remembered addresses, which makes it
 * deletable. The outer group holds the inner one by reference, as the test of excluded groups
 * needs.
 */
const CONTACTS = [
  ann,
  contact('', 'anon@x.org', { folderId: 'remembered' }),
  inner,
  group('Group outer', [inner]),
  group('Group empty', []),
];

const store = MailAddressStore.getInstance();
/**
 * Templates break lines between their tags, so runs of white space become one space. A no-break
 * space counts as white space too and is trimmed away.
 */
const textsOf = (selector: string) =>
  [...document.querySelectorAll(selector)].map((row) => row.textContent?.replace(/\s+/g, ' ').trim());
/**
 * Hidden pickers stay in the document, so their rows have to be left out, as do the rows of lists
 * marked as samples.
 */
const suggested = () => textsOf('.picker:not([hidden]) .listRows:not(.samples) .plName');

let screen: Container;

beforeEach(async () => {
  // Set before the records are loaded, so that the folder is already known when they are read.
  Object.assign(constants, { AUTO_COMPLETE_CONTACTS_FOLDER_ID: 'remembered' });
  await store.loadRecords(CONTACTS);
  screen = new Container({ width: 400 }).mount(document.body);
});
afterEach(() => {
  vi.restoreAllMocks();
  screen.destroy();
});

test('the people list names and draws its rows, and shows photos that arrive later', async () => {
  // One row for each way to get a name: the name itself, the address when the name is blank, a
  // name without an address, and neither. The empty id of the last marks a person who is being
  // added.
  const principals = [
    { type: 'ptUser', displayName: 'Ann Lee', mailAddress: 'ann@x.org' },
    { type: 'ptUser', displayName: ' ', mailAddress: '<b>@x.org' },
    { type: 'ptGroup', displayName: 'Desk' },
    { type: 'ptUser', id: '' },
  ];
  // The rows get ids of their own, because the principals have none or an empty one.
  const rows = new MemoryList(principals.map((principal, n) => ({ id: String(n), principal })));
  const list = screen.add(new PeopleList({ store: rows, autoHeight: true, getUserDetails: (row) => row.principal }));
  const nodes = list.getNodes();
  const avatar = (position: number) => nodes[position].querySelector<HTMLElement>('.clippingBox');
  // The angle brackets must come out as text, not as an element. The last row holds a no-break
  // space, which `textsOf` trims to nothing.
  expect(textsOf('.plName')).toEqual(['Ann Lee', '<b>@x.org', 'Desk', '']);
  expect([avatar(0)?.textContent, avatar(2)?.matches('.groupPhoto'), nodes[3].matches('.edited')]).toEqual([
    'AL',
    true,
    true,
  ]);
  // Four rows, but the height of three: `autoHeight` without `maxVisibleRows` falls back to three.
  expect(list.el.offsetHeight).toBe(3 * nodes[0].offsetHeight);

  // Mocked after the first drawing, so the initials were right until the event asks for a redraw.
  // That redraw comes later, hence the wait.
  vi.spyOn(people, 'getPhotoUrl').mockImplementation((address) => (address === 'ann@x.org' ? '/ann.png' : undefined));
  people.fire('addressbookchange');
  await redrawn();
  expect(avatar(0)?.style.backgroundImage).toContain('ann.png');
});

describe('the people field', () => {
  test('suggests, follows the contacts while it waits or is open, and tells the chosen one', async () => {
    // With nothing to suggest the field stays closed, but it goes on waiting for contacts.
    await store.loadRecords([]);
    const field = screen.add(new PeopleCombobox());
    const chosen: string[] = [];
    field.on('select', (_, [record]) => chosen.push(record.id));
    field.focus();
    await userEvent.keyboard(' an{ArrowUp}');
    expect([field.isExpanded, field.isDirty(), field.getErrors()]).toEqual([
      false,
      true,
      ['Enter a valid email address'],
    ]);
    // The list opens by itself once the contacts arrive. The nameless contact shows its address
    // once, not as name and address.
    await store.loadRecords(CONTACTS);
    expect(suggested()).toEqual(['anon@x.org', 'Ann Lee ann@x.org']);

    await userEvent.keyboard('{ArrowDown}');
    // Andy makes three rows of two, yet the highlight has to stay with Ann Lee and not with her
    // old position.
    await store.loadRecords([contact('Andy Abel', 'andy@x.org'), ...CONTACTS]);
    const active = document.getElementById(field.input.getAttribute('aria-activedescendant') ?? '');
    expect([suggested().length, active?.textContent]).toEqual([3, expect.stringContaining('Ann Lee')]);
    await userEvent.keyboard('{Escape}');
    // After Escape, new contacts must not open the list again.
    await store.loadRecords(CONTACTS);
    expect(field.isExpanded).toBe(false);
    // The first arrow opens the list again, the second moves on to Ann Lee, and Tab takes her
    // without leaving the field.
    await userEvent.keyboard('{ArrowDown}{ArrowDown}{Tab}');
    expect([chosen, field.getValue(), field.isValid(), field.hasFocus]).toEqual([
      ['ann@x.org'],
      'ann@x.org',
      true,
      true,
    ]);
  });

  test.each([
    ['Ann@x.org', 'ann@x.org'],
    ['ann@x', 'ann@x.org.au'],
  ])('%s and Enter mean %s', async (typed, expected) => {
    await store.loadRecords([contact('Al', 'ann@x.org.au'), ...CONTACTS]);
    const field = screen.add(new PeopleCombobox());
    field.focus();
    await userEvent.keyboard(`${typed}{Enter}`);
    expect(field.getValue()).toBe(expected);
  });

  test('deletes a remembered address by its button or by Shift+Delete, and no other', async () => {
    // The mock deletes nothing, so the row is still there for the second way of removing it.
    const remove = vi.spyOn(store, 'removeAutocreatedContacts').mockResolvedValue(true);
    const field = screen.add(new PeopleCombobox());
    field.focus();
    // The first Shift+Delete falls on Ann Lee, who isn't remembered, and must call nothing. The
    // second, after the arrow up, and the click on the button make the two calls expected below.
    await userEvent.keyboard('an{ArrowDown}{Shift>}{Delete}{/Shift}{ArrowUp}{Shift>}{Delete}{/Shift}');
    await userEvent.click(document.querySelector('.selected .peopleCombobox-remove-btn') ?? document.body);
    expect(remove.mock.calls).toEqual([[['anon@x.org']], [['anon@x.org']]]);
    expect([field.getValue(), field.isExpanded, document.activeElement]).toEqual(['an', true, field.input]);
  });

  test("doesn't take an address whose deletion is under way", async () => {
    let refuse = () => {};
    const answer = new Promise<ContactWrite>((resolve) => {
      refuse = () => resolve({ ok: false, contacts: [], refused: new Map() });
    });
    // Mocked below the address store, whose own record of running deletions therefore stays in
    // play. The answer is held back until `refuse` is called.
    vi.spyOn(GlobalContactStore.getInstance().write, 'remove').mockReturnValue(answer);
    const field = screen.add(new PeopleCombobox());
    field.focus();
    await userEvent.keyboard('an{ArrowDown}{ArrowUp}{Shift>}{Delete}{/Shift}{Enter}');
    await userEvent.click(document.querySelector('.picker .selected .plName') ?? document.body);
    expect([field.getValue(), field.isExpanded]).toEqual(['an', true]);
    // A refused deletion frees the row again, so the same Enter that did nothing before now takes
    // the address.
    refuse();
    await userEvent.keyboard('{Enter}');
    expect(field.getValue()).toBe('anon@x.org');
  });

  test('for a group offers empty groups, but none that would come to contain itself', async () => {
    const field = screen.add(new ContactAutocomplete({ isEmptyAllowed: true }));
    field.focus();
    await userEvent.keyboard('gr');
    await expect.poll(suggested).toHaveLength(3);
    field.setExcludedDistributionListId('Group inner');
    // Inner is the excluded group itself and outer contains it, so of three groups the empty one
    // is left.
    expect(suggested()).toEqual(['Group empty']);
  });
});

describe('the inline picker', () => {
  function start() {
    const principals = screen.own(new UserPrincipals());
    // Keeps the principals from being requested; the three records below take their place.
    vi.spyOn(principals, 'ensureLoaded').mockResolvedValue(true);
    principals.loadData([
      { id: 'u', type: 'ptUser', displayName: 'Jo Ek', mailAddress: 'jo@x.org' },
      { id: 'g', type: 'ptGroup', displayName: 'Desk' },
      { id: 'd', type: 'ptDomain', displayName: 'x.org' },
    ]);
    const picker = screen.own(
      new AddContactEditor<string>({ store: principals, validator: (text) => text !== 'me@x.org' || 'No.' }),
    );
    const log: string[] = [];
    // `getEditedRecord` gives back the third argument of `startEdit`, here `row`. A listener can
    // thus tell what the choice is for.
    picker.on('select', (_, { id }) => log.push(`select ${id} for ${picker.getEditedRecord()}`));
    picker.on('complete', (_, text) => log.push(`complete ${text}`));
    picker.on('specialkey', (_, { key }) => key === 'Escape' && log.push(key));
    picker.startEdit(screen.add(new Component({ height: 20 })).el, '', 'row');
    return { picker, log };
  }

  // In the second case Escape merely closes the list and isn't logged, and Enter still finds the
  // person by the whole address. In the last no list is open, so Escape is reported, but ending
  // the edit is left to the listener.
  test.each([
    ['ek{Enter}', ['select u for row'], false],
    ['JO@x.org{ArrowUp}{Escape}{Enter}', ['select u for row'], false],
    ['new@y.org{Enter}', ['complete new@y.org'], false],
    ['me@x.org{Enter}', [], true],
    ['nobody{Enter}{Escape}', ['Escape'], true],
  ])('%s', async (keys, expected, staysOpen) => {
    const { log, picker } = start();
    await userEvent.keyboard(keys);
    expect([log, picker.editing]).toEqual([expected, staysOpen]);
  });

  test('lists everybody by its button, and lets the focus go without ending', async () => {
    const other = screen.add(new TextField());
    const { log, picker } = start();
    await userEvent.click(picker.el.querySelector('.fieldTrigger') ?? document.body);
    expect(suggested()).toEqual(['Everyone from x.org', 'Desk [group]', 'Jo Ek jo@x.org']);
    // Losing the focus neither completes nor cancels, and the picker must not pull the focus back
    // while the other field is typed in.
    await userEvent.click(other.input);
    await userEvent.keyboard('elsewhere');
    expect([log, picker.editing, other.getValue()]).toEqual([[], true, 'elsewhere']);
  });
});
