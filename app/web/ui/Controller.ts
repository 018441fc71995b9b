import { bind } from './bindings.ts';
import type { Found, Known } from './query.ts';
import { type Listener, Source } from './Source.ts';

type Handlers<C> = C extends { readonly events: infer E } ? { [K in keyof E]?: Listener<E[K]> } : never;

/** Listens to components by selector, also to those made later, and carries out what they ask for. */
export class Controller extends Source {
  /**
   * `this.control({ 'mail mailfolderpanel': { select: this.openFolder } })`: handlers are called with the controller as
   * `this`. An unknown alias doesn't compile.
   */
  control<const S extends string>(
    rules: { [K in S]: K extends Known<K> ? Handlers<Found<K>> : Known<K> } & ThisType<this>,
  ): void {
    for (const selector of Object.keys(rules) as S[]) {
      const handlers = rules[selector] as Record<string, (...args: unknown[]) => unknown>; // checked by the signature
      for (const [event, handler] of Object.entries(handlers)) {
        this.own(bind(selector, event, (...args) => handler.apply(this, args)));
      }
    }
  }
}
