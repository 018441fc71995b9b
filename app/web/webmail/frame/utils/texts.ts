import { limitCombiningMarks } from '../../../ui/combiningMarks.ts';

export function trimBeginningWs(text: string): string {
  return text.trimStart();
}

/** Asks for scripts: between the Arabic letters lie other signs, such as the invisible part of "⚠️". */
export const RIGHT_TO_LEFT = /[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u;

/** That of the first letter. The browser's own `auto` would also go by an invisible sign before it. */
export function directionOf(text: string): 'ltr' | 'rtl' {
  return RIGHT_TO_LEFT.test(/\p{L}/u.exec(text)?.[0] ?? '') ? 'rtl' : 'ltr';
}

/** They reverse the rest of a line: "fdp.exe" would read "exe.pdf", and a false address could look like a real one. */
const DIRECTION_MARKS = /[\u202a-\u202e\u2066-\u2069]/g;
/** Some letters are blank too: with enough of them, what follows would be pushed out of sight. */
const BLANK = String.raw`\s\u115f\u1160\u2800\u3164\uffa0`;
const VISIBLE = new RegExp(String.raw`[^${BLANK}\p{Cc}\p{Cf}]`, 'u');
/** Characters without a width may stand between the blanks. */
const BLANKS = new RegExp(String.raw`[${BLANK}](?:[${BLANK}\p{Cf}]*[${BLANK}])?`, 'gu');

/**
 * A foreign name or title as every place shows it, also tooltips and accessible names; empty when it has no visible
 * character. The data keep the whole text.
 */
export function shownText(text = '', longest = 1000): string {
  if (!VISIBLE.test(text)) return '';
  const line = limitCombiningMarks(text.replace(DIRECTION_MARKS, '')).replace(BLANKS, ' ').trim();
  return line.length > longest ? `${[...line.slice(0, longest)].slice(0, -1).join('')}…` : line;
}

/**
 * What a stranger calls himself, made safe to show without his address; empty when he has no name. One that looks like
 * somebody else's address counts as none.
 */
export function shownName({ address = '', name = '' }: { address?: string; name?: string }, longest?: number): string {
  const isFalse = /[@\uff20\ufe6b]/.test(name) && name.trim().toLowerCase() !== address.trim().toLowerCase();
  return isFalse && address ? '' : shownText(name, longest);
}

/** The part before the first blank. */
export function getFirstName(fullName: string): string {
  return fullName.replace(/ .*/s, '');
}

/** The part after the first blank. */
export function getLastName(fullName: string): string {
  return fullName.replace(/^[^ ]* ?/, '');
}

/** Whether every word of the search begins some word of the text. */
export function someWordBeginsWithSubstring(text: string, search: string): boolean {
  const words = text.split(/\s+/);
  return search
    .trim()
    .split(/\s+/)
    .every((sought) => words.some((word) => word.startsWith(sought)));
}

/** Reads "20260131T090500Z"; the seconds may be missing. Nothing for any other text. */
export function parseIsoUtcDate(text: string): Date | undefined {
  const parts = /^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)?Z$/.exec(text)?.slice(1);
  if (!parts) return undefined;
  const [year = 0, month = 1, day = 1, hours = 0, minutes = 0, seconds = 0] = parts.map((part) => Number(part ?? 0));
  return new Date(Date.UTC(year, month - 1, day, hours, minutes, seconds));
}

export function formatToIsoUtc(date: Date): string {
  return date.toISOString().replace(/[-:]|\.\d+/g, '');
}

/** A text of at most so many characters, the `ending` included. No character is cut in two. */
export function shortened(text: string, longest: number, ending = ''): string {
  if (text.length <= longest) return text;
  const characters = [...text.slice(0, 2 * longest + 2)];
  return characters.length <= longest ? text : characters.slice(0, longest - ending.length).join('') + ending;
}

/** Half a surrogate pair can't be encoded: the replacement character takes its place. */
export function wellFormed(text: string): string {
  return text.replace(/\p{Surrogate}/gu, '\ufffd');
}
