/*
 * Runs eleven locks over one folder within one process, to show that one start at a time holds the
 * socket and that its place passes on once it is released.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '../testShell.ts';
import { InstanceLock } from './InstanceLock.ts';

test('of ten starts over a stale socket one becomes the instance; one that meets its end takes its place', async () => {
  const folder = temporaryFolder();
  mkdirSync(join(folder, 'instance'), { mode: 0o700 });
  // A plain file can't be connected to, so the winner has to remove it before it can listen.
  writeFileSync(join(folder, 'instance', 'socket'), '');
  const received: string[][] = [];
  const locks = Array.from({ length: 11 }, () => new InstanceLock(folder, (argv) => received.push(argv)));
  onTestFinished(() => locks.forEach((lock) => void lock.release()));
  const outcomes = await Promise.all(locks.slice(0, 10).map((lock, n) => lock.request(['quorvel', `é${n}`])));
  // Nine different argument lists have arrived, one from each start that got false, so none was
  // lost.
  expect([outcomes.filter(Boolean).length, new Set(received.map(String)).size]).toEqual([1, 9]);

  const instance = locks[outcomes.indexOf(true)];
  instance.isRefusing = true;
  // If this start still reaches the refusing instance, it is cut off unheard and tries again after
  // 100 ms; so the count stays at 9.
  const late = locks[10].request(['quorvel']);
  setImmediate(() => instance.release());
  expect([await late, received.length]).toEqual([true, 9]);
});
