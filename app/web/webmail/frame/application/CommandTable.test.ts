/*
 * Checks `CommandTable` with plain numbers as subjects: what registering and undoing change, and
 * how rules, texts and icons reach controls.
 */
import { expect, test } from 'vitest';
import { CommandTable } from './CommandTable.ts';

test('controls follow what is registered, and no command silently replaces another', () => {
  const table = new CommandTable<number>();
  const undo = table.register({ double: () => undefined });
  expect(table.menuItems(['double', '-', 'halve'])).toEqual([{ itemId: 'double' }, '-']);
  // The clash on "double" is found before anything is stored, so "halve" isn't added either; the
  // last expectation would show it.
  expect(() => table.register({ halve: () => undefined, double: () => undefined })).toThrow('"double"');
  undo();
  expect(table.menuItems(['double', '-', 'halve'])).toEqual(['-']);
});

test('a command with a rule is offered only where it fits; a control has its text and icon, unless it has its own', () => {
  const table = new CommandTable<number>();
  const run = () => undefined;
  table.register({ double: run, halve: { text: () => 'Halve', iconCls: 'half', fits: (n) => n % 2 === 0, run } });
  const offered = (n: number) => {
    const fitting: string[] = [];
    table.offer([{ itemId: 'halve' }, { itemId: 'help' }, { itemId: 'double' }], n, ({ itemId }, fits) => {
      if (fits) fitting.push(itemId);
    });
    return [fitting, table.offeredFor(n)];
  };
  // 3 % 2 is 1, so "halve" doesn't fit 3. "double" has no rule: `offer` passes it as fitting,
  // `offeredFor` leaves it out.
  expect([3, 4].map(offered)).toEqual([
    [['double'], []],
    [['halve', 'double'], ['halve']],
  ]);
  expect(table.buttons([{ itemId: 'halve', text: 'Split' }, { itemId: 'help' }])).toEqual([
    { itemId: 'halve', text: 'Split', iconCls: 'half' },
  ]);
});
