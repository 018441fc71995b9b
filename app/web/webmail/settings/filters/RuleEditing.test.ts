import { beforeEach, describe, expect, test } from 'vitest';
import { WRITE_FAULTS } from '../../../../../server/testFaults.ts';
import type * as api from '../../api/api.ts';
import { useAnna } from '../../common/items/testItems.ts';
import { FilterSaveHelper } from '../../common/rules/FilterSaveHelper.ts';
import type { EditorValues, RuleEditor, RuleRow } from './editorTypes.ts';
import { RuleEditing } from './RuleEditing.ts';

const anna = useAnna();
const FAULTS = WRITE_FAULTS.filter(([name]) => name !== 'half done');
/**
 * After these faults the server holds the write all the same. The tests compare names, so the
 * spelling must match WRITE_FAULTS.
 */
const DONE = ['slow', 'done, but not answered'];

/** Holds what a test types. */
class TypedEditor implements RuleEditor {
  values: EditorValues;
  constructor(
    { rule: { actions, conditions, description, evaluationMode } }: RuleRow,
    readonly isSieveEditor: boolean,
  ) {
    // A script editor starts without a `script` value. RuleEditing takes that as an unedited
    // script, and it changes only when a test types one.
    this.values = isSieveEditor ? { description } : { description, evaluationMode, conditions, actions };
  }
  setMode() {}
  /**
   * The copy matters: a save keeps these values as its new baseline. If they were the live object,
   * text typed during the save would slip into the baseline and no longer count as a change.
   */
  getValues = () => ({ ...this.values });
  validate = () => true;
  destroy() {}
}

let helper: FilterSaveHelper;
let editing: RuleEditing<TypedEditor>;
let saidSaved: number;
let questions: number;
let answersSave: boolean;
let count = 0;

const read = () => anna.elsewhere('Filters.get', {});
const stored = async (): Promise<api.FilterRule[]> => (await read()).filters;
const names = async () => (await stored()).map(({ description }) => description);
/**
 * Looks a row up by its present description, so a renamed rule has to be asked for by its new
 * name. A missing row fails the test.
 */
const row = (name: string) => editing.rows.find(({ rule }) => rule.description === name) ?? expect.unreachable(name);
const type = (values: EditorValues) => Object.assign(editing.open?.editor.values ?? expect.unreachable(), values);
const fault = (method: string, order: object) => anna.user.fault({ ...order, match: { method } });

/**
 * Writes the whole list as another window would. `helper` isn't told, so its own copy is out of
 * date afterwards.
 */
async function writeElsewhere(change: (rules: api.FilterRule[]) => api.FilterRule[]): Promise<void> {
  const { dataStamp, filters } = await read();
  await anna.elsewhere('Filters.set', { currentDataStamp: dataStamp, filters: change(filters) });
}

/**
 * Reads the id afresh, because the server renumbers the rules with every write.
 */
async function scriptOf(name: string): Promise<string> {
  const { dataStamp, filters } = await read();
  const { id } = filters.find(({ description }: api.FilterRule) => description === name);
  return (await anna.elsewhere('Filters.getById', { currentDataStamp: dataStamp, id })).rule.script;
}

/**
 * Leaves out rows that are new or gone, then compares the rest with the server's list, including
 * order and ids.
 */
async function expectInStep(): Promise<void> {
  expect(editing.rows.flatMap(({ rule, state }) => (state === 'stored' ? rule : []))).toEqual(await stored());
}

/** The rules "a" to "d", and "script" after them. */
beforeEach(async () => {
  const rule = (description: string): api.FilterRule => ({
    description,
    isEnabled: true,
    isIncomplete: false,
    evaluationMode: 'EmAnyOf',
    conditions: [{ testedTarget: 'CtTo', comparator: 'CcEqual', parameters: [description] }],
    actions: [{ type: 'FaKeep', parameters: [] }],
  });
  await writeElsewhere(() => ['a', 'b', 'c', 'd', 'script'].map(rule));
  // The second read is needed for the ids and the stamp that the write above has changed. The
  // fifth rule, at index 4, then becomes a script.
  const { dataStamp, filters } = await read();
  // The counter is not reset between tests, so each test has a script text of its own.
  const raw = { id: filters[4].id, isEnabled: true, description: 'script', script: `a{b;} # ${++count}` };
  await anna.elsewhere('Filters.setById', { currentDataStamp: dataStamp, rule: raw });

  [saidSaved, questions, answersSave] = [0, 0, true];
  helper = new FilterSaveHelper();
  editing = new RuleEditing(helper, {
    createEditor: (shown, asScript) => new TypedEditor(shown, asScript),
    // Counts the question and gives the chosen answer in one expression; the incremented count is
    // above zero, so `answersSave` decides.
    askToSave: async () => ++questions > 0 && answersSave,
    setSaving() {},
  });
  editing.on('saved', () => saidSaved++);
  await helper.loadFilters();
  await anna.user.mark();
});

