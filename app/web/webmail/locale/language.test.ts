/*
 * Runs lists of browser preferences against five supported codes; "pt-BR" gives "pt-br" because an
 * exact lower-case match comes before one on two letters.
 */
import { expect, test } from 'vitest';
import { t_getCalculatedLanguage, t_setSupportedLanguages } from './language.ts';

test.each([
  [['fr', 'de'], 'de'],
  [['en-gb'], 'en'],
  [['de-AT', 'cs'], 'de'],
  [['pt-BR', 'pt'], 'pt-br'],
  [['e', '', '../x'], 'en'],
  [[], 'en'],
])('%j shows %s', (preferred, language) => {
  t_setSupportedLanguages(['cs', 'de', 'en', 'pt', 'pt-br']);
  expect(t_getCalculatedLanguage(preferred)).toBe(language);
});
