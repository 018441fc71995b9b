/*
 * Turns values of unknown shape into `LabelData` and `Metadata`, with small readers that put an
 * empty text, object or list in place of a member of the wrong type. `readLabels` takes a list of
 * results, while `readMetadata` first decides between failure and success and hands the insights
 * of a successful reply alone to `readInsights`. Nothing is kept between calls.
 */
import { isRecord } from '../../api/calls/CallResponse.ts';

// The service's replies, checked. A member of the wrong type is treated as missing.

export interface LabelData {
  labels: string[];
  found: boolean;
  full_message_id: string;
  message_id: string;
  conversation_id: string;
}

/**
 * These names are both the keys of the `reasoning` type and the members that `readInsights`
 * copies, so a name added here extends both.
 */
const REASONING_FIELDS = [
  'smart_filter_recommendation',
  'smart_filter_reasoning',
  'intelligent_routing_recommendation',
  'intelligent_routing_reasoning',
  'intelligent_routing_decision',
] as const;

/** The service's own wording for one step of its analysis. */
export interface DisplayStep {
  id: string;
  title: string;
  line: string;
}

export interface Insights {
  /** Undefined differs from empty: an empty list means that the mail isn't routed. */
  labels: string[] | undefined;
  response_status: string;
  reasoning: Record<(typeof REASONING_FIELDS)[number], string>;
  steps: DisplayStep[];
  sources: string[];
}

export interface Metadata {
  success: boolean;
  error?: string;
  /** Only in a successful reply that has something to show. */
  ai_insights?: Insights;
}

export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');
const recordOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
/**
 * Drops what isn't a text instead of emptying it: `['a', 1, 'b']` becomes `['a', 'b']`, so
 * positions may shift.
 */
const textsOf = (value: unknown): string[] => listOf(value).filter((item) => typeof item === 'string');

export function readLabels(results: unknown): LabelData[] {
  return listOf(results)
    .filter(isRecord)
    .map((item) => ({
      labels: textsOf(item.labels),
      found: item.found === true,
      full_message_id: textOf(item.full_message_id),
      message_id: textOf(item.message_id),
      conversation_id: textOf(item.conversation_id),
    }));
}

export function readMetadata({ success, error, ai_insights }: Record<string, unknown>): Metadata {
  // Any truthy `error` outweighs `success: true`. One that isn't a text becomes empty, so callers
  // must test `success`, not `error`.
  if (success !== true || error) return { success: false, error: textOf(error) };
  return { success, ai_insights: isRecord(ai_insights) ? readInsights(ai_insights) : undefined };
}

function readInsights({ labels, response_status, reasoning, display, sources }: Record<string, unknown>): Insights {
  // Each name gets a text, even without any `reasoning`, so the record is complete.
  const texts = REASONING_FIELDS.map((name) => [name, textOf(recordOf(reasoning)[name])]);
  return {
    labels: Array.isArray(labels) ? textsOf(labels) : undefined,
    response_status: textOf(response_status),
    reasoning: Object.fromEntries(texts),
    steps: listOf(recordOf(display).steps)
      .map(recordOf)
      .map(({ id, title, line }) => ({ id: textOf(id), title: textOf(title), line: textOf(line) }))
      .filter(({ title, line }) => title.trim() && line.trim()),
    sources: textsOf(sources),
  };
}
