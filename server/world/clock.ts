/** The server's time. It runs like any clock, and a test can set it. */
export class Clock {
  #shift: number;

  /** @param start what the clock shows now, in ms since 1970; the machine's time when absent */
  constructor(start?: number) {
    this.#shift = start === undefined ? 0 : start - Date.now();
  }

  now(): number {
    return Date.now() + this.#shift;
  }

  set(time: number): void {
    this.#shift = time - Date.now();
  }
}
