/*
 * Checks the way of a widget's configuration: copying and merging, completion with defaults,
 * renaming through a mapping table, and removal of restricted items. The functions are called
 * directly on small literal trees, without loading the widget classes. `defineLibrary` renews the
 * shared state before each test, and a mock receives the reports, so that a case can also prove
 * that nothing was reported.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { lib } from '../namespace.ts';
import { defineLibrary } from '../start/state.ts';
import {
  _t_applyDefaults,
  _t_cloneObject,
  _t_removeEmptyObjects,
  type CopyFlags,
  t_cloneObject,
  t_removeUndefinedProperties,
} from './clone.ts';
import { _t_createConfig, _t_getPointerToObject, type MappingTable } from './mapping.ts';
import { _t_isRestrictionMatched, t_applyRestrictionToConfig } from './restrictions.ts';

const reported = vi.fn();
/**
 * Treated as a leaf by the code under test, although it is a plain object: it is passed on by
 * reference, and its own restriction, which nothing here matches, doesn't remove it.
 */
const widget = { t_isInstanceOf: () => true, t_restrictions: ['nobody'] };

beforeEach(() => {
  defineLibrary();
  // `mockClear` forgets the earlier calls and returns the mock itself, so each case sees its own
  // reports.
  lib.t_reportError = reported.mockClear();
});

describe('copying and merging', () => {
  test('a copy has containers of its own and shares its leaves', () => {
    const leaves = { widget, run: () => 1, date: new Date(), pattern: /x/, none: null };
    // `gone` disappears as a member of a record, but the `undefined` in the list stays, since
    // dropping it would move the next element.
    const source = { leaves, gone: undefined, list: [undefined, { a: 1 }] };
    const copy = _t_cloneObject(source);
    expect(copy).toStrictEqual({ leaves, list: [undefined, { a: 1 }] });
    expect(copy.list[1]).not.toBe(source.list[1]);
    // The strict comparison above would also accept equal copies of the date and the pattern, so
    // identity is checked separately.
    for (const [name, leaf] of Object.entries(copy.leaves)) expect(leaf).toBe(leaves[name as keyof typeof leaves]);
  });

  const source = { x: 1, y: { p: 1 } };
  // With `t_replaceExisting: false`, `y` exists and is skipped whole, so `q` isn't added inside
  // it, while the new `w` is. With `t_addNonExisting: false` the flag also holds one level down:
  // `q` and `w` are missing and left out, and `p` changes from 1 to 5. A member that is
  // `undefined` overwrites the 1 in `x`, unless the last flag then removes it.
  test.each<[members: object, flags: CopyFlags, result: object]>([
    [{ y: { q: 2 }, w: 3 }, {}, { x: 1, y: { p: 1, q: 2 }, w: 3 }],
    [{ y: { q: 2 }, w: 3 }, { t_replaceExisting: false }, { x: 1, y: { p: 1 }, w: 3 }],
    [{ y: { q: 2, p: 5 }, w: 3 }, { t_addNonExisting: false }, { x: 1, y: { p: 5 } }],
    [{ x: undefined }, {}, { x: undefined, y: { p: 1 } }],
    [{ x: undefined }, { t_removeUndefinedProperties: true }, { y: { p: 1 } }],
    [{ x: [{ a: 1 }] }, {}, { x: [{ a: 1 }], y: { p: 1 } }],
  ])('merges %o with %o', (members, flags, result) => {
    expect(t_cloneObject(source, members, flags)).toStrictEqual(result);
    // All cases share this source, so a merge that wrote into it would spoil the later ones.
    expect(source).toEqual({ x: 1, y: { p: 1 } });
  });

  test('arrays merge element by element, and stored data changes no prototype', () => {
    expect(t_cloneObject([{ a: 1, b: 1 }], [{ b: 2 }, { c: 3 }])).toEqual([{ a: 1, b: 2 }, { c: 3 }]);
    // `JSON.parse` makes `__proto__` an ordinary member, whereas an object literal would set the
    // prototype. Following an inherited `constructor` would lead to the global `Object` and its
    // prototype.
    const merged = t_cloneObject({}, JSON.parse('{"__proto__":{"bad":1},"constructor":{"prototype":{"bad":1}}}'));
    expect(['bad' in merged, 'bad' in {}]).toEqual([false, false]);
  });

  test('pruning closes gaps, and goes once from the top', () => {
    // Two neighbours are `undefined`: after the first is cut out, the second moves to its index,
    // which must be looked at again.
    expect(t_removeUndefinedProperties([undefined, undefined, 1, undefined])).toEqual([1]);
    // `a` is tested while it still holds `b`, so it stays although it ends up empty. The empty
    // list stays because just records count.
    expect(_t_removeEmptyObjects({ a: { b: {} }, list: [], c: {} })).toEqual({ a: {}, list: [] });
  });
});

