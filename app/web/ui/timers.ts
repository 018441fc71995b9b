/** Runs a function once, later; starting it again replaces the run that is pending. */
export class Timer {
  #handle: ReturnType<typeof setTimeout> | undefined;
  #run: () => void;

  /** Without `run`, each `restart` says what is to be done; a timer that only waits needs none. */
  constructor(run: () => void = () => undefined) {
    this.#run = run;
  }

  get isPending(): boolean {
    return this.#handle !== undefined;
  }

  /** (Re)starts the wait; `run`, when given, replaces what is to be done. */
  restart(ms: number, run?: () => void): void {
    this.cancel();
    if (run) this.#run = run;
    this.#handle = setTimeout(() => {
      this.#handle = undefined;
      this.#run();
    }, ms);
  }

  /** Starts the wait unless it is already running, so that many calls are served together. */
  start(ms: number): void {
    if (!this.isPending) this.restart(ms);
  }

  /** Does now what is pending; nothing otherwise. */
  flush(): void {
    if (!this.isPending) return;
    this.cancel();
    this.#run();
  }

  cancel(): void {
    clearTimeout(this.#handle);
    this.#handle = undefined;
  }

  destroy(): void {
    this.cancel();
  }
}
