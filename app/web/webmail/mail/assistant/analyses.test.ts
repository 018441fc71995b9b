/*
 * Checks how the routing decision is worded from labels, recommendation and steps, and how a
 * source string is split. The raw data pass through `readMetadata` first, as `analysesOf` takes
 * its result.
 */
import { assert, expect, test } from 'vitest';
import { readMetadata } from '../../common/assistant/replies.ts';
import { analysesOf, splitSource } from './analyses.ts';

const reasoning = { intelligent_routing_recommendation: 'IGNORED for now' };
/**
 * All steps share one id, so the last usable one wins: the blank title is dropped and "Who?" is
 * shown.
 */
const steps = (...titles: string[]) => ({ steps: titles.map((title) => ({ id: 'anyone', title, line: 'No' })) });

test.each([
  [{ labels: ['Routing Drafted'], reasoning }, ['Intelligent Routing', 'Route', false]],
  [{ labels: [], reasoning }, ['Intelligent Routing', "Don't Route", true]],
  [{ reasoning }, ['Intelligent Routing', 'IGNORED for now', true]],
  [{ reasoning, display: steps('First', 'Who?', ' ') }, ['Who?', 'No', undefined]],
])('the routing of %j shows as %j', (ai_insights, shown) => {
  const insights = readMetadata({ success: true, ai_insights }).ai_insights;
  assert(insights);
  const [, { label, recommendation, value }] = analysesOf(insights);
  expect([label, value, recommendation?.isNegative]).toEqual(shown);
});

test('a source is split at its first colon only', () => {
  expect(['Mail: Re: Keys', 'a:b'].map(splitSource)).toEqual([
    ['Mail', 'Re: Keys'],
    ['a:b', ''],
  ]);
});
