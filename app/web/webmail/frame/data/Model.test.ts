/*
 * Checks how a record converts, caches, escapes and tracks its values, through a small record
 * class whose fields depend on each other. The label is computed from the title or the tags, and
 * the title from the text, so a change at the bottom must travel up two steps. A shared spy is
 * called by both conversions, which lets the tests count computations instead of only comparing
 * results. The saving tests play the server's part themselves: they take a snapshot, change the
 * record further and then accept the snapshot, with no request sent.
 */
import { beforeEach, describe, expect, expectTypeOf, test, vi } from 'vitest';
import type { Fields } from './fields.ts';
import { Model } from './Model.ts';

interface NoteFields {
  id: string;
  text: string;
  tags: string[];
  color?: string;
  changed?: Date;
  /** Shown under this name: the first line, or the tags when `byTags` says so. */
  title: string;
  byTags: boolean;
  label: string;
}

const conversions = vi.fn();

class Note extends Model<NoteFields> {
  static override readonly fields: Fields<NoteFields> = {
    id: {},
    text: { defaultValue: '', toDisplay: true },
    tags: {
      defaultValue: [],
      // Takes both the comma-separated text of raw data and a finished list, which `set` passes
      // in.
      convert: (value: string | string[]) => (typeof value === 'string' ? value.split(',') : value),
      toDisplay: true,
    },
    color: {},
    changed: {},
    title: {
      persist: false,
      convert: (_, note) => {
        conversions('title');
        return note.get('text').split('\n')[0];
      },
    },
    byTags: { persist: false, defaultValue: false },
    label: {
      persist: false,
      weakDependencies: true,
      // What this reads depends on `byTags`: the title while it is false, the tags once it is
      // true.
      convert: (_, note) => {
        conversions('label');
        return note.get('byTags') ? note.get('tags').join(' ') : note.get('title');
      },
    },
  };
}

// The spy is shared by the whole file, so without this the exact count of 10,000 would include
// calls from earlier tests.
beforeEach(() => conversions.mockClear());

test('a record reads, computes, remembers and knows what is to be saved', () => {
  const note = Note.from({ id: 'n1', text: 'Milk\nand bread', tags: 'shop,home', unknown: 1 });
  expectTypeOf(note.get('text')).toEqualTypeOf<string>();
  expectTypeOf(note.get('color')).toEqualTypeOf<string | undefined>();
  // @ts-expect-error a value of another type
  note.set('color', 5);
  // The rejected type matters to the compiler only: the 5 is really stored at run time. Taking it
  // back makes the field equal to its saved value, so `dirty` is false below.
  note.set('color', undefined);

  expect(note.get('title')).toBe('Milk');
  expect(note.get('tags')).toEqual(['shop', 'home']);
  expect(note.dirty).toBe(false);

  note.set('text', 'Butter');
  expect(note.get('title')).toBe('Butter');
  expect(note.getChanges()).toEqual({ text: 'Butter' });
  // Changes are found by comparing with the saved values, so setting the old text again leaves
  // nothing to save.
  note.set('text', 'Milk\nand bread');
  expect(note.dirty).toBe(false);
  expect(note.raw).toEqual({ id: 'n1', text: 'Milk\nand bread', tags: 'shop,home', unknown: 1 });
});

describe('computed fields', () => {
  test('10,000 records compute each field once', () => {
    const notes = Array.from({ length: 10_000 }, (_, n) => Note.from({ id: `${n}`, text: `Note ${n}\nmore` }));
    // Each title is read twice, 20,000 reads in all, and only the first read of each may convert.
    for (const note of [...notes, ...notes]) note.get('title');
    expect(conversions).toHaveBeenCalledTimes(10_000);
  });

  test('are computed again when something they read has changed, directly or through another one', () => {
    const first = Note.from({ id: '1', text: 'one' });
    first.get('label');
    const note = Note.from({ id: '2', text: 'two' });
    expect(note.get('label')).toBe('two');
    conversions.mockClear();
    note.set('color', 'red');
    note.get('label');
    expect(conversions).not.toHaveBeenCalled();
    note.set('text', 'three');
    expect(note.get('label')).toBe('three');
  });

  test('with weak dependencies follow what this record read last', () => {
    const note = Note.from({ id: '1', text: 'text', tags: 'a,b' });
    expect(note.get('label')).toBe('text');
    note.set('byTags', true);
    expect(note.get('label')).toBe('a b');
    // The first computation of the label read no tags, so this passes only if the dependencies
    // were noted anew after `byTags` changed.
    note.set('tags', ['c']);
    expect(note.get('label')).toBe('c');
  });

  test('that gave nothing still make what was computed from them follow', () => {
    interface Fields2 {
      source?: string;
      part?: string;
      whole: string;
    }
    class Partial extends Model<Fields2> {
      static override readonly fields: Fields<Fields2> = {
        source: {},
        part: { persist: false, convert: (_, record) => record.get('source')?.slice(0, 1) },
        whole: { persist: false, convert: (_, record) => `<${record.get('part') ?? 'none'}>` },
      };
    }
    const record = new Partial({});
    // Here `part` gives undefined, yet `whole` must still depend on it and, through it, on
    // `source`.
    expect(record.get('whole')).toBe('<none>');
    record.set('source', 'xyz');
    expect(record.get('whole')).toBe('<x>');
  });
});

