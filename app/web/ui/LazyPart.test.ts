/*
 * Checks that the uses of a `LazyPart` share one download, and what cancelling, failure and an
 * early end do to it. `lazy` supplies downloads that settle only when a test calls `arrive` or
 * `fail`, and a mask that just records its state.
 */
import { expect, test, vi } from 'vitest';
import { LazyPart } from './LazyPart.ts';
import { Source } from './Source.ts';

function lazy() {
  const downloads: { arrive(part: Source): void; fail(error: Error): void }[] = [];
  const mask = { isOn: false, mask: () => (mask.isOn = true), unmask: () => (mask.isOn = false) };
  // Each call of the loader adds an entry, so `downloads.length` counts the downloads started.
  const part = new LazyPart(() => new Promise<Source>((arrive, fail) => downloads.push({ arrive, fail })), { mask });
  return { downloads, mask, part };
}

test('uses wait behind the mask for one download, run in order, and later ones run at once', async () => {
  const { downloads, mask, part } = lazy();
  const calls: string[] = [];
  part.use(() => calls.push('open'));
  part.use(() => calls.push('fill'));
  expect([downloads.length, mask.isOn, calls]).toEqual([1, true, []]);
  downloads[0].arrive(new Source());
  await vi.waitFor(() => expect([mask.isOn, calls]).toEqual([false, ['open', 'fill']]));
  // The part is there by now, so this runs before `use` returns.
  part.use(() => calls.push('again'));
  expect([downloads.length, calls.at(-1)]).toEqual([1, 'again']);
});

test('a cancelled use never runs, and does not take a later one with it', async () => {
  const { downloads, mask, part } = lazy();
  const calls: string[] = [];
  part.use(() => calls.push('left'));
  part.cancel();
  expect(mask.isOn).toBe(false);
  part.use(() => calls.push('wanted'));
  // The first download serves the later use: `cancel` dropped the waiting call, not the download.
  downloads[0].arrive(new Source());
  await vi.waitFor(() => expect([mask.isOn, calls]).toEqual([false, ['wanted']]));
});

test('a failed download is tried again, and a part that comes after its owner has ended is ended too', async () => {
  const { downloads, part } = lazy();
  const first = part.load();
  downloads[0].fail(new Error('offline'));
  await expect(first).rejects.toThrow('offline');
  const second = part.load();
  part.destroy();
  // The owner ended while this was pending; `load` still resolves, but with a destroyed part.
  downloads[1].arrive(new Source());
  expect((await second).destroyed).toBe(true);
});
