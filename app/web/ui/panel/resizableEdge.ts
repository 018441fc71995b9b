import type { Component } from '../Component.ts';
import { environment } from '../environment.ts';
import { followPointer } from './followPointer.ts';
import './resizableEdge.css';

export interface ResizableEdge {
  edge: 'east' | 'south' | 'west' | 'north';
  /** In pixels. */
  min: number;
  max?: number;
  /** The edge's accessible name, such as "Width of the folder column". */
  label?: string;
  /** Under this name the size is kept for the next start. */
  stateId?: string;
}

/** Gives a component an edge that can be dragged by pointer and moved by arrow keys. */
export function resizableEdge(component: Component, options: ResizableEdge): void {
  const { edge, label, max = Number.POSITIVE_INFINITY, min, stateId } = options;
  const isWide = edge === 'east' || edge === 'west';
  const grows = edge === 'east' || edge === 'south' ? 1 : -1;
  const side = isWide ? 'width' : 'height';

  const handle = document.createElement('div');
  handle.className = `resizableEdge ${edge}`;
  handle.tabIndex = 0;
  handle.setAttribute('role', 'separator');
  handle.setAttribute('aria-orientation', isWide ? 'vertical' : 'horizontal');
  handle.setAttribute('aria-valuemin', String(min));
  if (label) handle.setAttribute('aria-label', label);
  component.el.classList.add('hasResizableEdge');
  component.el.prepend(handle); // before all markup, where redraws leave it alone

  const setSize = (wanted: number) => {
    const size = Math.round(Math.min(max, Math.max(min, wanted)));
    component.el.style[side] = `${size}px`;
    return size;
  };
  const keep = (size: number) => {
    if (stateId) environment.viewState.set(stateId, { [side]: size });
  };

  const kept = stateId ? environment.viewState.get(stateId) : undefined;
  const size = typeof kept === 'object' && kept !== null ? (kept as Record<string, unknown>)[side] : undefined;
  if (typeof size === 'number' && Number.isFinite(size)) setSize(size);

  const current = () => component.el[isWide ? 'offsetWidth' : 'offsetHeight'];
  // its size also comes from styles, and changes with the window
  const sizes = new ResizeObserver(() => {
    const room = component.el.parentElement?.[isWide ? 'clientWidth' : 'clientHeight'] ?? 0;
    handle.setAttribute('aria-valuemax', String(Math.min(max, room)));
    handle.setAttribute('aria-valuenow', String(current()));
  });
  sizes.observe(component.el);
  component.own(() => sizes.disconnect());
  handle.addEventListener('pointerdown', (event) => {
    if (event.button !== 0) return;
    event.preventDefault(); // or the drag would select text or drag an image
    const start = current();
    let last = start;
    handle.classList.add('caught');
    followPointer(
      event,
      (x, y) => {
        last = setSize(start + grows * (isWide ? x : y));
      },
      () => {
        handle.classList.remove('caught');
        if (last !== start) keep(last);
      },
    );
  });
  handle.addEventListener('keydown', (event) => {
    const step = STEPS[event.key];
    if (!step || step.isWide !== isWide) return;
    event.preventDefault();
    keep(setSize(current() + grows * step.way * 16));
  });
}

const STEPS: Record<string, { isWide: boolean; way: number } | undefined> = {
  ArrowLeft: { isWide: true, way: -1 },
  ArrowRight: { isWide: true, way: 1 },
  ArrowUp: { isWide: false, way: -1 },
  ArrowDown: { isWide: false, way: 1 },
};
