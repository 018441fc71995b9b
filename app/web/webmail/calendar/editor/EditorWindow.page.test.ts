/*
 * Drives the real event editor in a browser against a fake server and checks what it hands on to
 * the calendar. `beforeEach` loads the folders, builds an `EditorWindow` and records the events it
 * raises in `raised`; a test then opens an event with `open`, types or clicks, and compares
 * `raised`, the form's values or the requests in `server.requests`. Requests for answers to
 * invitations wait until a test calls `answer` or `fail` on them, which lets it close the editor
 * or open another event in between.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setEnvironment } from '../../../ui/environment.ts';
import { redrawn } from '../../../ui/testWaits.ts';
import { endTyping } from '../../../ui/typing.ts';
import type * as api from '../../api/api.ts';
import { connection, hooks } from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { startFolders } from '../../common/folders/data/startFolders.ts';
import { PLACEHOLDER_IMAGE } from '../../common/html/strings/HTMLConstants.ts';
import { msg } from '../../frame/application/Msg.ts';
import { constants } from '../../frame/start/constants.ts';
import { uiClock } from '../../locale/uiTexts.ts';
import type { EditorOptions } from '../commands/editorSeam.ts';
import { getCalendarFolders } from '../data/calendarFolders.ts';
import { Occurrence } from '../data/Occurrence.ts';
import type { OccurrenceValues } from '../data/occurrenceFields.ts';
import { EditorWindow } from './EditorWindow.ts';
import type { EditorFields } from './form/fields.ts';

/**
 * The signed-in user: the address is the one that `beforeEach` puts into `userEmails`.
 */
const ANNA = { emailAddress: 'anna@x.org', placeType: 'FPlaceMailbox', access: 'FAccessAdmin' } as const;
const BOSS = {
  emailAddress: 'boss@x.org',
  placeType: 'FPlacePeople',
  access: 'FAccessReadWrite',
  isDelegated: true,
} as const;
/**
 * The order matters: `beforeEach` serves the first two as the user's own folders and the rest as
 * subscribed ones.
 */
const FOLDERS: api.Folder[] = [
  { ...ANNA, id: 'root', type: 'FRoot' },
  { ...ANNA, id: 'own', parentId: 'root', name: 'Calendar', type: 'FCalendar', subType: 'FSubDefault' },
  { ...BOSS, id: 'bossRoot', type: 'FRoot', ownerName: 'Boss' },
  {
    ...BOSS,
    id: 'boss',
    parentId: 'bossRoot',
    name: 'Calendar',
    type: 'FCalendar',
    subType: 'FSubDefault',
    ownerName: 'Boss',
  },
];

/**
 * Days count from January 2031 and may run over: day 33 is 2 February.
 */
const at = (day: number, hour = 0, minute = 0) => new Date(2031, 0, day, hour, minute);
/**
 * The default times of an opened event. `prepareData` includes the times even when nothing was
 * changed, so an untouched form yields exactly this object.
 */
const TIMES = { start: at(14, 10), end: at(14, 11), isAllDay: false };
/**
 * A negative number puts the reminder after the start.
 */
const relative = (minutesBeforeStart: number) =>
  ({ isSet: true, type: 'ReminderRelative', minutesBeforeStart }) as const;
/**
 * Ben organizes and Anna, the user, is a guest with the given reply, so the editor offers answers
 * instead of a form to edit.
 */
const invitation = (partStatus: api.PartStatus): OccurrenceValues => ({
  access: 'EAccessInvitee',
  attendees: [
    { emailAddress: 'ben@x.org', role: 'RoleOrganizer' },
    { emailAddress: 'anna@x.org', role: 'RoleRequiredAttendee', partStatus },
  ],
});

let server: FakeServer;
let editor: EditorWindow;
let fields: EditorFields;
/** What the editor has asked the calendar to do. */
let raised: [string, ...unknown[]][];

