import { expect, test, vi } from 'vitest';
import type { Plain } from '../../frame/data/mapping.ts';
import { EditedRecord, type EditQuestions } from './EditedRecord.ts';
import { TestForm } from './testItems.ts';

const due = (day: number) => new Date(2026, 2, day);

/** An editor that was opened with `opened`, a server that others write to, and the answers of the user. */
function edit(opened: Plain, answers: Awaited<ReturnType<EditQuestions['askAboutConflict']>>[] = []) {
  const asked = vi.fn<EditQuestions['askAboutConflict']>(async () => answers.shift() ?? 'edit');
  const askToSaveAsNew = vi.fn<EditQuestions['askToSaveAsNew']>().mockResolvedValue(true);
  const form = new TestForm<Plain>(opened);
  const record = new EditedRecord<Plain>({ askAboutConflict: asked, askToSaveAsNew });
  record.follow(opened, opened);
  /** Types and saves. The server gives these values one after the other. */
  const save = (typed: Plain, ...reads: (Plain | undefined)[]) => {
    form.showTexts(typed);
    return record.settle(form, async () => (reads.length > 1 ? reads.shift() : reads[0]));
  };
  return { record, form, asked, askToSaveAsNew, save };
}

test('what was merely sent is not known: only what the server holds, or the form has taken over', async () => {
  const { record, form, asked, save } = edit({ text: 'a', color: 'Red' });
  expect(await save({ text: 'b' }, { text: 'a' })).toEqual({ text: 'b' });
  expect(await save({ text: 'bc' }, { text: 'bx' })).toBeUndefined();
  expect(await save({ text: 'bc' }, { text: 'b' })).toEqual({ text: 'bc' }); // that save was accepted after all
  expect(await save({ text: 'a' }, { text: 'b' })).toEqual({ text: 'a' }); // changed back
  form.showTexts({ text: 'b', color: 'Blue' });
  record.follow({ text: 'b2', color: 'Green' }, { text: 'b2', color: 'Green' }, { text: 'b', color: 'Blue' });
  form.showTexts({ text: 'b2' });
  expect(await save({ text: 'b3' }, { text: 'b2', color: 'Green' })).toBeUndefined();
  expect(asked.mock.calls.map(([{ texts }]) => texts)).toEqual([['bx'], []]);
});

test.each<[string, Plain, Plain, Plain, (readonly [string[], boolean])?]>([
  ['nothing else', { text: 'a' }, { text: 'mine' }, { text: 'a', color: 'Red' }],
  ['the same', { text: 'a' }, { text: 'mine' }, { text: 'mine' }],
  ['a text', { text: 'a\nb\nc' }, { text: 'mine' }, { text: 'a\nx\nc' }, [['x'], true]],
  ['a date', { due: due(9) }, { due: due(10) }, { due: due(11) }, [['3/11/2026'], false]],
  ['a colour', { color: 'Red' }, { color: 'Blue' }, { color: 'Green' }, [[], false]],
  ['what the server completes', { due: {}, watermark: 7 }, { due: due(10) }, { due: { isSet: false }, watermark: 7 }],
])(
  'a field is asked about if both sides have changed it to different values: %s',
  async (_, opened, typed, now, question) => {
    const { asked, save } = edit(opened, ['own']);
    expect(await save(typed, now)).toEqual(typed);
    expect(asked.mock.calls).toEqual(question ? [[{ texts: question[0], canKeepBoth: question[1] }]] : []);
  },
);

test('what has come while the user was deciding is asked about, too; the decision outlives a failed save', async () => {
  const { asked, form, save } = edit({ text: 'a' }, ['both', 'both']);
  const [first, later] = [{ text: 'a\nben' }, { text: 'a\nben\nben again' }];
  expect(await save({ text: 'a\nanna' }, first, later)).toEqual({ text: 'a\nanna\n\nben\n\nben again' });
  expect(await save({ text: `${form.values.text}!` }, later)).toEqual({ text: 'a\nanna\n\nben\n\nben again!' });
  expect(asked).toHaveBeenCalledTimes(2);
});

test.each([
  ['added lines far from each other', 'a\nb\nc', 'a\nb\nc\nmine', 'x\na\nb\nc\ny', 'a\nb\nc\nmine\n\nx\ny'],
  ['added the same line, too', 'a', 'a\nmine', 'a\nmine\nx', 'a\nmine\n\nx'],
  ['only taken lines out', 'a\nb', 'a\nb\nmine', 'a', 'a\nb\nmine'],
  ['come by other line ends', 'a\r\nb', 'a\nb\nmine', 'a\nb\nx', 'a\nb\nmine\n\nx'],
])('both versions are kept without repeating a line, where others have %s', async (_, opened, typed, now, both) => {
  const { save } = edit({ text: opened }, ['both']);
  expect(await save({ text: typed }, { text: now })).toEqual({ text: both });
});

test('the old text, typed again after a decision, replaces what the question has shown', async () => {
  const { save } = edit({ text: 'a' }, ['own']);
  expect(await save({ text: 'mine' }, { text: 'x' })).toEqual({ text: 'mine' });
  expect(await save({ text: 'a' }, { text: 'x' })).toEqual({ text: 'a' });
});

test('of a list, the changes of both sides are kept unasked', async () => {
  const [ann, bob, cyd, dan] = ['ann', 'bob', 'cyd', 'dan'].map((name) => ({ address: `${name}@x.org` }));
  const { asked, save } = edit({ members: [ann, bob, cyd] });
  const theirs = [{ ...ann, name: 'Ann' }, cyd, dan];
  const typed = { members: [ann, { ...bob, name: 'Bob' }, { address: 'eve@x.org' }] };
  expect(await save(typed, { members: theirs })).toEqual({
    members: [{ ...ann, name: 'Ann' }, { ...bob, name: 'Bob' }, { address: 'eve@x.org' }, dan],
  });
  expect(asked).not.toHaveBeenCalled();
});

test('a record that is gone comes back only if the user says so', async () => {
  const { askToSaveAsNew, save } = edit({ text: 'a' });
  expect(await save({ text: 'mine' }, undefined)).toBe('new');
  askToSaveAsNew.mockResolvedValue(false);
  expect(await save({ text: 'mine' }, undefined)).toBeUndefined();
});
