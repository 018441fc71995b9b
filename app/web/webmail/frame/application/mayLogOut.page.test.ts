/*
 * Follows one confirmation through two logouts, with an editor that refuses to unload but may
 * allow a logout.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { appUnloadHandler } from '../navigation/navigation.ts';
import { locations } from './Locations.ts';
import { mayLogOut } from './mayLogOut.ts';

test('the leave to drop a note holds for one logout, also when another editor stops that one', async () => {
  const editor = { onBeforeUnload: () => false, onLogout: vi.fn(() => true) };
  onTestFinished(appUnloadHandler.addListener(editor));
  const answers: boolean[] = [];
  // Each confirmed logout asks `mayLogOut` again and records its answer; `push` returns the new
  // length, so the mock itself returns true.
  vi.spyOn(locations, 'logout').mockImplementation(() => answers.push(mayLogOut()) > 0);
  onTestFinished(() => void vi.restoreAllMocks());
  const dropNote = () => page.getByRole('button', { name: 'Close Anyway' }).click();

  expect(mayLogOut()).toBe(false);
  editor.onLogout.mockReturnValueOnce(false);
  await dropNote();
  expect(mayLogOut()).toBe(false); // asks again: the user may have written on
  await dropNote();
  // The first logout used up the confirmation although the editor stopped it; the second needed a
  // new one.
  expect(answers).toEqual([false, true]);
});
