/*
 * Runs the bell, the controller, the pop-up and the store together in a page, against a fake
 * server and a fake clock. Tests set the alarms that the server lists, let time pass so that the
 * checks run, and then compare rows, store, requests, notifications and sounds. Bell, controller
 * and server are built anew for each test, while the store is shared through `getReminders` and
 * must be destroyed in between. Helpers query the page and the store at each call, because both
 * change as time passes.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { Component } from '../../ui/Component.ts';
import { layer } from '../../ui/floating/layer.ts';
import { pressEscape } from '../../ui/panel/keys.ts';
import { addRoot, query } from '../../ui/query.ts';
import { type Alarm, changeDistributor, connection, hooks } from '../api/api.ts';
import { FakeServer } from '../api/calls/FakeServer.ts';
import type { Change } from '../api/feed/Change.ts';
import { notificationsProvider } from '../frame/notices/desktop/NotificationsProvider.ts';
import { settings } from '../frame/start/SettingsManager.ts';
import { formatDate } from '../locale/formatDate.ts';
import { ReminderBell } from './ReminderBell.ts';
import { ReminderController } from './ReminderController.ts';
import './ReminderPopup.ts';
import { getReminders } from './Reminders.ts';

const MINUTE = 60_000;
const inMinutes = (minutes: number) => new Date(Date.now() + minutes * MINUTE);
/**
 * Counts from the fake clock at the moment of the call, so a stamp made later in a test lies
 * later, too.
 */
const stamp = (minutes: number) => formatDate(inMinutes(minutes), 'iso');
/** A reminder that is due, of an event that starts in so many minutes. */
const alarm = (id: string, start = 30, more: Alarm = {}): Alarm => ({
  ...{ type: 'itCalendar', itemId: id, baseId: `base-${id}`, summary: id },
  ...{ start: stamp(start), end: stamp(start + 30), reminderTime: stamp(Math.min(start - 15, -1)), ...more },
});

/**
 * The server's handler reads `alarms` at each request, so a test can change the list by assigning
 * a new one.
 */
let server: FakeServer;
let alarms: Alarm[];
let bell: ReminderBell;
let controller: ReminderController;
const shownErrors = vi.fn();
/**
 * Holds the ids in the order of their notifications; an id that is notified twice is here twice.
 */
const notified: unknown[] = [];
const closed = vi.fn();
const play = vi.fn(async () => undefined);

/**
 * Even with 0 it lets pending promises settle, which an answer from the server needs before its
 * effect can be seen.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const popup = () => query('reminderpopup');
const rows = () => [...(popup()?.el.querySelectorAll<HTMLElement>('.reminderItem') ?? [])];
/**
 * What the store holds as due, which can be more than the rows on show.
 */
const current = () =>
  getReminders()
    .getEvents()
    .map(({ id }) => id);
const loads = () => server.requests.filter(({ method }) => method === 'Alarms.get');
const holdLoads = () => server.on('Alarms.get', undefined as never); // the test answers by itself

/**
 * Matches the whole trimmed text of a visible control. If there is none, nothing is clicked and no
 * error is raised, so the expectation after it has to notice.
 */
async function press(within: Element | undefined, text: string): Promise<void> {
  const controls = [...(within?.querySelectorAll<HTMLElement>('button, [role=menuitem]') ?? [])];
  controls.find((control) => control.textContent?.trim() === text && control.checkVisibility())?.click();
  await pass();
}

/**
 * The first check comes within 15 seconds. An alarm without its own `reminderTime` is due by then:
 * for a start in 30 minutes it is min(30 - 15, -1), a minute ago. The pop-up may open later than
 * the check ends, hence the wait.
 */
async function start(...list: Alarm[]): Promise<void> {
  alarms = list;
  await pass(15_000);
  if (current().length > 0) await vi.waitFor(() => expect(popup()?.isOpen).toBe(true));
}

