import { expect, test } from 'vitest';
import { TypedAhead } from './TypedAhead.ts';

test.each([false, true])('what was typed ahead is taken; the composer has the focus: %s', (isFocusGone) => {
  const typedAhead = new TypedAhead(() => undefined);
  typedAhead.begin({ action: 'reply', param: 'asked' });
  const input = document.activeElement as HTMLTextAreaElement;
  input.value = 'Dear\nBen';
  if (isFocusGone) input.blur();
  expect([typedAhead.take(), input.isConnected]).toEqual(['Dear\nBen', false]);
});
