/*
 * Runs the editing commands against a running test server, with `TestEditor` in place of the form.
 * A typical test seeds an event, opens the calendar, types into the editor, lets another session
 * change the same event through `cal.elsewhere`, and then saves. It checks what was sent, what the
 * server holds, and which questions and errors were shown, which `cal.told` collects. Answers to
 * questions are queued in `cal.answers` before the step that raises them. The form only fires
 * events and the writes go on after it has closed, so results are mostly polled for and not read
 * at once.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { at, calendarOf, rule } from '../../../../../server/calendar/testCalendar.ts';
import type { Answer } from '../../../ui/floating/MessageBox.ts';
import { Source } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { MailUser } from '../../mail/data/testMails.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import { getEventById } from '../data/OccurrenceStore.ts';
import type { EventAttachment, OccurrenceValues } from '../data/occurrenceFields.ts';
import { editedFields } from '../editor/form/editedFields.ts';
import { guest, OWN, PATIENT, STUDIO, type TestCalendar, time, useCalendar } from '../testCalendar.ts';
import type { EditorOptions, EventEditor, EventEditorEvents } from './editorSeam.ts';
import { uploadEventFile } from './eventUploads.ts';
import { moveToCalendar } from './moveToCalendar.ts';

/** A form that holds the record's values, and what was typed over them. */
class TestEditor extends Source implements EventEditor {
  declare readonly events: EventEditorEvents;
  readonly editedFields = editedFields({ hasRoom: false, isReminderChosen: true });
  record: Occurrence | undefined;
  /**
   * Only what differs from the record. An empty object means an unchanged form.
   */
  typed: OccurrenceValues = {};
  isOpen = false;

  setData(record: Occurrence, { t_typed = {}, previousRecord }: EditorOptions) {
    this.record = record;
    // A call with a `previousRecord` puts another record under the open form, and what was typed
    // has to survive that. Other calls start from the given values, or from none.
    if (!previousRecord) this.typed = t_typed;
  }
  getEditedRecord = () => this.record;
  isEventChanged = () => Object.keys(this.typed).length > 0;
  prepareData(): OccurrenceValues {
    const names = ['summary', 'location', 'start', 'end', 'isAllDay', 'attendees', 'reminder', 'folderId'];
    // What was typed is spread last and wins. The eight named fields come back even if only one
    // was typed, so finding the real changes is left to the commands. A field outside the list,
    // such as `rule`, is there only when typed.
    return { ...Object.fromEntries(names.map((name) => [name, this.record?.value(name)])), ...this.typed };
  }
  /**
   * `Object.assign` returns the target object, so the answer is true even for empty texts.
   */
  showTexts = (texts: OccurrenceValues) => Boolean(Object.assign(this.typed, texts));
  whileSaving = <T>(work: Promise<T>) => work;
  getPendingWork = () => undefined;
  /**
   * Only fires the event and resolves at once. It doesn't wait for the write, so a test has to
   * wait for the close or poll for the result.
   */
  async save() {
    if (this.record?.phantom) this.fire('addevent', this.prepareData());
    else this.fire('updateevent', this.prepareData(), 'modifyThis');
  }
  open = () => void (this.isOpen = true);
  close = () => void (this.isOpen = false);
  beforeWindowClose() {}
  setStartEndFields() {}
  exchangeOrganizer() {}
}

let user: MailUser;
let cal: TestCalendar;
let editor: TestEditor;
/**
 * `create` reads `editor` when it is called. That is how this one object, made once, hands out the
 * form that `beforeEach` has made for the current test.
 */
const feature = { create: async () => editor, controlDataBeforeMoveToCalendar: async () => true };
beforeAll(async () => {
  user = await MailUser.start();
});
// A new form per test, so that neither typed values nor `isOpen` are carried over.
beforeEach(() => {
  editor = new TestEditor();
});
afterAll(() => user.server.stop());
useCalendar(
  () => user,
  (calendar) => (cal = calendar),
  feature,
);

/**
 * One hour from the start, in the form that requests take: '0311 15:00' ends at '0311 16:00'. The
 * end's hour isn't padded and its minutes are always zero, so it suits full hours from 09:00 on.
 */
