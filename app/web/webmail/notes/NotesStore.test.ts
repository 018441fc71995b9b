/*
 * Tests NotesStore, and ItemEdit working on it, against a server whose requests can be made to
 * fail. `anna.user` stands for the client under test, and `anna.elsewhere` changes the same data
 * from outside it. Each test begins with the notes a, b, c and d in one folder. Many end by
 * comparing the store with the server, since after faults and foreign changes both have to agree.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WRITE_FAULTS } from '../../../../server/testFaults.ts';
import type * as api from '../api/api.ts';
import type { EditQuestions } from '../common/items/EditedRecord.ts';
import { ItemEdit } from '../common/items/ItemEdit.ts';
import { TestForm, useAnna } from '../common/items/testItems.ts';
import type { NoteModel } from './NoteModel.ts';
import { NotesStore, type NoteValues } from './NotesStore.ts';
import { dragText, firstLines } from './noteTexts.ts';

const anna = useAnna();
let notes: NotesStore;
let folderId: string;

beforeEach(async () => {
  const folder = anna.folder('ideas');
  folderId = folder.id;
  // Removes what the test before has left in the folder on the server.
  await anna.elsewhere('Folders.clearToItemId', { itemId: folderId });
  await anna.elsewhere('Notes.create', { notes: ['a', 'b', 'c', 'd'].map((text) => ({ text, folderId })) });
  notes = new NotesStore();
  // Sorting by text gives a to d the positions 0 to 3, on which the tests rely when they pick
  // notes by index.
  notes.setSorter('text', 'Asc');
  await notes.setFolder(folder);
  // Comes last, so that the requests made by this setup don't count in what sent() returns.
  await anna.user.mark();
});
afterEach(() => {
  notes.destroy();
  // The mock is shared by all tests here, so its answers and recorded calls have to be dropped
  // after each.
  questions.askAboutConflict.mockReset();
});

const texts = () => notes.records.map((note) => note.getText());
/**
 * Takes allRecords, so notes hidden by a search are included. The strings have the form of those
 * from onServer and are sorted like them, so the comparison covers contents and not the order of
 * the list.
 */
const shown = () => notes.allRecords.map((note) => `${note.id} ${note.getText()} ${note.get('color')}`).sort();
const questions = { askAboutConflict: vi.fn<EditQuestions['askAboutConflict']>(), askToSaveAsNew: async () => true };
/**
 * Without a note the edit creates one. `save` first puts the values into the form, as if they had
 * been typed, and passes on the result of the save: undefined when it failed.
 */
function edit(note?: NoteModel) {
  const form = new TestForm<NoteValues>({ text: note?.getText() ?? '', color: 'Yellow' }, [
    { names: ['text'], label: 'Note', merge: 'lines' },
  ]);
  const editing = new ItemEdit(notes, note, form, questions);
  const save = (values: Partial<NoteValues>) => {
    form.showTexts(values);
    return editing.save();
  };
  return { editing, form, save };
}
const change = (values: api.Note) => anna.elsewhere('Notes.set', { notes: [values] });

async function onServer(): Promise<string[]> {
  const { list } = await anna.elsewhere('Notes.get', { folderIds: [folderId] });
  return list.map(({ id, text, color }: api.Note) => `${id} ${text} ${color}`).sort();
}

test.each(WRITE_FAULTS)('when colours and a deletion are %s, the list ends as the server has it', async (_, fault) => {
  for (const method of ['Notes.set', 'Notes.remove']) await anna.user.fault({ ...fault, match: { method } });
  // Both writes run at the same time on different notes: a and b turn red while c and d are
  // removed.
  await Promise.all([notes.setColor(notes.getRange(0, 1), 'Red'), notes.removeItems(notes.getRange(2, 3))]);
  // The server is read once, before the polling starts; the list then has time to catch up with
  // that state.
  await expect.poll(shown).toEqual(await onServer());
  // One request for each method: neither write may be sent a second time.
  expect(await anna.user.sent('Notes.set', 'Notes.remove')).toHaveLength(2);
});

test.each(WRITE_FAULTS.slice(1))('when a new note is %s, a second Save stores it once', async (_, fault) => {
  // Only the first creation is hit, so the second Save gets through.
  await anna.user.fault({ ...fault, indexes: [0], match: { method: 'Notes.create' } });
  const { editing, save } = edit();
  expect(await save({ text: 'new' })).toBeUndefined();
  expect(await save({ text: 'newer' })).toBeDefined();
  editing.end();
  // The filter ' new' matches 'new' as well as 'newer'. Had the first Save left a note behind, the
  // list would have two entries and the test would fail.
  expect((await onServer()).filter((note) => note.includes(' new'))).toEqual([expect.stringContaining('newer')]);
  await expect.poll(shown).toEqual(await onServer());
});

