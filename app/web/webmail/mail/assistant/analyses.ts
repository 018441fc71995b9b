/*
 * Turns the assistant's insights into two entries for display, the filter decision first and the
 * routing decision second. Each is built from the reasoning texts, then reworded if the insights
 * hold a step with the matching id. Routing goes by the labels where there are any data on them,
 * otherwise by the recommendation.
 */
import type { Insights } from '../../common/assistant/replies.ts';
import { tr } from '../../locale/translate.ts';

/** One of the assistant's two decisions about a mail, as the panel shows it. */
export interface Analysis {
  kind: 'filter' | 'routing';
  label: string;
  value: string;
  detailsTitle: string;
  reasons: { heading: string; text: string }[];
  /** Missing where the service has worded the step itself. */
  recommendation?: { heading: string; text: string; isNegative: boolean };
}

/**
 * Looks for refusals anywhere in free text, in any case: "IGNORED for now" matches through
 * `ignore`.
 */
const NEGATIVE = /don't respond|do not respond|no response|ignore|skip|filter out/i;

export function analysesOf({ labels, reasoning, steps }: Insights): Analysis[] {
  const filtering = reasoning.smart_filter_recommendation;
  const routing = routingOf(labels, reasoning.intelligent_routing_recommendation);
  const worded = (id: string, analysis: Analysis): Analysis => {
    // With several steps of the same id the last one counts.
    const step = steps.findLast((one) => one.id === id);
    if (!step) return analysis;
    // The reasons stay; the recommendation goes, since the step's line replaces its text.
    return { ...analysis, label: step.title, detailsTitle: step.title, value: step.line, recommendation: undefined };
  };
  return [
    worded('filter', {
      kind: 'filter',
      label: tr('Smart Filter Analysis', 'ostrel'),
      value: filtering,
      detailsTitle: tr('Smart Filter Details', 'ostrel'),
      reasons: [{ heading: tr('Reasoning:', 'ostrel'), text: reasoning.smart_filter_reasoning }],
      recommendation: {
        heading: tr('Smart Filter Recommendation:', 'ostrel'),
        text: filtering,
        isNegative: NEGATIVE.test(filtering),
      },
    }),
    worded('anyone', {
      kind: 'routing',
      label: tr('Intelligent Routing', 'ostrel'),
      value: routing.text,
      detailsTitle: tr('Intelligent Routing Details', 'ostrel'),
      reasons: [
        { heading: tr('Reasoning:', 'ostrel'), text: reasoning.intelligent_routing_reasoning },
        { heading: tr('Decision:', 'ostrel'), text: reasoning.intelligent_routing_decision },
      ],
      recommendation: { heading: tr('Intelligent Routing Recommendation:', 'ostrel'), ...routing },
    }),
  ];
}

/** "Type: content"; the content may hold further colons. */
export function splitSource(source: string): [type: string, content: string] {
  // Splits at colon plus space and joins the rest again: "Mail: Re: Keys" gives "Mail" and "Re:
  // Keys", while "a:b" has no such separator and gives an empty content.
  const [type, ...rest] = source.split(': ');
  return [type, rest.join(': ')];
}

/** The labels show what was done, which comes before what was recommended. */
function routingOf(labels: Insights['labels'], recommendation: string): { text: string; isNegative: boolean } {
  // Missing labels and an empty list differ: an empty list is truthy, so it means "Don't Route"
  // whatever was recommended.
  if (!labels) return { text: recommendation, isNegative: NEGATIVE.test(recommendation) };
  const isRouted = labels.includes('Routed by AI') || labels.includes('Routing Drafted');
  return {
    text: isRouted
      ? tr('Route', 'ostrel', { t_comment: "the assistant's decision: hand the mail to a colleague" })
      : tr("Don't Route", 'ostrel', { t_comment: "the assistant's decision: don't hand the mail to a colleague" }),
    isNegative: !isRouted,
  };
}
