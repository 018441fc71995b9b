/** The server's clock, as far as its answers tell it. Milliseconds; moments count from 1970. */
export class ServerClock {
  /** What it showed at the latest answer. */
  latest = 0;
  /** By how much it is ahead of the computer's. */
  lead = 0;

  /**
   * `date` is the header of an answer that has just come: the server's time, in whole seconds, at some moment since
   * `sentAt`. The known lead stays as long as that can be true, for an answer may have been held back, or have come
   * after a sleep.
   */
  learn(date: string, sentAt: number): void {
    const written = Date.parse(date);
    if (Number.isNaN(written)) return;
    this.latest = written;
    const most = written + 999 - sentAt;
    const least = written - Date.now();
    // if the computer's clock was put right meanwhile, only the least still holds
    this.lead = Math.max(Math.min(this.lead, most), least);
  }

  now(): number {
    return Date.now() + this.lead;
  }
}