const hour = (start: string) => ({
  start: at(start),
  end: at(`${start.slice(0, 5)}${Number(start.slice(5, 7)) + 1}:00`),
});
/**
 * The same hour as `Date` objects, as the form holds them: 3,600,000 ms after the start.
 */
const times = (start: string) => ({ start: time(start), end: new Date(time(start).getTime() + 3_600_000) });
const opened = () => expect.poll(() => editor.isOpen, PATIENT).toBe(true);
const sent = (method: Parameters<TestCalendar['written']>[0]) => expect.poll(() => cal.written(method), PATIENT);
/**
 * One call makes one request fail: the tests save again after it without any reset and expect
 * success.
 */
const refuse = (method: string, code: number) => user.fault({ kind: 'error', code, match: { method } });

/** Ends when the editor has closed, which is before the write can be answered. */
async function save(): Promise<void> {
  // Listens before saving. If the editor closed during the call, a later listener would miss it
  // and the promise would never settle.
  const closed = new Promise<void>((resolve) => cal.commands.editing.on('close', resolve, { once: true }));
  editor.save();
  await closed;
}

/**
 * Types only once the editor is open, because `setData` replaces `typed` on the way there. The
 * values replace earlier ones and aren't merged with them.
 */
async function edit(record: Occurrence, typed: OccurrenceValues): Promise<void> {
  cal.commands.editing.editEvent(record);
  await opened();
  editor.typed = typed;
}

test("the editor's copy follows the server, and only what was typed is written", async () => {
  await cal.seed('event', '0311 10:00');
  await cal.open();
  const record = cal.event('event');
  // Empties the attendees in the loaded record. The one attendee that the editor shows below can
  // then only come from a fresh read.
  record.put('attendees', []);
  await edit(record, { summary: 'typed' });
  expect([editor.record?.get('attendees').length, record.dirty]).toEqual([1, false]);
  await cal.elsewhere('Occurrences.set', { occurrences: [{ id: record.id, location: 'Hall' }] });
  await cal.loader.reload();
  await user.mark();
  editor.save();
  // The form hands over all its fields, but the request must hold the summary alone. An old
  // location in it would undo the 'Hall' that was set elsewhere.
  await sent('Occurrences.set').toEqual([{ id: record.id, summary: 'typed', modification: 'modifyThis' }]);
});

test('a save says whether the server has accepted it: the window may close only then', async () => {
  await cal.seed('event', '0311 10:00');
  await cal.open();
  await edit(cal.event('event'), { summary: 'typed' });
  await refuse('Occurrences.set', 2001);
  expect(await cal.commands.editing.saveItem()).toBe(false);
  // A refused save brings the editor back. The second attempt has to wait for that, or there would
  // be no open form to save.
  await opened();
  expect(await cal.commands.editing.saveItem()).toBe(true);
});

test('when a colleague withdraws the right to write, his event can only be read, but a changed form stays editable', async () => {
  const folderId = calendarOf('ben.ortiz');
  const share = async (access: api.FolderAccess) => {
    const permissions = [{ access, principal: { id: 'anna.berg', type: 'ptUser' } }];
    await cal.elsewhere('Folders.setPermissions', { folderId, permissions, recursive: false }, 'ben.ortiz');
    await cal.loader.reload();
    return editor.record?.get('access');
  };
  // The colleague's calendar has to be checked before opening, so that his event is among those
  // shown.
  cal.calendars.checkFolder(folderId);
  await cal.seed('event', '0311 10:00', {}, 'ben.ortiz');
  await cal.open();
  // Nothing is typed yet, so the editor may take over the read-only state from the server.
  await edit(cal.event('event'), {});
  expect(await share('FAccessReadOnly')).toBe('EAccessReadOnly');
  await share('FAccessReadWrite');
  editor.typed = { summary: 'typed' };
  // With typed text in the form, the record keeps its access although the right is gone. The save
  // that follows is refused by the server, not by the form.
  expect(await share('FAccessReadOnly')).toBe('EAccessCreator');
  expect(await cal.commands.editing.saveItem()).toBe(false);
  // The text has survived the refusal, and once the right is back the same form can be saved.
  expect([editor.typed.summary, await share('FAccessReadWrite')]).toEqual(['typed', 'EAccessCreator']);
  expect(await cal.commands.editing.saveItem()).toBe(true);
});

