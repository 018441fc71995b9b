/*
 * Checks in a real browser how the keyboard moves through a `CheckboxGroup` and what value and
 * dirty state result.
 */
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CheckboxGroup } from './CheckboxGroup.ts';

test('arrows pass over disabled boxes, Space ticks, and the order of a value does not make it a change', async () => {
  const options = [1, 2, 3, 0].map((value) => ({ value, text: `day ${value}`, disabled: value === 2 }));
  const group = new CheckboxGroup({ options, value: [0, 1] }).mount(document.body);
  onTestFinished(() => group.destroy());
  group.focus();
  await userEvent.keyboard('{ArrowRight} ');
  expect([group.getValue(), group.isDirty()]).toEqual([[1, 3, 0], true]);
  await userEvent.keyboard(' ');
  // The field began with [0, 1] and now has [1, 0], in the order of the options; `isEqual` ignores
  // order, so it's clean again.
  expect([group.getValue(), group.isDirty()]).toEqual([[1, 0], false]);

  group.setReadOnly(true);
  await userEvent.keyboard(' ');
  expect([group.getValue(), group.el.querySelectorAll(':checked').length]).toEqual([[1, 0], 2]);
});
