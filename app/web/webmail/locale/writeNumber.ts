import { currentLanguage } from './namespace.ts';

const WITH_POINT = ['en', 'ja', 'zh'];

/** A number with the language's decimal sign: 1.5 is "1,5" in German. */
export function writeNumber(value: number): string {
  const text = String(value);
  return WITH_POINT.includes(currentLanguage().slice(0, 2)) ? text : text.replace('.', ',');
}
