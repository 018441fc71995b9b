import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { at, calendarOf, rule } from '../../../../../server/calendar/testCalendar.ts';
import { addDays } from '../../../ui/dates/days.ts';
import { constants } from '../../frame/start/constants.ts';
import { MailUser } from '../../mail/data/testMails.ts';
import { calendarHooks, type MicrosoftAnswer } from '../data/hooks.ts';
import type { DateRange } from '../data/times.ts';
import { OWN, PATIENT, STUDIO, type TestCalendar, time, useCalendar } from '../testCalendar.ts';
import type { AgendaDays } from './AgendaDays.ts';

// without the change feed, so that no notice covers a fault up
let user: MailUser;
let cal: TestCalendar;
beforeAll(async () => {
  user = await MailUser.start();
});
afterAll(() => user.server.stop());
// The user comes through a function, because it is still unset when this line runs and is there
// only after `beforeAll`.
useCalendar(
  () => user,
  (calendar) => (cal = calendar),
);
afterEach(() => void vi.restoreAllMocks());

const READ = 'Occurrences.get';
/**
 * Goes straight to the store, so neither the loader's record of loaded days nor its chains have a
 * part in it.
 */
const readWeek = () => cal.store.loadRange({ start: time('0310'), end: time('0317'), folderIds: [OWN, STUDIO] });
const change = (id: string, values: object) => cal.elsewhere('Occurrences.set', { occurrences: [{ id, ...values }] });

/**
 * The constants are shared by the tests of this file, so the flag has to be set back even when the
 * test fails.
 */
function useSeveralServers(): void {
  Object.assign(constants, { IS_MULTI_SERVER: true });
  onTestFinished(() => void Object.assign(constants, { IS_MULTI_SERVER: false }));
}

test('the shown days come first, then those after and before them, and no day is asked for twice', async () => {
  cal.navigation.switchToView('weekView', time('0312'));
  expect(await cal.reads()).toEqual(['0310-0317', '0317-0324', '0303-0310']);
  cal.navigation.go(1);
  cal.navigation.go(-1);
  // Two moves cost one read: a week ahead only the new buffer 0324-0331 is missing, and back again
  // all three ranges are already noted.
  expect(await cal.reads()).toEqual(['0324-0331']);

  await cal.loader.reload(STUDIO);
  expect(await cal.reads()).toEqual(['0310-0317 white', '0317-0324 white', '0303-0310 white']);
  // The reload has forgotten this week for the one calendar and hasn't read it again. A range
  // counts as loaded only if each calendar has it, so it is asked for once more, for all of them.
  cal.navigation.go(1);
  expect(await cal.reads()).toEqual(['0324-0331']);

  // Switching the view forgets all loaded days, so the weeks read above are read again within the
  // six weeks of the month.
  cal.navigation.switchToView('monthView', time('0310'));
  expect(await cal.reads()).toEqual(['0224-0407', '0407-0414', '0217-0224']);
});

test('checking a calendar reloads all; unchecking reads nothing and hides its events', async () => {
  await cal.seed('due', '0311 10:00', { folderId: calendarOf('anna.berg', 'unchecked') });
  await cal.open();
  const node = cal.calendars.get(calendarOf('anna.berg', 'unchecked')) ?? expect.unreachable();
  await cal.calendars.setChecked(node, true);
  expect([await cal.reads(), cal.names()]).toEqual([['0310-0317', '0317-0324', '0303-0310'], ['due']]);
  // Only the checking of a calendar starts a reload, so the list of reads stays empty.
  await cal.calendars.setChecked(node, false);
  expect([await cal.reads(), cal.names()]).toEqual([[], []]);
});

test('a load of the tree that brings a checked calendar reads the days once', async () => {
  const id = calendarOf('anna.berg', 'unchecked');
  await cal.open();
  await cal.elsewhere('Folders.set', { folders: [{ id, checked: true }] });
  // The load of the tree and the newly checked calendar can each ask for a reload. They are merged
  // into one, or there would be six reads here.
  await cal.calendars.tree.reloadData();
  expect([cal.calendars.isChecked(id), await cal.reads()]).toEqual([true, ['0310-0317', '0317-0324', '0303-0310']]);
});

