/** Which days a rule picks within its frequency. */
export interface RuleDetail {
  /** 0 is Sunday. */
  readonly byDay: readonly number[];
  readonly byInterval: number;
  /** 1 is January. */
  readonly byMonth: readonly number[];
  /** -1 is the month's last day. */
  readonly byMonthDay: readonly number[];
  /** Which of the matching days: 1 to 4, or -1 for the last. */
  readonly byPosition: readonly number[];
}

export const WORKDAYS: readonly number[] = [1, 2, 3, 4, 5];
export const ALL_DAYS: readonly number[] = [0, 1, 2, 3, 4, 5, 6];

/** Whether both lists have the same numbers equally often, in any order. */
export function hasSameNumbers(one: readonly number[], other: readonly number[]): boolean {
  return [...one].sort().join() === [...other].sort().join();
}

export const isWorkdays = (days: readonly number[]): boolean => hasSameNumbers(days, WORKDAYS);
