/*
 * Runs the provider against an in-memory storage that can be healthy, too small or blocked. A
 * second provider made over the same entries stands for a reload, since stored values are read in
 * the constructor.
 */
import { expect, test, vi } from 'vitest';
import { LocalStorageProvider } from './LocalStorageProvider.ts';

/** A storage as browsers have it: entries are its own members. */
function storage(entries: Record<string, string> = {}, limit = Number.POSITIVE_INFINITY) {
  // As the prototype, these functions stay out of `Object.keys`, which the provider uses to find
  // its entries.
  const functions = {
    getItem: (name: string) => entries[name] ?? null,
    removeItem: (name: string) => void delete entries[name],
    setItem(name: string, value: string) {
      if (value.length > limit) throw new Error('QuotaExceededError');
      entries[name] = value;
    },
  };
  return Object.setPrototypeOf(entries, functions) as Storage; // the members that the provider uses
}

test.each([[240], ['right'], [false], [new Date(2026, 0, 31)], [['a', { width: 1, shown: new Date(0) }]]])(
  '%j survives a reload with its type',
  (value) => {
    // The provider's own write probe is removed again, so only the prefixed entry is left to be
    // listed.
    const kept = storage();
    new LocalStorageProvider(() => kept).set('settings', value);
    expect(Object.keys(kept)).toEqual(['Asettings']);
    expect(new LocalStorageProvider(() => kept).get('settings')).toEqual(value);
  },
);

test('null removes a value, and every change is announced', () => {
  const kept = storage({ other: '1', Abroken: 's:text' });
  const provider = new LocalStorageProvider(() => kept);
  const changes = vi.fn();
  provider.on('statechange', (_provider, name, value) => changes(name, value));
  provider.set('width', 5);
  provider.set('width', null);
  // `set` clears first, so storing 5 announces null and then 5; storing null announces just the
  // clearing.
  expect(changes.mock.calls).toEqual([
    ['width', null],
    ['width', 5],
    ['width', null],
  ]);
  // "ther" is "other" without its first letter: it would be found if the prefix were cut off
  // unchecked.
  expect([provider.get('width', 9), provider.get('ther'), provider.get('broken')]).toEqual([9, undefined, undefined]);
  expect(Object.keys(kept)).toEqual(['other', 'Abroken']);
});

test('a full storage keeps the value for this window only', () => {
  const kept = storage({}, 3);
  const provider = new LocalStorageProvider(() => kept);
  // As JSON with its quotes the text has 13 characters, over the limit of 3; the one-character
  // probe still fits.
  provider.set('name', 'long enough');
  expect(provider.get('name')).toBe('long enough');
  expect(new LocalStorageProvider(() => kept).get('name')).toBeUndefined();
});

test('a blocked storage leaves the view state in memory', () => {
  const provider = new LocalStorageProvider(() => {
    throw new Error('SecurityError');
  });
  provider.set('width', 5);
  expect([provider.getStorageObject(), provider.get('width')]).toEqual([false, 5]);
});
