/*
 * Drives the upload queue, single uploads and file drops in a browser page, against a fake server
 * that answers when a test tells it to. The tests play the server through `server.last` and
 * compare the requests sent, the entries that handlers wrote to `log`, and the outcomes returned.
 * Server, log and collected errors are made anew before each test. After each test no progress box
 * may be visible, so whatever a test puts in the queue it also has to bring to an end.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { setEnvironment } from '../../../ui/environment.ts';
import { redrawn } from '../../../ui/testWaits.ts';
import { ajax, connection, hooks } from '../../api/api.ts';
import { type FakeRequest, FakeServer } from '../../api/calls/FakeServer.ts';
import { msg } from '../../frame/application/Msg.ts';
import { constants } from '../../frame/start/constants.ts';
import '../../styles/client.css';
import { FileDrop } from './FileDrop.ts';
import { takeDrops } from './takeDrops.ts';
import { type UploadOptions, upload } from './Upload.ts';
import { uploadFile } from './uploadFile.ts';

let server: FakeServer;
let log: string[];
let shownErrors: unknown[];

beforeEach(() => {
  connection.http = server = new FakeServer();
  log = [];
  shownErrors = [];
  hooks.serverErrors = (errors) => shownErrors.push(errors);
  hooks.reportError = () => undefined;
  // The size test shows that 0 leaves a limit of 20 MB. A test that changes the constant needs no
  // clean-up, because this sets it back.
  Object.assign(constants, { POST_MAX_SIZE_MB: 0 });
});
afterEach(() => expect(progressBox()).toBeNull());

/**
 * The getter for `size` sits on the prototype and can't be assigned, so an own property covers it.
 * A file of 50 MB then costs one byte of content.
 */
const file = (name: string, size = 100) => Object.defineProperty(new File(['x'], name), 'size', { value: size });
const files = (...names: string[]) => names.map((name) => file(name));
const sent = () => server.requests.map(({ headers }) => headers['Content-Description']);
const progressBox = () => document.querySelector<HTMLElement>('.uploadProgress:not([hidden])');
const progress = () => [
  progressBox()?.querySelector('.progressText')?.textContent,
  progressBox()?.querySelector('progress')?.position,
];
const handlers = (caller = ''): UploadOptions => ({
  success: ({ id }) => log.push(`${caller}uploaded ${id}`),
  failure: (_, { name }) => log.push(`${caller}failed ${name}`),
  abort: ({ name }) => log.push(`${caller}aborted ${name}`),
});
/**
 * Answers the latest request with the file's name as its id, which is how names get into the log.
 * The wait lets the queue send the next file, so calls can follow one another.
 */
const accept = () => {
  server.last.answer({ fileUpload: { id: server.last.headers['Content-Description'] } });
  return redrawn();
};

test('files go one at a time, last to first, and those that come meanwhile join the run with their own handlers', async () => {
  const first = upload.xhrUpload(files('a', 'b', 'c'), handlers());
  // One of three files is 75% through, which fills 0.75 / 3 = 0.25 of the bar.
  server.last.request.onProgress?.({ loaded: 75, total: 100 });
  await redrawn();
  expect([sent(), progress()]).toEqual([['c'], ['1 of 3', 0.25]]);

  // another uploader's progress is its own
  const own = vi.fn();
  void uploadFile(file('beside'), { onProgress: own });
  // Taking this request off the list makes `server.last` point to c again.
  server.requests.pop()?.request.onProgress?.({ loaded: 100, total: 100 });
  const second = upload.xhrUpload(files('d'), { ...handlers('2nd '), imagesOnly: true });
  await redrawn();
  // The file that joined widens the bar: 75 of 400 instead of 75 of 300, so it steps back from
  // 0.25 to 0.1875.
  expect([own.mock.calls.length, progress()]).toEqual([1, ['1 of 4', 75 / 400]]);

  await accept();
  // With c done the bar is at 100 of 400. File d goes next although it came last, since the queue
  // takes from the end.
  expect([progress(), server.last.request.url]).toEqual([['2 of 4', 0.25], expect.stringMatching(/image-upload$/)]);
  for (let left = 3; left > 0; left--) await accept();
  expect(server.last.request.url).toMatch(/attachment-upload$/);
  expect(log).toEqual(['uploaded c', '2nd uploaded d', 'uploaded b', 'uploaded a']);
  // Outcomes keep the order in which the files were given, not that of sending.
  expect((await first).map((outcome) => outcome.file.name)).toEqual(['a', 'b', 'c']);
  expect(await second).toMatchObject([{ status: 'uploaded', fileUpload: { id: 'd' } }]);
});

