import { currentLanguage } from './namespace.ts';

const hasPoint = (): boolean => ['en', 'ja', 'zh'].includes(currentLanguage().slice(0, 2));

/** A number with the language's decimal sign: 1.5 is "1,5" in German. */
export const writeNumber = (value: number): string => (hasPoint() ? String(value) : String(value).replace('.', ','));

/** For places that are short of room: "1.5MB". Languages with a decimal comma never leave the blank out: "1,5 MB". */
export const writeTightly = (value: number, unit: string): string =>
  writeNumber(value) + (hasPoint() ? '' : '\u00A0') + unit;
