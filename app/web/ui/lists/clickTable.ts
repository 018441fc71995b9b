import { partSeenAt } from '../unasked.ts';

// as a method, so that a table for a kind of records also serves where any record will do
type Handler<A extends unknown[]> = { run(element: HTMLElement, event: MouseEvent, ...args: A): unknown }['run'];

/** What clicks on small things do, by style class. The first class that fits decides. */
export interface ClickTable<A extends unknown[] = []> {
  readonly [cls: string]: Handler<A>;
}

/**
 * Runs the first entry whose class the pressed part, or an element around it up to `within`, has; false when there is
 * none. So the order of the table decides between two nested elements.
 */
export function runClick<A extends unknown[]>(
  table: ClickTable<A>,
  event: MouseEvent,
  within: Element,
  ...args: A
): boolean {
  const path: HTMLElement[] = [];
  for (let at: Element | null = partSeenAt(within, event); at && at !== within; at = at.parentElement)
    if (at instanceof HTMLElement) path.push(at);
  for (const [cls, run] of Object.entries(table)) {
    const element = path.find((one) => one.classList.contains(cls));
    if (!element) continue;
    run(element, event, ...args);
    return true;
  }
  return false;
}
