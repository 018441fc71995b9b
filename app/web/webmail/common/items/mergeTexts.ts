// Merges two versions of a text. Loaded when both sides have changed one, and not before.

import { type MergedLine, mergeVersions } from './mergeVersions.ts';

/** A line that both sides have changed. */
export interface Clash {
  before: string;
  /** What others have made of it. Missing: deleted. */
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

export function mergeLines(...texts: [before: string, own: string, theirs: string]): MergedText {
  const versions = texts.map(linesOf);
  const [, own, theirs] = versions;
  return mergeAs(versions, (lines) =>
    lines.map((line) => (line.own === undefined ? theirs[line.theirs ?? 0] : own[line.own])).join('\n'),
  );
}

/** `write` makes a text of lines that were merged by their words. */
export function mergeAs(
  [before, own, theirs]: readonly (readonly string[])[],
  write: (lines: readonly MergedLine[]) => string,
): MergedText {
  const merged = mergeVersions(before, own, theirs);
  const answers = new Map<number, string | undefined>();
  for (const { inQuestion, theirs: index } of merged) {
    if (inQuestion !== undefined)
      answers.set(inQuestion, index === undefined ? answers.get(inQuestion) : theirs[index]);
  }
  const clashes = [...answers].map(([place, text]): Clash => ({ before: before[place], theirs: text }));
  const text = write(merged.filter((line) => line.inQuestion === undefined || line.own !== undefined));
  const isHeld = clashes.length === 0 && text === write(theirs.map((_, index) => ({ theirs: index })));
  return { clashes, own: text, both: write(merged), isHeld };
}

/** Forms and servers add and drop blank lines around a text. */
function linesOf(text: string): string[] {
  const trimmed = text.replace(/^\s*\n/, '').trimEnd();
  return trimmed ? trimmed.split(/\r?\n/) : [];
}
