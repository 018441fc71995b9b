/*
 * Checks which changes by others lead to a question before a save, and what is written after the
 * answer. Each test gives the opened values to the constructor and the server's present ones to
 * `settle`.
 */
import { expect, test, vi } from 'vitest';
import { noteOwnWrite } from '../../frame/data/ownWrites.ts';
import { EditConflicts, type EditQuestions } from './EditConflicts.ts';

test('what the user has kept beside his text stays when a save fails and others go on writing', async () => {
  const conflicts = new EditConflicts('n1', { text: 'a' }, { askAboutConflict: async () => 'both' });
  expect(await conflicts.settle({ text: 'mine' }, { text: 'theirs' })).toEqual({ text: 'mine\n\ntheirs' });
  // The editor still sends "mine", which is replaced by the joined text of the first call. Only
  // "more" is new compared with "theirs", so it is added once.
  expect(await conflicts.settle({ text: 'mine' }, { text: 'more' })).toEqual({ text: 'mine\n\ntheirs\n\nmore' });
});

test('the other version of a date is shown, but has no room beside the own one', async () => {
  const askAboutConflict = vi.fn<EditQuestions['askAboutConflict']>().mockResolvedValue('own');
  const conflicts = new EditConflicts('t1', { due: new Date(2026, 2, 9) }, { askAboutConflict });
  const changes = { due: new Date(2026, 2, 10) };
  expect(await conflicts.settle(changes, { due: new Date(2026, 2, 11) })).toEqual(changes);
  // Midnight is shown as a date without a time. One call also proves that the answer "own" settles
  // this version for good.
  expect(askAboutConflict.mock.calls).toEqual([[{ texts: ['3/11/2026'], canKeepBoth: false }]]);
});

test('what the server has made of a record that the user has just created is no change by others', async () => {
  const askAboutConflict = vi.fn<EditQuestions['askAboutConflict']>();
  // The id must be the one given to `EditConflicts`, which looks up own writes by id, field and
  // value.
  noteOwnWrite('t2', { reminder: { isSet: true }, description: '' });
  const conflicts = new EditConflicts('t2', { reminder: { isSet: true }, description: '' }, { askAboutConflict });
  const changes = { reminder: { isSet: false }, description: 'more' };
  expect(await conflicts.settle(changes, { reminder: { isSet: true, minutesBeforeStart: 15 } })).toEqual(changes);
  expect(askAboutConflict).not.toHaveBeenCalled();
});
