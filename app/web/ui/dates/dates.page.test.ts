/*
 * Drives the date picker and the date and time fields in a real page, with real keys and clicks.
 * The clock stands at 10:30 on Thursday, 20 May 2027, and the years expected for short dates
 * follow from that. Every test starts in American English; those for German switch before they
 * build a component. What `show` mounts is destroyed after the test, so no open list or field is
 * left for the next one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setRegion } from '../../webmail/locale/region.ts';
import { uiClock } from '../../webmail/locale/uiTexts.ts';
import { Button } from '../buttons/Button.ts';
import type { Component } from '../Component.ts';
import { setEnvironment } from '../environment.ts';
import { Form } from '../fields/Form.ts';
import { DateField } from './DateField.ts';
import { DatePicker } from './DatePicker.ts';
import { DateTime } from './DateTime.ts';

const shown: Component[] = [];
const show = <T extends Component>(component: T): T => {
  shown.push(component);
  return component.mount(document.body);
};
function useLocale(langExtension: string): void {
  // Months count from 0, so 4 is May.
  setRegion({ settings: { langExtension }, look: 'newer', constants: {}, now: () => new Date(2027, 4, 20, 10, 30) });
  setEnvironment(uiClock());
}
beforeEach(() => useLocale('en-us'));
afterEach(() => {
  // `splice(0)` empties the shared list as it hands it over, so no component is destroyed twice.
  for (const component of shown.splice(0)) component.destroy();
});

const texts = ({ dateField, timeField }: DateTime) => [dateField.getRawValue(), timeField.getRawValue()];
/**
 * Hidden pickers stay out, because their rows can still be in the document.
 */
const times = () => [...document.querySelectorAll('.picker:not([hidden]) .choice')].map((row) => row.textContent);
/**
 * The array goes on filling after it is returned, so this has to be called before the steps whose
 * changes count.
 */
function changesOf(field: DateTime): (Date | null)[] {
  const values: (Date | null)[] = [];
  field.on('change', (_, value) => values.push(value));
  return values;
}

// The right arrow leads to Monday 1 February and the down arrow a week on to the 8th. A month
// after 31 January is cut to the 28th. End gives Saturday the 6th, as the American week begins on
// Sunday the 31st; Home gives Monday the 25th in the German one.
test.each([
  ['en-us', '{ArrowRight}{ArrowDown}', new Date(2027, 1, 8)],
  ['en-us', '{PageDown}', new Date(2027, 1, 28)],
  ['en-us', '{Shift>}{PageUp}{/Shift}', new Date(2026, 5, 10)], // stops at the earliest day
  ['en-us', '{End}', new Date(2027, 1, 6)],
  ['de', '{Home}', new Date(2027, 0, 25)],
])('%s: from Sunday 31 January, %s and Enter choose %s', async (locale, keys, expected) => {
  useLocale(locale);
  // Both dates have an hour, while the expected days are at midnight: the hour must neither be
  // passed on nor shut out the earliest day.
  const picker = show(new DatePicker({ value: new Date(2027, 0, 31, 15), minDate: new Date(2026, 5, 10, 12) }));
  const select = vi.fn();
  picker.on('select', select);
  picker.focus();
  await userEvent.keyboard(`${keys}{Enter}`);
  expect(select.mock.calls).toEqual([[picker, expected]]);
});

// A year left out depends on the distance from today: 1 February is more than a month past and
// moves to 2028, 1 May is not and stays in 2027. A typed year is kept as it is.
test.each([
  [{ value: new Date(2025, 5, 5) }, '6/19', '6/19/2025'], // not near 6 May, which is the first half of it
  [{ looksBack: true }, '6/19', '6/19/2026'],
  [{}, '2/1', '2/1/2028'], // what is planned
  [{}, '5/1', '5/1/2027'],
  [{}, '2/1/2027', '2/1/2027'],
])('on 20 May 2027, %j and %s give %s', async (config, keys, expected) => {
  const field = show(new DateField({ ...config, selectOnFocus: true }));
  // Gives Tab somewhere to go within the page, so that the field loses the focus.
  show(new Button({ text: 'Next' }));
  field.focus();
  await userEvent.keyboard(`${keys}{Tab}`);
  await expect.poll(() => field.getRawValue()).toBe(expected);
});

test('a month that has no room beside the buttons is written short', () => {
  const picker = show(new DatePicker({ value: new Date(2026, 8, 29) }));
  // Looked up anew after each width, as the title holds several spellings of which one is visible.
  const title = () => [...picker.el.querySelectorAll('.monthTitle span span')].find((text) => text.checkVisibility());
  picker.el.style.width = '400px';
  picker.update();
  expect(title()?.textContent).toBe('September 2026');
  picker.el.style.width = '180px';
  picker.update();
  expect(title()?.textContent).toBe('Sep 2026');
});

