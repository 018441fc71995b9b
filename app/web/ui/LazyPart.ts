import { environment } from './environment.ts';
import { Source } from './Source.ts';

export interface LazyPartOptions {
  /** Is covered while the user waits for the part. */
  mask?: { mask(text?: string): void; unmask(): void };
}

/** With a method, not a function type: a `LazyPart` of a derived class then is one of its base, too. */
interface Use<T> {
  run(part: T): void;
}

/**
 * Something whose code is loaded on first use: a view, a dialog, a service. It is made once; after a failed download
 * the next request tries again.
 *
 *     readonly #editor = this.own(new LazyPart(async () => new (await import('./Editor.ts')).Editor(), { mask: this }));
 *     …
 *     this.#editor.use((editor) => editor.setData(note));
 *
 * A part that the maker hasn't put anywhere ends with this object.
 */
export class LazyPart<T> extends Source {
  #part: T | undefined;
  #loading: Promise<T> | undefined;
  #waiting: Use<T>[] = [];
  readonly #make: () => Promise<T>;
  readonly #options: LazyPartOptions;

  constructor(make: () => Promise<T>, options: LazyPartOptions = {}) {
    super();
    this.#make = make;
    this.#options = options;
  }

  /** For a part that is there from the start, where others may be lazy. */
  static of<T>(part: T): LazyPart<T> {
    const lazy = new LazyPart(async () => part);
    lazy.#take(part);
    return lazy;
  }

  /** Missing until it has been made. */
  get part(): T | undefined {
    return this.#part;
  }

  /** A call of `use` is waiting for the part. */
  get isAwaited(): boolean {
    return this.#waiting.length > 0;
  }

  /** Loads without a mask. */
  load(): Promise<T> {
    if (this.#part !== undefined) return Promise.resolve(this.#part);
    this.#loading ??= this.#make().then(
      (part) => this.#take(part),
      (error) => {
        this.#loading = undefined;
        throw error;
      },
    );
    return this.#loading;
  }

  /** Loads behind the mask. */
  async loadMasked(): Promise<T> {
    if (this.#part !== undefined) return this.#part;
    this.#options.mask?.mask(environment.texts.loading);
    try {
      return await this.load();
    } finally {
      this.#options.mask?.unmask();
    }
  }

  /** Loads ahead of need. A failure isn't reported: the first real use tries again, and tells the user. */
  prefetch(): void {
    this.load().catch(() => undefined);
  }

  /**
   * Runs at once when the part is there; otherwise behind the mask when it has come, in the order of the calls. A failed
   * download drops the calls and surfaces as an unhandled rejection, which the page reports to the user.
   */
  use(run: (part: T) => void): void {
    if (this.#part !== undefined && !this.isAwaited) run(this.#part);
    else if (this.#waiting.push({ run }) === 1) void this.#serve(this.#waiting);
  }

  /** Drops the calls of `use` that still wait: the user has gone elsewhere. */
  cancel(): void {
    if (this.isAwaited) this.#options.mask?.unmask();
    this.#waiting = [];
  }

  async #serve(calls: Use<T>[]): Promise<void> {
    let part: T;
    let isWanted: boolean;
    try {
      part = await this.loadMasked();
    } finally {
      isWanted = calls === this.#waiting && !this.destroyed;
      if (isWanted) this.cancel();
    }
    if (isWanted) for (const { run } of calls) run(part);
  }

  #take(part: T): T {
    if (part instanceof Source && !part.owner) this.own(part);
    this.#part = part;
    return part;
  }
}
