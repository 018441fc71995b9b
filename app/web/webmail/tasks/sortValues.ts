import type { DropPosition } from '../../ui/drag/rowDrags.ts';

export const SORT_ORDER_MAX_VALUE = 2 ** 31 - 1;

/** A task as far as its order goes. */
export interface Ordered {
  get(name: 'sortOrder'): number;
  t_isDone(): boolean;
}

/** The value for a new task at the top, and the values that the others need to make room for it. */
export function valueAtTop<T extends Ordered>(tasks: readonly T[]): { value: number; others: Map<T, number> } {
  if (tasks.length === 0) return { value: SORT_ORDER_MAX_VALUE, others: new Map() };
  const top = tasks[0].get('sortOrder');
  if (top >= 2) return { value: Math.floor(top / 2), others: new Map() };
  return { value: Math.floor(stepFor(tasks) / 2), others: spread(tasks, 0, stepFor(tasks)) };
}

/**
 * New values for tasks that are dropped beside another one: evenly spread between their new neighbours, or for the whole
 * list where these leave no room. `tasks` are all of the folder in list order, also those that a search hides.
 */
export function valuesForDrop<T extends Ordered>(
  tasks: readonly T[],
  dropped: readonly T[],
  over: T,
  position: DropPosition,
  isAmongCompleted = (task: T) => task.t_isDone(),
): Map<T, number> {
  const moving = new Set(dropped);
  const others = tasks.filter((task) => !moving.has(task));
  const place = others.indexOf(over) + (position === 'after' ? 1 : 0);
  // open and completed tasks are ordered separately, so a neighbour of the other group gives no bound
  const boundOf = (task: T | undefined) =>
    task && isAmongCompleted(task) === isAmongCompleted(over) ? task.get('sortOrder') : undefined;
  const low = boundOf(others[place - 1]) ?? 0;
  const high = boundOf(others[place]) ?? SORT_ORDER_MAX_VALUE;
  const step = Math.floor((high - low) / (dropped.length + 1));
  if (step >= 1) return spread(dropped, low, step);
  const all = [...others.slice(0, place), ...dropped, ...others.slice(place)];
  return spread(all, 0, stepFor(all));
}

const stepFor = (tasks: readonly unknown[]) => Math.floor(SORT_ORDER_MAX_VALUE / tasks.length) - 1;

function spread<T>(tasks: readonly T[], low: number, step: number): Map<T, number> {
  return new Map(tasks.map((task, index) => [task, low + (index + 1) * step]));
}
