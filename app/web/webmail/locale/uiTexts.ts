/*
 * Gathers the translated words and the regional habits that the component framework needs into
 * plain objects. The values are worked out when `uiTexts` and `uiClock` are called, from the
 * region that `region()` gives at that moment, so an object that was fetched earlier keeps its old
 * language and patterns. Words and clock are fetched separately, while the checks for address
 * fields are a constant that is there from the import on.
 */
import { dayInitials, dayNames, shortMonthNames } from './dateNames.ts';
import { formatDate } from './formatDate.ts';
import { isShortMail, isShortMailList } from './mailCheck.ts';
import { region } from './region.ts';
import { tr } from './translate.ts';

/** The words of the component framework, which translates nothing itself. Call it after `setRegion`. */
export function uiTexts() {
  // Needed for one message alone, `invalidDate`, which shows the user's date pattern in a readable
  // form.
  const { locales, patterns } = region();
  // Two kinds of placeholders meet here. `%1` is filled at once through `t_args`, since the date
  // pattern is the same for each field. `{0}` gets no argument, because the limit or the wrong
  // input differs from field to field; it has to survive translation so that it can be filled when
  // the message is shown.
  return {
    ok: tr('OK', 'common'),
    cancel: tr('Cancel', 'common'),
    yes: tr('Yes', 'common'),
    no: tr('No', 'common'),
    clear: tr('Clear', 'common', { t_comment: 'a verb: empty the field' }),
    close: tr('Close', 'common'),
    save: tr('Save', 'common'),
    create: tr('Create', 'common'),
    hideFolders: tr('Hide folders', 'common'),
    showFolders: tr('Show folders', 'common'),
    more: tr('More', 'common', { t_comment: 'button that opens a menu with further commands' }),
    loading: tr('Loading…', 'loadingMask'),
    loadFailed: tr('The list could not be loaded.', 'common'),
    tryAgain: tr('Try again', 'common'),
    readMore: tr('Read more', 'expanddisplayfield'),
    today: tr('Today', 'calendar'),
    date: tr('Date', 'common'),
    time: tr('Time', 'common', { t_comment: 'a noun: the time of day' }),
    dayNames: dayNames(),
    dayInitials: dayInitials(),
    shortMonthNames: shortMonthNames(),
    nextMonth: tr('Next month', 'calendar'),
    previousMonth: tr('Previous month', 'calendar'),
    chooseMonth: tr('Choose a month', 'calendar'),
    earlierYears: tr('Earlier years', 'calendar'),
    laterYears: tr('Later years', 'calendar'),
    firstPage: tr('First page', 'common'),
    previousPage: tr('Previous page', 'common'),
    nextPage: tr('Next page', 'common'),
    lastPage: tr('Last page', 'common'),
    sortAscending: tr('Sort ascending', 'common'),
    sortDescending: tr('Sort descending', 'common'),
    columns: tr('Columns', 'common', { t_comment: 'of a table: which ones show' }),
    fields: {
      blank: tr('This field is required', 'init'),
      invalid: tr('The value in this field is invalid', 'init'),
      minLength: tr('The minimum length for this field is {0}', 'init'),
      maxLength: tr('The maximum length for this field is {0}', 'init'),
      notANumber: tr('{0} is not a valid number', 'init'),
      minValue: tr('The minimum value for this field is {0}', 'init'),
      maxValue: tr('The maximum value for this field is {0}', 'init'),
      negative: tr('The value cannot be negative', 'init'),
      invalidDate: tr('The date is not valid - it must follow in the format %1', 'init', {
        t_args: [locales.getHumanReadablePattern(patterns.date)],
      }),
      minDate: tr('The date in this field must be after {0}', 'init'),
      maxDate: tr('The date in this field must be before {0}', 'init'),
      invalidTime: tr('Time is not valid', 'init'),
      minTime: tr('The time in this field must be equal to or after {0}', 'init'),
      maxTime: tr('The time in this field must be equal to or before {0}', 'init'),
      mail: tr('Not a valid email address. Must follow the pattern "name@domainName".', 'calendar'),
      mailList: tr(
        'Please enter one or more email addresses in the format "name@domainName". Email addresses must be separated by commas or semicolons.',
        'calendar',
      ),
    },
  };
}

/** The user's clock and calendar, as date fields need them. */
export function uiClock() {
  // Some names change on the way: the heading of a month uses the pattern `weekHeader`, and the
  // long date uses `dateFullMonthYear`. `formatDate` is handed over as a function and isn't called
  // here.
  const { locales, patterns, now } = region();
  return {
    now,
    firstWeekday: locales.getFirstWeekDay(),
    datePattern: patterns.date,
    timePattern: patterns.time,
    monthPattern: patterns.weekHeader,
    longDatePattern: patterns.dateFullMonthYear,
    formatDate,
  };
}

/** What fields of addresses accept; their messages are `fields.mail` and `fields.mailList`. */
export const fieldChecks = { shortMail: isShortMail, shortMailList: isShortMailList };
