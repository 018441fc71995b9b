/*
 * Checks in a real browser how text typed before the composer arrives is kept, handed over or
 * dropped. Focus matters as much as text here, so the tests work on the field that `begin` puts
 * into the document and focuses.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { ComposerPlace } from './composerPlaces.ts';
import { TypedAhead } from './TypedAhead.ts';

const ASKED: ComposerPlace = { action: 'reply', param: 'asked' };

/** Waits for a place, and gives the field that takes what is typed. */
function begin(typedAhead: TypedAhead, place = ASKED): HTMLTextAreaElement {
  typedAhead.begin(place);
  return document.activeElement as HTMLTextAreaElement;
}

// Losing the focus doesn't remove the field while a place is awaited, so `take` returns the text
// in both cases and removes the field itself.
test.each([false, true])('what was typed ahead is taken; the composer has the focus: %s', (isFocusGone) => {
  const typedAhead = new TypedAhead(() => undefined);
  const input = begin(typedAhead);
  input.value = 'Dear\nBen';
  if (isFocusGone) input.blur();
  expect([typedAhead.take(), input.isConnected]).toEqual(['Dear\nBen', false]);
});

test('Tab leads nowhere yet, so what is typed after it gets into the mail, too', async () => {
  const typedAhead = new TypedAhead(() => undefined);
  begin(typedAhead);
  await userEvent.keyboard('ben{Tab}Plan');
  expect(typedAhead.take()).toBe('ben\tPlan');
});

// The first row is a copy with equal action and param, so "Dear" is kept and " Ben" is added to
// it. In the others one of the two differs, which empties the field.
test.each<[ComposerPlace, string]>([
  [{ ...ASKED }, 'Dear Ben'], // a double click
  [{ ...ASKED, param: 'next' }, ' Ben'],
  [{ ...ASKED, action: 'forward' }, ' Ben'],
])('the end of the first wish leaves the second one waiting, with what was typed for it: %o', (second, text) => {
  const typedAhead = new TypedAhead(() => undefined);
  begin(typedAhead).value = 'Dear';
  const input = begin(typedAhead, second);
  // `end` compares objects, not their contents, so even the equal copy stays awaited.
  typedAhead.end(ASKED);
  typedAhead.keepFocus(() => input.blur()); // the composer of the last mail closes
  expect(document.activeElement).toBe(input);
  input.value += ' Ben';
  expect(typedAhead.take()).toBe(text);
});

test('when no composer comes, the focus goes on, and the next one gets nothing of what was typed', () => {
  const list = document.body.appendChild(document.createElement('button'));
  const typedAhead = new TypedAhead(() => list.focus());
  // First the field still has the focus and `end` calls the `leave` callback; then the list has it
  // already, and `end` only removes the field.
  for (const isFocusGone of [false, true]) {
    const input = begin(typedAhead);
    input.value = 'Dear';
    if (isFocusGone) list.focus();
    typedAhead.end(ASKED);
    expect([document.activeElement, input.isConnected, typedAhead.take()]).toEqual([list, false, '']);
  }
  list.remove();
});