test('month and year are chosen without choosing a day, and cells get their classes by date', async () => {
  useLocale('de');
  const dateCls = (date: Date) => (date.getDate() === 4 ? 'marked' : '');
  const picker = show(new DatePicker({ value: new Date(2027, 0, 31), maxDate: new Date(2029, 1, 10), dateCls }));
  await page.getByTitle('Choose a month').click();
  await page.getByRole('option', { name: 'Feb' }).click();
  await page.getByRole('option', { name: '2029' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  // February turns 31 January into 28 February 2027, the year makes it 2029, and the latest day
  // cuts it to 10 February. The grid then begins on Monday 29 January, while the value is still
  // the old one.
  expect([picker.days[0], picker.getValue()]).toEqual([new Date(2029, 0, 29), new Date(2027, 0, 31)]);
  const marked = [...picker.el.querySelectorAll<HTMLElement>('.marked.oneNumber')];
  expect(marked.map((cell) => cell.ariaLabel)).toEqual(['04. Feb 2029', '04. Mar 2029']);
  for (const cell of marked) cell.click(); // the second lies beyond the latest day
  expect(picker.getValue()).toEqual(new Date(2029, 1, 4));
});

test('a picked day gets the default time, and a picked time the day of today', async () => {
  const field = show(new DateTime({ label: 'Start' }));
  const changes = changesOf(field);
  field.focus();
  await userEvent.keyboard('{ArrowDown}{ArrowRight}{Enter}');
  // Day and default time arrive together in a single change.
  expect([texts(field), changes]).toEqual([['5/21/2027', '9:00 AM'], [new Date(2027, 4, 21, 9)]]);

  field.setValue(null);
  field.timeField.expand();
  await page.getByRole('option', { name: '10:30 AM' }).click();
  expect(field.getValue()).toEqual(new Date(2027, 4, 20, 10, 30));
});

// The same "3/5" is 5 March in America, long past and so in 2028, but 3 May in Germany, less than
// a month ago and so still in 2027.
test.each([
  ['en-us', ['3/5/2028', '9:30 PM'], new Date(2028, 2, 5, 21, 30)],
  ['de', ['03.05.2027', '21:30'], new Date(2027, 4, 3, 21, 30)],
])('%s: a typed date and time are shown as they were understood', async (locale, expected, value) => {
  useLocale(locale);
  const field = show(new DateTime());
  const changes = changesOf(field);
  field.focus();
  await userEvent.keyboard('3/5{Tab}');
  // The typed day brings its default time first; only then is the time typed.
  await expect.poll(() => field.timeField.isEmpty()).toBe(false);
  await userEvent.keyboard('930 pm{Enter}');
  expect([texts(field), changes.at(-1)]).toEqual([expected, value]);
});

test('a tap on Save, whose click follows at once, finds a typed day with its default time', async () => {
  const field = show(new DateTime({ allowBlank: true }));
  const saved: (Date | null)[] = [];
  const save = show(new Button({ text: 'Save', run: () => saved.push(field.getValue()) }));
  field.focus();
  await userEvent.keyboard('3/5');
  // Nothing is awaited between focus and click, so the typed day has to be in the value by the
  // time `run` reads it.
  save.focus();
  save.el.querySelector('button')?.click();
  expect(saved).toEqual([new Date(2028, 2, 5, 9)]);
});

test.each([
  ['next friday', 'is not a valid date'],
  ['1/1/1601', 'after 1/2/1601'],
])('"%s" marks the field, stays in it and counts as a change', async (text, error) => {
  // Blank is allowed, so only the text itself can make the form invalid.
  const field = show(new DateTime({ allowBlank: true }));
  const form = new Form({ field });
  const changes = changesOf(field);
  field.focus();
  await userEvent.keyboard(`${text}{Tab}`);
  await expect.poll(() => field.dateField.getActiveErrors()[0]).toContain(error);
  // The value stays `null` and no change is fired; it is the form that notices the text, by
  // becoming dirty.
  expect([texts(field)[0], field.getValue(), changes]).toEqual([text, null, []]);
  expect([form.isDirty(), form.isValid()]).toEqual([true, false]);
  form.reset();
  expect([texts(field), form.isDirty(), form.isValid()]).toEqual([['', ''], false, true]);
});

test('code sets a value without a change event; a form sees one field with one baseline', () => {
  useLocale('de');
  const field = show(new DateTime());
  const form = new Form({ start: field });
  const changes = changesOf(field);
  const dirty: boolean[] = [];
  form.on('dirtychange', (_, isDirty) => dirty.push(isDirty));
  form.load({ start: new Date(2024, 2, 4, 17, 30, 59) });
  // Text set by code is read with the month first even under the German locale.
  field.setValue('12/24/2024 6:30 PM');
  expect(form.changes).toEqual({ start: new Date(2024, 11, 24, 18, 30) });
  // Equal to the loaded date but for its 59 seconds, which don't count, so the form is clean
  // again.
  field.setValue(new Date(2024, 2, 4, 17, 30).getTime());
  expect([dirty, changes]).toEqual([[true, false], []]);
});

test('the list of times keeps to its limits, can run past midnight, and leaves a time between its steps alone', async () => {
  const field = show(new DateTime({ value: new Date(2027, 0, 1, 22, 20), minTime: '22:30' }));
  const { timeField } = field;
  timeField.expand();
  // 10:20 PM is before the limit: the field has no value, though its text remains.
  expect([times(), field.getValue()]).toEqual([['10:30 PM', '11:00 PM', '11:30 PM'], null]);
  // No row is highlighted, because 10:20 PM is not in the list, so Enter only closes it.
  await userEvent.keyboard('{Enter}');
  expect([timeField.isExpanded, timeField.getRawValue()]).toEqual([false, '10:20 PM']);

  field.resetMin();
  timeField.setListStart(new Date(2027, 0, 1, 23, 15));
  await userEvent.keyboard('{ArrowDown}');
  expect([times().length, ...times().slice(0, 3)]).toEqual([48, '11:15 PM', '11:45 PM', '12:15 AM']);
  // The first arrow highlights the row nearest to 10:20 PM, which is 10:15, and the second goes on
  // to 10:45.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect(field.getValue()).toEqual(new Date(2027, 0, 1, 22, 45));
});
