export interface Fitted {
  /** The width that it needs, with the gap before it; 0 for an item that only fills free room. */
  width: number;
  /** May move into the menu. */
  canMove: boolean;
}

/** The indexes of the items that move into the menu at the end of a bar, when not all of them have room. */
export function overflowing(items: readonly Fitted[], room: number, menuWidth: number): Set<number> {
  let needed = items.reduce((sum, item) => sum + item.width, 0);
  const moved = new Set<number>();
  if (needed <= room) return moved;
  needed += menuWidth;
  for (let n = items.length - 1; n >= 0 && needed > room; n--) {
    if (!items[n].canMove) continue;
    moved.add(n);
    needed -= items[n].width;
  }
  return moved;
}
