/*
 * Checks, without a browser, how stored rules become the values of rows and turn back into
 * conditions and actions. Most tests fill a row from a stored entry or from none, change some
 * values as a user would, and build the entry again. Others cover which rules rows can show at
 * all, which targets and types a row may take, and where a script gets line breaks.
 */
import { describe, expect, test } from 'vitest';
import { RULES } from '../../../../../server/data/rules.ts';
import type * as api from '../../api/api.ts';
import {
  type ActionType,
  type ActionValues,
  actionsByRow,
  actionValues,
  allowedTypes,
  buildActions,
  isAddressList,
} from './actions.ts';
import {
  buildCondition,
  type ConditionValues,
  conditionValues,
  isTargetAllowed,
  KB,
  lacksText,
  MB,
} from './conditions.ts';
import { isStructured } from './editorTypes.ts';
import { formatScript } from './formatScript.ts';

const when = (
  testedTarget: api.FilterConditionType,
  comparator: api.FilterComparatorType,
  ...parameters: string[]
) => ({ testedTarget, comparator, parameters });
const act = (type: ActionType, ...parameters: string[]) => ({ type, parameters });

// Both the filled values and the stored entry go into the build functions, which return the stored
// one if nothing differs.
test.each(RULES.filter(isStructured))('the rule "$description" comes back from its rows as it was', (rule) => {
  const { actions = [], conditions = [] } = rule;
  expect(conditions.map((stored) => buildCondition(conditionValues(stored), stored))).toEqual(conditions);
  // `actionsByRow` leaves `FaStop` out, so it is taken from the expected list too.
  expect(actionsByRow(actions).flatMap((stored) => buildActions(actionValues(stored), stored))).toEqual(
    actions.filter(({ type }) => type !== 'FaStop'),
  );
});

// Each rule breaks one condition of `isStructured`. "10M", for example, isn't made of digits only,
// and a row after "All messages" would be lost on saving.
test.each<[string, api.FilterRule]>([
  ['an unknown action', { actions: [act('FaAddHeader', 'X', 'y')] }],
  ['an unknown target', { conditions: [when('CtEnvelopeSender', 'CcEqual', 'a')] }],
  ['a comparator of another target', { conditions: [when('CtFrom', 'CcOver', 'a')] }],
  ['a size that is no number', { conditions: [when('CtSize', 'CcOver', '10M')] }],
  [
    'conditions that "All messages" would drop',
    { conditions: [when('CtAll', 'CcNoComparator'), when('CtTo', 'CcEqual', 'a')] },
  ],
])('a rule with %s opens as a script', (_, rule) => expect(isStructured(rule)).toBe(false));

describe('conditions', () => {
  // Stands for a user who changes only the given fields; the rest stays as filled from the stored
  // condition or from the defaults of a new row.
  const typed = (values: Partial<ConditionValues>, stored?: api.FilterCondition) =>
    buildCondition({ ...conditionValues(stored), ...values }, stored);

  // A new row tests `CtFrom` with `CcContain`, which applies wherever a case names nothing else.
  // Semicolons separate addresses but not subjects. Empty pieces are dropped, and if none is left,
  // one empty text stands in. 1.3 KB is 1331.2 bytes, which is rounded to 1331.
  test.each<[Partial<ConditionValues>, string[], lacksText: boolean]>([
    [{ text: 'a; b , c' }, ['a', 'b', 'c'], false],
    [{ testedTarget: 'CtSubject', text: 'a; b , c' }, ['a; b', 'c'], false],
    [{ text: 'a,,b,' }, ['a', 'b'], false],
    [{ text: ' , ' }, [''], true],
    [{ comparator: 'CcNotContain' }, [''], true],
    [{ comparator: 'CcEqual' }, [''], false],
    [{ testedTarget: 'CtSpam', text: 'hidden' }, [], false],
    [{ testedTarget: 'CtSize', comparator: 'CcOver', count: 1.3 }, ['1331'], false],
  ])('%j gives the parameters %j', (values, parameters, isLacking) => {
    expect([typed(values).parameters, lacksText(typed(values))]).toEqual([parameters, isLacking]);
  });

  test('a stored comma stays until the text is changed', () => {
    const stored = when('CtSubject', 'CcContain', 'Hello, Anna');
    // The comparator differs, so the condition is built anew, but the untouched text takes its
    // parameters from the stored one and isn't split.
    expect(typed({ comparator: 'CcEqual' }, stored)).toEqual(when('CtSubject', 'CcEqual', 'Hello, Anna'));
    expect(typed({ text: 'Hello, Ben' }, stored).parameters).toEqual(['Hello', 'Ben']);
  });

  // 2097152 is 2 * 1024 * 1024. 3072 is no multiple of 1 MB but 3 * 1024. 1000 is a multiple of
  // neither, so it is shown in single bytes.
  test.each([
    ['2097152', 2, MB],
    ['3072', 3, KB],
    ['1000', 1000, 1],
  ])('%s bytes show in the largest whole unit', (bytes, count, unit) => {
    expect(conditionValues(when('CtSize', 'CcUnder', bytes))).toMatchObject({ comparator: 'CcUnder', count, unit });
  });

  test('"All messages" is for the first row, and spam and attachment exclude each other', () => {
    expect([isTargetAllowed('CtAll', 0, []), isTargetAllowed('CtAll', 1, [])]).toEqual([true, false]);
    expect([isTargetAllowed('CtSpam', 1, ['CtTo']), isTargetAllowed('CtSpam', 1, ['CtAttachment'])]).toEqual([
      true,
      false,
    ]);
  });
});