test.each<[string, (request: FakeRequest) => void, string]>([
  ['a refusal', (request) => request.fail(413, 'Too large.'), 'Too large.'],
  ['a lost connection', (request) => request.end({ status: 0 }), 'It was not possible to upload file.'],
  ['a time-out', (request) => request.end({ status: 0, timedout: true }), 'could not be uploaded'],
  ['an unreadable answer', (request) => request.end({ responseText: '{' }), 'Error while uploading file.'],
  ['an answer without the file', (request) => request.answer({}), 'Error while uploading file.'],
])('%s fails one file, is told once, and the queue goes on', async (_, fault, textOfAdd) => {
  for (const entry of ['xhrUpload', 'add'] as const) {
    const outcomes = upload[entry](files('a', 'b'), handlers());
    // b is sent first, so the fault hits it, and a has to follow and succeed.
    fault(server.last);
    await expect.poll(() => sent().at(-1)).toBe('a');
    await accept();
    expect((await outcomes).map(({ status }) => status)).toEqual(['uploaded', 'failed']);
    expect(log.splice(0)).toEqual(['failed b', 'uploaded a']);
  }
  // The count covers both rounds: one entry point tells the failure through the hook, the other
  // through the message box.
  expect(shownErrors).toHaveLength(1);
  expect(msg().el.textContent).toContain(textOfAdd);
  msg().hide();
  expect(msg().isVisible()).toBe(false);
});

test('a file that is gone when its turn comes is named, and not taken for a lost connection', async () => {
  // Reading the content is rejected, as for a file deleted after it was chosen. The connection
  // ends with status 0, just like a lost one, so only the reading can tell the two apart.
  const gone = Object.assign(file('plan.pdf'), { slice: () => ({ arrayBuffer: () => Promise.reject(new Error()) }) });
  const outcome = uploadFile(gone);
  server.last.end({ status: 0 });
  const errors = [{ message: 'plan.pdf could not be read. Please choose the file again.' }];
  expect([await outcome, shownErrors]).toMatchObject([{ errors }, errors]);
});

test('what is typed meanwhile cancels nothing; the button ends every file once, and the next run begins anew', async () => {
  const text = document.body.appendChild(document.createElement('textarea'));
  // The focus is in the text before the box appears. If the box took it, the typed words would be
  // missing.
  text.focus();
  const outcomes = upload.xhrUpload(files('a', 'b', 'c'), handlers());
  await accept();
  await userEvent.keyboard('and so on{Escape}');
  expect([text.value, server.last.isOver]).toEqual(['and so on', false]);
  text.remove();
  await userEvent.click(progressBox()?.querySelector('.webmailButton:not([hidden])') ?? document.body);
  expect(document.querySelector('[role="status"]')?.textContent).toBe('Upload cancelled');
  expect((await outcomes).map(({ status }) => status)).toEqual(['aborted', 'aborted', 'uploaded']);
  // b was under way and a never sent, yet each is told once. Sorting leaves the order of the
  // aborts open.
  expect([sent(), server.last.isOver, log.toSorted()]).toEqual([
    ['c', 'b'],
    true,
    ['aborted a', 'aborted b', 'uploaded c'],
  ]);
  void upload.xhrUpload(files('d'));
  await redrawn();
  expect(progress()).toEqual(['1 of 1', 0]);
  await accept();
});

test('a signal ends only its own files, and a handler that throws stops nothing', async () => {
  const faults: unknown[] = [];
  setEnvironment({ unhandledException: (error) => faults.push(error) });
  const leaving = new AbortController();
  const gone = upload.xhrUpload(files('a', 'b'), { signal: leaving.signal });
  // Parsing '{' throws inside the handler, once for c and once for d, which makes the two faults
  // expected below.
  const stays = upload.xhrUpload(files('c', 'd'), { success: () => JSON.parse('{') });
  leaving.abort();
  await redrawn();
  await accept();
  await accept();
  expect([...(await gone), ...(await stays)].map(({ status }) => status)).toEqual([
    'aborted',
    'aborted',
    'uploaded',
    'uploaded',
  ]);
  expect([sent(), faults.length]).toEqual([['b', 'd', 'c'], 2]);
  setEnvironment({ unhandledException: undefined });
});

