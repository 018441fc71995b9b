import type { Source } from './Source.ts';

const watchers = new Set<(source: Source) => void>();
const known = new WeakSet<Source>();

/** Calls `run` once for every component and other source made from now on, as soon as it has an owner. */
export function onCreated(run: (source: Source) => void): () => void {
  watchers.add(run);
  return () => watchers.delete(run);
}

/** An exception in a listener reaches the code that made the source. */
export function announce(source: Source): void {
  if (known.has(source)) return;
  known.add(source);
  for (const run of watchers) run(source);
}
