import { latinize } from './latinize.ts';

const LETTER = String.raw`[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Hang}ー]`;
const HAS_LETTER = new RegExp(LETTER, 'u');
const GAP = new RegExp(String.raw`(?<=${LETTER})[ \u3000·・･]+(?=${LETTER}|$)`, 'gu');

/**
 * By what a Chinese, Japanese or Korean name is found beside the name itself; nothing for others. People write it
 * without a gap and with the family name first, also where that is stored last. Many family names have one letter only.
 */
export function unspacedNames(name: string): string[] {
  if (!HAS_LETTER.test(name)) return [];
  const parts = name.split(GAP);
  return [parts.join(''), [...parts.slice(-1), ...parts.slice(0, -1)].join(''), ...parts];
}

/** A typed text as it is compared with names that have their `unspacedNames` beside them, and their plain letters. */
export function soughtName(text: string): string {
  return text.replace(GAP, '').replace(/ё/gi, (letter) => latinize(letter));
}
