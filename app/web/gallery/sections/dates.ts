/*
 * Shows date and time fields and a calendar in the locale named by the page's address. The locale
 * is read and applied while the module loads, before the first field is built, and the links at
 * the end lead to the same address with another locale. The fields live at module level, so
 * `opens` acts on the very instances that `show` places.
 */
import { Container } from '../../ui/Container.ts';
import { DateField } from '../../ui/dates/DateField.ts';
import { DatePicker } from '../../ui/dates/DatePicker.ts';
import { DateTime } from '../../ui/dates/DateTime.ts';
import { addDays } from '../../ui/dates/days.ts';
import { setEnvironment } from '../../ui/environment.ts';
import { child, html } from '../../ui/render.ts';
import { setRegion } from '../../webmail/locale/region.ts';
import { uiClock } from '../../webmail/locale/uiTexts.ts';

export const title = 'Dates and times';
export const order = 62;

const LOCALES = { 'en-us': 'month first', de: 'day first' };
const address = new URL(location.href);
/**
 * 'en-us' stands in when the parameter is missing; any value that is there is passed on without a
 * look at `LOCALES`.
 */
const locale = address.searchParams.get('locale') ?? 'en-us';
setRegion({ settings: { langExtension: locale }, look: 'newer', constants: {}, now: () => new Date() });
setEnvironment(uiClock());

const now = new Date();
// Fixes the time at 14:30 today before the fields get the date; on the 10th, `end` holds the 12th
// and accepts nothing before the 10th.
now.setHours(14, 30);
const start = new DateTime({ label: 'Start', value: now });
const end = new DateTime({ label: 'End', value: addDays(now, 2), minDate: now });
const wrong = new DateField({ label: 'Birthday' });
// No date can stand for this text, so it goes straight into the input, and `validate` has to come
// after it.
wrong.input.value = 'in spring';
wrong.validate();

export const opens = {
  calendar: () => end.dateField.expand(),
  times: () => start.timeField.expand(),
  // Clicks the first month title in the document and does nothing if there is none.
  months: () => document.querySelector<HTMLElement>('.monthTitle')?.click(),
};

const fields = [
  start,
  end,
  new DateTime({ label: 'Reminder', allowBlank: true, dateEmptyText: 'Date', timeEmptyText: 'Time' }),
  new DateTime({ label: 'Picked only', value: now, editable: false }),
  new DateTime({ label: 'Disabled', value: now, disabled: true }),
  wrong,
];

/**
 * Changes the shared `address` but returns a string, so links made earlier keep their locale.
 * Other parameters stay: `?a=1` with 'de' becomes `?a=1&locale=de`.
 */
function addressWith(code: string): string {
  address.searchParams.set('locale', code);
  return address.href;
}

export const show = () => html`
  <div class="gallery-panel" style="display: flex; flex-wrap: wrap; gap: 40px; align-items: start">
    ${child(new Container({ layout: 'fields', width: 420, items: fields }))}
    ${child(new DatePicker({ width: 260, value: addDays(now, 2) }))}
    <p>${Object.entries(LOCALES).map(([code, name]) => html`<a href=${addressWith(code)}>${name}</a><br />`)}</p>
  </div>`;
