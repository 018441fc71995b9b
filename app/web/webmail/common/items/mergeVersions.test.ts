/*
 * Tests `mergeVersions` with 2000 generated cases instead of fixed ones. Each round makes a text
 * and two edited versions of it, merges them and checks rules that must hold for every result.
 * Then it merges each version with the unchanged text, where the result is known exactly.
 */
import { expect, test } from 'vitest';
import { mergeVersions } from './mergeVersions.ts';

/** The same choices in every run. */
function createChoice(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    // The product stays below 2^53 and is therefore exact. From 59 the first state is 2847989, so
    // `choose(7)` gives 4 and the first text has four lines.
    state = (state * 48271) % 2147483647;
    return state % below;
  };
}

test('of any two versions no line is lost or doubled, and the lines of each stay in their order', () => {
  const choose = createChoice(59);
  let count = 0;
  const write = () => `new ${count++}`;
  for (let round = 0; round < 2000; round++) {
    const before = Array.from({ length: choose(7) }, (_, n) => (choose(3) === 0 ? '' : `line ${n}`));
    // Both sides may insert these same lines, which tests equal additions and blank ones.
    const addedByBoth = [write(), ''];
    const change = () => {
      // Of six equally likely edits, two keep the line, one deletes it, one replaces it and two
      // add a line next to it.
      const edits = (line: string) => [[line], [line], [], [write()], [line, write()], [addedByBoth[choose(2)], line]];
      const lines = before.flatMap((line) => edits(line)[choose(6)]);
      // About a quarter of the versions are reversed, so that lines are moved as well.
      return choose(4) === 0 ? lines.toReversed() : lines;
    };
    const versions = { own: change(), theirs: change() };
    const merged = mergeVersions(before, versions.own, versions.theirs);
    const story = JSON.stringify({ before, ...versions, merged });
    for (const [side, other] of [
      ['own', 'theirs'],
      ['theirs', 'own'],
    ] as const) {
      const lines = versions[side];
      const places = merged.flatMap((line) => line[side] ?? []);
      // Sorted and without duplicates, the places must equal themselves: no line comes twice or
      // before an earlier one.
      expect(places, story).toEqual([...new Set(places)].sort((one, next) => one - next));
      const texts = new Set(merged.map((line) => versions.own[line.own ?? -1] ?? versions.theirs[line.theirs ?? -1]));
      // only the other side can have deleted it, and only a line that was there before
      const lost = lines.filter((line) => line && !texts.has(line));
      // Blank lines aren't counted as lost, since equal ones can't be told apart by their text.
      expect(
        lost.filter((line) => !before.includes(line) || versions[other].includes(line)),
        story,
      ).toEqual([]);

      // Against an unchanged other side nothing may be missing, not even a blank line, so the
      // places are exactly 0, 1, 2 and so on.
      const alone = mergeVersions(
        before,
        ...(side === 'own' ? ([lines, before] as const) : ([before, lines] as const)),
      );
      expect(
        alone.map((line) => line[side]),
        story,
      ).toEqual([...lines.keys()]);
    }
  }
});
