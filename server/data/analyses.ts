import { THREAD_LENGTH } from './mails/envelopes.ts';
import { letterId } from './mails/schedule.ts';

/** What the assistant's service has made of a mail. Its members go out unchecked, so that tests can send anything. */
export interface Analysis {
  subject?: string;
  /** Missing: the mail has no entry among the labels. */
  labels?: unknown[];
  /** `ai_insights` without the labels. */
  insights?: object;
  /** The call for its metadata fails. */
  fails?: boolean;
}

function insights(filter: [verdict: string, why: string], routing: [decision: string, why: string], more?: object) {
  const reasoning = {
    smart_filter_recommendation: filter[0],
    smart_filter_reasoning: filter[1],
    intelligent_routing_recommendation: routing[0],
    intelligent_routing_decision: routing[0],
    intelligent_routing_reasoning: routing[1],
  };
  return { reasoning, ...more };
}

const DIRECTLY: [string, string] = ['Respond directly', 'Nobody else in the studio knows more about this than you.'];
const MARKUP = '<img src=x onerror="document.title=\'broken\'"><b>bold</b> &amp; </div>';

/** `of` names a mail of Anna's Inbox by its subject or its Message-ID. */
export const ANALYSES: readonly (Analysis & { of: string })[] = [
  {
    of: '<permit.4711@northhaven.example>',
    labels: ['Drafted'],
    insights: insights(
      ['Respond', 'Town planning asks a direct question, and the permit waits for the answer.'],
      DIRECTLY,
      {
        sources: [
          'Drawing: L-102 Paths and lamps, page 9',
          'Mail: Re: Position of the lindens',
          'Rule: Answer the town within a day',
        ],
      },
    ),
  },
  {
    // Anna has sent this reply from another client, so the service doesn't know of it
    of: letterId(3),
    labels: ['Drafted'],
    insights: insights(['Respond', 'Samuel waits for a word from you.'], DIRECTLY),
  },
  {
    of: 'Hedge or fence?',
    labels: ['Filtered', 'Responded'],
    insights: insights(['Respond', 'The question was settled in the last meeting: a hedge.'], DIRECTLY, {
      sources: ['Minutes: Riverside Park, meeting 12'],
    }),
  },
  {
    of: 'Storm warning: please clear the terrace',
    labels: ['Needs Human Review'],
    insights: insights(['Respond', 'It is urgent, and somebody has to be there in person.'], DIRECTLY, {
      display: {
        steps: [
          { id: 'filter', title: 'Does it need an answer?', line: 'Yes, before the evening' },
          { id: 'anyone', title: 'Can anyone else take it?', line: 'No, it is addressed to you' },
        ],
      },
    }),
  },
  {
    of: 'Roof garden: load table',
    labels: ['Routed by AI'],
    insights: insights(
      ['Respond', 'The figures have to be checked.'],
      ['Route to Pavel Horák', 'Loads are the engineer’s matter.'],
    ),
  },
  {
    of: 'Signature needed for the building permit',
    labels: ['Routing Drafted'],
    insights: insights(
      ['Respond', 'The town waits for a signature.'],
      ['Route to Ruth Adler', 'Ruth signs for the studio.'],
    ),
  },
  {
    of: 'Keys for the new cupboard',
    labels: ['Filtered'],
    insights: insights(
      ["Don't Respond", 'A note to everybody that asks nothing.'],
      ["Don't Respond", 'Nobody has to act.'],
    ),
  },
  {
    of: 'A box of old letters',
    insights: { reasoning: { smart_filter_reasoning: 'A personal note; you will want to answer it yourself.' } },
  },
  { of: 'Idea for the stairwell light', labels: ['Needs Human Review'], fails: true },
  // two replies in the Inbox answer this mail
  { of: `<square.${THREAD_LENGTH - 3}@north.example>`, labels: ['Filtered'] },
  {
    of: 'Measurements from the reading room',
    labels: [MARKUP, 7, null, { toString: 1 }, 'Filtered'],
    insights: insights([MARKUP, `${MARKUP} ${'W'.repeat(300)}`], [MARKUP, MARKUP], {
      response_status: { toString: 1 },
      sources: [`${MARKUP}: ${MARKUP}`, MARKUP, 7, null],
      display: { steps: [null, { id: 'filter', title: 7, line: [] }, { id: 'anyone', title: MARKUP, line: MARKUP }] },
    }),
  },
];
