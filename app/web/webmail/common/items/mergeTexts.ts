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
}

export function mergeLines(before: string, own: string, theirs: string): MergedText {
  const { clashes, ...merged } = mergeParts(linesOf(before), linesOf(own), linesOf(theirs));
  return { clashes, own: merged.own.join('\n'), both: merged.both.join('\n') };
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
  // lines in question that follow each other stay together, each side's with what it has added to them
  let run = { own: [] as string[], theirs: [] as string[], added: [] as string[] };
  const endRun = () => {
    merged.own.push(...run.own, ...without(run.added, run.own));
    merged.both.push(...run.own, ...without(run.theirs, run.own));
    run = { own: [], theirs: [], added: [] };
  };
  for (let place = 0; place <= before.length; place++) {
    const added = others.added.get(place) ?? [];
    run.own.push(...(mine.added.get(place) ?? []));
    run.theirs.push(...added);
    run.added.push(...added);
    if (place === before.length) break;
    const line = before[place];
    const [ownLine, theirLine] = [mine, others].map(({ lines }) => (lines.has(place) ? lines.get(place) : line));
    if (ownLine !== line && theirLine !== line && ownLine !== theirLine) {
      clashes.push({ before: line, own: ownLine, theirs: theirLine });
      if (ownLine !== undefined) run.own.push(ownLine);
      if (theirLine !== undefined) run.theirs.push(theirLine);
      continue;
    }
    const kept = ownLine === line ? theirLine : ownLine;
    if (kept === undefined) continue;
    endRun();
    merged.own.push(kept);
    merged.both.push(kept);
  }
  endRun();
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
  const isNew = (line: string) => !others.includes(line);
  return lines.some((line) => line.trim() && isNew(line)) ? lines.filter((line) => !line.trim() || isNew(line)) : [];
}
