import { isRecord } from './tables.ts';
import { terms } from './terms.ts';

/** What a translator decides first and keeps to; stored as `glossaries/<code>.json`. */
export interface Glossary {
  /** Form of address, form of commands, capitals, punctuation …, in about ten lines. */
  style: string[];
  /** The language's word for each of the shared terms; further terms are welcome. */
  terms: Record<string, string>;
  /** Keys whose translation rightly equals the English, in whatever context. */
  sameAsEnglish: string[];
}

export function emptyGlossary(): Glossary {
  return { style: [], terms: Object.fromEntries(Object.keys(terms).map((term) => [term, ''])), sameAsEnglish: [] };
}

export function isGlossary(value: unknown): value is Glossary {
  const areTexts = (list: unknown) => Array.isArray(list) && list.every((item) => typeof item === 'string');
  if (!isRecord(value) || !isRecord(value.terms)) return false;
  return [value.style, Object.values(value.terms), value.sameAsEnglish].every(areTexts);
}

export function missingTerms(glossary: Glossary | undefined): string[] {
  return Object.keys(terms).filter((term) => !glossary?.terms[term]?.trim());
}
