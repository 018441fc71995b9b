/*
 * Checks that each hexadecimal code, written without "#", gets the name of its row.
 */
import { expect, test } from 'vitest';
import { colourName } from './colourName.ts';

test.each([
  ['Blue', '133D69 7F7FC7'],
  ['Turquoise', '2EC9B7'],
  ['Green', '5DB559 548C00 063900'],
  ['Orange', 'BE5D0F'],
  ['Brown', '753802'],
  ['Red', 'CF6666 A60000 54071A'],
  ['Pink', 'CE64A3 C42790'],
  ['Purple', '6E237C'],
  ['Grey', '808080 424242'],
  ['Black', '121212'],
])('%s is what people call %s', (name, colours) => {
  // One name is expected per code, so a failure shows which shade differs.
  expect(colours.split(' ').map(colourName)).toEqual(colours.split(' ').map(() => name));
});
