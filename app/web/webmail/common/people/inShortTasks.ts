import { runInSlices } from '../../frame/data/runInSlices.ts';

/** So many contacts take no longer than one slice. */
export const FEW_CONTACTS = 1000;
/** Leaves room for the garbage collector, which has much to do while thousands of records are made. */
export const SLICE_TIME = 20;

/** Goes through a list of contacts without blocking the window. */
export async function inShortTasks<T>(list: readonly T[], each: (item: T) => void): Promise<void> {
  if (list.length <= FEW_CONTACTS) for (const item of list) each(item);
  else {
    await runInSlices(list, (item) => void each(item), SLICE_TIME);
    await new Promise((resolve) => setTimeout(resolve, 0)); // what the caller does next is a task of its own
  }
}