test.each(['error', 'drop', 'noResult'])('a read that fails (%s) drops nothing, and is asked again', async (kind) => {
  await cal.seed('stays', '0311 10:00');
  await cal.open();
  await cal.seed('new', '0312 10:00');
  await user.fault({ kind, code: 2001, match: { method: READ } });
  // The chain ends at the first range that fails, and its days are taken out of the loaded ones.
  // Nothing is under way then, so the state is `failed` and not `loading`.
  expect(await cal.loader.reload()).toBe(false);
  expect([cal.names(), cal.loader.state]).toEqual([['stays'], 'failed']);
  await user.mark();
  await cal.loader.retry();
  expect(cal.loader.state).toBe('complete');
  expect([await cal.reads(), cal.names()]).toEqual([
    ['0310-0317', '0317-0324', '0303-0310'],
    ['new', 'stays'],
  ]);
});

test.each(['first', 'last'])('of two overlapping reads the later one counts, when it is answered %s', async (place) => {
  for (const name of ['renamed', 'removed', 'moved away']) await cal.seed(name, '0311 10:00');
  await cal.open();
  const renamed = cal.event('renamed');
  // This answer holds the state before the changes below, the next one the state after them.
  const answerOlder = await cal.hold(READ, readWeek);
  await change(renamed.id, { summary: 'anew' });
  await change(cal.event('moved away').id, { start: at('0410 10:00'), end: at('0410 11:00') });
  await cal.elsewhere('Occurrences.remove', { occurrences: [{ id: cal.event('removed').id }] });
  await cal.seed('added', '0312 10:00');
  const answerNewer = await cal.hold(READ, readWeek);
  for (const answer of place === 'first' ? [answerNewer, answerOlder] : [answerOlder, answerNewer]) await answer();
  expect(cal.names()).toEqual(['added', 'anew']);
  // The record is the same object as before, so whoever holds it sees the new name.
  expect(cal.event('anew')).toBe(renamed);
});

test('an event that was asked for by its id is found, also when its week is answered first', async () => {
  await cal.seed('one', '0311 10:00');
  const [{ id = '' }] = await cal.list([OWN], '0310', '0317');
  let found: unknown;
  // The answer by id is held until the week has brought the same event, so it meets a record that
  // is already in the store.
  const answer = await cal.hold('Occurrences.getById', async () => (found = await cal.store.t_loadById([id])));
  await readWeek();
  await answer();
  expect(found).toEqual([cal.event('one')]);
});

test('a read that was sent before the writes undoes none of them', async () => {
  for (const name of ['renamed', 'removed', 'to the studio']) await cal.seed(name, '0311 10:00');
  await cal.seed('series', '0310 12:00', { rule: rule('Daily', {}, '0313') });
  // Lies in the week after the one that is read, so the held answer doesn't know it when it is
  // moved to 0314.
  await cal.seed('moved in', '0318 10:00');
  await cal.open();
  const { writes, removal, editing } = cal.commands;
  const answer = await cal.hold(READ, readWeek);
  await writes.updateEvent(cal.event('renamed'), { summary: 'anew' });
  await writes.updateEvent(cal.event('moved in'), { start: time('0314 10:00'), end: time('0314 11:00') });
  await writes.updateEvent(cal.event('to the studio'), { folderId: STUDIO });
  await removal.removeEventFromStore([cal.event('removed')]);
  // From 0311 on the series is removed; its occurrence of 0310 is what keeps the name in the list
  // below.
  await removal.removeEventFromStore([cal.event('series', '0311')], 'modifyAllFollowing');
  await editing.addDrawnEvent({ start: time('0312 10:00'), end: time('0312 11:00'), isAllDay: false }, 'drawn');
  await answer();
  expect(cal.names()).toEqual(['anew', 'drawn', 'moved in', 'series', 'to the studio']);
  await cal.expectInStep();
});