beforeEach(() => {
  // Comes first, so that the parts created below take their dates and timers from the fake clock.
  // From noon, the offsets used here, from -615 to 330 minutes, stay within the same day.
  vi.useFakeTimers({ now: new Date(2026, 2, 11, 12) });
  connection.http = server = new FakeServer().on('Alarms.get', () => ({ list: alarms }));
  hooks.serverErrors = shownErrors;
  settings.set('webmail.reminderEnabled', true);
  settings.set('webmail.reminderSoundEnabled', true);
  notified.length = 0;
  // `push` returns the new length, so the first notification has the id "nid 1".
  vi.spyOn(notificationsProvider, 'showNotification').mockImplementation((data) => `nid ${notified.push(data?.id)}`);
  vi.spyOn(notificationsProvider, 'closeNotification').mockImplementation(closed);
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(play);
  vi.spyOn(HTMLMediaElement.prototype, 'load').mockReturnValue();
  bell = new ReminderBell().mount(document.body);
  addRoot(bell);
  controller = new ReminderController();
  controller.init();
  controller.onLaunch();
});
afterEach(() => {
  // The next `getReminders` makes a new store only because this one is destroyed; otherwise its
  // cache would carry over into the next test.
  for (const part of [controller, bell, getReminders()]) part.destroy();
  vi.clearAllMocks();
  // Comes last, so that the parts destroyed above cancel their timers on the clock that started
  // them.
  vi.useRealTimers();
});

describe('the minute check', () => {
  test('due reminders open the pop-up, notify and sound once; the server is asked again after an hour', async () => {
    const typing = document.body.appendChild(document.createElement('input'));
    typing.focus();
    await start(alarm('a'), alarm('b'), alarm('missed', -600), alarm('later', 50, { reminderTime: stamp(5) }));
    // The missed event counts in the bell, but is not notified. One check sounds once, however
    // many reminders it finds.
    expect([bell.el.textContent?.trim(), notified, play.mock.calls.length]).toEqual(['3', ['a', 'b'], 1]);
    expect(document.activeElement).toBe(typing);
    // Once closed, it stays closed over checks that find nothing new. "later" is due at 12:05, and
    // the clock stands just past 12:04 after the next step.
    popup()?.hide();
    await pass(4 * MINUTE);
    expect([popup()?.isOpen, notified.length]).toEqual([false, 2]);
    await pass(MINUTE);
    // Still one load: "later" was in the first answer already, and became due from the cache.
    expect([popup()?.isOpen, notified.at(-1), play.mock.calls.length, loads().length]).toEqual([true, 'later', 2, 1]);
    // The pop-up waits this long before it fills the status element, and then names only the added
    // row.
    await pass(100);
    expect(document.querySelector('.aloud[role=status]')?.textContent).toBe('Reminders: later');
    // Some 61 minutes have passed since the first load, more than the hour ahead that it covered.
    await pass(56 * MINUTE);
    expect(loads()).toHaveLength(2);
  });

  test('a failed load is told once and tried at each check, and is not taken for an empty list', async () => {
    server.on('Alarms.get', () => {
      throw { code: 2001 };
    });
    // One check in the first 15 seconds and one in each of the two minutes make three loads. Those
    // after the first failure are sent as quiet.
    await pass(15_000 + 2 * MINUTE);
    expect([loads().length, shownErrors.mock.calls.length]).toEqual([3, 1]);
    bell.click();
    await vi.waitFor(() => expect(popup()?.isOpen).toBe(true));
    expect(popup()?.el.textContent).not.toContain('You have no reminders');
    server.on('Alarms.get', () => ({ list: [alarm('a')] }));
    await pass(MINUTE);
    expect(rows()).toHaveLength(1);
  });

  test('a change during a load causes another; a reminder that another window put off is closed, and comes anew', async () => {
    await start(alarm('a'));
    holdLoads();
    // Starts the second load, which stays open because loads are held.
    changeDistributor.fireStateChangeEvent({ isStateChange: true, type: 'changesMissed', data: {} });
    // Marks the store while that load is in flight. The load cleared the mark when it began, so
    // finding it set at the end makes it start a third.
    getReminders().setObsolete();
    server.last.answer({ list: alarms });
    await pass();
    // The reminder is now two minutes ahead, so it is no longer due: the pop-up loses its last row
    // and the notification is closed.
    server.last.answer({ list: [alarm('a', 30, { reminderTime: stamp(2) })] });
    await pass();
    expect([loads().length, popup()?.isOpen, closed.mock.calls]).toEqual([3, false, [['nid 1', true]]]);
    await pass(3 * MINUTE);
    expect([popup()?.isOpen, notified]).toEqual([true, ['a', 'a']]);
  });

  test('a bell that is switched on has its count at once', async () => {
    bell.hide();
    // Not by `start`, which would wait for a pop-up that isn't expected to open while the bell is
    // hidden.
    alarms = [alarm('a')];
    await pass(15_000);
    bell.show();
    await pass();
    expect([bell.el.textContent?.trim(), popup()?.isOpen ?? false, notified]).toEqual(['1', false, ['a']]);
  });
});