test('a text that others have written meanwhile is not overwritten unasked; a reply of a guest opens no question', async () => {
  await cal.seed('event', '0311 10:00', { attendees: [guest('ben.ortiz')] });
  await cal.open();
  const record = cal.event('event');
  const attendees = record.get('attendees');
  await edit(record, { location: 'mine', attendees: [...attendees, guest('carla.reyes')] });
  // Only the answer of the guest changes, while the user has added another guest to the same
  // field. That must not count as a conflict.
  const reply = attendees.map((one) => ({ ...one, partStatus: 'psAccepted' }));
  const changes = { id: record.id, location: 'theirs', attendees: reply };
  await cal.elsewhere('Occurrences.set', { occurrences: [changes] });
  await cal.loader.reload();
  await user.mark();
  editor.save();
  // Both sides wrote a location where there was none, so the two texts are joined. The single
  // entry in `told` shows that the attendees raised no question of their own.
  await sent('Occurrences.set').toMatchObject([{ id: record.id, location: 'mine / theirs' }]);
  expect(cal.told).toEqual(['Conflict theirs']);
});

test('a reminder that the user himself has just saved is nothing to ask about', async () => {
  await cal.seed('event', '0311 10:00');
  await cal.open();
  const relative = (minutesBeforeStart: number) =>
    ({ isSet: true, type: 'ReminderRelative', minutesBeforeStart }) as const;
  const absolute = { isSet: true, type: 'ReminderAbsolute', date: time('0310 09:00') } as const;
  // Four saves in a row, each with another kind of reminder or none. If the editor compared with a
  // value from before the last save, the user's own change would look like a stranger's and raise
  // a question.
  for (const reminder of [absolute, relative(5), { isSet: false }, relative(10)]) {
    await edit(cal.event('event'), { reminder });
    await save();
    // `save` ends with the close, while the write may still be under way. The next round must
    // start from the stored reminder.
    await expect.poll(() => cal.commands.editing.isSaving, PATIENT).toBe(false);
  }
  expect([await cal.list([OWN], '0311', '0312'), cal.told]).toMatchObject([[{ reminder: relative(10) }], []]);
});

test('an occurrence that the store has dropped meanwhile is updated, not created again', async () => {
  await cal.seed('event', '0311 10:00', { attendees: [guest('ben.ortiz')] });
  await cal.open();
  const record = cal.event('event');
  await edit(record, { summary: 'typed' });
  // A move to 22 April takes the occurrence out of the loaded days, so the reload below drops it
  // from the store while the editor still holds it.
  const away = { id: record.id, start: at('0422 10:00'), end: at('0422 11:00') };
  await cal.elsewhere('Occurrences.set', { occurrences: [away] });
  await cal.loader.reload();
  editor.save();
  // The range covers the old and the new day, and the array must match in length: an event created
  // a second time would fail here.
  await expect.poll(() => cal.list([OWN], '0301', '0501'), PATIENT).toMatchObject([{ summary: 'typed' }]);
  expect(cal.event('typed').start).toEqual(time('0422 10:00'));
});

test('a move from elsewhere is kept when the dropped occurrence is loaded again while it is edited', async () => {
  await cal.seed('event', '0311 10:00');
  await cal.open();
  const { id } = cal.event('event');
  await edit(cal.event('event'), { summary: 'typed' });
  await cal.elsewhere('Occurrences.set', { occurrences: [{ id, start: at('0422 10:00'), end: at('0422 11:00') }] });
  await cal.loader.reload();
  // Brings the dropped occurrence back into the store with its new time, while the form was opened
  // with the old one.
  await getEventById([id]);
  await user.mark();
  await save();
  // The editor has closed but the answer is still to come, so saving must already be reported
  // here.
  expect(cal.commands.editing.isSaving).toBe(true);
  // No start or end may be sent, since the times of the form would move the event back to 11
  // March.
  await sent('Occurrences.set').toEqual([{ id, summary: 'typed', modification: 'modifyThis' }]);
  await expect.poll(() => cal.commands.editing.isSaving, PATIENT).toBe(false);
});

