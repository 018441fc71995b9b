import { expect, test } from 'vitest';
import { CommandTable } from './CommandTable.ts';

test('controls follow what is registered, and no command silently replaces another', () => {
  const table = new CommandTable<number>();
  const controls = [{ itemId: 'double' }, '-' as const, { itemId: 'halve' }];
  const undo = table.register({ double: () => undefined });
  expect(table.available(controls)).toEqual([{ itemId: 'double' }, '-']);
  expect(() => table.register({ halve: () => undefined, double: () => undefined })).toThrow('"double"');
  undo();
  expect(table.available(controls)).toEqual(['-']);
});

test('a command with a rule is offered, and runs, only where it fits', () => {
  const table = new CommandTable<number, [results: number[]]>();
  table.register({ halve: { fits: (n) => n % 2 === 0, run: (n, results) => results.push(n / 2) } });
  const results: number[] = [];
  expect([3, 4].map((n) => [table.offeredFor(n), table.run('halve', n, results)])).toEqual([
    [[], false],
    [['halve'], true],
  ]);
  expect(results).toEqual([2]);
});