describe('the pop-up', () => {
  test('a dismissal shows at once, outlives an older load, and is undone when the server refuses', async () => {
    await start(alarm('a'), alarm('b'));
    holdLoads();
    getReminders().setObsolete();
    await pass(MINUTE);
    // Has to be kept before the press, after which `server.last` is the dismissal.
    const older = server.last;
    await press(rows()[0], 'Dismiss');
    const dismissal = server.last;
    // This answer still lists "a", but the removal has crossed it, so the store discards it. No
    // new load follows while the dismissal is in flight.
    older.answer({ list: alarms });
    await pass();
    expect([dismissal.call.params, current(), notified]).toEqual([{ itemIds: ['a'] }, ['b'], ['a', 'b']]);
    // A refused write marks the store obsolete and loads again, and that answer brings "a" back.
    dismissal.fail(2001);
    await pass();
    server.last.answer({ list: alarms });
    await pass();
    expect([current(), shownErrors.mock.calls.length]).toEqual([['a', 'b'], 1]);
  });

  test('a Remind menu stays open over a check, and offers the minute before the start only while it lies ahead', async () => {
    // "over" ends at this very moment, so no time before its start is left to offer; "a" starts at
    // 12:10.
    await start(alarm('over', -1, { end: stamp(0), reminderTime: stamp(-1) }), alarm('a', 10));
    // Searched in the whole document, since the menu floats outside the pop-up's element.
    const menu = () => document.querySelector('[role=menu]:not([hidden])') ?? undefined;
    const first = () => [...(menu()?.querySelectorAll('[role=menuitem]') ?? [])].find((one) => one.checkVisibility());
    await press(rows()[0], 'Remind');
    expect(first()?.textContent?.trim()).toBe('5 minutes');
    // A second press closes the menu of the first row, so that the next one found is that of "a".
    await press(rows()[0], 'Remind');
    await press(rows()[1], 'Remind');
    await pass(MINUTE);
    // One minute before 12:10 is 12:09. That lies within the cached hour, so "a" stays in the
    // store but is no longer due.
    await press(menu(), '1 minute before start');
    expect([server.last.call.params, current()]).toEqual([
      { itemIds: ['a'], nextTime: formatDate(new Date(2026, 2, 11, 12, 9), 'iso') },
      ['over'],
    ]);
  });

  test('who puts a reminder off goes on in the text, and by keyboard with the next reminder', async () => {
    const typing = document.body.appendChild(document.createElement('input'));
    typing.focus();
    await start(alarm('a'), alarm('b'), alarm('c'));
    // These elements can be used throughout, since the pop-up keeps the row of a reminder that is
    // still listed.
    const [first, second, third] = rows();
    const putOff = async (row: Element) => {
      await press(row, 'Remind');
      await press(document.querySelector('[role=menu]:not([hidden])') ?? undefined, '5 minutes');
    };
    // A scripted click doesn't move the focus by itself, so the user is still in the text field
    // here.
    await putOff(first);
    expect(document.activeElement).toBe(typing);
    // With the focus inside the row that goes, the row that moves into its place gets it: index 0
    // of the two that remain, which is now the third.
    second.querySelector('button')?.focus();
    await putOff(second);
    expect(third.contains(document.activeElement)).toBe(true);
    await press(third, 'Dismiss');
    expect(document.activeElement).toBe(typing);
  });

  test('Esc closes it first, and then means the editor in which the user types', async () => {
    const editor = document.body.appendChild(document.createElement('div'));
    const typing = editor.appendChild(document.createElement('input'));
    const heard = vi.fn();
    // Listens on the parent, which a key press in the field reaches by bubbling.
    editor.addEventListener('keydown', heard);
    typing.focus();
    await start(alarm('a'));
    await pass(500); // it can be seen by now
    pressEscape(typing);
    expect([popup()?.isOpen, heard.mock.calls.length]).toEqual([false, 0]);
    pressEscape(typing);
    expect(heard).toHaveBeenCalledOnce();
    editor.remove();
  });

  test.each(['input', 'iframe'])(
    'it makes way for an %s that takes the focus beneath it, and for no other',
    async (name) => {
      await start(alarm('a'));
      const { bottom, left, top } = popup()?.el.getBoundingClientRect() ?? new DOMRect();
      const focusAt = (y: number) => {
        const field = document.body.appendChild(document.createElement(name));
        field.style.cssText = `position: fixed; left: ${left}px; top: ${y}px`;
        field.focus();
        return popup()?.isOpen;
      };
      // The order matters, as the second field closes the pop-up. What counts is the middle of the
      // field's first 40 pixels or less: from one pixel above the lower edge it falls below the
      // pop-up, from the upper edge it falls inside.
      expect([focusAt(bottom - 1), focusAt(top)]).toEqual([true, false]);
    },
  );

  test('it stays beneath a dialog that opens over it, until the next reminder brings it to the front', async () => {
    await start(alarm('a'), alarm('later', 50, { reminderTime: stamp(5) }));
    const dialog = new Component();
    layer.open(dialog, { modal: true });
    const { left, top } = popup()?.el.getBoundingClientRect() ?? new DOMRect();
    const field = dialog.el.appendChild(document.createElement('input'));
    field.style.cssText = `position: fixed; left: ${left}px; top: ${top}px`;
    // The field lies where the pop-up would cover it, but an inert pop-up is beneath the dialog
    // and hides nothing, so it needn't close.
    field.focus();
    const isCovered = () => popup()?.el.closest('[inert]') !== null;
    expect([popup()?.isOpen, isCovered()]).toEqual([true, true]);
    await pass(5 * MINUTE);
    expect([isCovered(), rows().length]).toEqual([false, 2]);
    dialog.destroy();
  });

  test('rows beyond the tenth wait behind "Show all", and count for "Dismiss Missed" and "Dismiss All"', async () => {
    server.on('Alarms.dismiss', () => ({}));
    // Twelve reminders are one too many to be shown in full: up to eleven appear without the
    // button, and beyond that ten appear and the rest are counted.
    await start(...Array.from({ length: 11 }, (_, index) => alarm(`e${index}`, 20 + index)), alarm('missed', -600));
    expect([rows().length, popup()?.el.textContent]).toEqual([10, expect.stringContaining('Show all (2)')]);
    await press(popup()?.el, 'Dismiss Missed');
    // Eleven are left, so all of them are shown without "Show all".
    expect([server.last.call.params, rows().length, popup()?.isOpen]).toEqual([{ itemIds: ['missed'] }, 11, true]);
    await press(popup()?.el, 'Dismiss All');
    expect([current(), popup()?.isOpen]).toEqual([[], false]);
  });
});

