/*
 * Runs the attachments part of the event editor in a real browser page, with uploads that stay
 * open until the test answers them. Files arrive through imitated drops, and the results are read
 * from the rows on the page, the error popup and the part's reported changes. Since the tests
 * decide when an upload ends, they can look at the queue between two steps.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { redrawn } from '../../../../ui/testWaits.ts';
import type * as api from '../../../api/api.ts';
import { calendarHooks } from '../../data/hooks.ts';
import { AS_GUEST, type TestParts, useParts } from '../testParts.ts';

let form: TestParts;
useParts('newer', (made) => (form = made));
// The hook is shared by the whole module, so one left behind would reach the tests that follow.
afterEach(() => delete calendarHooks.readMicrosoftAttachments);

/**
 * The helpers look up `form` at each call, so they follow the one that useParts handed over last.
 */
const part = () => form.parts.files;
const names = () => form.texts('.attachment-row .name');
const changedIds = () =>
  part()
    .getChanges()
    .attachments?.map(({ id }) => id);
const error = () => document.querySelector('.popup-error')?.textContent;
const stored = (...ids: string[]) => ({ attachments: ids.map((id) => ({ id, name: id })) });
/**
 * The content is a single byte; the overridden `size` lets the limits be tested without allocating
 * 50 MB.
 */
const file = (name: string, type = '', size = 1) =>
  Object.defineProperty(new File(['x'], name, { type }), 'size', { value: size });

/**
 * The event is sent to the inner button and bubbles from there, as a drop by the user would.
 */
async function drop(...files: File[]): Promise<void> {
  const event = Object.assign(new Event('drop', { bubbles: true }), { dataTransfer: { types: ['Files'], files } });
  part().control.box.el.querySelector('button')?.dispatchEvent(event);
  await redrawn();
}

/** Ends the one upload that runs. */
async function finish(id?: string): Promise<void> {
  // Exactly one may be running, however many files wait. With an id it succeeds, without one it
  // fails.
  const running = form.waiting('upload');
  expect(running).toHaveLength(1);
  if (id) running[0].answer({ fileUpload: { id, name: 'same', length: 1, contentType: 'text/plain' } });
  else running[0].fail(1000, 'No room.');
  await redrawn();
}

// In the first case the name is too long as well, but the number of files is checked first. The
// third has the greatest name length and size that are still allowed.
test.each([
  [5, file('x'.repeat(256)), 'Maximum number of files (5) exceeded.'],
  [4, file('x'.repeat(256)), 'Attachment file name is too long.'],
  [4, file('x'.repeat(255), '', 50_000_000), undefined],
  [0, file('big', '', 50_000_001), 'Maximum upload file size (50MB) exceeded.'],
  [0, file('a.exe', 'application/x-msdownload'), 'This type of attachment can not be uploaded'],
])('limit %#', async (count, one, message) => {
  await form.fill(stored(...'abcde'.slice(0, count)));
  await drop(one);
  // A rejected file adds no row, an accepted one adds one at once, before its upload has ended.
  expect([error(), names().length]).toEqual([message, message ? count : count + 1]);
});

test('new files join the queue, and each succeeds or fails in its own row', async () => {
  await form.fill(stored('old'));
  await drop(file('same'), file('same'));
  await drop(file('third'), file('fourth'), file('too many'));
  // The promise has to be requested while an upload runs. The failure of the first `same` settles
  // it with false, although the second starts right after.
  const firstSave = part().getPendingWork();
  await finish();
  expect([await firstSave, error(), names()]).toEqual([false, 'No room.', ['old', 'same', 'third', 'fourth']]);

  // A new wait is not spoiled by the earlier failure. Cancelling `third` starts `fourth` at once,
  // so the wait goes on until `u4` is there and then gives true.
  const secondSave = part().getPendingWork();
  await finish('u2');
  await page.getByRole('button', { name: 'Cancel third' }).click();
  await finish('u4');
  expect([await secondSave, changedIds(), part().getPendingWork()]).toEqual([true, ['old', 'u2', 'u4'], undefined]);
});

