/*
 * Renders a filter rule as the text of a Sieve script: a single `if` whose tests come from the
 * conditions and whose block has one command for each action.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';

const quote = (text: string) => `"${text.replace(/["\\]/g, '\\$&')}"`;

/**
 * `%` marks the place of the match type, `:is` or `:contains`.
 */
const FIELDS: Record<string, string> = {
  CtEnvelopeRecipient: 'envelope % "To"',
  CtEnvelopeSender: 'envelope % "From"',
  CtRecipient: 'address % ["To", "Cc"]',
  CtSender: 'address % "Sender"',
  CtFrom: 'address % "From"',
  CtCc: 'address % "Cc"',
  CtTo: 'address % "To"',
  CtSubject: 'header % "Subject"',
};

/** The rule as a script to show and edit. Nothing runs it. */
export function writeScript({ conditions = [], actions = [], evaluationMode }: ApiRecord<'FilterRule'>): string {
  const commands = actions.map(
    ({ type = '', parameters = [] }) => `  ${[type.slice(2).toLowerCase(), ...parameters.map(quote)].join(' ')};\n`,
  );
  // Without conditions the test is `true`, so the rule fits every mail.
  const tests = conditions.map(writeTest).join(', ') || 'true';
  return `if ${evaluationMode === 'EmAnyOf' ? 'anyof' : 'allof'} (${tests}) {\n${commands.join('')}}\n`;
}

function writeTest({ testedTarget = 'CtAll', comparator, parameters = [] }: ApiRecord<'FilterCondition'>): string {
  if (testedTarget === 'CtSize')
    return `size ${comparator === 'CcUnder' ? ':under' : ':over'} ${Number(parameters[0])}`;
  if (testedTarget === 'CtSpam') return 'header :is "X-Spam-Flag" "YES"';
  if (testedTarget === 'CtAttachment') return 'header :contains "Content-Type" "multipart/mixed"';
  // An unknown target also becomes `true`; `hasOwn` keeps inherited names such as `toString` from
  // passing as fields.
  if (!Object.hasOwn(FIELDS, testedTarget)) return 'true';
  // `CcNotEqual` on `CtSubject` with `x` gives `not header :is "Subject" ["x"]`.
  const field = FIELDS[testedTarget].replace('%', comparator?.endsWith('Equal') ? ':is' : ':contains');
  return `${comparator?.startsWith('CcNot') ? 'not ' : ''}${field} [${parameters.map(quote).join(', ')}]`;
}
