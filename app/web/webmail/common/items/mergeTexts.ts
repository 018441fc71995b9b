// Two versions of a text become one, as version control does it. Of the text that both began with, each side has kept,
// changed or deleted each line, and has added lines between them. Only where both have changed the same line is there
// anything to decide. Loaded when both sides have changed a text, and not before.

import { diffIndices } from 'node-diff3';

/** A line of which both sides have made something else. Missing: deleted. */
export interface Clash {
  before: string;
  own?: string;
  theirs?: string;
}

export interface MergedText {
  clashes: readonly Clash[];
  /** With the user's versions of the lines in question. */
  own: string;
  /** With both versions of them. */
  both: string;
  /** The others' version holds all that the user has changed. */
  isHeld: boolean;
}

export function mergeLines(before: string, own: string, theirs: string): MergedText {
  const others = linesOf(theirs);
  const { clashes, ...merged } = mergeParts(linesOf(before), linesOf(own), others);
  const isHeld = clashes.length === 0 && hasSameLines(merged.own, others);
  return { clashes, own: merged.own.join('\n'), both: merged.both.join('\n'), isHeld };
}

/** In whatever order: others may have added lines between the user's. */
export function hasSameLines(one: readonly string[], other: readonly string[]): boolean {
  const [first, second] = [one, other].map((lines) => lines.toSorted());
  return first.length === second.length && first.every((line, place) => line === second[place]);
}

/** Forms and servers add and drop blank lines around a text. */
function linesOf(text: string): string[] {
  const trimmed = text.replace(/^\s*\n/, '').trimEnd();
  return trimmed ? trimmed.split(/\r?\n/) : [];
}

/** The same for texts that are in lines already. */
export function mergeParts(before: readonly string[], own: readonly string[], theirs: readonly string[]) {
  const [mine, others] = [changesOf(before, own), changesOf(before, theirs)];
  const clashes: Clash[] = [];
  const merged: { own: string[]; both: string[] } = { own: [], both: [] };
  // since the last line that both have kept: the merged lines, and what each side has written
  let part = { own: [] as string[], both: [] as string[], mine: [] as string[], others: [] as string[] };
  const endPart = () => {
    endRun();
    merged.own.push(...withoutTwins(part.own, part.mine, part.others));
    merged.both.push(...withoutTwins(part.both, part.mine, part.others));
    part = { own: [], both: [], mine: [], others: [] };
  };
  // lines in question that follow each other stay together, each side's with what it has added to them
  let run = { own: [] as string[], theirs: [] as string[], added: [] as string[] };
  const endRun = () => {
    part.own.push(...run.own, ...without(run.added, run.own));
    part.both.push(...run.own, ...without(run.theirs, run.own));
    run = { own: [], theirs: [], added: [] };
  };
  for (let place = 0; place <= before.length; place++) {
    const [ownAdded, added] = [mine, others].map((side) => side.added.get(place) ?? []);
    part.mine.push(...ownAdded);
    part.others.push(...added);
    run.own.push(...ownAdded);
    run.theirs.push(...added);
    run.added.push(...added);
    if (place === before.length) break;
    const line = before[place];
    const [ownLine, theirLine] = [mine, others].map(({ lines }) => (lines.has(place) ? lines.get(place) : line));
    if (ownLine === line && theirLine === line) {
      endPart();
      merged.own.push(line);
      merged.both.push(line);
      continue;
    }
    if (ownLine !== undefined && ownLine !== line) part.mine.push(ownLine);
    if (theirLine !== undefined && theirLine !== line) part.others.push(theirLine);
    if (ownLine !== line && theirLine !== line && ownLine !== theirLine) {
      clashes.push({ before: line, own: ownLine, theirs: theirLine });
      if (ownLine !== undefined) run.own.push(ownLine);
      if (theirLine !== undefined) run.theirs.push(theirLine);
      continue;
    }
    const kept = ownLine === line ? theirLine : ownLine;
    if (kept === undefined) continue;
    endRun();
    part.own.push(kept);
    part.both.push(kept);
  }
  endPart();
  return { clashes, ...merged };
}

/** What one side has made of the lines: by their places the changed ones (missing: deleted), and what was added before them. */
function changesOf(before: readonly string[], after: readonly string[]) {
  const lines = new Map<number, string | undefined>();
  const added = new Map<number, readonly string[]>();
  for (const { buffer1, buffer2Content } of diffIndices([...before], [...after])) {
    const [start, length] = buffer1;
    for (let index = 0; index < length; index++) lines.set(start + index, buffer2Content[index]);
    if (buffer2Content.length > length) added.set(start + length, buffer2Content.slice(length));
  }
  return { lines, added };
}

/** What both sides have added stands there once. Blank lines part paragraphs, and stay while any text does. */
function without(lines: readonly string[], others: readonly string[]): readonly string[] {
  const left = countsOf(others);
  const rest = lines.filter((line) => {
    const count = left.get(line) ?? 0;
    left.set(line, count - 1);
    return !line.trim() || count <= 0;
  });
  return rest.some((line) => line.trim()) ? rest : [];
}

/** One side may have written a line in place of another, and the other side the same line beside that: it stands there once. */
function withoutTwins(lines: readonly string[], own: readonly string[], theirs: readonly string[]): readonly string[] {
  const [mine, others, seen] = [own, theirs, []].map(countsOf);
  return lines.filter((line) => {
    const [one, other, earlier] = [mine, others, seen].map((counts) => counts.get(line) ?? 0);
    seen.set(line, earlier + 1);
    return !line.trim() || !one || !other || earlier < Math.max(one, other);
  });
}

function countsOf(lines: readonly string[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const line of lines) counts.set(line, (counts.get(line) ?? 0) + 1);
  return counts;
}
