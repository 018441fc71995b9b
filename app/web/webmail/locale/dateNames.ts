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

const months = [
  trLater('January', 'init'),
  trLater('February', 'init'),
  trLater('March', 'init'),
  trLater('April', 'init'),
  trLater('May', 'init'),
  trLater('June', 'init'),
  trLater('July', 'init'),
  trLater('August', 'init'),
  trLater('September', 'init'),
  trLater('October', 'init'),
  trLater('November', 'init'),
  trLater('December', 'init'),
];

/** From Sunday on. */
export const dayNames = (): string[] => days.map((name) => name());

/** The first three characters of the day names, from Sunday on. */
export const shortDayNames = (): string[] => dayNames().map(short);

/** One character for each day, from Sunday on: the heads of a date picker's columns. */
export const dayInitials = (): string[] =>
  // English has no table, so the name itself may be "M as Monday"
  initials.map((name) => [...name()][0] ?? '');

export const monthNames = (): string[] => months.map((name) => name());

/** The first three characters, or the language's own short form where two months would look the same. */
export function shortMonthNames(): string[] {
  const names = monthNames();
  const cut = names.map(short);
  return cut.map((name, month) =>
    cut.indexOf(name) === cut.lastIndexOf(name) ? name : ownShortForm(month, names[month] ?? ''),
  );
}

const short = (name: string): string => name.slice(0, 3);

function ownShortForm(month: number, name: string): string {
  // a longer code may be written in a way that the platform refuses, as "pt_BR"
  const form = new Intl.DateTimeFormat(currentLanguage().slice(0, 2), { month: 'short', timeZone: 'UTC' }).format(
    Date.UTC(2024, month),
  );
  const isCapital = name.charAt(0) !== name.charAt(0).toLowerCase();
  return isCapital ? form.charAt(0).toUpperCase() + form.slice(1) : form;
}