describe('display twins', () => {
  test('hold escaped values, however deep, and leave the fields alone', () => {
    const note = new Note({ text: `<b>"Tom" & 'Ann'</b>`, tags: ['a<', 'b'] });
    expect(note.getDisplay('text')).toBe('&lt;b&gt;&quot;Tom&quot; &amp; &#39;Ann&#39;&lt;/b&gt;');
    expect(note.getDisplay('tags')).toEqual(['a&lt;', 'b']);
    expect(note.getDisplay('color')).toBeUndefined();
    expect(note.get('tags')).toEqual(['a<', 'b']);
    note.set('text', '<i>');
    // The title has no display twin and so comes unescaped, even though the text it is computed
    // from has one.
    expect(note.getDisplayData()).toMatchObject({ text: '&lt;i&gt;', tags: ['a&lt;', 'b'], title: '<i>' });
  });

  test('escape texts below eleven levels, and end in a value that holds itself', () => {
    let deep: unknown = '<';
    for (let level = 0; level < 20; level++) deep = [deep];
    const loop: unknown[] = ['<'];
    loop.push(loop);
    const note = new Note({ tags: [deep, loop] as unknown as string[] });
    // The 20 nested lists and the loop flatten to one text each, and the undefined stands where
    // the loop would hold itself again.
    expect((note.getDisplay('tags') as unknown[][]).flat(30)).toEqual(['&lt;', '&lt;', undefined]);
  });

  test('stand behind their field in the view that templates take', () => {
    const { data } = Note.from({ id: 'n', text: '<' });
    expect(Object.keys(data).slice(0, 4)).toEqual(['id', 'text', '_display_text', 'tags']);
    expect({ ...data }).toMatchObject({ text: '<', _display_text: '&lt;', title: '<' });
  });
});

describe('saving', () => {
  test('takes only what was sent as saved', () => {
    const note = Note.from({ id: 'n1', text: 'one', color: 'red' });
    note.set('text', 'two');
    const sent = note.snapshot();
    // Changed after the snapshot, so accepting it saves the text "two" with the color "red", and
    // "blue" stays unsaved.
    note.set('color', 'blue');
    note.accept(sent);
    expect(note.getChanges()).toEqual({ color: 'blue' });
    expect(note.savedVersion()?.getData()).toMatchObject({ text: 'two', color: 'red' });
    note.reject();
    expect(note.get('color')).toBe('red');
  });

  test('an earlier answer that comes late changes nothing', () => {
    const note = Note.from({ id: 'n1', text: 'one' });
    note.set('text', 'two');
    const first = note.snapshot();
    note.set('text', 'three');
    note.accept(note.snapshot());
    // This snapshot has a lower order than the one already accepted and is ignored. Otherwise
    // "two" would count as saved, and the present "three" as a change.
    note.accept(first);
    expect(note.dirty).toBe(false);
  });

  test('a record of the client has no version of the server, and the id of a new one is no change', () => {
    const note = new Note({ text: 'new' });
    expect([note.phantom, note.savedVersion()]).toEqual([true, undefined]);
    const sent = note.snapshot();
    // The snapshot was taken before the id came. `accept` keeps the present id instead of the one
    // in the snapshot, so the record isn't dirty.
    note.setId('n7');
    note.accept(sent);
    expect([note.id, note.get('id'), note.phantom, note.dirty]).toEqual(['n7', 'n7', false, false]);
    // Only an undefined or null id makes a record new.
    expect(new Note({ id: '' }).phantom).toBe(false);
  });

  test('a copy keeps what is to be saved, in no store; under another id it is nothing the server knows', () => {
    const note = Note.from({ id: 'n1', text: 'one' });
    note.set('text', 'two');
    const copy = note.copy();
    // The copy has its own list of values, so the color reaches only the copy's changes.
    copy.set('color', 'red');
    expect([copy.getChanges(), note.getChanges()]).toEqual([{ text: 'two', color: 'red' }, { text: 'two' }]);
    const other = note.copy('n1#1');
    expect([other.id, other.get('id'), other.savedVersion()]).toEqual(['n1#1', 'n1#1', undefined]);
  });

  test('a value written through the view is no change', () => {
    const note = Note.from({ id: 'n1', text: 'one' });
    // A write through the view doesn't start change tracking, unlike `set`, which first keeps the
    // old values for comparison.
    note.data.text = 'two';
    expect([note.get('text'), note.get('title'), note.dirty]).toEqual(['two', 'two', false]);
  });
});

test('the defaults of a class are shared and can not be changed by accident', () => {
  // All records without tags get the same default list, so a push that succeeded would show up in
  // each of them.
  expect(() => new Note().get('tags').push('x')).toThrow();
  expect(new Note().get('tags')).toEqual([]);
});
