import { expect, test } from 'vitest';
import { LiveTabs } from './LiveTabs.ts';

test('the three tabs that were in front last have live changes, and a closed one makes room', async () => {
  const live = new Set<string>();
  const open = (name: string) => new LiveTabs((isLive) => void (isLive ? live.add(name) : live.delete(name)));
  const liveTabs = () => [...live].sort().join('');

  const [a, b, c, d] = ['a', 'b', 'c', 'd'].map(open);
  await expect.poll(liveTabs).toBe('bcd');
  a.comeToFront();
  await expect.poll(liveTabs).toBe('acd');
  c.comeToFront(); // it has a place already
  b.comeToFront();
  await expect.poll(liveTabs).toBe('abc');
  live.delete('a');
  a.destroy();
  await expect.poll(liveTabs).toBe('bcd');
  const e = open('e');
  await expect.poll(liveTabs).toBe('bce'); // of the four, "d" was in front first
  live.delete('e');
  e.destroy(); // had another place than "a"
  await expect.poll(liveTabs).toBe('bcd');
  const late = open('late');
  live.delete('late');
  late.destroy(); // before the browser has given it its place
  const f = open('f');
  await expect.poll(() => [live.size, live.has('f'), live.has('late')]).toEqual([3, true, false]);
  for (const tab of [b, c, d, f]) tab.destroy();
});