test('a run waits for the new login when the session has ended', async () => {
  hooks.sessionExpired = () => true;
  void upload.xhrUpload(files('a', 'b'), handlers());
  server.last.fail(-32001);
  await redrawn();
  // The refused request is kept, not failed: nothing is logged for b, and a waits behind it.
  expect([sent(), log]).toEqual([['b'], []]);
  void ajax.resendKeptRequests();
  await accept();
  await accept();
  expect(log).toEqual(['uploaded b', 'uploaded a']);
});

test.each([
  [0, [20_000_001], 'The file is bigger than the allowed maximum 20MB.'],
  [50, [1, 50_000_001], 'Some files are bigger than the allowed maximum 50MB.'],
])('with the limit %i, the sizes %j send nothing', async (POST_MAX_SIZE_MB, sizes, text) => {
  // A megabyte counts as 1,000,000 bytes, so 20,000,001 is one byte too many. In the second row
  // the file of 1 byte is refused along with the big one.
  Object.assign(constants, { POST_MAX_SIZE_MB });
  const outcomes = upload.xhrUpload(
    sizes.map((size) => file('big', size)),
    handlers(),
  );
  // The handlers hear of the refusal after the message is closed, so the log is still empty here.
  expect([msg().el.textContent, log]).toEqual([expect.stringContaining(text), []]);
  msg().hide();
  expect([(await outcomes).length, log.length, sent()]).toEqual([sizes.length, sizes.length, []]);
  // One byte less is exactly the limit, which still passes.
  void upload.xhrUpload([file('just', (sizes.at(-1) ?? 0) - 1)]);
  await accept();
  expect(sent()).toEqual(['just']);
});

test('dropped files are checked, and uploaded for the mailbox that their target names', async () => {
  const dom = document.body.appendChild(document.createElement('div'));
  const drag = (type: string, name: string) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(['x'], name));
    dom.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer }));
    return dom.classList.contains('takesFiles');
  };
  const unsubscribeFormer = FileDrop.subscribe('photo', { dom, drop: () => log.push('former') });
  const unsubscribe = FileDrop.subscribe('photo', {
    dom,
    checkFiles: ([{ name }]) => name.endsWith('.png'),
    getTargetUser: () => 'ben@x.org',
    drop: ({ id }) => log.push(id),
  });
  // The second subscription has replaced the first under the same key, and ending the first late
  // must not end the second.
  unsubscribeFormer();
  const request = vi.spyOn(ajax, 'request');
  const highlights = ['dragover', 'dragleave', 'dragenter', 'drop'].map((type) => drag(type, 'notes.txt'));
  expect([highlights, sent()]).toEqual([[true, false, true, false], []]);
  drag('drop', 'me.png');
  await accept();
  expect(log).toEqual(['me.png']);
  expect(request.mock.calls[0][0].settings).toMatchObject({ targetUser: 'ben@x.org' });
  unsubscribe();
  dom.remove();
});

test('a dropped folder is turned away with a word, and the files beside it are taken', () => {
  // A scripted DataTransfer takes files but no folders, so the item named plans is made to pass
  // for one.
  vi.spyOn(DataTransferItem.prototype, 'webkitGetAsEntry').mockImplementation(function (this: DataTransferItem) {
    return { isDirectory: this.getAsFile()?.name === 'plans' } as FileSystemEntry; // all that is read
  });
  const unsubscribe = takeDrops('mail', {
    dom: document.body,
    drop: (dropped) => log.push(...dropped.map(({ name }) => name)),
  });
  const dataTransfer = new DataTransfer();
  for (const name of ['plans', 'plan.pdf']) dataTransfer.items.add(new File(['x'], name));
  document.body.dispatchEvent(new DragEvent('drop', { cancelable: true, dataTransfer }));
  expect([log, msg().el.textContent]).toEqual([['plan.pdf'], expect.stringContaining("Folders can't be attached.")]);
  msg().hide();
  unsubscribe();
  vi.restoreAllMocks();
});
