import { chooseSide, keepInside, moveTo, type Rect, windowRect } from './placement.ts';

/**
 * Hangs an element from a target, or puts it on top when only there is room. It never covers the target: what fits on
 * neither side takes the room on the larger one, and scrolls. With `staysWhole` it rather stands beside the target.
 */
export function dropDown(element: HTMLElement, target: Rect, staysWhole = false): void {
  const { scrollTop, style } = element;
  const region = windowRect(5);
  const [above, below] = [target.top - region.top, region.bottom - target.bottom];
  style.maxHeight = '';
  const size = { width: element.offsetWidth, height: element.offsetHeight };
  const side = staysWhole && chooseSide(size, target, ['bottom', 'top', 'right', 'left'], region);
  if (side === 'right' || side === 'left') {
    const beside = { left: side === 'right' ? target.right : target.left - size.width, top: target.top };
    const { left, top } = keepInside(beside, size, region);
    moveTo(element, left, top);
    return;
  }
  const opensUp = size.height > below && above > below;
  const room = Math.max(opensUp ? above : below, 0);
  if (size.height > room) {
    style.maxHeight = `${room}px`;
    element.scrollTop = scrollTop;
  }
  const { offsetHeight: height, offsetWidth: width } = element;
  const left = Math.max(region.left, Math.min(target.left, region.right - width));
  moveTo(element, Math.round(left), Math.round(opensUp ? target.top - height : target.bottom));
}
