/*
 * Checks the colour names with several shades for most names. For example, 753802 has a hue of
 * about 28° and a lightness of 0.23: Brown, not Orange.
 */
import { expect, test } from 'vitest';
import { colorName } from './colorName.ts';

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
])('%s is what people call %s', (name, colors) => {
  expect(colors.split(' ').map(colorName)).toEqual(colors.split(' ').map(() => name));
});