describe('defaults', () => {
  // Without a value, 'a %+ b' first becomes 'a  b' with two spaces, which are then joined. Just
  // the first placeholder is replaced, and '$&' must arrive literally, although `replace` gives it
  // a meaning in a replacement text.
  test.each([
    ['panel %+', 'wide', 'panel wide'],
    ['panel %+', undefined, 'panel'],
    ['a %+ b', undefined, 'a b'],
    ['%+ and %+', '$&', '$& and %+'],
    ['plain', 'own', 'own'],
  ])('"%s" with %s', (fallback, value, result) => {
    expect(_t_applyDefaults({ inner: { cls: value } }, { inner: { cls: fallback } })).toEqual({
      inner: { cls: result },
    });
  });

  test('without a configuration the placeholder stays; in a missing branch it resolves', () => {
    // With no configuration the defaults are merely copied. In the next line the missing list is
    // completed from an empty one, so the placeholder resolves to nothing and the space is
    // trimmed.
    expect(_t_applyDefaults(undefined, { cls: 'a %+' })).toEqual({ cls: 'a %+' });
    expect(_t_applyDefaults({}, { list: [{ cls: 'a %+' }] })).toEqual({ list: [{ cls: 'a' }] });
  });

  // A mismatch is reported, but the value is kept. `null` counts as a value, so the default
  // doesn't take its place. 'five' is accepted under the name `value` and refused under `width`,
  // where a text has to be empty, 'auto' or a percentage.
  test.each<[name: string, value: unknown, fallback: unknown, isMismatch: boolean]>([
    ['width', 5, 'auto', false],
    ['width', '50%', 5, false],
    ['width', '', 5, false],
    ['value', 'five', 5, false],
    ['width', 'five', 5, true],
    ['title', null, 'text', true],
    ['width', true, 5, true],
    ['items', [], {}, true],
  ])('%s: %o against %o', (name, value, fallback, isMismatch) => {
    expect(_t_applyDefaults({ [name]: value }, { [name]: fallback })[name]).toBe(value);
    const report = [`Internal error: Type mismatch in _t_applyDefaults: ${name}`, 'tLib'];
    expect(reported.mock.calls).toEqual(isMismatch ? [report] : []);
  });
});

describe('mapping', () => {
  // `false` drops a member. For `t_isFlat` the value selects the result: `false` has no entry
  // under `border` and gives `frame: true`, so one source member can set several targets or none.
  const table: MappingTable = {
    t_width: 'width',
    t_items: 'items',
    t_off: false,
    t_isFlat: { border: { true: 0 }, frame: { true: false, false: true } },
    t_onClick: { t_extName: 'run', t_handler: 't_getHash' },
    t_onShow: { t_extName: 'show', t_listener: 'this.onShow', t_scope: 'this' },
  };
  // A new owner for each call, because creating a configuration records listeners in it.
  const makeOwner = () => ({ _t_mappedListeners: {}, onShow() {} });

  test('renames at every depth, drops the rest, and applies the defaults afterwards', () => {
    // `constructor` isn't in the table and must be dropped, although every plain object inherits a
    // member of that name.
    const source = { t_width: 1, t_off: 1, constructor: 1, t_items: [{ t_isFlat: false, other: 1 }, '-', widget] };
    // Defaults use the new names, so they can be applied only after the renaming: `width` keeps
    // its 1, and `height` gets the 9.
    expect(_t_createConfig(makeOwner(), source, { width: 9, height: 9 }, table)).toEqual({
      width: 1,
      height: 9,
      items: [{ frame: true }, '-', widget],
    });
    expect([7, null].map((value) => _t_createConfig(makeOwner(), value, { a: 1 }, table))).toEqual([7, { a: 1 }]);
  });

  test.each([[() => 1], [undefined]])('installs a handler always, and a listener only for a function: %s', (run) => {
    const owner = makeOwner();
    // The handler is the library's function, and the page's own goes under `_tx`. `toEqual`
    // ignores members that are `undefined`, which lets one expectation serve both cases.
    expect(_t_createConfig(owner, { t_onClick: run, t_onShow: run }, undefined, table)).toEqual({
      run: lib.t_getHash,
      _tx: { t_onClick: run },
      listeners: run && { show: { handler: owner.onShow, scope: owner } },
    });
    expect(owner._t_mappedListeners).toStrictEqual(run ? { t_onShow: run } : {});
  });

  test('a path that leads nowhere gives nothing; a namespace starts at the global names', () => {
    expect(_t_getPointerToObject({ a: null }, 'this.a.b')).toBeUndefined();
    expect(_t_getPointerToObject({}, 't_version', 'dedov.lib')).toBe('2.38');
  });
});

describe('restrictions', () => {
  test('take items out of lists and records, and leave the rest', () => {
    // Measured against 'B', `onlyA` leaves the lists, but in a record its name stays with
    // `undefined`, which the strict comparison tells from a missing member.
    const [both, onlyA] = [{ t_restrictions: ['A', 'B'] }, { t_restrictions: ['A'] }];
    const config = { t_restrictBy: 'B', items: [both, onlyA, '-', { inner: [onlyA] }], one: onlyA, widget };
    expect(t_applyRestrictionToConfig(config)).toStrictEqual({
      t_restrictBy: 'B',
      items: [both, '-', { inner: [] }],
      one: undefined,
      widget,
    });
    expect(t_applyRestrictionToConfig({ t_restrictBy: 'B', ...onlyA })).toBeUndefined();
    // Without `t_restrictBy` there is nothing to measure against, and the same object comes back.
    expect(t_applyRestrictionToConfig(onlyA)).toBe(onlyA);
  });

  const by = { role: 'R1', mode: 'M2' };
  // Each name listed in the restrictions has to fit, or with `t_anyMatch` at least one, so an
  // empty set then fails. Names that aren't listed don't matter. The number 1 doesn't match the
  // text '1'.
  test.each<[by: unknown, restrictions: unknown, fits: boolean]>([
    [by, { role: ['R1'], mode: ['M1'] }, false],
    [by, { role: ['R1'], mode: ['M1'], t_anyMatch: true }, true],
    [by, { role: ['R1'] }, true],
    [by, ['R2'], true],
    [{}, { t_anyMatch: true }, false],
    [1, ['1'], false],
  ])('%o against %o: %s', (restrictBy, restrictions, fits) => {
    expect(_t_isRestrictionMatched(restrictBy, restrictions)).toBe(fits);
  });
});
