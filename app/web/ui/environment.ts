import { setFaultSink } from './faults.ts';

/** The words of the framework itself, in the user's language. */
export interface UiTexts {
  ok: string;
  cancel: string;
  yes: string;
  no: string;
  close: string;
  clear: string;
  save: string;
  create: string;
  hideFolders: string;
  showFolders: string;
  more: string;
  loading: string;
  loadFailed: string;
  tryAgain: string;
  readMore: string;
  today: string;
  date: string;
  time: string;
  dayNames: readonly string[];
  dayInitials: readonly string[];
  shortMonthNames: readonly string[];
  nextMonth: string;
  previousMonth: string;
  chooseMonth: string;
  earlierYears: string;
  laterYears: string;
  firstPage: string;
  previousPage: string;
  nextPage: string;
  lastPage: string;
  sortAscending: string;
  sortDescending: string;
  columns: string;
  /** The messages of fields; `{0}` is the limit that was exceeded. */
  fields: {
    blank: string;
    invalid: string;
    minLength: string;
    maxLength: string;
    notANumber: string;
    minValue: string;
    maxValue: string;
    negative: string;
    invalidDate: string;
    minDate: string;
    maxDate: string;
    invalidTime: string;
    minTime: string;
    maxTime: string;
    mail: string;
    mailList: string;
  };
}

/** What the framework needs from the program around it, before the first component is made. */
export interface Environment {
  texts: UiTexts;
  look: 'newer' | 'older';
  isMac: boolean;
  isFirefox: boolean;
  isTouch: boolean;
  /** The page shows one thing, such as a message, and has no folders. */
  isInWindow: boolean;
  /** 0 is Sunday. */
  firstWeekday: number;
  /** The user's clock: what the wall shows in the zone that the user has chosen. */
  now(): Date;
  /** How the user writes a day and a time, in the letters of date patterns. */
  datePattern: string;
  timePattern: string;
  /** A month with its year, and a day in words. */
  monthPattern: string;
  longDatePattern: string;
  formatDate(date: Date, pattern: string): string;
  /** How text fields check an address, and a list of addresses. */
  fieldChecks: Readonly<Record<'shortMail' | 'shortMailList', (text: string) => boolean>>;
  /** Keeps what the user has arranged, such as the width of a column, under a name; lost with the page by default. */
  viewState: { get(name: string): unknown; set(name: string, value: unknown): void };
  /** Where exceptions of handlers go; missing: the page's own error report. */
  unhandledException?(error: unknown): void;
  /** Called for every click in the page. */
  documentClicked?(event: MouseEvent): void;
  /** May show a menu of its own in place of the browser's, by answering true. */
  replaceNativeContextMenu?(event: MouseEvent): boolean;
}

const english: UiTexts = {
  ok: 'OK',
  cancel: 'Cancel',
  yes: 'Yes',
  no: 'No',
  close: 'Close',
  clear: 'Clear',
  save: 'Save',
  create: 'Create',
  hideFolders: 'Hide folders',
  showFolders: 'Show folders',
  more: 'More',
  loading: 'Loading…',
  loadFailed: 'The list could not be loaded.',
  tryAgain: 'Try again',
  readMore: 'Read more',
  today: 'Today',
  date: 'Date',
  time: 'Time',
  dayNames: ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'],
  dayInitials: ['S', 'M', 'T', 'W', 'T', 'F', 'S'],
  shortMonthNames: ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'],
  nextMonth: 'Next month',
  previousMonth: 'Previous month',
  chooseMonth: 'Choose a month',
  earlierYears: 'Earlier years',
  laterYears: 'Later years',
  firstPage: 'First page',
  previousPage: 'Previous page',
  nextPage: 'Next page',
  lastPage: 'Last page',
  sortAscending: 'Sort ascending',
  sortDescending: 'Sort descending',
  columns: 'Columns',
  fields: {
    blank: 'This field is required',
    invalid: 'The value in this field is invalid',
    minLength: 'The minimum length for this field is {0}',
    maxLength: 'The maximum length for this field is {0}',
    notANumber: '{0} is not a valid number',
    minValue: 'The minimum value for this field is {0}',
    maxValue: 'The maximum value for this field is {0}',
    negative: 'The value cannot be negative',
    invalidDate: '{0} is not a valid date',
    minDate: 'The date in this field must be equal to or after {0}',
    maxDate: 'The date in this field must be equal to or before {0}',
    invalidTime: 'Time is not valid',
    minTime: 'The time in this field must be equal to or after {0}',
    maxTime: 'The time in this field must be equal to or before {0}',
    mail: 'This is no e-mail address',
    mailList: 'This is no list of e-mail addresses',
  },
};

export const environment: Environment = {
  texts: english,
  look: 'newer',
  isMac: typeof navigator !== 'undefined' && /Mac|iPhone|iPad/.test(navigator.platform),
  isFirefox: typeof CSS !== 'undefined' && CSS.supports('-moz-appearance: none'), // no other browser knows it
  isTouch: false,
  isInWindow: false,
  firstWeekday: 0,
  now: () => new Date(),
  datePattern: 'm/d/Y',
  timePattern: 'g:i A',
  monthPattern: 'F Y',
  longDatePattern: 'F j, Y',
  // patterns are the client's business: until it hands in its own, dates are written in one form only
  formatDate: (date) => date.toLocaleDateString('en-US'),
  fieldChecks: { shortMail: (text) => text.includes('@'), shortMailList: (text) => text.includes('@') },
  viewState: new Map<string, unknown>(),
};

export function setEnvironment(next: Partial<Environment>): void {
  Object.assign(environment, next);
  setFaultSink(environment.unhandledException);
}
