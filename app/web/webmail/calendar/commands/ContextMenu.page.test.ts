/*
 * Opens the event menu in a browser page and checks it from the user's side: which entries are
 * visible for which events, and what the menu fires when one is chosen. `open` builds the menu and
 * shows it, `entries` reads the visible items, and `choose` clicks one. A listener has to be set
 * after `open`, which makes the menu, and before the click.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { redrawn } from '../../../ui/testWaits.ts';
import type * as api from '../../api/api.ts';
import { Occurrence } from '../data/Occurrence.ts';
import { ContextMenu } from './ContextMenu.ts';

const writable = [
  { id: 'work', nameFormated: 'Work', color: '#3366cc' },
  { id: 'home', nameFormated: '<b>Home</b>', color: '#cc3366' },
];
/**
 * The event lies in a writable calendar unless `values`, spread last, says otherwise.
 */
const occurrence = (values: api.Occurrence = {}) => Occurrence.from({ id: 'e#0', folderId: 'home', ...values });
const [FORWARD, MAIL] = ['Forward as Attachment', 'Send Email to Attendees'];

let menus: ContextMenu;
// `entries` searches the whole document, so a menu left over would add its items to those of the
// next test.
afterEach(() => menus.destroy());

function open(records: Occurrence[]): void {
  menus = new ContextMenu({ writable });
  menus.t_showEvent([40, 40], records[0], records);
}

async function entries(): Promise<string[]> {
  await redrawn();
  const items = [...document.querySelectorAll('.wmmenu .menuItem')].filter((item) => item.checkVisibility());
  return items.map((item) => `${item.textContent?.trim()}${item.ariaChecked === 'true' ? ' (ticked)' : ''}`);
}

const choose = (name: string) => page.getByText(name, { exact: true }).click();

test.each<[string, api.Occurrence[], string[]]>([
  ['an own event', [{}], ['Open', 'Calendar', 'Delete', FORWARD, 'Print Event']],
  [
    'an invitation',
    [{ access: 'EAccessInvitee', attendees: [{ emailAddress: 'ben@north.example' }] }],
    ['Open', MAIL, 'Delete', FORWARD, 'Print Event'],
  ],
  ['a read-only event', [{ access: 'EAccessReadOnly' }], ['Open', FORWARD, 'Print Event']],
  ["somebody else's private event", [{ access: 'EAccessReadOnly', isPrivate: true }], []],
  ['several events', [{}, {}], ['Calendar', 'Delete', FORWARD]],
])('the menu of %s', async (_, values, expected) => {
  open(values.map(occurrence));
  expect(await entries()).toEqual(expected);
});

// The entry chosen second decides the scope that is fired with the records. One recurrent event in
// a selection is enough for the question to come up.
test.each<[api.Occurrence[], string, api.ModificationType]>([
  [[{ isRecurrent: true }], 'Also future events', 'modifyAllFollowing'],
  [[{ isRecurrent: true, access: 'EAccessInvitee' }], 'All Events', 'modifyAll'],
  [[{}, { isRecurrent: true }], 'Selected Events only', 'modifyThis'],
])('Delete of %j offers "%s"', async (values, entry, scope) => {
  const records = values.map(occurrence);
  open(records);
  const heard = vi.fn();
  menus.on('removeevent', heard);
  await choose('Delete');
  await choose(entry);
  expect(heard.mock.calls).toEqual([[records, scope]]);
});

test("the calendars show their names as text, and the event's own is ticked", async () => {
  const record = occurrence();
  open([record]);
  const heard = vi.fn();
  menus.on('movetocalendar', heard);
  await choose('Calendar');
  // The other visible items of the document are read too, so these two are looked for among them.
  await expect.poll(entries).toEqual(expect.arrayContaining(['Work', '<b>Home</b> (ticked)']));
  await choose('Work');
  expect([heard.mock.calls, menus.t_isHidden()]).toEqual([[['work', [record]]], true]);
});
