import type { Bounds, Size } from '../platform/Platform.ts';

/** Pixels. A window of which less is visible in either direction is moved back onto the screen. */
const LEAST_SEEN = 100;

export function centered({ width, height }: Size, area: Bounds): Bounds {
  return {
    x: area.x + Math.round((area.width - width) / 2),
    y: area.y + Math.round((area.height - height) / 2),
    width,
    height,
  };
}

/**
 * The bounds for a window: at its position if a monitor is there, else in the middle of the first; never larger than
 * the monitor.
 */
export function fitToScreens(
  wanted: Size & Partial<Bounds>,
  leastSize: Size,
  screens: readonly Bounds[],
): { bounds: Bounds; leastSize: Size } {
  const { x, y } = wanted;
  const placed = x === undefined || y === undefined ? undefined : { ...wanted, x, y };
  const own = placed && screens.find((screen) => shows(screen, placed));
  const screen = own ?? screens[0] ?? { x: 0, y: 0, ...wanted };
  const within = (size: Size) => ({
    width: Math.min(Math.max(size.width, leastSize.width), screen.width),
    height: Math.min(Math.max(size.height, leastSize.height), screen.height),
  });
  const size = within(wanted);
  return { bounds: placed && own ? { ...placed, ...size } : centered(size, screen), leastSize: within(leastSize) };
}

/** Whether the window's top edge, by which it is moved, is within reach on this screen. */
function shows(screen: Bounds, window: Bounds): boolean {
  const across = Math.min(screen.x + screen.width, window.x + window.width) - Math.max(screen.x, window.x);
  return across >= LEAST_SEEN && window.y >= screen.y - 10 && window.y <= screen.y + screen.height - LEAST_SEEN;
}

export const isSame = (one: Bounds, other: Bounds): boolean =>
  one.x === other.x && one.y === other.y && one.width === other.width && one.height === other.height;
