import { plainSigns } from '../../../ui/inputMethods.ts';
import { latinize } from './latinize.ts';

/** The form in which texts are compared by the local quick search; false for what is no text. */
export function getStandardizedString(value: string): string;
export function getStandardizedString(value: unknown): string | false;
export function getStandardizedString(value: unknown): string | false {
  return typeof value === 'string' && latinize(plainSigns(value).trim().replace(/\s+/g, ' ').toUpperCase());
}

/** Finds the words that occur anywhere in the text. Both sides must be in their standardised form. */
export function checkMatches(
  text: string | null | undefined,
  words: readonly string[],
): { matched: string[]; unmatched: string[] } {
  const matched: string[] = [];
  const unmatched: string[] = [];
  for (const word of words) (text?.includes(word) ? matched : unmatched).push(word);
  return { matched, unmatched };
}
