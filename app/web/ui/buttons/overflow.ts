export interface Fitted {
  /** The width that it needs, with the gap before it; 0 for an item that only fills free room. */
  width: number;
  /** May move into the menu. */
  canMove: boolean;
}

/**
 * The indexes of the items that move into the menu of a bar, when not all of them have room: first those named, then from
 * the end.
 */
export function overflowing(
  items: readonly Fitted[],
  room: number,
  menuWidth: number,
  first: readonly number[] = [],
): Set<number> {
  let needed = items.reduce((sum, item) => sum + item.width, 0);
  const moved = new Set<number>();
  if (needed <= room) return moved;
  needed += menuWidth;
  for (const n of new Set([...first, ...[...items.keys()].reverse()])) {
    if (needed <= room) break;
    if (!items[n].canMove) continue;
    moved.add(n);
    needed -= items[n].width;
  }
  return moved;
}
