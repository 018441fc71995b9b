import { currentLanguage } from './namespace.ts';

export type Look = 'newer' | 'older';

/** The user's settings of this kind, named as they are stored below `webmail.`; empty ones follow the language. */
export interface RegionalSettings {
  langExtension?: string | null;
  dateFormat?: string | null;
  timeFormat?: string | null;
  firstWeekDay?: number | null;
  timeZone?: string | null;
}

/** The patterns that have a name, in the letters of `formatDate`. */
export type DatePatterns = Record<
  | 'iso'
  | 'time'
  | 'date'
  | 'dayHeader'
  | 'dayHeaderYear'
  | 'weekHeader'
  | 'weekDayHeader'
  | 'dateAndTime'
  | 'multiDay'
  | 'timeBar'
  | 'dateTimeFullMonth'
  | 'dateFullMonth'
  | 'dateFullMonthYear',
  string
>;

interface LocalePatterns {
  date: string;
  /** Day and month beside a day's name. */
  short: string;
  fullMonth: string;
  fullMonthYear: string;
}

const row = (date: string, short: string, fullMonth: string, fullMonthYear: string): LocalePatterns => ({
  date,
  short,
  fullMonth,
  fullMonthYear,
});

const locales: Record<string, LocalePatterns> = {
  cs: row('j.n.Y', 'j.n.', 'j. F', 'j. F Y'),
  de: row('d.m.Y', 'j.n.', 'j. F', 'j. F Y'),
  'en-us': row('n/j/Y', 'n/j', 'F d', 'F d, Y'),
  'en-gb': row('d/m/Y', 'j/n', 'd F', 'd F Y'),
  es: row('d/m/Y', 'j/n', 'd F', 'd F Y'),
  fr: row('d/m/Y', 'j/n', 'j F', 'j F Y'),
  hr: row('j.n.Y', 'j.n.', 'j. F', 'j. F Y'),
  hu: row('Y.m.d', 'n-j', 'F j.', 'Y. F j.'),
  it: row('d/m/Y', 'j/n', 'j F', 'j F Y'),
  ja: row('Y/m/d', 'n-j', 'n月j日', 'Y年n月j日'),
  nl: row('j-n-Y', 'j-n', 'j F', 'j F Y'),
  pl: row('Y-m-d', 'j.n.', 'j F', 'j F Y'),
  pt: row('d/m/Y', 'j/n', 'j F', 'j F Y'),
  ru: row('d.m.Y', 'j.n.', 'j F', 'j F Y г.'),
  sk: row('j.n.Y', 'j.n.', 'j. F', 'j. F Y'),
  sv: row('Y-m-d', 'j.n.', 'j F', 'j F Y'),
  zh: row('Y/n/j', 'n-j', 'n月j日', 'Y年n月j日'),
};
const anyOther = row('n/j/Y', 'n/j', 'F d', 'F d, Y');

const has12Hours = (code: string) => code === 'en-us' || code === 'en-gb';
/** Each part is followed by its own character, and the day's name comes last: "2026年12月26日 土曜日". */
const hasUnits = (code: string) => code === 'ja' || code === 'zh';

/** The date and time formats of each locale, and the user's choice of locales. */
export class LocalesProvider {
  readonly #timeLocale: string;
  readonly #dateLocale: string;
  readonly #firstWeekDay: 0 | 1;
  readonly #look: Look;

  /** `detected`: the server's guess, for users who have chosen none. */
  constructor(settings: RegionalSettings, detected: string, look: Look) {
    this.#look = look;
    let language = settings.langExtension;
    let firstWeekDay = settings.firstWeekDay;
    if (!language || language === 'default') {
      language = detected;
      if (detected === 'en-us') firstWeekDay = 0;
    }
    this.#firstWeekDay =
      firstWeekDay === 0 || firstWeekDay === 1 ? firstWeekDay : this.getFirstWeekDayForLocales(language);
    this.#timeLocale = settings.timeFormat || language;
    this.#dateLocale = settings.dateFormat || language;
  }

  /** 0 is Sunday, 1 is Monday. */
  getFirstWeekDay(): 0 | 1 {
    return this.#firstWeekDay;
  }