describe('the user’s own changes', () => {
  // The reminder comes 15 minutes before the start: a start of 17 is due in 2 minutes, 10 was due
  // 5 minutes ago, and 300 is due in 285, beyond the cached hour.
  const event = (id: string, start: number, more = {}) => ({
    ...{ id, eventId: `base-${id}`, summary: 'changed', start: inMinutes(start), end: inMinutes(start + 30) },
    reminder: { isSet: true, type: 'ReminderRelative', minutesBeforeStart: 15 },
    ...more,
  });

  // Gives the change, the ids due afterwards, and whether the server is asked again. The change is
  // a function because its dates must be made on the fake clock, which doesn't run yet when this
  // table is built.
  test.each<[string, () => Partial<Change>, string[], boolean]>([
    ['a deletion', () => ({ type: 'chtDeleted', data: event('a', 10) }), [], false],
    ['a reminder switched off', () => ({ data: event('a', 10, { reminder: { isSet: false } }) }), [], false],
    ['a move beyond the hour', () => ({ data: event('a', 300) }), [], false],
    ['a new reminder within the hour', () => ({ type: 'chtCreated', data: event('n', 17) }), ['a', 'n'], false],
    ['a change that would remind at once', () => ({ data: event('dismissed', 5) }), ['a'], true],
    ['a move to another folder', () => ({ type: 'chtMoved' }), ['a'], true],
    ['a change of a series', () => ({ data: event('n', 17, { isRecurrent: true }) }), ['a'], true],
  ])('%s', async (_, change, due, reloads) => {
    await start(alarm('a', 10));
    // A row overrides only what differs from a modified calendar item "a".
    changeDistributor.fireLocalChanges([{ itemType: 'itCalendar', type: 'chtModified', itemId: 'a', ...change() }]);
    // Long enough for the new reminder to become due, and for a check to reload a store marked
    // obsolete. The server still lists just "a", so an empty result also shows that no reload took
    // place.
    await pass(3 * MINUTE);
    expect([current(), loads().length > 1]).toEqual([due, reloads]);
  });
});
