import { boundTo, hasBindings } from './bindings.ts';
import { announce } from './creation.ts';
import { reportFault } from './faults.ts';
import { Timer } from './timers.ts';

/** Marks an event as a question: its listeners may refuse by answering exactly `false`. */
export interface Question<A extends unknown[]> {
  readonly question: A;
}

export type Args<T> = T extends unknown[] ? T : T extends Question<infer A> ? A : never;

// `fire` ignores what a listener returns, so that one-line arrow functions compile
export type Listener<T> = (...args: Args<T>) => T extends unknown[] ? unknown : boolean | undefined | void;

export type Off = () => void;

/** What ends with its owner: a function that undoes something, or a thing with a life of its own. */
export type Ended = Off | { destroy(): void };

export interface ListenOptions {
  /** Runs for the next event only. */
  once?: boolean;
  /** Debounces: runs so many milliseconds after the last event of a burst, with the arguments of that one. */
  buffer?: number;
}

export interface SourceEvents {
  /** Raised before anything of the source is taken down. */
  destroy: [source: Source];
}

type Run = (...args: unknown[]) => unknown;
/** A source whose event names aren't known to the compiler. */
interface AnySource {
  on(name: string, run: Run, options: ListenOptions): Off;
}
interface Entry extends ListenOptions {
  run: Run;
  timer?: Timer;
}

/**
 * The base of everything that raises events, with an element or without: components, stores, services.
 * What it borrows through `own` and `listen` is given back when it ends.
 */
export class Source {
  declare readonly events: SourceEvents; // types only: a derived class declares its own, extended map

  /** Names the source below its owner; not unique in the page. */
  itemId: string | undefined;

  readonly #listeners = new Map<PropertyKey, Map<Run, Entry>>();
  readonly #owned = new Set<Ended>();
  #observers: Set<(name: string, args: unknown[]) => void> | undefined;
  #owner: Source | undefined;
  #suspended = 0;
  #held: (() => void)[] | undefined;
  #destroyed = false;

  get owner(): Source | undefined {
    return this.#owner;
  }

  get destroyed(): boolean {
    return this.#destroyed;
  }

  /**
   * Adds a listener. The same function given twice runs once. On `this`, whose class may be a derived one with further
   * events, a listener that leaves out arguments or returns anything else needs the class: `(this as Menu).on(…)`.
   */
  on<K extends keyof this['events']>(name: K, run: Listener<this['events'][K]>, options: ListenOptions = {}): Off {
    const known = this.#listeners.get(name) ?? new Map<Run, Entry>();
    this.#listeners.set(name, known);
    const key = run as Run; // the public types have checked the arguments
    if (!known.has(key)) known.set(key, { run: key, ...options });
    return () => this.off(name, run);
  }

  off<K extends keyof this['events']>(name: K, run: Listener<this['events'][K]>): void {
    const known = this.#listeners.get(name);
    known?.get(run as Run)?.timer?.cancel();
    known?.delete(run as Run);
  }

  /** Calls all listeners. An exception in one is reported, and the others still run. */
  fire<K extends keyof this['events']>(name: K, ...args: this['events'][K] & unknown[]): void {
    this.#raise(name as string, args, false);
  }

  /** Calls the listeners until one answers false; true when none did. */
  ask<K extends keyof this['events']>(
    name: K,
    ...args: (this['events'][K] & Question<unknown[]>)['question']
  ): boolean {
    return this.#raise(name as string, args, true);
  }

  /** Sees every event of this source before its listeners do. */
  observe(run: (name: string, args: unknown[]) => void): Off {
    this.#observers ??= new Set();
    this.#observers.add(run);
    return () => this.#observers?.delete(run);
  }

  /** Silences the source until as many `resumeEvents`; with `keep` the events are raised then, in order. */
  suspendEvents(keep = false): void {
    this.#suspended++;
    if (keep) this.#held ??= [];
  }

