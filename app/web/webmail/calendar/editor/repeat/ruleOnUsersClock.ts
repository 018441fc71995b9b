import type { Occurrence } from '../../data/Occurrence.ts';
import type { EventRule } from '../../data/occurrenceFields.ts';

/**
 * The repeat rule in the user's words. A series keeps the time zone in which it was made, and there its day may be another
 * one. With one day a week it is certain which one the user sees.
 */
export function ruleOnUsersClock(record: Occurrence): EventRule {
  const rule = record.get('rule');
  const { byDay = [] } = rule.preciseBy ?? {};
  if (rule.frequency !== 'Weekly' || byDay.length !== 1 || record.get('isException')) return rule;
  return { ...rule, preciseBy: { ...rule.preciseBy, byDay: [record.start.getDay()] } };
}
