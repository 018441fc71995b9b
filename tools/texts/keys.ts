import { contexts } from '../../app/web/webmail/locale/contexts.ts';
import type { TranslationTable } from '../../app/web/webmail/locale/namespace.ts';
import type { FoundText } from './collect.ts';
import { fixedKeys } from './fixedKeys.ts';

/** An English text in one context: what every language needs an entry for. */
export interface Key {
  context: string;
  text: string;
  /** None where the code doesn't ask for the key. */
  places: string[];
  comments: string[];
}

export const idOf = ({ context, text }: { context: string; text: string }) => `${context}: ${JSON.stringify(text)}`;

/** Each key once, by context and then in the order of the code, which keeps the texts of a screen together. */
export function listKeys(texts: readonly FoundText[], english: TranslationTable, fixed = fixedKeys): Key[] {
  const keys = new Map<string, Key>();
  const keyOf = (context: string, text: string) => {
    const key = keys.get(idOf({ context, text })) ?? { context, text, places: [], comments: [] };
    keys.set(idOf(key), key);
    return key;
  };
  for (const { context, text, place, comment } of texts) {
    // the gallery is for developers and stays English
    if (text === '' || place.startsWith('app/web/gallery/')) continue;
    const key = keyOf(context, text);
    key.places.push(place);
    if (comment && !key.comments.includes(comment)) key.comments.push(comment);
  }
  for (const [context, sources] of Object.entries(fixed)) for (const text of sources) keyOf(context, text);
  for (const [context, entries] of Object.entries(english)) {
    if (typeof entries === 'object') for (const text of Object.keys(entries)) keyOf(context, text);
  }
  return contexts.flatMap((context) => [...keys.values()].filter((key) => key.context === context));
}