  resumeEvents(): void {
    if (this.#suspended === 0 || --this.#suspended > 0) return;
    const held = this.#held;
    this.#held = undefined;
    for (const raise of held ?? []) raise();
  }

  /** Ties the life of something to this source; a source given here gets this one as its owner. */
  own<T extends Ended>(thing: T): T {
    if (this.#destroyed) {
      end(thing);
      return thing;
    }
    if (thing instanceof Source) {
      if (thing.#owner === this) return thing;
      thing.#owner?.disown(thing);
      thing.#owner = this;
    }
    this.#owned.add(thing);
    if (thing instanceof Source) announce(thing);
    return thing;
  }

  /** Gives something away that it owned, without ending it. */
  disown(thing: Ended): void {
    this.#owned.delete(thing);
    if (thing instanceof Source && thing.#owner === this) thing.#owner = undefined;
  }

  /** The sources it owns, in order. */
  get parts(): Source[] {
    return [...this.#owned].filter((thing) => thing instanceof Source);
  }

  /** Listens to another source or an element until either side is destroyed. */
  listen<S extends Source, K extends keyof S['events']>(
    source: S,
    name: K,
    run: Listener<S['events'][K]>,
    options?: ListenOptions,
  ): Off;
  listen<K extends keyof HTMLElementEventMap>(
    target: EventTarget,
    name: K,
    run: (event: HTMLElementEventMap[K]) => unknown,
    options?: AddEventListenerOptions,
  ): Off;
  listen(target: EventTarget, name: string, run: (event: Event) => unknown, options?: AddEventListenerOptions): Off;
  listen(
    source: Source | EventTarget,
    name: string,
    run: (...args: never[]) => unknown,
    options: AddEventListenerOptions & ListenOptions = {},
  ): Off {
    // when the other side is destroyed, this side must not keep it in memory
    let stop: Off[] = [];
    const off = () => {
      for (const undo of stop) undo();
      stop = [];
      this.disown(off);
    };
    if (source instanceof Source) {
      // a function of its own for each call: two listeners with one handler don't undo each other
      const heard = (...args: unknown[]) => {
        if (options.once) off();
        return (run as Run)(...args);
      };
      stop = [(source as AnySource).on(name, heard, options)];
      if (name !== 'destroy') stop.push(source.on('destroy', off));
    } else {
      const once = (event: Event) => {
        off();
        (run as Run)(event);
      };
      const heard = options.once ? once : (run as unknown as EventListener); // the overloads have checked its type
      source.addEventListener(name, heard, options);
      stop = [() => source.removeEventListener(name, heard, options)];
    }
    return this.own(off);
  }

  /** Runs a function later, unless the source has ended by then. */
  after(ms: number, run: () => void): Off {
    const timer = new Timer(() => {
      this.disown(timer);
      run();
    });
    timer.restart(ms);
    this.own(timer);
    return () => {
      timer.cancel();
      this.disown(timer);
    };
  }

  /** Runs a function again and again until the source ends. */
  every(ms: number, run: () => void): Off {
    const handle = setInterval(run, ms);
    return this.own(() => clearInterval(handle));
  }

  /** A timer that ends with the source. */
  timer(run?: () => void): Timer {
    return this.own(new Timer(run));
  }

  destroy(): void {
    if (this.#destroyed) return;
    this.fire('destroy', this);
    this.#destroyed = true;
    this.#owner?.disown(this);
    for (const thing of [...this.#owned].reverse()) {
      try {
        end(thing);
      } catch (error) {
        reportFault(error);
      }
    }
    this.#owned.clear();
    for (const known of this.#listeners.values()) for (const entry of known.values()) entry.timer?.cancel();
    this.#listeners.clear();
  }

  #raise(name: string, args: unknown[], isQuestion: boolean): boolean {
    if (this.#destroyed) return true;
    if (this.#suspended > 0) {
      this.#held?.push(() => this.#raise(name, args, isQuestion));
      return true;
    }
    for (const observer of this.#observers ?? []) guard(observer as Run, [name, args]);

    const known = this.#listeners.get(name);
    if (known) {
      // the map also holds listeners added during this event; one that ran once and adds itself again must wait for the
      // next
      let done: Set<Run> | undefined;
      for (const [key, entry] of known) {
        if (done?.has(key)) continue;
        if (entry.once) {
          known.delete(key);
          (done ??= new Set()).add(key);
        }
        if (entry.buffer !== undefined) {
          entry.timer ??= new Timer();
          entry.timer.restart(entry.buffer, () => guard(entry.run, args));
        } else if (guard(entry.run, args) === false && isQuestion) return false;
      }
    }
    if (hasBindings(name)) {
      for (const binding of boundTo(this, name)) if (guard(binding.run, args) === false && isQuestion) return false;
    }
    return true;
  }
}

function guard(run: Run, args: unknown[]): unknown {
  try {
    return run(...args);
  } catch (error) {
    reportFault(error);
    return undefined; // a listener that fails refuses nothing
  }
}

function end(thing: Ended): void {
  if (typeof thing === 'function') thing();
  else thing.destroy();
}