  is24hTimeFormat(): boolean {
    return !has12Hours(this.#timeLocale);
  }

  getDatePatternsForLocales(): DatePatterns {
    const date = this.#dateLocale;
    const time = this.#timeLocale;
    return {
      iso: 'Ymd\\THisO',
      time: this.getTimeFormat(time),
      date: this.getDateFormat(date),
      dayHeader: this.getDayHeaderFormat(date),
      dayHeaderYear: this.getDayHeaderYearFormat(date),
      weekHeader: this.getWeekHeaderFormat(date),
      weekDayHeader: this.getWeekDayHeaderFormat(),
      dateAndTime: this.getDateAndTimeFormat(date, time),
      multiDay: this.getMultiDayFormat(date, time),
      timeBar: this.getTimeBarFormat(time),
      dateTimeFullMonth: this.getDateTimeFullMonthFormat(date),
      dateFullMonth: this.getDateFullMonthFormat(date),
      dateFullMonthYear: this.getDateFullMonthYearFormat(date),
    };
  }

  /** A pattern as people read it in messages and empty fields: "D.M.YYYY", in German "T.M.JJJJ". */
  getHumanReadablePattern(pattern: string): string {
    const [year, month, day] = dateInitials();
    const [hour, minute] = timeLetters[currentLanguage().slice(0, 2)] ?? 'HM';
    const words: Record<string, string> = {
      Y: year.repeat(4),
      d: day + day,
      j: day,
      m: month + month,
      n: month,
      h: hour + hour,
      H: hour + hour,
      g: hour,
      G: hour,
      i: minute + minute,
      A: 'AM',
    };
    return pattern.replace(/[a-z]/gi, (letter) => words[letter] ?? letter).trim();
  }

  getFirstWeekDayForLocales(code: string): 0 | 1 {
    return code === 'en-us' ? 0 : 1;
  }

  getTimeFormat(code: string): string {
    return has12Hours(code) ? 'g:i A' : 'G:i';
  }

  getTimeBarFormat(code: string): string {
    return has12Hours(code) ? 'g A' : 'G:i';
  }

  getDateFormat(code: string): string {
    return patternsOf(code).date;
  }

  getDateAndTimeFormat(date: string, time = date): string {
    return `${this.getDateFormat(date)} ${this.getTimeFormat(time)}`;
  }

  getMultiDayFormat(date: string, time = date): string {
    return `l ${patternsOf(date).short} ${this.getTimeFormat(time)}`;
  }

  getWeekHeaderFormat(code: string): string {
    if (hasUnits(code)) return 'Y年n月';
    return code === 'hu' ? 'Y. F' : 'F Y';
  }

  /** In the newer look it holds markup: a header formats `D` and `j` in a template of its own. */
  getWeekDayHeaderFormat(): string {
    return this.#look === 'newer' ? 'D<br><p>j</p>' : 'j l';
  }

  getDayHeaderFormat(code: string): string {
    return this.#withDayName(code, this.getDateFullMonthFormat(code));
  }

  getDayHeaderYearFormat(code: string): string {
    return this.#withDayName(code, this.getDateFullMonthYearFormat(code));
  }

  /** The whole date with the full names of day and month, in both looks. */
  getLongDayFormat(code = this.#dateLocale): string {
    const date = this.#resolveZeroPrefixing(patternsOf(code).fullMonthYear);
    return hasUnits(code) ? `${date} l` : `l ${date}`;
  }

  getDateTimeFullMonthFormat(code: string): string {
    return `${this.getDateFullMonthFormat(code)} ${this.getTimeFormat(code)}`;
  }

  getDateFullMonthFormat(code: string): string {
    const patterns = patternsOf(code);
    // an unknown locale keeps the month's full name in both looks
    return this.#resolveZeroPrefixing(patterns === anyOther ? patterns.fullMonth : this.#month(patterns.fullMonth));
  }

  getDateFullMonthYearFormat(code = this.#dateLocale): string {
    return this.#resolveZeroPrefixing(this.#month(patternsOf(code).fullMonthYear));
  }

  /** Days carry a leading zero everywhere or nowhere, as in the user's numeric dates. */
  #resolveZeroPrefixing(pattern: string): string {
    if (pattern.includes('日')) return pattern; // a written-out date has no leading zeros there
    const numeric = this.getDateFormat(this.#dateLocale);
    if (numeric.includes('d')) return pattern.replace('j', 'd');
    return numeric.includes('j') ? pattern.replace('d', 'j') : pattern;
  }

  #withDayName(code: string, date: string): string {
    const isNewer = this.#look === 'newer';
    if (hasUnits(code)) return `${date} ${isNewer ? 'D' : 'l'}`;
    return (isNewer ? 'D ' : 'l, ') + date;
  }

  #month(pattern: string): string {
    return this.#look === 'newer' ? pattern.replace('F', 'M') : pattern;
  }
}

/** Of hour and minute, where people don't write "HH:MM". Their initials won't do: Germans write that too. */
const timeLetters: Record<string, string> = { hu: 'ÓP', nl: 'UM', pl: 'GM', ru: 'ЧМ', sv: 'TM' };

/** The initials of "year", "month" and "day" in the language of the texts. */
function dateInitials(): [string, string, string] {
  const language = currentLanguage().slice(0, 2);
  if (hasUnits(language)) return ['Y', 'M', 'D']; // as people write it there
  const names = new Intl.DisplayNames(language, { type: 'dateTimeField' });
  const initial = (field: string) => names.of(field)?.charAt(0).toUpperCase() ?? '';
  return [initial('year'), initial('month'), initial('day')];
}

function patternsOf(code: string): LocalePatterns {
  return (Object.hasOwn(locales, code) && locales[code]) || anyOther;
}