test.each(['yes', 'no'] as const)(
  'one day of a series that others have deleted comes back only if the user says so (%s)',
  async (answer) => {
    await cal.seed('series', '0310 12:00', { rule: rule('Daily', {}, '0313') });
    await cal.open();
    const { id } = cal.event('series', '0311');
    await edit(cal.event('series', '0311'), { summary: 'typed' });
    await cal.elsewhere('Occurrences.remove', { occurrences: [{ id, modification: 'modifyThis' }] });
    cal.answers.push(answer);
    editor.save();
    await expect.poll(() => cal.told, PATIENT).toEqual(['Gone']);
    // A 'no' leaves the user in front of the form with the typed text. A 'yes' is done with it.
    await expect.poll(() => editor.isOpen).toBe(answer === 'no');
    const typed = async () => (await cal.list([OWN], '0310', '0317')).filter(({ summary }) => summary === 'typed');
    // After 'yes' the day stands alone, outside the series. After 'no' the server must hold
    // nothing with the typed title.
    await expect.poll(typed, PATIENT).toMatchObject(answer === 'yes' ? [{ isRecurrent: false }] : []);
  },
);

// In both rows the answer stands for "Future Events", though it is 'no' to the one question and
// 'yes' to the other. The 10th lies before the change and stays at 12:00. The opened 11th stays
// deleted: the new times reach the 12th and 13th, and the weekly rule, which would give the 11th,
// 18th and 25th, leaves the last two.
test.each<[string, OccurrenceValues, (editor: TestEditor) => void, Answer, string[]]>([
  [
    'times',
    { ...times('0311 14:00'), isAllDay: false },
    (one) => one.fire('openconfirmrepeatevent', true),
    'no',
    ['10T12', '12T14', '13T14'],
  ],
  [
    'rule',
    { rule: { isSet: true, frequency: 'Weekly', endBy: { type: 'ByRecurrenceDate', date: time('0325 23:59') } } },
    (one) => one.fire('openconfirmchangerule'),
    'yes',
    ['10T12', '18T12', '25T12'],
  ],
])(
  'new %s for "Future Events" go to the rest of the series when others have deleted the opened day',
  async (_, typed, raise, answer, expected) => {
    await cal.seed('series', '0310 12:00', { rule: rule('Daily', {}, '0313') });
    await cal.open();
    const { id } = cal.event('series', '0311');
    await edit(cal.event('series', '0311'), typed);
    await cal.elsewhere('Occurrences.remove', { occurrences: [{ id, modification: 'modifyThis' }] });
    cal.answers.push(answer);
    raise(editor);
    // Cuts day and hour out of a start: characters 6 to 10 of a text like YYYYMMDDT120000, for
    // example '11T12'.
    const starts = async () => (await cal.list([OWN], '0310', '0401')).map(({ start }) => start?.slice(6, 11));
    await expect.poll(starts, PATIENT).toEqual(expected);
    // Only the question about the scope. The deleted day must not be asked about as well.
    expect(cal.told).toHaveLength(1);
  },
);

test('a series that others have deleted comes back on the weekday to which the user has moved it', async () => {
  // Three Mondays: the 10th, 17th and 24th.
  await cal.seed('series', '0310 12:00', { rule: rule('Weekly', { byDay: [1] }, '0324') });
  await cal.open();
  const { id } = cal.event('series', '0310');
  await edit(cal.event('series', '0310'), { ...times('0312 12:00'), isAllDay: false });
  await cal.elsewhere('Occurrences.remove', { occurrences: [{ id, modification: 'modifyAll' }] });
  // Answers are taken in order: 'no' chooses the future events, and 'yes' lets the deleted series
  // come back.
  cal.answers.push('no', 'yes');
  editor.fire('openconfirmrepeatevent', true);
  const starts = async () => (await cal.list([OWN], '0310', '0401')).map(({ start }) => start?.slice(6, 11));
  // Moved by two days from Monday to Wednesday. The 26th lies after the old end of the 24th, so
  // the end has to move along, or the third occurrence would be lost.
  await expect.poll(starts, PATIENT).toEqual(['12T12', '19T12', '26T12']);
});

