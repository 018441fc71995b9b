import { reportFault } from './faults.ts';

interface Redrawn {
  readonly destroyed: boolean;
  update(): void;
}

const waiting = new Set<Redrawn>();

/** Gathers the redraws asked for in this turn, so that each component draws once. */
export function requestRedraw(component: Redrawn): void {
  if (waiting.size === 0) queueMicrotask(redraw);
  waiting.add(component);
}

/** Draws now what waits for it. */
export function redraw(): void {
  // components added by a redraw are drawn in the same go; the limit ends two that ask for each other for ever
  let left = 10_000;
  for (const component of waiting) {
    waiting.delete(component);
    if (component.destroyed) continue;
    if (--left < 0) {
      reportFault(new Error('Components keep asking each other to redraw'));
      break;
    }
    try {
      component.update();
    } catch (error) {
      reportFault(error);
    }
  }
  waiting.clear();
}
