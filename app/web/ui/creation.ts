import type { Source } from './Source.ts';

const watchers = new Set<(source: Source) => void>();
const known = new WeakSet<Source>();

/** Hears of every component and other source from now on, once, as soon as somebody owns it. */
export function onCreated(run: (source: Source) => void): () => void {
  watchers.add(run);
  return () => watchers.delete(run);
}

/** An exception of who hears it reaches the code that has made the source. */
export function announce(source: Source): void {
  if (known.has(source)) return;
  known.add(source);
  for (const run of watchers) run(source);
}