test('the editor closes when its event is deleted with the series', async () => {
  await cal.seed('series', '0310 12:00', { rule: rule('Daily', {}, '0313') });
  await cal.open();
  await edit(cal.event('series', '0312'), { summary: 'typed' });
  // Removes from the 11th on, which includes the 12th that is being edited.
  await cal.commands.removal.removeEventFromStore([cal.event('series', '0311')], 'modifyAllFollowing');
  // Checked without polling: `removing` is fired before the request goes out, so the editor must
  // be closed by the time the removal has ended.
  expect(editor.isOpen).toBe(false);
});

test("the editor knows new files by the server's ids, not by those of their uploads", async () => {
  await cal.seed('event', '0311 10:00');
  await cal.open();
  // This attachment carries the id of its upload. The write below turns it into a file of the
  // event, which the server lists under an id of its own.
  const { attachment } = (await uploadEventFile(new File(['plan'], 'plan.txt'))) as { attachment: EventAttachment };
  await cal.commands.writes.updateEvent(cal.event('event'), { attachments: [attachment] });
  await edit(cal.event('event'), {});
  const [{ attachments }] = await cal.list([OWN], '0310', '0317');
  expect(editor.record?.get('attachments').map(({ id }) => id)).toEqual(attachments?.map(({ id }) => id));
});

// Each change makes the opened occurrence hard to find again, by giving it another event, time,
// rule or folder.
test.each<[string, api.Event, api.Occurrence]>([
  [
    '"Future Events" gets another event',
    { rule: rule('Weekly') },
    { location: 'Hall', modification: 'modifyAllFollowing' },
  ],
  ['its series begins at another hour', { rule: rule('Weekly') }, { ...hour('0311 15:00'), modification: 'modifyAll' }],
  ['it becomes a series', {}, { rule: rule('Weekly'), modification: 'modifyAll' }],
  ['it moves to another calendar', {}, { folderId: STUDIO, modification: 'modifyAll' }],
])('the editor follows its occurrence when elsewhere %s', async (_, event, change) => {
  const isWeekly = event.rule !== undefined;
  // The rival has the same time and rule, so a search by time alone could hit it. Weekly events
  // begin on the 4th, which makes the opened 11th their second occurrence, and a change from there
  // on splits the series.
  for (const name of ['rival', 'event']) await cal.seed(name, isWeekly ? '0304 10:00' : '0311 10:00', event);
  await cal.open();
  const record = cal.event('event', '0311');
  await edit(record, { summary: 'typed' });
  await cal.elsewhere('Occurrences.set', { occurrences: [{ id: record.id, ...change }] });
  await cal.loader.reload();
  editor.save();
  const names = async () => (await cal.list([OWN, STUDIO], '0311', '0312')).map(({ summary }) => summary).sort();
  await expect.poll(names, PATIENT).toEqual(['rival', 'typed']);
  // The occurrence has been found and changed: nobody was asked, and no event was created in its
  // place.
  expect([cal.told, await cal.written('Events.create')]).toEqual([[], []]);
});

test('the editor follows a new event, too, that moves to another calendar before it was ever read', async () => {
  await cal.open();
  await cal.commands.editing.addDrawnEvent({ ...times('0311 10:00'), isAllDay: false }, 'drawn');
  const record = cal.event('drawn');
  await edit(record, { summary: 'typed' });
  await cal.elsewhere('Occurrences.set', { occurrences: [{ id: record.id, folderId: STUDIO }] });
  await cal.loader.reload();
  await save();
  // An event created anew would stand in the user's own calendar, and taking it for deleted would
  // have raised a question.
  expect([await cal.list([OWN], '0311', '0312'), cal.told]).toEqual([[], []]);
});

