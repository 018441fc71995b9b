/*
 * Checks which label type the cache derives from raw replies of the service. They pass through
 * `readLabels` and `readMetadata` first, so malformed values are covered along with the order of
 * precedence.
 */
import { expect, test } from 'vitest';
import { AssistantCache } from './AssistantCache.ts';
import { readLabels, readMetadata } from './replies.ts';

const decided = (intelligent_routing_decision: unknown, more = {}) => ({
  reasoning: { intelligent_routing_decision, ...more },
});

test.each<[labels: unknown, insights: unknown, type: string | undefined]>([
  [['Filtered', 'Responded'], undefined, 'responded'],
  [[7, null, 'Unheard of', 'Needs Human Review'], undefined, 'needsHumanReview'],
  ['Drafted', undefined, undefined],
  [[], { response_status: 'SENT' }, undefined],
  [undefined, { labels: ['Routing Drafted'], response_status: 'SENT' }, 'routingDrafted'],
  [undefined, { response_status: 'DRAFTED', ...decided('To Ben') }, 'drafted'],
  [undefined, decided('To Ben', { smart_filter_recommendation: 'Skip' }), 'routed'],
  [undefined, decided("Don't Respond", { smart_filter_recommendation: 'Skip' }), 'filtered'],
  [undefined, decided('Respond directly', { intelligent_routing_reasoning: 'Yours' }), 'reasoning'],
  [undefined, decided({ a: 1 }), undefined],
  [undefined, { reasoning: 'text', display: 7, sources: {} }, undefined],
])('labels %j with insights %j show as %s', (labels, ai_insights, type) => {
  const cache = new AssistantCache();
  // `readLabels` has to drop the `null`, or index 0 would not be the record with the labels.
  // Undefined labels store nothing, so the metadata decides; an empty list is stored, and gives no
  // type even beside `SENT`.
  if (labels) cache.cacheLabels('mail', readLabels([null, { labels }])[0]);
  cache.cacheMetadata('mail', readMetadata({ success: true, ai_insights }));
  expect(cache.getLabelType('mail')).toBe(type);
});
