import type { Component } from '../Component.ts';

/** A rectangle in the window, in pixels. */
export interface Rect {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/**
 * The part of the window that can be seen, less a margin. Safari lays its on-screen keyboard over the page, and makes
 * only the visual viewport smaller.
 */
export function windowRect(margin = 0): Rect {
  const { clientHeight, clientWidth } = document.documentElement;
  const seen = window.visualViewport;
  // two fingers that zoom make it smaller too, and want everything to stay as it is
  const isCovered = seen && Math.abs(seen.scale - 1) < 0.01 && clientHeight - seen.height > 1;
  const [top, bottom] = isCovered ? [seen.offsetTop, seen.offsetTop + seen.height] : [0, clientHeight];
  return { left: margin, top: top + margin, right: clientWidth - margin, bottom: bottom - margin };
}

/** How far the edges of a region move, from top clockwise; positive is right or down. */
export type Margins = readonly [top: number, right: number, bottom: number, left: number];

/** What is seen of an element, less a margin; without an element, of the window. */
export function regionOf(of?: Component | Element, margin: number | Margins = 5): Rect {
  const [top, right, bottom, left] = typeof margin === 'number' ? [margin, -margin, -margin, margin] : margin;
  const page = windowRect();
  const own = of ? (of instanceof Element ? of : of.el).getBoundingClientRect() : page;
  return {
    left: Math.max(page.left, own.left) + left,
    top: Math.max(page.top, own.top) + top,
    right: Math.min(page.right, own.right) + right,
    bottom: Math.min(page.bottom, own.bottom) + bottom,
  };
}

/**
 * Where a box of this size goes so that its anchor lies on the target's: `tl-bl` puts its top left corner on the
 * target's bottom left one. Anchors are `t b l r c` and the corners `tl tr bl br`; a `?` at the end keeps it in view.
 */
export function align(
  size: { width: number; height: number },
  target: Rect,
  anchors: string,
  offset: readonly [x: number, y: number] = [0, 0],
  region: Rect = windowRect(5),
): { left: number; top: number } {
  const [own, other] = anchors.replace('?', '').split('-');
  const [ownX, ownY] = share(own);
  const [otherX, otherY] = share(other ?? own);
  const left = target.left + (target.right - target.left) * otherX - size.width * ownX + offset[0];
  const top = target.top + (target.bottom - target.top) * otherY - size.height * ownY + offset[1];
  return anchors.endsWith('?')
    ? keepInside({ left, top }, size, region)
    : { left: Math.round(left), top: Math.round(top) };
}

/** Moves a box back into a region; one that is too large begins at the region's start. */
export function keepInside(
  at: { left: number; top: number },
  size: { width: number; height: number },
  region: Rect,
): { left: number; top: number } {
  return {
    left: Math.round(Math.max(region.left, Math.min(at.left, region.right - size.width))),
    top: Math.round(Math.max(region.top, Math.min(at.top, region.bottom - size.height))),
  };
}

export type Side = 'top' | 'right' | 'bottom' | 'left';

/** The first side of the target with room for a box of this size; the first of all when there is none. */
export function chooseSide(
  size: { width: number; height: number },
  target: Rect,
  order: readonly Side[],
  region: Rect,
): Side {
  const width = region.right - region.left;
  const height = region.bottom - region.top;
  const room: Record<Side, [width: number, height: number]> = {
    bottom: [width, region.bottom - target.bottom],
    top: [width, target.top - region.top],
    right: [region.right - target.right, height],
    left: [target.left - region.left, height],
  };
  return order.find((side) => room[side][0] >= size.width && room[side][1] >= size.height) ?? order[0] ?? 'bottom';
}

/** The side of the target at which a box lies, when it touches one. */
export function sideOf(box: Rect, target: Rect): Side | undefined {
  const touches = (one: number, other: number) => Math.abs(one - other) < 2;
  if (touches(target.right, box.left)) return 'right';
  if (touches(target.left, box.right)) return 'left';
  if (touches(target.bottom, box.top)) return 'bottom';
  if (touches(target.top, box.bottom)) return 'top';
  return undefined;
}

/**
 * Where along its edge a panel has the pointer that aims at the target: in the middle of the target as far as the
 * panel's corners allow, or at the target's own corner when that lies further out.
 */
export function aimPointer(
  pointer: number,
  panel: { start: number; size: number },
  target: { start: number; size: number },
  padding = 5,
): number {
  const half = Math.floor(pointer / 2);
  const from = target.start - panel.start;
  const middle = from + Math.floor(target.size / 2) - half;
  const last = panel.size - pointer - padding;
  if (middle > last) return Math.max(last, from - half);
  if (middle < padding) return Math.min(last, from + half);
  return middle;
}

/** Puts a floating element at a place in the window. */
export function moveTo(element: HTMLElement, left: number, top: number): void {
  // the floating layer begins below the upper edge of the window while Safari's keyboard is open
  const origin = element.offsetParent?.getBoundingClientRect();
  element.style.left = `${left - (origin?.left ?? 0)}px`;
  element.style.top = `${top - (origin?.top ?? 0)}px`;
}

function share(anchor: string): [x: number, y: number] {
  const x = anchor.includes('l') ? 0 : anchor.includes('r') ? 1 : 0.5;
  const y = anchor.includes('t') ? 0 : anchor.includes('b') ? 1 : 0.5;
  return [x, y];
}