test.each(['lost', 'drop'])(
  'Cancel after a creation without an answer (%s) shows what the server holds',
  async (kind) => {
    await anna.user.fault({ kind, match: { method: 'Notes.create' } });
    const { editing, save } = edit();
    await save({ text: 'new' });
    // Ending the edit is what Cancel stands for here. The client can't know whether the note was
    // stored, so the list has to be settled by what the server holds.
    editing.end();
    await expect.poll(shown).toEqual(await onServer());
  },
);

test('an edit writes only what the user changed; a note that others have deleted can be saved as a new one', async () => {
  const [a, b] = notes.records;
  const [ofA, ofB] = [edit(a), edit(b)];
  // Both foreign changes happen after the edits have begun, so the forms still hold the earlier
  // state.
  await change({ id: a.id, color: 'Blue' });
  await anna.elsewhere('Notes.remove', { ids: [b.id] });
  await anna.user.mark();
  await ofA.save({ text: '' });
  // The request names only the id and the text. With the colour in it, the form's 'Yellow' would
  // overwrite the 'Blue' of the other client.
  expect(await anna.user.sent('Notes.set')).toEqual([['Notes.set', { notes: [{ id: a.id, text: '' }] }]]);
  // As b is gone, its text is saved as a new note, which createItem puts at the top; that is why
  // the result equals the record at index 0.
  expect([await ofB.save({ text: 'b mine' }), ofB.editing.isNew]).toEqual([notes.getAt(0), true]);
  await expect.poll(shown).toEqual(await onServer());
  expect(questions.askAboutConflict).not.toHaveBeenCalled();
});

test.each([
  ['edit', 'theirs'],
  ['own', 'mine'],
  ['both', 'mine\ntheirs'],
] as const)('where two have changed a text, the answer "%s" leaves "%s" on the server', async (answer, expected) => {
  const [a] = notes.records;
  const { save } = edit(a);
  // The answer decides which text wins; 'both' joins them by lines, one's own first.
  questions.askAboutConflict.mockResolvedValue(answer);
  await change({ id: a.id, text: 'theirs' });
  await save({ text: 'mine' });
  // The blanks around the text make the match exact: in '<id> mine\ntheirs <color>' the search for
  // ' mine ' finds nothing.
  expect((await onServer())[0]).toContain(` ${expected} `);
  expect(questions.askAboutConflict.mock.calls).toEqual([
    [{ differences: [{ label: 'Note', theirs: 'theirs', deleted: '' }], canKeepBoth: true }],
  ]);
});

test.each(['error', 'lost'])('more words after a save that has failed (%s) need no second decision', async (kind) => {
  const { form, save } = edit(notes.records[0]);
  questions.askAboutConflict.mockResolvedValue('both');
  await change({ id: notes.records[0].id, text: 'theirs' });
  await anna.user.fault({ kind, code: 2001, match: { method: 'Notes.set' } });
  // The save fails only after the question has been answered, so the form already holds the merged
  // text.
  expect(await save({ text: 'mine' })).toBeUndefined();
  // Continues from 'mine\ntheirs' in the form. Their text counts as dealt with by now, so the
  // question must not come again.
  await save({ text: `${form.values.text} and more` });
  expect((await onServer())[0]).toContain(' mine\ntheirs and more ');
  expect(questions.askAboutConflict).toHaveBeenCalledOnce();
});

test('a note that others move to another folder while it is edited is saved there', async () => {
  const [a, b] = notes.records;
  const { save } = edit(b);
  const recipes = anna.folder('recipes').id;
  await change({ id: a.id, color: 'Red' }); // the feed drops a creation and a move that come in one answer
  await expect.poll(() => a.get('color'), { timeout: 20_000 }).toBe('Red');
  await change({ id: b.id, folderId: recipes });
  // Waits until the move has reached the list, so that b is no longer among its records when it is
  // saved.
  await expect.poll(texts, { timeout: 20_000 }).toEqual(['a', 'c', 'd']);
  // Saves twice, because the first save must not cut the edit off from a note that now lies
  // elsewhere.
  for (const text of ['b mine', 'b again']) expect(await save({ text })).toBeDefined();
  const { list } = await anna.elsewhere('Notes.get', { folderIds: [recipes] });
  // Exactly one note may begin with 'b ': a copy made by either save would show up as a second
  // entry.
  expect(list.filter(({ text }: api.Note) => text?.startsWith('b '))).toMatchObject([{ text: 'b again' }]);
  await expect.poll(shown).toEqual(await onServer());
});

