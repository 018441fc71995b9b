/*
 * Plays through the saving of a record that others change at the same time. `edit` fills the known
 * values through `follow`; `save` then types into the form and settles against the values that the
 * server is said to hold. The tests check three things: what is to be written, what the user was
 * asked, and what the form holds afterwards. Several saves in one test share one `EditedRecord`,
 * so their order matters: each builds on what was sent, taken over or asked before.
 */
import { expect, test, vi } from 'vitest';
import type { Plain } from '../../frame/data/mapping.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { type EditedField, EditedRecord, type EditQuestions, Missing } from './EditedRecord.ts';
import { TestForm } from './testItems.ts';

/**
 * Months count from 0, so `due(3)` is shown as 3/3/2026.
 */
const due = (day: number) => new Date(2026, 2, day);

/**
 * One field for each way to merge: by lines, both in one line, one version only, and two names
 * that count as one value. Names without an entry here, such as `members`, never get into a
 * question.
 */
const FIELDS: EditedField<Plain>[] = [
  { names: ['text'], label: 'Text', merge: 'lines' },
  { names: ['title'], label: 'Title', merge: { between: ' / ' } },
  { names: ['due'], label: 'Due', inWords: (values) => formatDate(values.due as Date, 'date') },
  { names: ['start', 'end'], label: 'When', inWords: ({ start, end }) => `${start}-${end}` },
];

/** An editor that was opened with `opened`, a server that others write to, and the answers of the user. */
function edit(opened: Plain, answers: Awaited<ReturnType<EditQuestions['askAboutConflict']>>[] = []) {
  // When the planned answers are used up, the user goes on editing. A question that a test doesn't
  // expect thus makes `save` give undefined.
  const asked = vi.fn<EditQuestions['askAboutConflict']>(async () => answers.shift() ?? 'edit');
  const askToSaveAsNew = vi.fn<EditQuestions['askToSaveAsNew']>().mockResolvedValue(true);
  const form = new TestForm<Plain>(opened, FIELDS);
  const record = new EditedRecord<Plain>(form, { askAboutConflict: asked, askToSaveAsNew });
  record.follow(opened, opened);
  /** Types and saves. The server gives these values one after the other. */
  const save = (typed: Plain, ...reads: object[]) => {
    form.showTexts(typed);
    // The last value stays for all further reads, since `settle` reads once more after each
    // answer.
    return record.settle(form, async () => (reads.length > 1 ? reads.shift() : reads[0]) ?? {});
  };
  /** What the questions have shown: the others' values, with a minus what they have deleted. */
  const questions = () =>
    asked.mock.calls.map(([{ differences, canKeepBoth }]) => {
      const shown = differences.map(({ label, theirs, deleted }) => `${label}: ${theirs}${deleted && `-${deleted}`}`);
      return `${shown.join(', ')}${canKeepBoth ? ' (both)' : ''}`;
    });
  return { record, form, questions, askToSaveAsNew, save };
}

test('what was merely sent is not known: only what the server holds, or the form has taken over', async () => {
  const { record, form, questions, save } = edit({ title: 'a' });
  expect(await save({ title: 'b' }, { title: 'a' })).toEqual({ title: 'b' });
  expect(await save({ title: 'bc' }, { title: 'x' })).toBeUndefined();
  expect(await save({ title: 'bc' }, { title: 'b' })).toEqual({ title: 'bc' }); // that save was accepted after all
  expect(await save({ title: 'a' }, { title: 'b' })).toEqual({ title: 'a' }); // changed back
  // The title is still as the form showed it, so `follow` takes "b2" over. The typed date differs,
  // so its known value stays as it was, and the server's 3/2/2026 is asked about in the next save.
  form.showTexts({ title: 'b', due: due(3) });
  record.follow({ title: 'b2', due: due(2) }, { title: 'b2', due: due(2) }, { title: 'b', due: due(3) });
  form.showTexts({ title: 'b2' });
  expect(await save({ title: 'b3' }, { title: 'b2', due: due(2) })).toBeUndefined();
  expect(questions()).toEqual(['Title: x (both)', 'Due: 3/2/2026']);
});

test('a text that a save without an answer has cleared is the own one, though the server leaves it out', async () => {
  const { questions, save } = edit({ title: 'a', text: '' });
  await save({ title: '' }, { title: 'a' });
  // The missing title counts as empty, which is what was sent last. It becomes the known value,
  // and "b" is a change by the user alone.
  expect(await save({ title: 'b' }, {})).toEqual({ title: 'b' });
  expect(questions()).toEqual([]);
});

