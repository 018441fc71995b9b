// Two versions of a list of lines become one, as version control does it:
//
// 1. Each version is compared with the one that both began with: of its lines, some are kept and the others are new.
// 2. The lines that both have kept divide the text into parts. In each part the two versions are compared with each other:
//    what both have written stands there once.
// 3. What only one of them has comes to its place if it is new; otherwise the other side has deleted it. A line that both
//    have changed or deleted, but not alike, is in question.

import { diffComm } from 'node-diff3';

/** Where a merged line stands in each version; missing where it doesn't. */
export interface MergedLine {
  before?: number;
  own?: number;
  theirs?: number;
  /** The line of `before` that is in question; this is what one side has made of it. */
  inQuestion?: number;
}

/** A line of one side. */
interface Line {
  text: string;
  index: number;
  /** `n` for line n of `before` and for what replaces it, `n - 0.5` for what was added before it. */
  place: number;
  isNew: boolean;
}

export function mergeVersions(
  before: readonly string[],
  own: readonly string[],
  theirs: readonly string[],
): MergedLine[] {
  const sides = [own, theirs].map((after) => placeLines(before, after));
  const [mine, others] = sides.map((lines) => new Set(lines.flatMap(({ isNew, place }) => (isNew ? [] : place))));
  const [ownParts, theirParts] = sides.map((lines) =>
    partsOf(lines, ({ isNew, place }) => !isNew && mine.has(place) && others.has(place)),
  );
  return ownParts.flatMap((part, n) => mergePart(part, theirParts[n]));
}

function placeLines(before: readonly string[], after: readonly string[]): Line[] {
  let end = 0;
  const lines = diffComm(before, after).flatMap(({ common, buffer1 = [], buffer2 = [] }) => {
    const start = end;
    end += (common ?? buffer1).length;
    return common
      ? common.map((text, n) => ({ text, place: start + n, isNew: false }))
      : buffer2.map((text, n) => ({ text, place: n < buffer1.length ? start + n : end - 0.5, isNew: true }));
  });
  return lines.map((line, index) => ({ ...line, index }));
}

/** Each part but the first begins with a line that both sides have kept. */
function partsOf(lines: readonly Line[], isKept: (line: Line) => boolean): Line[][] {
  const parts: Line[][] = [[]];
  for (const line of lines) {
    if (isKept(line)) parts.push([]);
    parts.at(-1)?.push(line);
  }
  return parts;
}

/** Lines that follow each other. Where they aren't shared, those that are old were deleted by the other side. */
interface Piece {
  isShared: boolean;
  own: readonly Line[];
  theirs: readonly Line[];
}

function mergePart(own: readonly Line[], theirs: readonly Line[]): MergedLine[] {
  const rest = { own: [...own], theirs: [...theirs] };
  const pieces = diffComm(keysOf(own), keysOf(theirs)).map(
    ({ common, buffer1 = common, buffer2 = common }): Piece => ({
      isShared: common !== undefined,
      own: rest.own.splice(0, buffer1?.length),
      theirs: rest.theirs.splice(0, buffer2?.length),
    }),
  );
  const groupEnds = findQuestions(pieces);
  return pieces.flatMap((piece): MergedLine[] => {
    if (piece.isShared) {
      return piece.own.map(({ index, isNew, place }, n) => ({
        before: isNew ? undefined : place,
        own: index,
        theirs: piece.theirs[n].index,
      }));
    }
    const [mine, others] = [piece.own, piece.theirs].map((lines) => lines.filter(({ isNew }) => isNew));
    const lines = [
      ...mine.map(({ index, place }) => ({ own: index, place, rank: place })),
      ...others.map(({ index, place }) => ({ theirs: index, place, rank: groupEnds.get(place) ?? place })),
    ];
    return lines
      .sort((one, other) => one.rank - other.rank)
      .map(({ place, rank, ...line }) => ({ ...line, inQuestion: groupEnds.has(place) ? place : undefined }));
  });
}

/**
 * The places of the lines that both sides have changed or deleted, but not alike. Those that follow each other are a group,
 * in which the others' lines come behind the user's; so each place leads to the end of its group.
 */
function findQuestions(pieces: readonly Piece[]): Map<number, number> {
  const lines = pieces.flatMap(({ isShared, own, theirs }) =>
    [...own, ...theirs].map((line) => ({ ...line, isShared })),
  );
  const settled = new Set(lines.flatMap(({ isNew, isShared, place }) => (isNew && !isShared ? [] : place)));
  const places = lines.map(({ place }) => place).filter((place) => Number.isInteger(place) && !settled.has(place));
  const groupEnds = new Map<number, number>();
  for (const place of places.sort((one, other) => other - one)) {
    groupEnds.set(place, groupEnds.get(place + 1) ?? place + 0.5);
  }
  return groupEnds;
}

/** By which the lines of both sides are compared: a new blank line belongs to the text that follows it. */
function keysOf(lines: readonly Line[]): string[] {
  let neighbour = lines.findLast(({ text }) => text.trim())?.text;
  const keys = lines.toReversed().map(({ isNew, text }) => {
    if (text.trim()) neighbour = text;
    return isNew && !text.trim() ? `\n${neighbour}` : text;
  });
  return keys.reverse();
}
