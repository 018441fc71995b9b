import type { Source } from './Source.ts';
import { matchesSelector, parseSelector, type Selector } from './selectors.ts';

/** One handler that a controller has bound to the events of all sources matching a selector. */
export interface Binding {
  readonly selector: Selector;
  readonly run: (...args: unknown[]) => unknown;
}

const byEvent = new Map<string, Set<Binding>>();

/** Binds a handler by selector, also for sources that are made later. Returns the function that undoes it. */
export function bind(selector: string, event: string, run: (...args: unknown[]) => unknown): () => void {
  const binding: Binding = { selector: parseSelector(selector), run };
  const known = byEvent.get(event) ?? new Set();
  byEvent.set(event, known.add(binding));
  return () => known.delete(binding);
}

/** The handlers bound to this event of this source, in the order of binding; also ones bound while they run. */
export function* boundTo(source: Source, event: string): Generator<Binding> {
  for (const binding of byEvent.get(event) ?? []) {
    if (matchesSelector(source, binding.selector)) yield binding;
  }
}

export function hasBindings(event: string): boolean {
  return (byEvent.get(event)?.size ?? 0) > 0;
}