beforeEach(async () => {
  setEnvironment({ look: 'newer', ...uiClock() });
  connection.http = server = new FakeServer();
  hooks.serverErrors = () => undefined;
  Object.assign(constants, { fullName: 'Anna', loginName: 'anna@x.org', userEmails: ['anna@x.org'] });
  server.on('Folders.get', () => ({ list: FOLDERS.slice(0, 2) }));
  server.on('Folders.getPublic', () => ({ list: [] }));
  server.on('Folders.getSubscribed', () => ({
    list: [{ mailAddress: 'boss@x.org', isLoaded: true, folders: FOLDERS.slice(2), subscribedFolderIds: ['boss'] }],
  }));
  server.on('Occurrences.getById', () => ({ result: [] }));
  await startFolders().load();
  // Waits for both writable calendars, Anna's and the boss's, because `open` passes this list to
  // the editor.
  await expect.poll(() => getCalendarFolders().t_getWriteableFolders()).toHaveLength(2);
  editor = new EditorWindow();
  fields = editor.view.panel.fields;
  editor.on('beforefoldercomboshow', () => false);
  raised = [];
  // Leaves out the events that merely report changes, announce something or belong to the
  // teardown. What remains are requests such as `updateevent` or `canceledit`, so tests can
  // compare the whole list and notice an unexpected one.
  editor.observe((name, args) => /change$|changed$|^before|^destroy/.test(name) || raised.push([name, ...args]));
});
afterEach(() => {
  endTyping(); // messages wait for who is typing
  editor.destroy();
  // Hiding one message may bring up the next, so this goes on until none is left for the following
  // test.
  while (msg().isVisible()) msg().hide();
});

/**
 * Opens an existing, editable event unless `values` or `more` say otherwise. Both are applied
 * after the defaults, and the returned promise waits for the redraw, so the fields can be used at
 * once.
 */
async function open(values: OccurrenceValues = {}, more: Partial<EditorOptions> = {}): Promise<void> {
  const tree = getCalendarFolders();
  const options = {
    t_isNew: false,
    t_folders: tree.t_getWriteableFolders(),
    t_calendarNames: tree.t_getFolderIdsToCalendarNames(),
  };
  editor.setData(new Occurrence({ id: 'e#1', eventId: 'e', folderId: 'own', summary: 'Talk', ...TIMES, ...values }), {
    ...options,
    ...more,
  });
  editor.open();
  await redrawn();
}

/**
 * Opens the same event again with the record before it, which makes the editor follow the change
 * and keep what was typed. `values` are not added to the earlier ones: whatever isn't named falls
 * back to the defaults of `open`.
 */
const changeOnServer = (values: OccurrenceValues) => open(values, { previousRecord: editor.getEditedRecord() });
/**
 * Filters the request log anew at each call, so it can be polled.
 */
