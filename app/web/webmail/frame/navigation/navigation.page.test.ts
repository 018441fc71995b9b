/*
 * Runs the window's own locator against a real address bar: first from a changed address to the
 * listener, then back through the history.
 */
import { expect, test, vi } from 'vitest';
import { locator } from './navigation.ts';

test('the locator follows the address of a real page, and "Back" leads out of it', async () => {
  const heard = vi.fn();
  locator.setParts(['module', 'action', 'param']);
  locator.setLastVisiblePart('module');
  locator.run({ module: 'mail' });
  locator.addListener('', (location) => heard(location.join(' ')));
  const entries = history.length;
  location.hash = '#notes/edit/a$20b';
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith('notes edit a b'));
  // Only the module stays visible, and the move costs one history entry, so a single "Back"
  // reaches mail.
  expect([location.hash, locator.hash, history.length]).toEqual(['#notes', '#notes/edit/a$20b', entries + 1]);
  history.back();
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith('mail'));
  expect(heard).toHaveBeenCalledTimes(2);
});
