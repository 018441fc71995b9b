/*
 * Checks the addresses that `Locations` builds by handing it a fake locator and a fake window
 * opener and reading what reached them. In-window navigation arrives at `go` as module, action and
 * param; a new window arrives at `open` as address, window name and id. The tests share one
 * `locations` object and its spies, so they look at the last call, and the module remembered for
 * leaving the settings stays from one test to the next.
 */
import { expect, test, vi } from 'vitest';
import { unpackArray } from '../navigation/hashText.ts';
import type { Locator } from '../navigation/Locator.ts';
import { windowMode } from '../start/windowMode.ts';
import { Locations, type PlacedRecord } from './Locations.ts';

const go = vi.fn(() => true);
const open = vi.fn();
/**
 * A plain object stands in for the location, so setting its hash is an ordinary assignment and the
 * test page doesn't navigate.
 */
const page = { name: '', opener: null, location: {} as Location };
const locations = new Locations({ locator: { go } as unknown as Locator, windows: { open }, page });

const record = (id: string, values: Record<string, unknown>): PlacedRecord => ({ id, value: (name) => values[name] });
const mailId = 'tavrostorage://mail/ann@x.org/INBOX/1';

// In the subject row, "A B" is first encoded to "A$20B"; encoding the whole part then turns "$"
// into "$24", which gives "A$2420B".
test.each<[string, () => unknown, unknown[]]>([
  ['mail', () => locations.openPreview('m1', true), ['#window/mail/view/m1', 'mail-view', 'm1']],
  [
    'draft',
    () => locations.openMailInNewWindow(record('d/1', { isDraft: true })),
    ['#window/mail/edit/d$2F1', 'mail-edit', 'd/1'],
  ],
  [
    'draft of somebody else',
    () => locations.openMailInNewWindow(record('d1', { isDraft: true, isReadOnly: true })),
    ['#window/mail/view/d1', 'mail-view', 'd1'],
  ],
  [
    'subject, encoded twice',
    () => locations.compose('a@x.org', 'A B'),
    ['#window/mail/compose/subject$3AA$2420B$3Fcompose$3Aa$40x.org', 'mail-compose', expect.stringMatching(/^\d+$/)],
  ],
  [
    'body',
    () => locations.composeMailBody('Hi'),
    ['#window/mail/compose/body$3A$20Hi', 'mail-editor', expect.stringMatching(/^\d+$/)],
  ],
])('a window for a %s', (_what, act, expected) => {
  act();
  // Cut to three because previews pass further arguments. New messages have no id, so the time in
  // digits takes its place.
  expect(open.mock.lastCall?.slice(0, 3)).toEqual(expected);
});

// The note's name is its first line that isn't blank, trimmed and cut to 30 characters, which ends
// it at "th".
test.each([
  [mailId, { subject: ' Plan ' }, 'Plan.eml'],
  [mailId, { subject: '', summary: 'In short' }, 'In short.eml'],
  [mailId, {}, 'mail.eml'],
  [mailId, { subject: '  ' }, 'mail.eml'],
  [
    'tavrostorage://note/x/1',
    { text: '\n\n Milk and a great many other things \nBread' },
    'Milk and a great many other th.txt',
  ],
  ['tavrostorage://contact/x/1', { displayName: 'No name specified' }, 'contact.vcf'],
  ['tavrostorage://occurrence/x/1', { summary: 'Fair' }, 'Fair.ics'],
])('%s with %j is attached as %s', (id, values, name) => {
  locations.forwardAsAttachments([record(id, { ...values, size: 7 })]);
  const [{ action, param }] = go.mock.lastCall as unknown as [{ action: string; param: string }];
  expect([action, unpackArray(param)]).toEqual([
    'fwdasattach',
    [[id, name, '7', expect.stringContaining('#window/mail/view/')]],
  ]);
});

test('the settings lead back to where they were opened', () => {
  locations.openSettings('mailOptions', 'calendar');
  // Opened from the settings themselves, so "calendar" must stay remembered.
  locations.openSettings('chat', 'settings');
  expect(go.mock.lastCall).toEqual([{ module: 'settings', action: 'chat' }]);
  locations.goBackFromSettings();
  expect(go.mock.lastCall).toEqual([{ module: 'calendar' }]);
});

test('a message window that has outlived its main window still leads to the settings and to a new event', () => {
  windowMode.isInWindow = true;
  const openWindow = vi.spyOn(window, 'open').mockReturnValue(null);
  const reload = vi.fn();
  Object.assign(page.location, { reload });
  // Cleared so that the empty list of calls below proves that the locator wasn't used.
  go.mockClear();
  locations.inviteToEvent('<ben@x.org>');
  expect(openWindow.mock.lastCall?.[0]).toMatch(/#calendar\/new\/\$3Cben\$40x\.org\$3E$/);
  locations.openSettings('certificates', 'mail');
  expect([page.location.hash, reload.mock.calls.length, go.mock.calls]).toEqual(['#settings/certificates', 1, []]);
  openWindow.mockRestore();
});
