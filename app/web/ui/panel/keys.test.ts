/*
 * Feeds hand-made events to `useKey` with one fixed list of rules, and checks which rule ran, what
 * was returned and that the browser's default is prevented only for a used key.
 */
import { expect, test, vi } from 'vitest';

vi.mock('../buttons/Button.ts', () => ({ Button: class {} })); // needs a page
vi.mock('../Component.ts', () => ({ componentOf: () => undefined }));
const { useKey } = await import('./keys.ts');

test.each([
  [{ key: 's', ctrlKey: true }, 'save'],
  [{ key: 's', ctrlKey: true, shiftKey: true }, undefined],
  [{ key: 's' }, undefined],
  [{ key: 'Delete', shiftKey: true }, 'remove'],
  [{ key: 'Backspace' }, 'remove'],
  [{ key: 'x' }, 'last'],
])('%o means %s', (pressed, expected) => {
  let done: string | undefined;
  // Modifiers are compared strictly: `shift: false` would not fit an event whose `shiftKey` is
  // undefined.
  const event = { ctrlKey: false, shiftKey: false, altKey: false, metaKey: false, ...pressed };
  const stops = { preventDefault: vi.fn(), stopPropagation: vi.fn() };
  // `void` yields undefined, which counts as used; only false passes the key on.
  const run = (name: string) => () => void (done = name);
  const isUsed = useKey({ ...event, ...stops } as unknown as KeyboardEvent, [
    { key: 's', ctrl: true, shift: false, run: run('save') },
    { key: ['Delete', 'Backspace'], run: run('remove') },
    { key: 'x', run: () => false },
    { key: 'x', run: run('last') },
  ]);
  expect([done, isUsed, stops.preventDefault.mock.calls.length]).toEqual([
    expected,
    Boolean(expected),
    expected ? 1 : 0,
  ]);
});