// A watermark of 0 never proves that nothing has changed, but two equal ones of 7 do: the server's
// other `place` is then not even looked at. Where others have only deleted something, there is no
// second version to keep, so "(both)" is missing.
test.each<[string, Plain, Plain, Plain, string?]>([
  ['nothing else', { text: 'a' }, { text: 'mine' }, { text: 'a', title: 'x' }],
  ['the same', { text: 'a' }, { text: 'mine' }, { text: 'mine' }],
  [
    'a title, without watermarks',
    { title: 'a', watermark: 0 },
    { title: 'm' },
    { title: 'x', watermark: 0 },
    'Title: x (both)',
  ],
  ['a line', { text: 'a\nb\nc' }, { text: 'a\nm\nc' }, { text: 'a\nx\nc' }, 'Text: x (both)'],
  ['a line by deleting it', { text: 'a\nb\nc' }, { text: 'a\nm\nc' }, { text: 'a\nc' }, 'Text: -b'],
  ['a title', { title: 'a' }, { title: 'm' }, { title: 'x' }, 'Title: x (both)'],
  ['a date', { due: due(9) }, { due: due(10) }, { due: due(11) }, 'Due: 3/11/2026'],
  ['a date by deleting it', { due: due(9) }, { due: due(10) }, { due: undefined }, 'Due: -3/9/2026'],
  ['the other half of a value', { start: 1, end: 2 }, { start: 1, end: 3 }, { start: 0, end: 2 }, 'When: 0-2'],
  ['what the server completes', { place: {}, watermark: 7 }, { place: 'm' }, { place: { x: 0 }, watermark: 7 }],
])('a value is asked about if both sides have changed it: others %s', async (_, opened, typed, now, question) => {
  // There is one answer only. After it the record is compared again, and a second question would
  // end in "edit" and give undefined.
  const { questions, save } = edit(opened, ['own']);
  expect(await save(typed, now)).toEqual(typed);
  expect(questions()).toEqual(question ? [question] : []);
});

test('"Keep Both" is offered if all that is in question has room for both versions', async () => {
  const { questions, save } = edit({ title: 'a', due: due(1) });
  await save({ title: 'm', due: due(2) }, { title: 'x', due: due(3) });
  // The title alone could keep both versions. The date can't, and one such value is enough to
  // withdraw the offer.
  expect(questions()).toEqual(['Title: x, Due: 3/3/2026']);
});

test('what one side alone has changed in a text is merged unasked, and the form holds what is sent', async () => {
  const { questions, form, save } = edit({ text: 'milk\nbread' });
  const merged = { text: 'bread\nbutter\nsalt' };
  // Others have deleted "milk" and added "salt", the user has added "butter". Neither has touched
  // a line that the other changed, and of the two additions the user's comes first.
  expect(await save({ text: 'milk\nbread\nbutter' }, { text: 'bread\nsalt' })).toEqual(merged);
  expect([questions(), form.values]).toEqual([[], merged]);
});

test('what has come while the user was deciding is asked about, too; the decision outlives a failed save', async () => {
  const { questions, form, save } = edit({ title: 'a' }, ['both', 'both']);
  // The first answer puts "m / x" into the form. The next read brings "y", which is asked about
  // against that text and gives "m / x / y"; the third read brings nothing new.
  expect(await save({ title: 'm' }, { title: 'x' }, { title: 'y' })).toEqual({ title: 'm / x / y' });
  expect(await save({ title: `${form.values.title}!` }, { title: 'y' })).toEqual({ title: 'm / x / y!' });
  expect(questions()).toHaveLength(2);
});

test.each([
  ['line', 'text', 'a\nm', 'a\nm\nben'],
  ['title', 'title', 'm', 'm and ben'],
])(
  "the others' %s, typed in by hand after the question, settles it; a part of a word doesn't",
  async (_, name, own, later) => {
    const { questions, save } = edit({ [name]: name === 'text' ? 'a\nb' : 'b' });
    const now = { [name]: name === 'text' ? 'a\nben' : 'ben' };
    expect(await save({ [name]: own }, now)).toBeUndefined();
    // "benno" contains "ben", but not as a whole line or word, so the question comes again. What
    // the form holds now becomes the text with which the next attempt is compared.
    expect(await save({ [name]: `${own}benno` }, now)).toBeUndefined();
    expect(await save({ [name]: later }, now)).toEqual({ [name]: later });
    expect(questions()).toHaveLength(2);
  },
);

test('the old text, typed again after a decision, replaces what the question has shown', async () => {
  const { save } = edit({ title: 'a' }, ['own']);
  expect(await save({ title: 'mine' }, { title: 'x' })).toEqual({ title: 'mine' });
  // The answer has made "x" the known value. If that were still "a", the typed "a" would pass for
  // unchanged, and nothing would be written.
  expect(await save({ title: 'a' }, { title: 'x' })).toEqual({ title: 'a' });
});

