import type { Source } from '../Source.ts';

/** Runs once an element has its width, and whenever that changes, for texts that then need other lines. */
export function watchWidth(owner: Source, element: Element, run: () => void): void {
  let width = -1;
  // in a turn of its own: a change of size within the notice of one would be reported as an endless loop
  const later = owner.timer(run);
  const observer = new ResizeObserver(([{ contentRect }]) => {
    if (Math.abs(contentRect.width - width) > 0.5) later.restart(0);
    width = contentRect.width;
  });
  observer.observe(element);
  owner.own(() => observer.disconnect());
}
