import { currentLanguage } from './namespace.ts';
import { trLater } from './translate.ts';

const days = [
  trLater('Sunday', 'init'),
  trLater('Monday', 'init'),
  trLater('Tuesday', 'init'),
  trLater('Wednesday', 'init'),
  trLater('Thursday', 'init'),
  trLater('Friday', 'init'),
  trLater('Saturday', 'init'),
];

const initials = [
  trLater('S as Sunday', 'init', { t_comment: 'only the first character shows, above a column of days' }),
  trLater('M as Monday', 'init'),
  trLater('T as Tuesday', 'init'),
  trLater('W as Wednesday', 'init'),
  trLater('T as Thursday', 'init'),
  trLater('F as Friday', 'init'),
  trLater('S as Saturday', 'init'),
];

/** From Sunday on, as they stand alone in a list. */
export const dayNames = (): string[] => days.map((name) => capitalized(name()));

/** One character for each day, from Sunday on: the heads of a date picker's columns. */
export const dayInitials = (): string[] =>
  // English has no table, so the name itself may be "M as Monday"
  initials.map((name) => [...name()][0] ?? '');

export const shortMonthNames = (): string[] => namesWithin('month', 'short').map(capitalized);

export const capitalized = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/** A month beside its day has another form in many languages: "prosinec 2026", but "27. prosince". */
export type NameKind = 'weekday' | 'month' | 'monthOfDay';

const known = new Map<string, string[]>();

/** The names as the language writes them within a text, most languages with a small letter. Days begin with Sunday. */
export function namesWithin(kind: NameKind, length: 'long' | 'short'): string[] {
  const language = currentLanguage().slice(0, 2); // a longer code may be one that the platform refuses, as "pt_BR"
  const key = `${language} ${kind} ${length}`;
  const names = known.get(key) ?? readNames(language, kind, length);
  known.set(key, names);
  return names;
}

function readNames(language: string, kind: NameKind, length: 'long' | 'short'): string[] {
  if (kind === 'weekday') {
    const format = new Intl.DateTimeFormat(language, { weekday: length, timeZone: 'UTC' });
    return days.map((_, day) => format.format(Date.UTC(2023, 0, 1 + day))); // a Sunday
  }
  const alone = new Intl.DateTimeFormat(language, { month: length, timeZone: 'UTC' });
  const besideDay = new Intl.DateTimeFormat(language, { month: length, day: 'numeric', timeZone: 'UTC' });
  return Array.from({ length: 12 }, (_, month) => {
    const date = Date.UTC(2023, month);
    const parts = besideDay.formatToParts(date);
    const at = parts.findIndex(({ type }) => type === 'month');
    const name = parts[at]?.value ?? '';
    // some languages write a number there
    if (kind === 'month' || /\d/.test(name)) return alone.format(date);
    const link = /\p{L}+/u.exec(parts[at - 1]?.value ?? '');
    return link ? `${link[0]}\u00A0${name}` : name; // "27 de diciembre"
  });
}