test('an unreadable answer fails its file only', async () => {
  await form.fill();
  await drop(file('a'), file('b'));
  form.waiting('upload')[0].end({ responseText: '{"result":' });
  await redrawn();
  await finish('u2');
  expect([names(), changedIds(), Boolean(error())]).toEqual([['b'], ['u2'], true]);
});

test('an upload is a change at once, and the next event knows nothing of it', async () => {
  await form.fill();
  await drop(file('a'), file('b'));
  // Loading another event must settle this with false, or a save would wait for uploads that were
  // cancelled.
  const save = part().getPendingWork();
  expect(part().isChanged()).toBe(true);
  await form.fill(stored('old'));
  expect([await save, form.waiting('upload'), names(), part().isChanged()]).toEqual([false, [], ['old'], false]);
});

test("the user's changes of the list are merged with those of another window", async () => {
  await form.fill(stored('kept', 'removed', 'gone'));
  await page.getByRole('button', { name: 'Delete removed' }).click();
  await drop(file('mine'));
  await form.follow(stored('kept', 'removed', 'theirs'));
  await finish('u1');
  // `gone` has left the server's list and goes here too, `removed` stays away although the server
  // still lists it, and the running upload of `mine` survives the merge.
  expect(changedIds()).toEqual(['kept', 'theirs', 'u1']);
  // the event has another id, and so have its files
  const { attachments } = stored('kept', 'removed', 'theirs');
  // By id alone `new removed` would look like a file from elsewhere; its name and size show that
  // it is the one the user removed.
  await form.follow({ attachments: attachments.map((one) => ({ ...one, id: `new ${one.id}` })) });
  expect(changedIds()).toEqual(['new kept', 'new theirs', 'u1']);
});

test('a new file that a save without an answer has stored is listed once; only the content tells', async () => {
  const theirs = (id: string, text: string) => ({ id, name: id, size: 1, url: URL.createObjectURL(new Blob([text])) });
  await form.fill();
  await drop(file('saved'), file('other'));
  await finish('u1');
  await finish('u2');
  // Both server files have the name and size of a dropped one. Only `saved` also has its content
  // `x`, so `u1` is dropped, while `other` holds `y` and `u2` stays.
  await form.follow({ attachments: [theirs('saved', 'x'), theirs('other', 'y')] });
  // No upload runs any more, so this waits for the comparison of contents, which has to fetch the
  // files first.
  await part().getPendingWork();
  expect(changedIds()).toEqual(['saved', 'other', 'u2']);
});

test('who only reads can open files and nothing else; names are decoded, and stay text', async () => {
  await form.fill(stored('=?utf-8?b?PGI+w6Q8L2I+?=', 'x =?UTF-8?Q?a=20b?='), AS_GUEST);
  expect(names()).toEqual(['<b>ä</b>', 'x =?UTF-8?Q?a=20b?=']);
  // The box's button is still in the document, only hidden, so it has to be filtered out.
  const buttons = [...part().control.el.querySelectorAll('button')].filter((one) => one.checkVisibility());
  expect(buttons.map(({ title }) => title)).toEqual(['Open', 'Open']);
});

test('the files of a Microsoft event are shown only while that event is', async () => {
  const reads: ((files: api.Attachment[]) => void)[] = [];
  calendarHooks.readMicrosoftAttachments = () => new Promise((resolve) => reads.push(resolve));
  await form.fill({ eventId: 'first' }, AS_GUEST);
  await form.fill({ eventId: 'second' }, AS_GUEST);
  // The answers come in reverse order: the late one for `first` must not replace the files of
  // `second`.
  reads[1](stored('second').attachments);
  reads[0](stored('first').attachments);
  await redrawn();
  expect([names(), part().isChanged(), form.texts('.loading-icon')]).toEqual([['second'], false, []]);
});