test('a day whose series moves to another hour between the read and the write keeps that hour', async () => {
  await cal.seed('event', '0304 10:00', { rule: rule('Weekly') });
  await cal.open();
  const record = cal.event('event', '0311');
  await edit(record, { summary: 'typed' });
  // Holds back the answer to the read with which the save begins. The series moves in between, so
  // what the save has read is already out of date when `answer` lets it through.
  const answer = await cal.hold('Occurrences.getById', () => editor.save());
  const later = { ...hour('0311 15:00'), modification: 'modifyAll' };
  await cal.elsewhere('Occurrences.set', { occurrences: [{ id: record.id, ...later }] });
  await answer();
  const typed = async () => (await cal.list([OWN], '0311', '0312')).map(({ summary, start }) => [summary, start]);
  // The typed title arrives, and the day stays at 15:00, where the series has moved.
  await expect.poll(typed, PATIENT).toEqual([['typed', expect.stringContaining('T150000')]]);
});

test('a new hour for "Future Events" moves only the one day that others have moved alone meanwhile', async () => {
  await cal.seed('event', '0310 10:00', { rule: rule('Daily', {}, '0313') });
  await cal.open();
  const { id } = cal.event('event', '0311');
  await edit(cal.event('event', '0311'), { ...times('0311 11:00'), isAllDay: false });
  await cal.elsewhere('Occurrences.set', { occurrences: [{ id, ...hour('0311 15:00') }] });
  // 'no' chooses the future events. Since the day has meanwhile been moved alone, the request must
  // still be for this day only.
  cal.answers.push('no');
  editor.fire('openconfirmrepeatevent', true);
  await sent('Occurrences.set').toMatchObject([{ modification: 'modifyThis' }]);
  const starts = async () => (await cal.list([OWN], '0310', '0317')).map(({ start }) => start?.slice(6, 11));
  // The 11th leaves 15:00 for the typed 11:00. The 12th and 13th stay at 10:00, for the new hour
  // was meant for a day that no longer follows the series.
  await expect.poll(starts, PATIENT).toEqual(['10T10', '11T11', '12T10', '13T10']);
});

test.each([false, true])(
  'a new hour and rule: others have moved the day alone, which moves alone again, and the rule is that of the series (known: %s)',
  async (isKnown) => {
    await cal.seed('event', '0310 10:00', { rule: rule('Daily', {}, '0314') });
    await cal.open();
    const record = cal.event('event', '0311');
    // Ends the series on the 12th in place of the 14th, so that the effect of the rule can be told
    // from that of the new hour.
    const endBy = { type: 'ByRecurrenceDate', date: time('0312 23:59') } as const;
    await edit(record, { ...times('0311 11:00'), isAllDay: false, rule: { ...record.get('rule'), endBy } });
    await cal.elsewhere('Occurrences.set', { occurrences: [{ id: record.id, ...hour('0311 15:00') }] });
    // With the reload the store already knows of the move. Without it the save has to find out for
    // itself, and the result must be the same.
    if (isKnown) await cal.loader.reload();
    cal.answers.push('yes');
    editor.fire('openconfirmchangerule');
    const starts = async () => (await cal.list([OWN], '0310', '0317')).map(({ start }) => start?.slice(6, 11));
    // The hour applies to the 11th alone and the rule to the series: the 12th remains, still at
    // 10:00, and the 13th and 14th are gone.
    await expect.poll(starts, PATIENT).toEqual(['10T10', '11T11', '12T10']);
  },
);

test('the editor follows its occurrence when elsewhere "Future Events" gets another title', async () => {
  await cal.seed('event', '0310 10:00', { rule: rule('Daily', {}, '0313') });
  await cal.open();
  await edit(cal.event('event', '0312'), { location: 'Hall' });
  // The change begins on the 11th, so the opened 12th now belongs to the part that was split off.
  const renamed = { id: cal.event('event', '0311').id, summary: 'renamed', modification: 'modifyAllFollowing' };
  await cal.elsewhere('Occurrences.set', { occurrences: [renamed] });
  await cal.loader.reload();
  await save();
  const day = async () => (await cal.list([OWN], '0312', '0313')).map((one) => [one.summary, one.location]);
  // Both changes stand: the title from elsewhere and the typed location.
  await expect.poll(day, PATIENT).toEqual([['renamed', 'Hall']]);
});

