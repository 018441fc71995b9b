/*
 * Checks which hints a typed text or the conditions in use bring up, and how a text is written
 * that follows a condition.
 */
import { expect, test } from 'vitest';
import type { HintRecord } from '../../frame/search/searchTypes.ts';
import { afterCondition } from '../../frame/search/searchWords.ts';
import { flagRows, targetRows } from './hintRows.ts';

/**
 * Turns rows into short words to compare. A target without an operation gets a blank, as in
 * "subject 123456789", while "size", ">" and "0M" join to "size>0M"; a state has no target, so its
 * leading blank is trimmed.
 */
const words = (rows: HintRecord[]) =>
  rows.map(({ search: s }) => (typeof s === 'object' ? `${s.target ?? ''}${s.operation ?? ' '}${s.value}`.trim() : s));

test.each([
  ['0', ['size>0M', 'size<0M', ...['days', 'weeks', 'months', 'years'].map((unit) => `date last:0:${unit}`)]],
  ['2.5k', ['size>2.5k', 'size<2.5k']],
  ['1234', ['size>1234M', 'size<1234M']],
  ['123456789', ['sender 123456789', 'recipients 123456789', 'subject 123456789']],
])('"%s" is offered as %j', (text, offered) => expect(words(targetRows(text))).toEqual(offered));

// "is:important" has no opposite and takes away just itself; the other two take their partners
// along.
test('a state that is asked for is offered no more, nor is its opposite', () => {
  const left = ['is:flagged', 'is:notflagged', 'is:answered', 'is:notanswered'];
  expect(words(flagRows(['is:unread', 'is:important', 'has:attachment']))).toEqual(left);
});

test.each([
  ['plan', 'all:plan'],
  [' plan b', 'all:plan b'],
  ['IS:READ', 'all:IS:READ'],
  ['size>big', 'all:size>big'],
  ['is:read plan', 'is:read plan'],
  ['sender:anna', 'sender:anna'],
  ['size>2.5k', 'size>2.5k'],
  ['date<20240131', 'date<20240131'],
  ['date:last:3:days', 'date:last:3:days'],
  ['  ', ''],
])('behind a condition "%s" is written "%s"', (text, written) => expect(afterCondition(text)).toBe(written));
