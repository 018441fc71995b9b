/*
 * Puts a `Trie` and a plain array through the same random additions, replacements and removals,
 * and after each step compares their answers to the same search, order included.
 */
import { expect, test } from 'vitest';
import { Random } from '../../../../../../server/world/random.ts';
import { Trie } from './Trie.ts';

interface Row {
  id: string;
  keys: string[];
  sort: string;
}

// Depth 0 compares whole keys in the root list; with 1 and 3, a longer sought text is partly
// compared in a node's list.
test.each([0, 1, 3])(
  'with depth %i it answers as a search of the whole list does, whatever comes and goes',
  (depth) => {
    const random = new Random(`trie ${depth}`);
    const text = (longest: number) =>
      Array.from({ length: random.between(0, longest) }, () => random.pick([...'ABC'])).join('');
    const trie = new Trie<Row>({ depth, keysAccessFn: (row) => row.keys, sortAccessFn: (row) => row.sort });
    let rows: Row[] = [];
    for (let step = 0; step < 600; step++) {
      const id = String(random.between(1, 30));
      const wasThere = rows.some((row) => row.id === id);
      // Also before a replacement: `add` puts a known id behind records with equal sort texts, as
      // the push below does.
      rows = rows.filter((row) => row.id !== id);
      if (random.chance(0.3)) expect(trie.remove(id)).toBe(wasThere);
      else {
        const row = { id, keys: Array.from({ length: random.between(0, 3) }, () => text(5)), sort: text(2) };
        rows.push(row);
        trie.add(row);
      }
      const sought = text(4);
      // The stable sort keeps equal texts in the order of adding, and with only A, B and C
      // `localeCompare` agrees with code units.
      const expected = rows
        .filter(({ keys }) => sought === '' || keys.some((key) => key.startsWith(sought)))
        .sort((first, second) => first.sort.localeCompare(second.sort));
      expect(trie.find(sought)).toEqual(expected);
      const isOdd = (row: Row) => Number(row.id) % 2 === 1;
      // The limit counts accepted records only, hence the filter before the slice.
      expect(trie.find(sought, (_, row) => isOdd(row), 3)).toEqual(expected.filter(isOdd).slice(0, 3));
    }
  },
);
