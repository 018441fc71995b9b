/*
 * Builds a fixed set of mail filter rules and a list of allowed addresses as plain data. Small
 * helpers make the conditions and actions, and rule adds the defaults, so an entry below names
 * only what differs.
 */
import type { ApiEnum, ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';

type Condition = ApiRecord<'FilterCondition'>;
type Action = ApiRecord<'FilterAction'>;

/** Only an incomplete rule has a script of its own. */
export type StoredRule = ApiRecord<'FilterRule'> & { script?: string };

/**
 * The number of parameters chooses the comparator: a subject with a text is compared by content,
 * while a test such as CtSpam has nothing to compare.
 */
const when = (testedTarget: ApiEnum<'filters.FilterConditionType'>, ...parameters: string[]): Condition => ({
  testedTarget,
  comparator: parameters.length > 0 ? 'CcContain' : 'CcNoComparator',
  parameters,
});
const act = (type: ApiEnum<'filters.FilterActionType'>, ...parameters: string[]): Action => ({ type, parameters });
/**
 * Counts from 1, so forwards(3) gives branch-1 to branch-3, one action for each address.
 */
const forwards = (count: number) =>
  Array.from({ length: count }, (_, index) => act('FaRedirect', `branch-${index + 1}@partners.example`));

function rule(description: string, conditions: Condition[], actions: Action[], more?: StoredRule): StoredRule {
  // more is spread last, so it replaces defaults: Invoices becomes EmAnyOf this way.
  return { description, conditions, actions, isEnabled: true, isIncomplete: false, evaluationMode: 'EmAllOf', ...more };
}

/**
 * The entries differ in shape on purpose of coverage: one has no description and is disabled, one
 * has only a script, one has twelve redirects. The rule that matches everything stands last.
 */
export const RULES: StoredRule[] = [
  rule('Invoices', [when('CtSubject', 'invoice'), when('CtFrom', 'billing@')], [act('FaKeep')], {
    evaluationMode: 'EmAnyOf',
  }),
  rule('Files from Ben', [when('CtFrom', 'ben.ortiz'), when('CtAttachment')], [act('FaSetReadFlag')]),
  rule(
    'Large mails',
    [{ ...when('CtSize', '2097152'), comparator: 'CcOver' }],
    [act('FaReject', 'Please send a link.')],
  ),
  rule('Spam', [when('CtSpam')], [act('FaDiscard')]),
  rule('Build reports', [when('CtSubject', 'build')], [act('FaStop'), act('FaSetReadFlag')]),
  rule('Orders', [when('CtTo', 'orders@')], forwards(3)),
  rule('Urgent', [when('CtSubject', 'urgent')], [act('FaNotify', 'anna@home.example', 'Urgent mail', '$text$')]),
  rule('Old project', [when('CtSubject', 'pier')], [act('FaFileInto', 'INBOX/Old pier')]),
  rule('', [when('CtCc', 'everyone@')], [act('FaSetReadFlag')], { isEnabled: false }),
  rule('By script', [], [], {
    isIncomplete: true,
    script: '# tickets; see {wiki}\nif header :contains "Subject" "ticket; {open" {\n  keep;\n}\n',
  }),
  rule('Greetings', [when('CtSubject', 'Hello, Anna')], [act('FaKeep')]),
  rule('Price lists', [when('CtSubject', 'price list')], forwards(12)),
  rule('Mark partners', [when('CtFrom', '@partners.example')], [act('FaAddHeader', 'X-Partner', 'yes')]),
  rule('Everything else', [when('CtAll')], [act('FaKeep'), act('FaStop')]),
];

export const WHITE_LIST = 'billing events hello info jobs news office orders press sales support travel'
  .split(' ')
  .map((name) => `${name}@partners.example`);