test('a change never hits another meeting that has come to the same time or day', async () => {
  await cal.seed('event', '0310 10:00', { rule: rule('Daily', {}, '0314') });
  await cal.open();
  const change = (day: string, values: object) =>
    cal.elsewhere('Occurrences.set', { occurrences: [{ id: cal.event('event', day).id, ...values }] });
  // Puts two exceptions on the 13th: the former from the 12th and the latter on its own day. The
  // day alone no longer tells them apart.
  await change('0312', { ...hour('0313 12:00'), summary: 'former' });
  await change('0313', { ...hour('0313 15:00'), summary: 'latter' });
  await cal.loader.reload();
  for (const name of ['former', 'latter']) {
    await edit(cal.event(name), { summary: `${name} typed` });
    // Moves the whole series while an exception is being edited, to 11:00 in the first round and
    // 12:00 in the second, so that the time of the series is no guide either.
    await change('0310', { ...hour(name === 'former' ? '0310 11:00' : '0310 12:00'), modification: 'modifyAll' });
    await cal.loader.reload();
    await save();
    await expect.poll(() => cal.commands.editing.isSaving, PATIENT).toBe(false);
  }
  const day = async () => (await cal.list([OWN], '0313', '0314')).map(({ summary }) => summary);
  expect(await day()).toEqual(['former typed', 'latter typed']);

  await edit(cal.event('event'), { location: 'Hall' });
  await cal.elsewhere('Occurrences.remove', {
    occurrences: [{ id: cal.event('event').id, modification: 'modifyAll' }],
  });
  // Starts at 12:00 on the 10th, just where the deleted series stood last. The typed location must
  // not land in it, so the user has to be told that the event is gone.
  await cal.seed('rival', '0310 12:00', { rule: rule('Daily', {}, '0314') });
  await cal.loader.reload();
  editor.save();
  await expect.poll(() => cal.told, PATIENT).toEqual(['Gone']);
});

// The second code leads to the branch of `EventWrites` that shows 'Access Denied' and replaces the
// typed folder with the first writable one, here `OWN`. After the first code the typed `STUDIO` is
// kept.
test.each([
  [1003, 'Cannot save event 1003', STUDIO],
  [4104, 'Access Denied', OWN],
])('after %i the event is as before, and the editor has what was typed', async (code, told, folderId) => {
  await cal.seed('event', '0311 10:00');
  await cal.open();
  await edit(cal.event('event'), { summary: 'typed', folderId: STUDIO });
  await refuse('Occurrences.set', code);
  await save();
  // The write shows before the answer: the editor is closed and the calendar already has the new
  // title.
  expect([editor.isOpen, cal.names()]).toEqual([false, ['typed']]);
  await opened();
  expect([cal.event('event').folderId, cal.told]).toEqual([OWN, [told]]);
  expect(editor.prepareData()).toMatchObject({ summary: 'typed', folderId });

  cal.commands.editing.close();
  await refuse('Occurrences.set', code);
  // A write that doesn't come from the editor. Its failure must not open the form.
  await cal.commands.writes.updateEvent(cal.event('event'), { end: time('0311 15:00') });
  expect(editor.isOpen).toBe(false);
});

test('a refused new event waits until the editor is free, and keeps its reminder', async () => {
  await cal.seed('other', '0311 10:00');
  await cal.open();
  const reminder = { isSet: true, type: 'ReminderRelative', minutesBeforeStart: 120 } as const;
  cal.commands.editing.newItem({ start: time('0325 10:00') });
  await opened();
  editor.typed = { summary: 'typed', reminder, folderId: STUDIO };
  cal.commands.editing.editEvent(cal.event('other'));
  // The open form has unsaved text, so the other event isn't opened. `splice(0)` also empties the
  // list, which leaves only the later error for the check below.
  expect(cal.told.splice(0)).toEqual(['Finish typed']);

  await refuse('Events.create', 1004);
  editor.save();
  // No polling: the view moves to the new event as soon as it is saved, without waiting for the
  // server.
  expect(cal.navigation.isDayDisplayed(time('0325'))).toBe(true);
  await edit(cal.event('other'), { location: 'Hall' });
  await expect.poll(() => cal.told, PATIENT).toEqual(['Cannot save event']);
  // The refusal has arrived, but the form is in use for the other event and must keep what was
  // typed there.
  expect(editor.typed).toEqual({ location: 'Hall' });
  editor.fire('canceledit');
  // Cancelling frees the editor for the refused event. It still has no id, and its folder is the
  // user's own: after this error `addEvent` puts the first writable one in place of `STUDIO`.
  expect(editor.record?.getData()).toMatchObject({ id: undefined, summary: 'typed', reminder, folderId: OWN });
  expect([editor.isOpen, editor.isEventChanged()]).toEqual([true, true]);
});

