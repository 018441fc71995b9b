/*
 * Reduces what the service says of a mail to one label type, and turns that type into a text to
 * show. Known label names decide first; for insights without one, the response status and then the
 * reasoning are consulted. The keys of the text table define the types, so a new type needs its
 * text there.
 */
import { trLater } from '../../locale/translate.ts';
import type { Insights } from './replies.ts';

const TEXTS = {
  responded: trLater('Reply Sent by AI', 'ostrel'),
  drafted: trLater('Reply Drafted by AI', 'ostrel'),
  routed: trLater('Routed by AI', 'ostrel', { t_comment: 'the mail was handed to a colleague' }),
  routingDrafted: trLater('Selected for Routing by AI', 'ostrel', {
    t_comment: 'the assistant proposes to hand the mail to a colleague',
  }),
  filtered: trLater('No Reply Needed', 'ostrel', { t_comment: 'label of a mail; also the name of a folder' }),
  needsHumanReview: trLater('Needs Human Review', 'ostrel'),
  reasoning: trLater('AI Reasoning', 'ostrel', { t_comment: 'why the assistant has decided so' }),
};

export type AiLabelType = keyof typeof TEXTS;

export interface AiLabel {
  type: AiLabelType;
  text: string;
}

/** The service's names for its labels; of several that a mail has, the first here shows. */
const PRECEDENCE: readonly [name: string, type: AiLabelType][] = [
  ['Responded', 'responded'],
  ['Drafted', 'drafted'],
  ['Routed by AI', 'routed'],
  ['Routing Drafted', 'routingDrafted'],
  ['Needs Human Review', 'needsHumanReview'],
  ['Filtered', 'filtered'],
];

/**
 * Compared exactly: any other decision, such as `To Ben`, counts as routed.
 */
const NOT_ROUTED = ['', 'Respond directly', "Don't Respond"];

export const aiLabel = (type: AiLabelType): AiLabel => ({ type, text: TEXTS[type]() });

export function typeOfLabels(names: readonly string[] = []): AiLabelType | undefined {
  // Searches by precedence, not in the order of the names: `Filtered` followed by `Responded`
  // gives `responded`.
  return PRECEDENCE.find(([name]) => names.includes(name))?.[1];
}

/**
 * The order of the checks matters: `DRAFTED` with the decision `To Ben` gives `drafted`, and a
 * routed mail hides its filter recommendation.
 */
export function typeOfInsights({ labels, reasoning, response_status }: Insights): AiLabelType | undefined {
  const named = typeOfLabels(labels);
  if (named) return named;
  if (response_status === 'SENT') return 'responded';
  if (response_status === 'DRAFTED') return 'drafted';
  if (!NOT_ROUTED.includes(reasoning.intelligent_routing_decision)) return 'routed';
  if (reasoning.smart_filter_recommendation) return 'filtered';
  return reasoning.smart_filter_reasoning || reasoning.intelligent_routing_reasoning ? 'reasoning' : undefined;
}
