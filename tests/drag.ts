/*
 * Plays the drag as real pointer events in two moves, with Control pressed only over the target
 * and released after the button is up.
 */
import type { Locator } from 'playwright';

/** Drags a row onto a folder or another row. */
export async function drag(item: Locator, target: Locator, copies = false): Promise<void> {
  const { keyboard, mouse } = item.page();
  await item.hover();
  await mouse.down();
  await target.hover({ force: true, position: { x: 60, y: 4 } });
  if (copies) await keyboard.down('Control');
  await target.hover({ force: true, position: { x: 70, y: 8 } });
  await mouse.up();
  await keyboard.up('Control');
}