// With `true` the choice is between this day ('yes') and the future ones ('no'). With `false`
// 'yes' means the whole series and 'no' gives up, hence the row without a scope, where nothing is
// sent and the editor stays open.
test.each<[string, (editor: TestEditor) => void, Answer, string?]>([
  ['Repeating event', (one) => one.fire('openconfirmrepeatevent', true), 'yes', 'modifyThis'],
  ['Repeating event', (one) => one.fire('openconfirmrepeatevent', true), 'no', 'modifyAllFollowing'],
  ['Repeating event', (one) => one.fire('openconfirmrepeatevent', false), 'yes', 'modifyAll'],
  ['Repeating event', (one) => one.fire('openconfirmrepeatevent', false), 'no'],
  ['Change future events?', (one) => one.fire('openconfirmchangerule'), 'yes', 'modifyAllFollowing'],
  ['Moving an event', (one) => one.fire('openconfirmchangecalendarevent', true, false), 'yes', 'modifyAll'],
])('%s (%#): the answer decides the scope', async (title, raise, answer, scope) => {
  await cal.seed('series', '0310 12:00', { rule: rule('Daily', {}, '0313') });
  await cal.open();
  await edit(cal.event('series', '0311'), { summary: 'typed' });
  cal.answers.push(answer);
  raise(editor);
  await sent('Occurrences.set').toMatchObject(scope ? [{ modification: scope }] : []);
  expect([cal.told, editor.isOpen]).toEqual([[title], !scope]);
  await expect.poll(cal.shown, PATIENT).toEqual(await cal.onServer());
});

test("a new event takes the user's defaults where nothing is given", async () => {
  settings.set('webmail.remainder.isAllDay', true);
  settings.set('webmail.remainder.daysBeforeStart', 2);
  cal.commands.editing.newItem({ start: time('0401 23:00') }, [guest('ben.ortiz')]);
  await opened();
  // No end was given. As an all-day event it starts and ends on 1 April, and two days before that
  // is 30 March. The user is put in front of the given guest as organizer.
  expect(editor.record?.getData()).toMatchObject({
    end: time('0401'),
    isAllDay: true,
    folderId: OWN,
    reminder: { isSet: true, type: 'ReminderAbsolute', date: time('0330 09:00') },
    attendees: [{ role: 'RoleOrganizer', emailAddress: 'anna.berg@north.example' }, guest('ben.ortiz')],
  });
});

test('the menu moves a series as a whole after one question, and an exception alone', async () => {
  await cal.seed('single', '0311 10:00');
  for (const name of ['series', 'other']) await cal.seed(name, '0310 12:00', { rule: rule('Daily', {}, '0311') });
  await cal.open();
  // Turns the first day of 'other' into an exception, which leaves its second day in the series.
  await cal.commands.writes.updateEvent(cal.event('other'), { summary: 'exception' });
  cal.answers.push('yes');
  const records = [cal.event('series'), cal.event('series', '0311'), cal.event('single'), cal.event('exception')];
  await moveToCalendar(cal.context, { ...feature, writes: cal.commands.writes }, records, STUDIO);
  const inStudio = async () => (await cal.list([STUDIO], '0310', '0317')).map(({ summary }) => summary).sort();
  // 'series' appears twice, once for each of its days. The other day of 'other' must be missing
  // here, because its exception moves alone.
  await expect.poll(inStudio, PATIENT).toEqual(['exception', 'series', 'series', 'single']);
  await expect.poll(cal.shown, PATIENT).toEqual(await cal.onServer());
  // Two records of the same series lead to one question, and the exception and the single event to
  // none.
  expect(cal.told).toEqual(['Change all events?']);
});