describe('writes of the list', () => {
  test('quick marks, a move and a removal show at once, and are stored one after another', async () => {
    const script = await scriptOf('script');
    await fault('Filters.set', { kind: 'delay', ms: 100 });
    // Each call reaches the helper before its first await, so the rows can be checked while the
    // first write is still delayed.
    const writes = [
      editing.toggleEnabled(row('a')),
      editing.move(row('script'), 'before', row('a')),
      editing.toggleEnabled(row('script')),
      editing.move(row('a'), 'after', row('d')),
    ];
    const shown = () => editing.rows.map(({ rule }) => `${rule.description}${rule.isEnabled ? '' : '-'}`).join(' ');
    // From "a b c d script": a is marked off, script goes before a, script is marked off, and a
    // goes after d.
    expect(shown()).toBe('script- b c d a-');
    await Promise.all([...writes, editing.remove(row('c'))]);
    await expectInStep();
    // Five writes give one `saved`, because it fires only when no other write is waiting.
    expect([shown(), await scriptOf('script'), anna.user.told, saidSaved]).toEqual(['script- b d a-', script, [], 1]);
    expect(await anna.user.sent('Filters.get')).toHaveLength(0);
  });

  test.each(FAULTS)('when the first of two is %s, the list ends as the server has it', async (name, order) => {
    await fault('Filters.set', order);
    await Promise.all([editing.toggleEnabled(row('a')), editing.toggleEnabled(row('b'))]);
    await expectInStep();
    const isDone = DONE.includes(name);
    // Both marks share the fate of the first write. If it isn't done, both rules stay enabled and
    // nothing is reported; if it is, both are off and `saved` fires once.
    expect([row('a').rule.isEnabled, row('b').rule.isEnabled, saidSaved]).toEqual([!isDone, !isDone, isDone ? 1 : 0]);
    // A later removal must still work, whatever the fault left behind.
    await editing.remove(row('c'));
    expect(await names()).toEqual(['a', 'b', 'd', 'script']);
  });

  test('a mark that is clicked while a new rule is open keeps all ids right', async () => {
    const script = await scriptOf('script');
    await editing.addRule();
    // The new rule is the open one, so the mark of "b" is written at once while the new row isn't
    // on the server yet.
    await editing.toggleEnabled(row('b'));
    type({ description: ' ' });
    await editing.save();
    await expectInStep();
    // The new rule is stored first and moves the others down by one. The script must still be
    // found under its own rule, and the blank name is replaced.
    expect([(await names())[0], await scriptOf('script')]).toEqual(['Unnamed rule', script]);
  });

  test('the first rule of an empty list is saved, also when its id cannot be read at once', async () => {
    await writeElsewhere(() => []);
    helper = new FilterSaveHelper();
    await helper.loadFilters();
    // Set after loadFilters, so the load succeeds and a later read fails.
    await fault('Filters.get', { kind: 'error', code: 2001 });
    expect(await helper.saveSimpleFilter('key', { description: 'first' }, { isEnabled: true })).toBe('saved');
    // The script is found by the client's key, which shows that the key has been tied to the
    // server's id after all.
    expect([await helper.loadScript('key'), anna.user.told]).toEqual([await scriptOf('first'), []]);
  });

  test('a rule from a mail stands first once, however often its answer is lost', async () => {
    const rule = { ...row('c').rule, id: undefined, description: 'from a mail' };
    // Removes "a" behind the helper's back, so the first addFirst starts from an outdated list.
    // "a" must not come back.
    await writeElsewhere((rules) => rules.slice(1));
    await fault('Filters.set', { kind: 'lost' });
    expect([await helper.addFirst(rule), await helper.addFirst(rule)]).toEqual(['found', 'saved']);
    expect(await names()).toEqual(['from a mail', 'b', 'c', 'd', 'script']);
  });
});

