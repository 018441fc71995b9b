/*
 * Checks which colours `ColorPicker` offers, which choices raise `select`, and which swatch is
 * marked afterwards.
 */
import { expect, test } from 'vitest';
import { ColorPicker } from './ColorPicker.ts';

test('a choice is told once, and only real colours are offered', () => {
  const picker = new ColorPicker({ colors: ['A60000', '2EC9B7', 'red;x:y'], value: '#A60000' }).mount(document.body);
  const told: string[] = [];
  picker.on('select', (_, color) => told.push(color));
  const swatches = [...picker.el.querySelectorAll<HTMLElement>('[role="radio"]')];
  const marked = () => swatches.map((swatch) => swatch.ariaChecked);
  expect(marked()).toEqual(['true', 'false']);

  // This colour is chosen already, so `select` returns early and only the second click is told.
  swatches[0].click();
  swatches[1].click();
  expect(told).toEqual(['2EC9B7']);
  picker.update();
  expect(marked()).toEqual(['false', 'true']);

  // Clearing is silent here; `123456` is told without its "#", though no swatch can show it.
  picker.select('', true);
  picker.select('#123456');
  picker.update();
  expect(told).toEqual(['2EC9B7', '123456']);
  expect(marked()).toEqual(['false', 'false']);

  picker.setDisabled(true);
  swatches[0].click();
  expect(picker.value).toBe('123456');
  picker.destroy();
});
