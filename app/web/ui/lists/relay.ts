import type { Off, Source } from '../Source.ts';

/** A source whose event names aren't known to the compiler. */
interface AnySource {
  ask(name: string, ...args: unknown[]): boolean;
  fire(name: string, ...args: unknown[]): void;
  listen(source: Source, name: string, run: (...args: unknown[]) => unknown): Off;
}

/**
 * Raises events of one source again on another, with the same arguments. Events whose names begin with `before` are
 * questions: a refusal travels back.
 */
export function relay(from: Source, to: Source, names: readonly string[]): void {
  const target = to as unknown as AnySource; // both declare these events alike
  for (const name of names) {
    const isQuestion = name.startsWith('before');
    listenLoosely(to, from, name, (...args) => (isQuestion ? target.ask(name, ...args) : target.fire(name, ...args)));
  }
}

/** Listens to an event that only some sources of this type raise. */
export function listenLoosely(owner: Source, source: Source, name: string, run: (...args: unknown[]) => unknown): Off {
  // listening to a name that is never raised does no harm
  return (owner as unknown as AnySource).listen(source, name, run);
}

export const SELECTION_EVENTS = ['beforeselect', 'select', 'deselect', 'selectionchange'] as const;
