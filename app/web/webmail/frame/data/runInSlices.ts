const MAX_RUN_TIME = 50;

/**
 * Runs a function over a long list in slices of at most 50 ms, so that the window stays responsive. Works on a copy,
 * and never begins before the caller has gone on. An element that answers `false` ends the whole run.
 *
 * @returns whether the run came to the end of the list; fails with what an element throws.
 */
export async function runInSlices<T>(
  list: readonly T[],
  each: (item: T, index: number) => unknown,
  sliceTime = MAX_RUN_TIME,
): Promise<boolean> {
  const items = [...list];
  let index = 0;
  do {
    await nextTask();
    const started = performance.now();
    do {
      if (index < items.length && each(items[index], index) === false) return false;
      index++;
    } while (index < items.length && performance.now() - started < sliceTime);
  } while (index < items.length);
  return true;
}

function nextTask(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, 0));
}
