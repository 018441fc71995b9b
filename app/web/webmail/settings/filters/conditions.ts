import type * as api from '../../api/api.ts';
import { processEmailValue, processSubjectValue } from '../../common/rules/rules.ts';

export type Target = api.FilterConditionType;
export type Comparator = api.FilterComparatorType;

/** What the fields of a condition row hold, shown or not. */
export interface ConditionValues {
  testedTarget: Target;
  comparator: Comparator;
  text: string;
  count: number | null;
  /** In bytes. */
  unit: number;
}

/** What a target is compared with. */
export type TargetKind = 'text' | 'size' | 'none';

/** The targets that rows can show. */
const KINDS: Partial<Record<Target, TargetKind>> = {
  CtFrom: 'text',
  CtCc: 'text',
  CtTo: 'text',
  CtSubject: 'text',
  CtRecipient: 'text',
  CtSender: 'text',
  CtAttachment: 'none',
  CtSize: 'size',
  CtSpam: 'none',
  CtAll: 'none',
};
const TEXT_COMPARATORS: readonly Comparator[] = ['CcEqual', 'CcContain', 'CcNotContain', 'CcNotEqual'];
const SIZE_COMPARATORS: readonly Comparator[] = ['CcOver', 'CcUnder'];
/** A rule tests at most one of these. */
const EXCLUSIVE: readonly Target[] = ['CtSpam', 'CtAttachment'];

export const KB = 1024;
export const MB = 1024 * KB;

const NEW: ConditionValues = { testedTarget: 'CtFrom', comparator: 'CcContain', text: '', count: null, unit: KB };

export const kindOf = (target: Target): TargetKind => KINDS[target] ?? 'none';

export const comparatorsOf = (target: Target): readonly Comparator[] =>
  kindOf(target) === 'size' ? SIZE_COMPARATORS : TEXT_COMPARATORS;

/** Whether a row at this position may use a target, given those of the other rows. */
export function isTargetAllowed(target: Target, position: number, others: readonly Target[]): boolean {
  if (target === 'CtAll') return position === 0;
  return !EXCLUSIVE.includes(target) || !others.some((other) => EXCLUSIVE.includes(other));
}

/** Whether rows can show these conditions and give them back with the same meaning. */
export function fitConditionRows(conditions: readonly api.FilterCondition[]): boolean {
  // the rows after "All messages" aren't saved
  if (conditions.length > 1 && conditions[0].testedTarget === 'CtAll') return false;
  return conditions.every(({ comparator = 'CcNoComparator', parameters = [], testedTarget }) => {
    const kind = testedTarget && KINDS[testedTarget];
    if (!kind) return false;
    if (kind === 'none') return comparator === 'CcNoComparator';
    return comparatorsOf(testedTarget).includes(comparator) && (kind === 'text' || /^\d+$/.test(parameters.join()));
  });
}

/** The fields for a stored condition, or for a new row. */
export function conditionValues(stored?: api.FilterCondition): ConditionValues {
  const { comparator = NEW.comparator, parameters = [], testedTarget = NEW.testedTarget } = stored ?? {};
  const kind = kindOf(testedTarget);
  if (kind === 'none') return { ...NEW, testedTarget };
  if (kind === 'text') return { ...NEW, testedTarget, comparator, text: parameters.join(',') };
  const size = Number(parameters[0]);
  const unit = [MB, KB].find((one) => size % one === 0) ?? 1;
  return { ...NEW, testedTarget, comparator, count: size / unit, unit };
}

/** What the user hasn't changed comes back as stored: a parameter may hold a comma, which typing can't express. */
export function buildCondition(values: ConditionValues, stored?: api.FilterCondition): api.FilterCondition {
  const { comparator, count, testedTarget, text, unit } = values;
  const filled = conditionValues(stored);
  const kind = kindOf(testedTarget);
  if (stored && isUnchanged(values, filled)) return stored;
  if (kind === 'none') return { testedTarget, comparator: 'CcNoComparator', parameters: [] };
  if (kind === 'size') return { testedTarget, comparator, parameters: [String(Math.round((count ?? 0) * unit))] };
  const keepsText = testedTarget === filled.testedTarget && text === filled.text;
  const split = testedTarget === 'CtSubject' ? processSubjectValue : processEmailValue;
  // every mail contains the empty text
  const pieces = ((keepsText && stored?.parameters) || split(text)).filter(Boolean);
  return { testedTarget, comparator, parameters: pieces.length > 0 ? pieces : [''] };
}

/** "Contains" without a text would hold for every mail, "Does not contain" for none. */
export function lacksText({ comparator, parameters = [] }: api.FilterCondition): boolean {
  return (comparator === 'CcContain' || comparator === 'CcNotContain') && !parameters.some(Boolean);
}

function isUnchanged(values: ConditionValues, filled: ConditionValues): boolean {
  const names = { none: [], size: ['comparator', 'count', 'unit'], text: ['comparator', 'text'] } as const;
  const { testedTarget } = values;
  return (
    testedTarget === filled.testedTarget && names[kindOf(testedTarget)].every((name) => values[name] === filled[name])
  );
}