test("a read that crosses an unanswered write leaves its record alone, and another's change isn't lost", async () => {
  await cal.seed('mine', '0311 10:00');
  await cal.open();
  const record = cal.event('mine');
  const answer = await cal.hold('Occurrences.set', () => cal.commands.writes.updateEvent(record, { summary: 'anew' }));
  await change(record.id, { location: 'Hall' });
  await readWeek();
  await answer();
  // The read brought the location while the write was unanswered and had to pass the record by.
  // The location therefore comes only afterwards, and is polled for.
  await expect.poll(() => [record.get('summary'), record.get('location')], PATIENT).toEqual(['anew', 'Hall']);
});

test('a Microsoft calendar is merged in; its failure is told and leaves its events, while the others arrive', async () => {
  const raw = { id: 'ms1', summary: 'foreign', access: 'EAccessReadOnly', start: at('0311 10:00') } as const;
  let answer: MicrosoftAnswer = { occurrences: [raw] };
  vi.spyOn(cal.calendars, 'isMicrosoft').mockImplementation((id) => id === STUDIO);
  // Only the range that begins on the 10th gets the answer. The weeks before and after it come
  // back empty, so the error is told once.
  calendarHooks.readMicrosoftCalendar = async (_, { start }) => (start.getDate() === 10 ? answer : { occurrences: [] });
  await cal.open();
  expect(cal.names()).toEqual(['foreign']);

  answer = { error: 'Token expired' };
  await cal.seed('own', '0312 10:00');
  // One of the two calendars fails, so the chain goes on without it: `own` arrives, and `foreign`
  // stays because a failure removes nothing.
  await cal.loader.reload();
  expect([cal.names(), cal.told]).toEqual([['foreign', 'own'], ['Webmail error']]);
  expect(JSON.stringify(await user.sent(READ))).not.toContain(STUDIO);

  answer = { occurrences: [] };
  await user.mark();
  await cal.loader.reload(STUDIO);
  // An empty answer, unlike a failed one, does remove the event. The own server isn't asked, as
  // the reload concerns the Microsoft calendar alone.
  expect([cal.names(), await cal.reads()]).toEqual([['own'], []]);
});

test("a colleague's server that hangs holds up nothing else, and its events follow", async () => {
  const bens = calendarOf('ben.ortiz');
  useSeveralServers();
  await cal.seed('own', '0311 10:00');
  await cal.seed('later', '0318 10:00');
  await cal.seed('of Ben', '0319 10:00', {}, 'ben.ortiz');
  // With more than one server in a read, the loader waits two seconds for this one and then goes
  // on to the next range without it.
  await user.fault({ kind: 'hold', name: 'Ben', match: { method: READ, folderId: bens } });
  await cal.calendars.setChecked(cal.calendars.get(bens) ?? expect.unreachable(), true);
  cal.navigation.switchToView('weekView', time('0310'));
  await expect.poll(cal.names, PATIENT).toEqual(['own']);
  cal.navigation.go(1);
  await expect.poll(() => cal.store.allRecords.map((record) => record.get('summary')), PATIENT).toContain('later');
  // The request to the colleague's server is still under way, so the state is neither `complete`
  // nor `failed`.
  expect(cal.loader.state).toBe('loading');

  await user.fault({ kind: 'release', name: 'Ben' });
  // The late answer makes the loader reload that calendar by itself, which also brings the week
  // that the others had read without it.
  await expect.poll(() => cal.loader.state, PATIENT).toBe('complete');
  expect(cal.event('of Ben').start).toEqual(time('0319 10:00'));
});

