const minute = 60_000;
const day = 24 * 60 * minute;
/** No zone changes its clock and changes it back within a week. */
const week = 7 * day;

/**
 * The zone that the user has chosen, which need not be the machine's. Dates of the client show this zone's wall clock
 * in their local fields ("wall" here); an instant is a number of milliseconds since 1970 in UTC.
 */
export class Zone {
  readonly #clock: Intl.DateTimeFormat | undefined;
  readonly #fixedOffset: number;
  /** At the beginning of each week: a list of mails asks for thousands of moments, and the browser's clock is slow. */
  readonly #weeks = new Map<number, number>();

  /** `fixedOffset`, in minutes east of UTC, is used for a zone that the browser doesn't know. */
  constructor(name: string, fixedOffset: number) {
    this.#fixedOffset = fixedOffset;
    this.#clock = clockOf(name);
  }

  /** Minutes east of UTC at an instant. */
  offsetAt(instant: number): number {
    const number = Math.floor(instant / week);
    const offset = this.#offsetOfWeek(number);
    return offset === this.#offsetOfWeek(number + 1) ? offset : this.#askClock(instant);
  }

  /** What the user's wall shows at an instant. */
  toWall(instant: number): Date {
    const shifted = new Date(instant + this.offsetAt(instant) * minute);
    return new Date(
      shifted.getUTCFullYear(),
      shifted.getUTCMonth(),
      shifted.getUTCDate(),
      shifted.getUTCHours(),
      shifted.getUTCMinutes(),
      shifted.getUTCSeconds(),
      shifted.getUTCMilliseconds(),
    );
  }

  /**
   * Minutes east of UTC when the wall shows this time. An hour that a clock change repeats counts as its first
   * occurrence; one that it skips, as if the clock hadn't been changed yet.
   */
  offsetOf(wall: Date): number {
    const time = wallTime(wall);
    const before = this.offsetAt(time - day);
    const after = this.offsetAt(time + day);
    const fits = (offset: number) => this.offsetAt(time - offset * minute) === offset;
    return before === after || fits(before) || !fits(after) ? before : after;
  }

  toInstant(wall: Date): number {
    return wallTime(wall) - this.offsetOf(wall) * minute;
  }

  #offsetOfWeek(number: number): number {
    const offset = this.#weeks.get(number) ?? this.#askClock(number * week);
    this.#weeks.set(number, offset);
    return offset;
  }

  #askClock(instant: number): number {
    if (!this.#clock) return this.#fixedOffset;
    const [month = 1, date = 1, year = 1970, hour, min, second] =
      this.#clock.format(instant).match(/\d+/g)?.map(Number) ?? [];
    return Math.round((Date.UTC(year, month - 1, date, hour, min, second) - instant) / minute);
  }
}

/** The wall clock as a number: differences and order hold whatever the machine's own zone does to its clock. */
export function wallTime(wall: Date): number {
  return Date.UTC(
    wall.getFullYear(),
    wall.getMonth(),
    wall.getDate(),
    wall.getHours(),
    wall.getMinutes(),
    wall.getSeconds(),
    wall.getMilliseconds(),
  );
}

function clockOf(name: string): Intl.DateTimeFormat | undefined {
  if (!name) return undefined;
  try {
    return new Intl.DateTimeFormat('en-US', {
      timeZone: name,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
      second: 'numeric',
    });
  } catch {
    return undefined;
  }
}