describe('actions', () => {
  const typed = (values: Partial<ActionValues>, stored: api.FilterAction[] = []) =>
    buildActions({ ...actionValues(stored), ...values }, stored);

  test('neighbours that differ in their address only share a row', () => {
    const notify = (address: string, subject: string) => act('FaNotify', address, subject, 'text');
    // The stop between "b" and "c" gets no row of its own but still keeps the two from joining.
    // "f" stands alone because its subject differs.
    const stored = [
      ...[act('FaRedirect', 'a'), act('FaRedirect', 'b'), act('FaStop'), act('FaRedirect', 'c')],
      ...[notify('d', 'x'), notify('e', 'x'), notify('f', 'y')],
    ];
    expect(actionsByRow(stored).map((row) => actionValues(row).address)).toEqual(['a, b', 'c', 'd, e', 'f']);
  });

  test('typed addresses become an action each; stored ones are never split', () => {
    expect(typed({ type: 'FaRedirect', address: 'a@x.org , b@x.org' })).toEqual([
      act('FaRedirect', 'a@x.org'),
      act('FaRedirect', 'b@x.org'),
    ]);
    const address = '"Berg, A." <a@x.org>';
    const stored = [act('FaNotify', address, 'old', 'one\r\ntwo')];
    // The field shows the text with a plain "\n", but as nothing was changed, the stored "\r\n"
    // comes back.
    expect(typed({}, stored)).toEqual(stored);
    // A new subject means a new action, so the line break is now the one of the field. The address
    // is unchanged and therefore taken from the stored action, its quoted comma included.
    expect(typed({ subject: 'new' }, stored)).toEqual([act('FaNotify', address, 'new', 'one\ntwo')]);
  });

  // A trailing comma leaves an empty piece, and so does an empty text; neither piece holds an
  // address.
  test.each([
    ['a@x.org, Bob <b@x.org>', true],
    ['a@x.org; b@x.org', false],
    ['a@x.org,', false],
    ['', false],
  ])('"%s" as addresses: %s', (text, isValid) => expect(isAddressList(text)).toBe(isValid));

  test('each type is offered once, and discarding excludes keeping', () => {
    const types: ActionType[] = [];
    // Takes the first type on offer until none is left. `FaDiscard` comes before `FaKeep` and
    // rules it out, so `FaKeep` is never reached.
    for (let [next] = allowedTypes(types); next; [next] = allowedTypes(types)) types.push(next);
    expect(types.join(' ')).toBe('FaFileInto FaRedirect FaDiscard FaNotify FaReject FaSetReadFlag FaAutoReply');
  });
});

// Where the second entry is undefined, the default of `shown` applies and the script must stay as
// it is: its marks stand in comments or quoted texts, or already end their line. In the case with
// "text:", the marks count again only after the line with the single dot.
test.each([
  ['a{b;c;}', 'a{\nb;\nc;\n}'],
  ['a { \r\n  b;\n}', undefined],
  ['x "a; \\" {b";', undefined],
  ['# a; {b\n/* c;\n{d */ e', undefined],
  ['x text:\na; {b\n..c; d\n.\n;y', 'x text:\na; {b\n..c; d\n.\n;\ny'],
  ['x "#";y "a\\\\";z', 'x "#";\ny "a\\\\";\nz'],
  ['x "never; closed', undefined],
])('the script %j gets line breaks only where they mean nothing', (script, shown = script) => {
  expect(formatScript(script)).toBe(shown);
  // Formatting a formatted script must add nothing, or the breaks would grow with every opening.
  expect(formatScript(shown)).toBe(shown);
});