test("a colleague's days that are asked for again before each answer are read once more, not without end", async () => {
  const bens = calendarOf('ben.ortiz');
  useSeveralServers();
  await cal.calendars.setChecked(cal.calendars.get(bens) ?? expect.unreachable(), true);
  const match = { method: READ, folderId: bens } as const;
  for (const name of ['first', 'second']) await user.fault({ kind: 'hold', name, match });
  const loadRange = vi.spyOn(cal.store, 'loadRange');
  const readCount = () => loadRange.mock.calls.filter(([{ folderIds }]) => folderIds.includes(bens)).length;
  cal.navigation.switchToView('weekView', time('0310'));
  for (const [index, name] of ['first', 'second'].entries()) {
    await expect.poll(readCount, PATIENT).toBe(index + 1);
    // While a request for the calendar is under way, no second one is sent. The reload marks it as
    // late instead, and its answer then starts the next read.
    void cal.loader.reload();
    await user.fault({ kind: 'release', name });
  }
  await expect.poll(() => cal.loader.state, PATIENT).toBe('complete');
  // Waits until all is quiet, so that a read too many would still be counted.
  await cal.settled();
  expect(readCount()).toBe(5); // the two, and three for the shown days and those around them
});

describe('for the agenda', () => {
  /** Asks for one week after another, while the list is at its end. */
  function useAgenda() {
    let loaded: DateRange | undefined;
    const agenda = {
      // The first check asks for the week from the given day, `rangeNext` for the week after the
      // loaded ones, but only at the end of the list. Nothing is ever asked for backwards.
      getRangeToLoad: (day, { checkedRange, isUnlimited }) => {
        const start = checkedRange ? loaded?.end : day;
        const isWanted = !checkedRange || (checkedRange === 'rangeNext' && isUnlimited);
        return start && isWanted ? { start, end: addDays(start, 7) } : undefined;
      },
      isInLoadedRange: ({ start, end }) => loaded !== undefined && start >= loaded.start && end <= loaded.end,
      noteAsked: ({ start, end }) => void (loaded = { start: loaded?.start ?? start, end }),
      clear: () => void (loaded = undefined),
      getLoadedRange: () => loaded,
      dayIsInAllowedRangeBorder: () => false,
      // The loader gives up the chain of a single calendar when this is false.
      isReloading: () => true,
      noteAnswered() {},
      endChain() {},
      reduceLoadedRange() {},
      selectDay: vi.fn(),
    } satisfies AgendaDays;
    // Has to be set before the switch, as the loader takes the agenda from here as soon as the
    // view is shown.
    cal.loader.agenda = agenda;
    cal.navigation.switchToView('agendaView', time('0310'));
    return agenda;
  }

  test('the end of the list loads on until something comes, and the week takes those days over', async () => {
    await cal.seed('far', '0325 10:00');
    await user.mark();
    const agenda = useAgenda();
    expect(await cal.reads()).toEqual(['0310-0317']);
    expect(agenda.selectDay).toHaveBeenCalledWith(time('0310'));
    // The 11th lies within the loaded week and no end of the list was reached, so there is nothing
    // to ask for.
    cal.navigation.changeDate(time('0311'), { isFromScroller: true });
    expect(await cal.reads()).toEqual([]);
    cal.navigation.changeDate(time('0310'), { isFromScroller: true, scrollerEnd: 'forward' });
    // The first week brings no event, so the chain goes on; the second brings `far` on the 25th
    // and ends it.
    expect(await cal.reads()).toEqual(['0317-0324', '0324-0331']);
    cal.navigation.switchToView('weekView', time('0310'));
    // The agenda hands on 0310-0331, which covers the shown week and the one after it. Only the
    // week before is missing.
    expect(await cal.reads()).toEqual(['0303-0310']);
  });

  test('the words of a search go with every read, and leaving the agenda brings the rest back', async () => {
    for (const name of ['red door', 'green door']) await cal.seed(name, '0311 10:00');
    useAgenda();
    await cal.reads();
    await cal.loader.setQuickSearch('door red');
    expect([await cal.reads(), cal.names()]).toEqual([['door-red-0310-0317'], ['red door']]);
    // Leaving ends the search and empties the agenda's range, so no days are handed on. Otherwise
    // the week would count as loaded, and `green door` would stay away.
    cal.navigation.switchToView('weekView', time('0310'));
    await cal.settled();
    expect(cal.names()).toEqual(['green door', 'red door']);
  });
});
