import { currentLanguage, type PluralText } from './namespace.ts';

export type GrammarCategory = 'singular' | 'dual' | 'plural';

const fewOf = (n: number, teens: (lastTwo: number) => boolean) => n % 10 > 1 && n % 10 < 5 && !teens(n % 100);
const isOne = (n: number) => n === 1;
const endsInOne = (n: number) => n % 10 === 1 && n % 100 !== 11;
const tenToTwenty = (n: number) => n >= 10 && n <= 20;
const twelveToFourteen = (n: number) => n >= 12 && n <= 14;

const fewTo4 = { singular: isOne, dual: (n: number) => n > 1 && n < 5 };

/** Languages whose plural forms differ from "one" and "any other count". */
const rules: Record<string, { singular(n: number): boolean; dual(n: number): boolean }> = {
  cs: fewTo4,
  sk: fewTo4,
  fr: { singular: (n) => n < 2, dual: () => false },
  ru: { singular: endsInOne, dual: (n) => fewOf(n, tenToTwenty) },
  pl: { singular: isOne, dual: (n) => fewOf(n, tenToTwenty) },
  hr: { singular: endsInOne, dual: (n) => fewOf(n, twelveToFourteen) },
};

/** The plural form of a count in the language of the present table. */
export function t_getGrammarCategory(count: number): GrammarCategory {
  const language = currentLanguage();
  const rule = Object.hasOwn(rules, language) ? rules[language] : undefined;
  if (rule ? rule.singular(count) : isOne(count)) return 'singular';
  return rule?.dual(count) ? 'dual' : 'plural';
}

/** A pair of forms inside a source text, as in "%1 [day|days]". */
export const pluralGroup = /\[([^[\]|]+)\|([^[\]|]+)\]/g;

/** The English forms of a source text; the text itself when it holds no pair of forms. */
export function _t_createEngPluralText(source: string): string | PluralText {
  const plural = source.replace(pluralGroup, '$2');
  if (plural === source) return source;
  return { t_singular: source.replace(pluralGroup, '$1'), t_dual: plural, t_plural: plural };
}
