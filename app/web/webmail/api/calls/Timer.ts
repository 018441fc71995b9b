/** Runs its action once, a given time after the last `restart`. */
export class Timer {
  private handle?: ReturnType<typeof setTimeout>;

  constructor(private readonly action: () => void) {}

  get isPending(): boolean {
    return this.handle !== undefined;
  }

  restart(delay: number): void {
    clearTimeout(this.handle);
    this.handle = setTimeout(() => {
      this.handle = undefined;
      this.action();
    }, delay);
  }

  stop(): void {
    clearTimeout(this.handle);
    this.handle = undefined;
  }
}