test('who leaves while a save still reads leaves nothing behind; once it writes, that cannot be stopped', async () => {
  const { editing, save } = edit(notes.records[0]);
  // Holds back the answer to the read that precedes the write, so the interruption falls into the
  // reading phase.
  await anna.user.fault({ kind: 'hold', match: { method: 'Notes.getById' } });
  const left = save({ text: 'left' });
  expect(editing.interrupt()).toBe(true);
  expect(await left).toBeUndefined();
  await anna.user.fault({ kind: 'release' });
  // Steps in at the moment of writing: the request is started first, and only then is the
  // interruption tried, which has to be refused.
  vi.spyOn(notes, 'saveItem').mockImplementationOnce((note) => {
    const sending = notes.save([note]);
    expect(editing.interrupt()).toBe(false);
    return sending;
  });
  expect(await save({ text: 'written' })).toBeDefined();
});

test('the list follows another client: new notes at the top, also during a search', async () => {
  const [a, b, c] = notes.records;
  // first the notices of the fixture: the feed drops a creation and a deletion that come in one answer
  await anna.elsewhere('Notes.set', { notes: [{ id: a.id, color: 'Red' }] });
  // Waiting for this colour shows that the notices of the setup have been worked off before the
  // next changes are made.
  await expect.poll(() => a.get('color'), { timeout: 20_000 }).toBe('Red');
  // Blanks around the term and its case make no difference: ' A ' still finds the note 'a'.
  notes.quicksearch(false, ' A ');
  await anna.elsewhere('Notes.set', {
    notes: [
      { id: b.id, text: 'b2' },
      { id: c.id, folderId: anna.folder('recipes').id },
    ],
  });
  await anna.elsewhere('Notes.create', { notes: [{ text: 'z', folderId }] });
  // The new 'z' appears although it doesn't match the search, while 'b2' and 'd' stay hidden and c
  // has left the folder.
  await expect.poll(texts, { timeout: 20_000 }).toEqual(['z', 'a']);
  notes.resetQuickSearch();
  await expect.poll(texts).toEqual(['z', 'a', 'b2', 'd']);
  // Compares by identity: the record of a is kept and not replaced by a new object with the same
  // values.
  expect(notes.getAt(1)).toBe(a);
});

test('a folder that fails to load shows no notes of the former one', async () => {
  await anna.user.fault({ kind: 'error', code: 2001, match: { method: 'Notes.get' } });
  await notes.setFolder(anna.folder('recipes'));
  // The list is empty instead of still holding a to d, and the user is told of the failure once.
  expect([texts(), anna.user.told]).toEqual([[], [2001]]);
});

test('the server sorts by the chosen field, then newest first', async () => {
  await notes.loadSorted('text', 'Desc');
  // The second column settles the order of notes with equal texts. setSorter adds it because the
  // chosen field isn't the default one.
  const orderBy = [
    { columnName: 'text', direction: 'Desc', caseSensitive: true },
    { columnName: 'createDate', direction: 'Desc', caseSensitive: true },
  ];
  // Takes the parameters of the latest read, as the folder has been loaded before in another
  // order.
  expect((await anna.user.sent('Notes.get')).at(-1)?.[1]).toEqual({
    folderIds: [folderId],
    query: { start: 0, limit: -1, orderBy },
  });
  expect(texts()).toEqual(['d', 'c', 'b', 'a']);
});

test('rows and drag labels take the first lines that are not blank, cut by whole characters', () => {
  expect(firstLines('\n \none\n\ntwo\nthree\nfour', 3)).toEqual(['one', 'two', 'three']);
  // Each emoji takes two UTF-16 units but counts as one character here: 997 of them and three dots
  // make 1000. A cut by units could split a pair in half.
  expect(firstLines('😀'.repeat(1200), 1)).toEqual([`${'😀'.repeat(997)}...`]);
  // A drag label ends after 200 characters, without dots, and the characters '<' come through as
  // they are.
  expect([dragText([`\n${'<'.repeat(300)}\nmore`]), dragText(['a', 'b', 'c'])]).toEqual(['<'.repeat(200), '3 notes']);
});