test('who has touched half of a value keeps all of it when newer values come into the form', async () => {
  const { questions, record, save } = edit({ start: 1, end: 2 }, ['own']);
  const typed = { start: 1, end: 3 };
  // The user has changed `end` only, but `start` is held back with it. If 0 were taken over as the
  // known start, the typed 1 would overwrite it without a question.
  record.follow({ start: 0, end: 2 }, { start: 0, end: 2 }, typed);
  expect(await save(typed, { start: 0, end: 2 })).toEqual(typed);
  expect(questions()).toEqual(['When: 0-2']);
});

test('of a list, the changes of both sides are kept unasked', async () => {
  const [ann, bob, cyd, dan] = ['ann', 'bob', 'cyd', 'dan'].map((name) => ({ address: `${name}@x.org` }));
  const { questions, save } = edit({ members: [ann, bob, cyd] });
  const theirs = [{ ...ann, name: 'Ann' }, cyd, dan];
  const typed = { members: [ann, { ...bob, name: 'Bob' }, { address: 'eve@x.org' }] };
  // Ann gets the name that others gave her, and Bob stays because the user has changed him, though
  // others took him out. Cyd is gone by the user's wish, Eve and Dan are the additions of either
  // side.
  expect(await save(typed, { members: theirs })).toEqual({
    members: [{ ...ann, name: 'Ann' }, { ...bob, name: 'Bob' }, { address: 'eve@x.org' }, dan],
  });
  expect(questions()).toEqual([]);
});

// In both cases the user returns to the list that was opened. It still counts as a change, because
// it is compared with every list sent since: "b" was in one of them and not in the other, while
// "c" can only come from others.
test.each([
  ['added', ['a'], ['a', 'b'], ['a'], ['a', 'b', 'c'], ['a', 'c']],
  ['taken out', ['a', 'b'], ['a'], ['a', 'b'], ['a', 'c'], ['a', 'b', 'c']],
])('who was %s by a save without an answer, and no more is', async (_, opened, sent, typed, now, expected) => {
  const { save } = edit({ members: opened });
  expect(await save({ members: sent }, { members: opened })).toEqual({ members: sent });
  expect(await save({ members: typed }, { members: now })).toEqual({ members: expected });
});

test.each([
  ['it is changed', 'a\nm2', 'a\nm\nx', 'a\nm2\nx'],
  ['it is deleted', 'a', 'a\nm\nx', 'a\nx'],
  ['others have deleted the line above it', 'a\nm\nn', 'm', 'm\nn'],
  ['others have written above it', 'a\nn', 'a\nx\nm', 'a\nx\nn'],
])(
  'a line of a save without an answer stands there once, or not at all, when %s',
  async (_, typed, theirs, expected) => {
    const { save, questions } = edit({ text: 'a' });
    // The server may have taken this save, though it was read before as "a". When the next read is
    // found to hold "m", the sent text becomes the known one. Otherwise "m" would pass for a line
    // by others and come back beside "m2".
    expect(await save({ text: 'a\nm' }, { text: 'a' })).toEqual({ text: 'a\nm' });
    expect(await save({ text: typed }, { text: theirs })).toEqual({ text: expected });
    expect(questions()).toEqual([]);
  },
);

test('lines in another order are sent again after a save that the server has refused', async () => {
  const { save } = edit({ text: 'a\nb' });
  // Both texts consist of the same lines, so finding them all on the server doesn't prove that the
  // save was accepted. If it were taken for accepted, the second round would have nothing to
  // write.
  for (const _ of ['refused', 'accepted']) {
    expect(await save({ text: 'b\na' }, { text: 'a\nb' })).toEqual({ text: 'b\na' });
  }
});

test('a record that is gone comes back only if the user says so', async () => {
  const { askToSaveAsNew, save } = edit({ text: 'a' });
  // After a yes the record is read once more, and only if it is still missing is the result "new".
  expect(await save({ text: 'mine' }, new Missing())).toBe('new');
  askToSaveAsNew.mockResolvedValue(false);
  expect(await save({ text: 'mine' }, new Missing())).toBeUndefined();
});

test('an abort ends the wait for the server, and a late answer asks and changes nothing', async () => {
  const { record, form, questions } = edit({ text: 'a', title: 'a' });
  const aborting = new AbortController();
  let answer = (_: object) => {};
  // `settle` calls `read` at once, so `answer` already resolves this promise when it is used
  // below.
  const read = () => new Promise<object>((resolve) => (answer = resolve));
  form.showTexts({ text: 'a\nm', title: 'm' });
  const settling = record.settle(form, read, aborting.signal);
  aborting.abort();
  expect(await settling).toBeUndefined();
  answer({ text: 'a\nx', title: 'x' });
  // Merging a text loads its module on demand. Waiting for such imports gives a merge that was
  // wrongly started the time to show up in the form.
  await vi.dynamicImportSettled();
  expect([questions(), form.values.text]).toEqual([[], 'a\nm']);
});