const answers = () => server.requests.filter(({ method }) => method === 'Occurrences.setPartStatus');
/**
 * The last match is taken because a question can have a button of the same name as the editor,
 * such as Cancel.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true }).last();

async function pick(field: { focus(): void }, text: string): Promise<void> {
  field.focus();
  await userEvent.keyboard('{ArrowDown}');
  await page.getByRole('option', { name: text }).click();
}

describe('only what the user has changed is handed on', () => {
  test('also when the event has changed on the server', async () => {
    // A text area turns CRLF into a plain line feed. That must not count as typing, or the
    // description 'c' from the server would not be taken over below.
    await open({ location: 'Hall', reminder: relative(-10), description: 'a\r\nb' });
    await userEvent.fill(fields.summary.input, 'Typed');
    await button('More Options').click();
    const later = { start: at(15, 8), end: at(15, 9), isAllDay: false };
    await expect.element(button('Less Options')).toBeVisible();
    await changeOnServer({ ...later, summary: 'Theirs', location: 'Yard', travelMinutes: 120, description: 'c' });
    editor.save();
    // Location, travel time and description are absent although they differ from the first
    // opening: they came from the server, not from the user. Only the title was typed, and the
    // times go along in any case.
    expect(raised).toEqual([['updateevent', { ...later, summary: 'Typed' }, 'modifyThis']]);
    // The 120 minutes of travel read 2 in the field, which is showing hours.
    expect([fields.location.getValue(), fields.description.getValue(), fields.travelMinutes.getValue()]).toEqual([
      'Yard',
      'c',
      2,
    ]);
  });

  test("a private event in the boss's calendar stays private, and where it is", async () => {
    await open({ folderId: 'boss', isPrivate: true });
    await pick(fields.folderId, 'Anna');
    await pick(fields.folderId, 'Boss');
    // Going to the other calendar and back leaves no change, and the private switch is still
    // locked.
    expect([fields.isPrivate.disabled, editor.isEventChanged(), editor.prepareData()]).toEqual([true, false, TIMES]);
  });

  test('what the server has refused counts as changed again', async () => {
    const t_typed = {
      start: at(16, 9),
      end: at(16, 12),
      isAllDay: false,
      location: 'Yard',
      travelMinutes: 30,
      reminder: relative(67),
    };
    await open({}, { t_typed });
    // Nobody has touched a field here; the restored values count as changes because they differ
    // from the event's own.
    expect([editor.isEventChanged(), editor.prepareData()]).toEqual([true, t_typed]);
  });

  test('Save after a save without an answer looks for the event, though the server holds all that was typed', async () => {
    await open({}, { t_typed: { summary: 'typed' } });
    await changeOnServer({ summary: 'typed' });
    expect(editor.isEventChanged()).toBe(false);
    await editor.save();
    // With nothing to save, Save normally raises `canceledit`. After a refused save it raises an
    // update even so, holding just the times.
    expect(raised).toEqual([['updateevent', TIMES, 'modifyThis']]);
  });

  test('a description with pictures is saved with its references, and only when it was edited', async () => {
    // The description refers to this picture as `cid:pic%40x`, which matches the content id once
    // it is decoded and the angle brackets are dropped.
    const picture = { id: 'p', name: 'p.png', url: '/p?a=1&b=2', contentId: '<pic@x>' };
    const file = { id: 'f', name: 'f.pdf', url: '/f', contentId: '<unused>' };
    await open({ descriptionHtml: '<P><IMG SRC=cid:pic%40x onerror="alert(1)"></P>', attachments: [picture, file] });
    const body = fields.descriptionHtml.getEditorBody();
    expect(body?.innerHTML).toBe('<p><img src="/p?a=1&amp;b=2"></p>');
    // The picture belongs to the description and is missing from the files; the other attachment
    // stays there, since no reference uses its content id. Showing the cleaned markup with real
    // addresses is no edit.
    expect([editor.form.event?.files, editor.isEventChanged()]).toEqual([[file], false]);
    fields.descriptionHtml.edit((_, text) => text.append('more'));
    // The address goes back to a `cid:` reference for saving, and the picture rejoins the
    // attachments after the ordinary file.
    expect(editor.prepareData()).toEqual({ ...TIMES, descriptionHtml: '<p><img src="cid:pic@x"></p>more' });
    expect(editor.form.getValues().attachments?.map(({ id }) => id)).toEqual(['f', 'p']);
    // A lone non-breaking space counts as an empty description. With the reference gone, the
    // picture is no longer among the attachments either.
    fields.descriptionHtml.edit((_, text) => text.replaceChildren('\u00a0'));
    expect(editor.prepareData().descriptionHtml).toBe('');
    expect(editor.form.getValues().attachments?.map(({ id }) => id)).toEqual(['f']);
  });

  test.each([
    ['own', {}, true],
    ["stranger's", invitation('PartNotResponded'), false],
  ])('outside pictures of the %s description', async (_, rights, isShown) => {
    // One picture lies on the app's own origin and one elsewhere. In an invitation both give way
    // to the placeholder; in the user's own event both are shown.
    const address = `${location.origin}/logout`;
    await open({ descriptionHtml: `Hi<img src="${address}"><img src="https://x.org/a">`, ...rights });
    const field = isShown ? fields.descriptionHtml : fields.roDescriptionHtml;
    const sources = Array.from(field.getEditorBody()?.querySelectorAll('img') ?? [], (picture) => picture.src);
    expect(sources).toEqual(isShown ? [address, 'https://x.org/a'] : [PLACEHOLDER_IMAGE, PLACEHOLDER_IMAGE]);
  });

  test('a formatted description refuses keys when its markup is too long, for which pasted pictures do not count', async () => {
    await open({ descriptionHtml: 'Hi' });
    const { descriptionHtml } = fields;
    // `dispatchEvent` returns false when a handler has cancelled the key, so the negation means
    // refused.
    const isRefused = (markup: string) => {
      descriptionHtml.setValue(markup);
      const body = descriptionHtml.getEditorBody();
      return !body?.dispatchEvent(new KeyboardEvent('keydown', { key: 'x', bubbles: true, cancelable: true }));
    };
    // This makes 55,000 characters. With the 60,000 of the picture the markup exceeds 115,000 and
    // still accepts keys, while the words twice, 110,000 characters without a picture, are
    // refused.
    const words = 'word '.repeat(11_000);
    expect([`${words}<img src="data:image/png;base64,${'A'.repeat(60_000)}">`, words + words].map(isRefused)).toEqual([
      false,
      true,
    ]);
  });

  test('a description that is too long refuses keys, is never cut, and blocks Save only once it was changed', async () => {
    // 5 × 20,490 gives 102,450 characters, which is over the limit from the start.
    const description = 'word\n'.repeat(20_490);
    await open({ description });
    fields.description.focus();
    await userEvent.keyboard('x{Enter}');
    editor.save();
    // Neither key was taken, so the event is unchanged and Save just closes. `splice` empties the
    // list for the second half of the test.
    expect(raised.splice(0)).toEqual([['canceledit']]);
    fields.description.selectText(0, 1);
    // Deleting is still allowed. One character fewer is still too long, but now the text is
    // changed, so Save warns instead of raising anything.
    await userEvent.keyboard('{Delete}');
    editor.save();
    expect([raised, fields.description.getValue().length, msg().title]).toEqual([
      [],
      description.length - 1,
      'Validation Warning',
    ]);
  });
});

describe('times', () => {
  test('the all-day switch takes reminder and travel time along, and gives everything back', async () => {
    // The reminder equals the travel time, which the field words as the moment to leave. An
    // all-day event has no travel, so both become 0 below, and switching back restores the pair.
    await open({ travelMinutes: 30, reminder: relative(30) });
    await userEvent.click(fields.isAllDay.input);
    const days = { start: at(14), end: at(14), isAllDay: true };
    expect(editor.prepareData()).toEqual({ ...days, travelMinutes: 0, reminder: relative(0) });
    await userEvent.click(fields.isAllDay.input);
    expect([fields.reminder.input.value, editor.isEventChanged()]).toEqual(['When I need to leave', false]);

    await open({ ...days, reminder: relative(15) });
    expect([fields.reminder.getValue(), editor.isEventChanged()]).toEqual([15, false]);
    await userEvent.click(fields.isAllDay.input);
    // An event opened as all-day has no earlier hours to return to, so it gets the working day,
    // 10:00 to 18:00.
    expect(editor.prepareData()).toEqual({
      start: at(14, 10),
      end: at(14, 18),
      isAllDay: false,
      reminder: relative(15),
    });
  });

  test.each([13, 14])(
    "an event from day %i until the midnight after the 14th doesn't last into the 15th",
    async (day) => {
      await open({ start: at(day, 23), end: at(15) });
      await userEvent.click(fields.isAllDay.input);
      // Midnight of the 15th is an excluded end for a timed event, but an all-day end names the
      // last day covered, hence the 14th. Switching back must restore the original midnight, or
      // the event would count as changed.
      expect(editor.prepareData()).toMatchObject({ start: at(day), end: at(14), isAllDay: true });
      await userEvent.click(fields.isAllDay.input);
      expect(editor.isEventChanged()).toBe(false);
    },
  );

  test('Enter saves a typed start with its end, but not an unreadable one', async () => {
    await open();
    await userEvent.fill(fields.start.timeField.input, 'soon');
    await userEvent.keyboard('{Enter}');
    // Enter with an unreadable time does nothing at all: no save and no message.
    expect([raised, msg().isVisible()]).toEqual([[], false]);
    await userEvent.fill(fields.start.timeField.input, '14:30');
    await userEvent.keyboard('{Enter}');
    // The end moves with the start and keeps the length of one hour: 10:00 to 11:00 becomes 14:30
    // to 15:30.
    expect(raised).toMatchObject([['updateevent', { start: at(14, 14, 30), end: at(14, 15, 30) }, 'modifyThis']]);
  });

  test('a typed end follows the start', async () => {
    await open();
    await userEvent.fill(fields.end.timeField.input, '3:30');
    await userEvent.fill(fields.end.dateField.input, '2');
    await userEvent.keyboard('{Enter}');
    // With a start at 10:00, 3:30 is read as the afternoon, and a bare 2 as the next 2nd after 14
    // January, in February.
    expect(raised).toMatchObject([['updateevent', { start: at(14, 10), end: at(31 + 2, 15, 30) }, 'modifyThis']]);
  });

  // A bare 4 may mean morning or afternoon, on either day. The first and last rows have the same
  // times and differ only in `t_isNew`: an existing stay keeps its end on the next day, a new
  // event ends on the day it starts.
  test.each([
    ['a stay over night lasts until 4 PM the next day', at(14, 14), at(15, 12), false, at(15, 16)],
    ['a night shift until 4 AM', at(14, 20), at(15, 8), false, at(15, 4)],
    ['a dinner until 1 AM ends on its evening', at(14, 14), at(15, 1), false, at(14, 16)],
    ['so does what is new', at(14, 14), at(15, 12), true, at(14, 16)],
  ])('when "4" is typed as its end, %s', async (_, start, end, t_isNew, expected) => {
    await open({ start, end }, { t_isNew });
    await userEvent.fill(fields.end.timeField.input, '4');
    await userEvent.keyboard('{Tab}');
    expect(fields.end.getValue()).toEqual(expected);
  });

  test('an end before the start is refused', async () => {
    await open({ start: at(14, 22), end: at(15, 1) });
    await userEvent.click(fields.isAllDay.input);
    // Puts both ends on the 14th while the hours are hidden. Switching back brings 22:00 and 01:00
    // again, now on one day, so the end lies before the start.
    editor.setStartEndFields(at(14), at(14));
    await userEvent.click(fields.isAllDay.input);
    editor.save();
    expect([raised, fields.end.timeField.getActiveErrors().length]).toEqual([[], 1]);
  });

  test('a series that outlasts its frequency is refused, and the mark goes when it is shortened', async () => {
    await open({ rule: { isSet: true, frequency: 'Daily' }, isRecurrent: true });
    // One minute more than 24 hours is too long for a daily series; exactly 24 hours, set further
    // down, is accepted.
    editor.setStartEndFields(at(14, 10), at(15, 10, 1));
    editor.save();
    expect([msg().title, fields.start.dateField.getActiveErrors().length]).toEqual(['Incorrect event duration', 1]);
    editor.setStartEndFields(at(14, 10), at(15, 10));
    editor.save();
    expect(fields.start.dateField.getActiveErrors()).toEqual([]);
    // The question about the series is raised some time after `save()` has been called, so the
    // list is polled.
    await expect.poll(() => raised).toEqual([['openconfirmrepeatevent', true]]);
  });
});

test('Tab leads from the last field to Save, and the arrow keys go where they point', async () => {
  document.documentElement.dataset.look = 'newer';
  await open();
  fields.defaultReminder.focus();
  const stops: unknown[] = [];
  for (const key of ['{Tab}', '{ArrowLeft}', '{ArrowRight}', '{Tab}{Tab}{Tab}{Tab}{Tab}', '{Shift>}{Tab}{/Shift}']) {
    await userEvent.keyboard(key);
    stops.push(document.activeElement?.textContent?.trim());
  }
  // Removed before the assertion, so that a failing one doesn't leave the look set for later
  // tests.
  delete document.documentElement.dataset.look;
  expect(stops).toEqual(['Save', 'Cancel', 'Save', '', 'Save']); // behind the last one is the cross at the top
});

test('Save says when guests will hear of it', async () => {
  await open({ attendees: [{ emailAddress: 'ben@x.org', role: 'RoleRequiredAttendee' }] });
  const texts = [];
  // The changes add up in one form. A new label concerns only the user, a new title also the
  // guests, and once the old title is back the button says Save again, although the label is still
  // changed.
  for (const change of [
    () => fields.label.setValue('Business'),
    () => fields.summary.setValue('Other'),
    () => fields.summary.setValue('Talk'),
  ]) {
    change();
    texts.push(editor.view.btnSave.text);
  }
  expect(texts).toEqual(['Save', 'Send Update', 'Save']);
});

describe('answers', () => {
  test('one at a time; after a refusal the comment is still there', async () => {
    await open(invitation('PartNotResponded'));
    // Enter right after opening must not send an answer; the count of one request below would show
    // it.
    await userEvent.keyboard('{Enter}');
    fields.replyComment.setValue('x'.repeat(300));
    editor.view.btnMaybe.click();
    // The second click comes while the first answer is still on its way and is ignored.
    editor.view.btnAccept.click();
    await expect.poll(answers).toHaveLength(1);
    answers()[0].fail(1004);
    // The buttons are released only after the refusal has been handled, so a click before that
    // would be lost.
    await expect.poll(() => editor.view.btnAccept.disabled).toBe(false);
    editor.view.btnAccept.click();
    await expect.poll(answers).toHaveLength(2);
    // The comment survived the refusal and is cut from 300 to 255 characters in the request.
    expect(answers()[1].call.params).toEqual({
      id: 'e',
      response: { status: 'PartAccepted', message: 'x'.repeat(255) },
    });
    answers()[1].answer({});
    await expect.poll(() => raised).toEqual([['saveandcloseeditpanel']]);
  });

  test('an unsent comment or answer is never dropped without a question', async () => {
    await open(invitation('PartNotResponded'));
    fields.replyComment.setValue('A bit late');
    editor.view.btnCancel.click();
    await button('Continue Editing').click();
    editor.save();
    // Save neither sends the comment nor closes the editor over it; the event stays marked as
    // changed.
    expect([raised, editor.isEventChanged()]).toEqual([[], true]);
    editor.view.btnCancel.click();
    await button('Close Anyway').click();
    await expect.poll(() => raised.splice(0)).toEqual([['canceledit']]);

    await open(invitation('PartAccepted'));
    await pick(fields.myResponse, 'Maybe');
    editor.view.btnCancel.click();
    // For a changed answer the editor raises `confirmcloseedit`, whereas the unsent comment above
    // brought up a question of its own.
    expect(raised).toEqual([['confirmcloseedit']]);
  });

  test('the comment of an answer that fails after closing is there at the next opening', async () => {
    await open(invitation('PartNotResponded'));
    fields.replyComment.setValue('A bit late');
    editor.view.btnAccept.click();
    editor.view.btnCancel.click();
    // Cancel closes without a question here, since the comment is already on its way with the
    // answer.
    expect(raised).toEqual([['canceledit']]);
    await open({ id: 'g#1', eventId: 'g' });
    await expect.poll(answers).toHaveLength(1);
    answers()[0].fail(1004);
    await redrawn();
    // The refusal arrives while another event is open, whose comment field must stay empty. The
    // text comes back only when its own event is opened again.
    expect(fields.replyComment.getValue()).toBe('');
    await open(invitation('PartNotResponded'));
    await expect.poll(() => fields.replyComment.getValue()).toBe('A bit late');
  });

  test('a late success leaves the next event alone', async () => {
    const told = vi.fn();
    editor.view.on('partstatusset', told);
    await open(invitation('PartNotResponded'));
    editor.view.btnAccept.click();
    await open({ ...invitation('PartNotResponded'), id: 'f#1', eventId: 'f', isException: true });
    editor.view.btnDecline.click();
    await open({ id: 'g#1', eventId: 'g' });
    // The first answer carries the event's id, the second the id of the occurrence, because that
    // one is an exception. Neither waits for the other.
    await expect.poll(() => answers().map(({ call }) => call.params)).toMatchObject([{ id: 'e' }, { id: 'f#1' }]);
    for (const request of answers()) request.answer({});
    await expect.poll(() => told.mock.calls).toMatchObject([[{ id: 'e#1' }]]);
    // Both answers arrive when a third event is open. The acceptance is only announced through
    // `partstatusset`, the decline only as `declineevent`, and nothing asks to close the editor.
    expect(raised).toMatchObject([['declineevent', { id: 'f#1' }]]);
  });

  test('another answer to a series is sent by Save, after a question', async () => {
    await open({ ...invitation('PartAccepted'), isRecurrent: true, rule: { isSet: true, frequency: 'Weekly' } });
    // Someone who has already answered sees no comment field until another answer is picked.
    expect(fields.replyComment.hidden).toBe(true);
    await pick(fields.myResponse, 'Decline');
    await userEvent.fill(fields.replyComment.input, 'Sorry');
    await button('Send').click();
    await button('Cancel').click();
    expect(answers()).toEqual([]);
    await button('Send').click();
    await button('All').click();
    // Cancelling the question sent nothing and kept the comment. Choosing All addresses the whole
    // series by its event id.
    await expect
      .poll(() => answers()[0]?.call.params)
      .toEqual({ id: 'e', response: { status: 'PartDeclined', message: 'Sorry' } });
  });
});

test.each(['newer', 'older'] as const)('who only reads gets text, in the %s look', async (look) => {
  // The editor from `beforeEach` was built for the newer look, so it is replaced by one that is
  // built after the look is set.
  editor.destroy();
  setEnvironment({ look });
  editor = new EditorWindow();
  // The line break inside the address is part of the test: the link must join both halves, while
  // the tags appear as plain characters.
  const description = '<i>Join</i> https://x.org/a\n?id=1';
  await open({ access: 'EAccessReadOnly', location: '<b>Hall</b>', description, freeBusy: 'NotAvailable' });
  const { el } = editor.view;
  expect([...el.querySelectorAll('input, textarea')].filter((one) => one.checkVisibility())).toHaveLength(1);
  for (const text of ['<b>Hall</b>', '<i>Join</i>']) await expect.element(page.getByText(text)).toBeVisible();
  expect(editor.view.panel.fields.roFreeBusy.hidden).toBe(true);
  expect(el.querySelector('output a')?.getAttribute('href')).toBe('https://x.org/a?id=1');
});