describe('the open editor', () => {
  test.each(FAULTS)('stores a new rule once when its write is %s', async (name, order) => {
    await editing.addRule();
    type({ description: 'new' });
    await fault('Filters.set', order);
    // When the write is done but not answered, the save counts as successful without firing
    // `saved`.
    expect([await editing.save(), saidSaved]).toEqual([DONE.includes(name), name === 'slow' ? 1 : 0]);
    await expectInStep();
    // After a failure this save writes the rule; after a success the editor is in view mode and
    // unchanged, so nothing is written. Both ways end with one "new".
    await editing.save();
    expect([await names(), editing.open?.mode]).toEqual([['new', 'a', 'b', 'c', 'd', 'script'], 'view']);
  });

  test('stores it once when neither the write nor the read after it is answered', async () => {
    await editing.addRule();
    type({ description: 'new' });
    await fault('Filters.set', { kind: 'lost' });
    await fault('Filters.get', { kind: 'drop' });
    // The first save can't learn what became of its write and gives false. The second must not add
    // the rule again.
    expect([await editing.save(), await editing.save()]).toEqual([false, true]);
    expect(await names()).toEqual(['new', 'a', 'b', 'c', 'd', 'script']);
  });

  test.each(FAULTS)('knows whether an edited script is stored when its write is %s', async (name, order) => {
    await editing.edit(row('script'));
    type({ script: 'stop;' });
    // A typed script goes through `Filters.setById`, not through the write of the whole list.
    await fault('Filters.setById', order);
    const isDone = DONE.includes(name);
    expect([await editing.save(), (await scriptOf('script')) === 'stop;']).toEqual([isDone, isDone]);
  });

  test('leaves nothing behind after a refusal and Cancel', async () => {
    await editing.edit(row('a'));
    type({ description: 'typed' });
    // In edit mode this only changes the mark kept with the open editor; nothing is sent before
    // Save.
    await editing.toggleEnabled(row('a'));
    await fault('Filters.set', { kind: 'error', code: 2001 });
    await editing.save();
    editing.cancel();
    // The list is written as a whole, so anything left over from the refused edit would reach the
    // server with this mark.
    await editing.toggleEnabled(row('b'));
    expect((await stored())[0]).toMatchObject({ description: 'a', isEnabled: true });
  });

  test.each([
    ['stays with its rule', 'a', 'stored', ['typed', 'c']],
    ['becomes the new row when its rule has gone', 'b', 'new', ['typed', 'a', 'c']],
  ])('%s after a write of another window, and can save then', async (_, removed, state, first) => {
    await editing.edit(row('b'));
    type({ description: 'typed' });
    await writeElsewhere((rules) => rules.filter(({ description }) => description !== removed));
    expect([await editing.save(), editing.open?.row.state, anna.user.told]).toEqual([false, state, [1000]]);
    await expectInStep();
    // With "a" removed, "typed" keeps its place before "c". With "b" itself removed, the input is
    // stored as a new rule in front of "a" and "c".
    expect([await editing.save(), await names()]).toEqual([true, [...first, 'd', 'script']]);
  });

  test('keeps a script whose rule has gone, and writes it nowhere', async () => {
    await editing.edit(row('script'));
    type({ script: 'stop;' });
    // The list still has five rules, but a second "a" stands where the script was. A script saved
    // by its old place would overwrite that rule.
    await writeElsewhere((rules) => [...rules.slice(0, 4), rules[0]]);
    expect([await editing.save(), await editing.save(), editing.open?.row.state]).toEqual([false, false, 'gone']);
    expect((await stored()).some(({ isIncomplete }) => isIncomplete)).toBe(false);
  });

  test('renames without touching a script, and without making one', async () => {
    const script = await scriptOf('script');
    await editing.rename(row('script'));
    type({ description: 'renamed' });
    // The name is saved together with the stored script, which has to be fetched first. If that
    // fails, the save must fail too instead of losing the script.
    await fault('Filters.getById', { kind: 'error', code: 2001 });
    expect([await editing.save(), await editing.save(), await scriptOf('renamed')]).toEqual([false, true, script]);

    await editing.toggleOpen(row('a'));
    await editing.viewSource();
    await editing.rename(row('a'));
    type({ description: 'viewed' });
    await editing.save();
    await editing.edit(row('viewed'));
    await editing.save();
    expect((await stored())[0]).toMatchObject({ description: 'viewed', isIncomplete: false });
    // The one call is the rename of the real script. Viewing, renaming and saving "a" in the
    // script editor must not send its script, or it would stop being a structured rule.
    expect(await anna.user.sent('Filters.setById')).toHaveLength(1);
  });

  test('saves a name once for Enter, the blur and the click that follow', async () => {
    await editing.rename(row('a'));
    type({ description: 'renamed' });
    // The second save returns the promise of the first, and toggleOpen waits for it before closing
    // the editor. So there is one write and no question.
    await Promise.all([editing.save(), editing.save(), editing.toggleOpen(row('b'))]);
    expect([(await anna.user.sent('Filters.set')).length, editing.open?.row, questions]).toEqual([1, row('b'), 0]);
  });

  test('keeps what is typed while its save runs', async () => {
    await editing.edit(row('a'));
    const saving = editing.save();
    type({ description: 'later' });
    // The write covers the values from before "later". The save therefore gives false and the
    // editor stays open with the rest.
    expect([await saving, editing.open?.mode, editing.isDirty()]).toEqual([false, 'edit', true]);
  });

  test.each([
    ['unchanged', undefined, true, 0, ['a', 'c']],
    ['changed, and saved', 'typed', true, 1, ['typed', 'c']],
    ['changed, and discarded', 'typed', false, 1, ['a', 'c']],
  ])('is left before another rule is removed: %s', async (_, description, saves, asked, first) => {
    await editing.edit(row('a'));
    if (description) type({ description });
    answersSave = saves;
    await editing.remove(row('b'));
    expect([await names(), questions, editing.open]).toEqual([[...first, 'd', 'script'], asked, undefined]);
    // The removal is one write, and saving the typed name first is another.
    expect(await anna.user.sent('Filters.set')).toHaveLength(first[0] === 'typed' ? 2 : 1);
  });
});
