// How overlapping events share the room. Both functions take the events in display order.

/** The first and the last day column of a bar, both included. */
export type DaySpan = readonly [first: number, last: number];

/** Gives each bar the first row whose last bar has ended before it begins. */
export function packRows(bars: readonly DaySpan[]): number[] {
  const lastDays: number[] = [];
  return bars.map(([first, last]) => {
    const free = lastDays.findIndex((day) => day < first);
    const row = free < 0 ? lastDays.length : free;
    lastDays[row] = last;
    return row;
  });
}

/** The time that an event claims, from the start of its travel; the end isn't included. */
export type TimeSpan = readonly [from: number, to: number];

export interface ColumnPlace {
  column: number;
  /** How many columns the event covers: its own, and those at its right that are free all the while. */
  width: number;
  /** Into how many columns the day is divided there: the same for all events that hang together by overlaps. */
  count: number;
}

/** Sets events that overlap side by side. */
export function packColumns(spans: readonly TimeSpan[]): ColumnPlace[] {
  const places: ColumnPlace[] = [];
  let block: { place: ColumnPlace; span: TimeSpan }[] = [];
  let running: { to: number; column: number }[] = [];
  const closeBlock = () => {
    const count = block.reduce((highest, { place }) => Math.max(highest, place.column), 0) + 1;
    for (const { place, span } of block) {
      const blocking = block.filter((other) => other.place.column > place.column && areOverlapping(other.span, span));
      place.count = count;
      place.width = Math.min(count, ...blocking.map((other) => other.place.column)) - place.column;
    }
    block = [];
  };
  for (const span of spans) {
    const [from, to] = span;
    running = running.filter((earlier) => earlier.to > from);
    if (running.length === 0) closeBlock();
    const taken = new Set(running.map(({ column }) => column));
    // the highest free column, not the lowest: later events are to the right of earlier ones
    let column = running.length;
    while (taken.has(column)) column--;
    const place = { column, width: 1, count: 1 };
    running.push({ to, column });
    block.push({ place, span });
    places.push(place);
  }
  closeBlock();
  return places;
}

function areOverlapping([from, to]: TimeSpan, [otherFrom, otherTo]: TimeSpan): boolean {
  return from < otherTo && otherFrom < to;
}
