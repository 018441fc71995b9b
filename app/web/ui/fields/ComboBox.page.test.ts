/*
 * Drives `ComboBox` with real pointer and key input and compares its value, shown text, marked row
 * and open state after each way of picking, typing or leaving. Components are mounted through
 * `show`, which also notes them for the clean-up after the test. `lines` and `marked` search the
 * whole document and not one field, so a test should have only one picker open at a time.
 * `redrawn` is awaited where the list follows typing or closing with a delay.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Button } from '../buttons/Button.ts';
import type { Component } from '../Component.ts';
import { Container } from '../Container.ts';
import { redrawn } from '../testWaits.ts';
import { ComboBox, type ComboBoxConfig } from './ComboBox.ts';
import { Form } from './Form.ts';
import { collapsePickers } from './openPickers.ts';

const shown: Component[] = [];
const show = <T extends Component>(component: T): T => {
  // Noted before it is mounted, so that a component whose mounting throws is destroyed too.
  shown.push(component);
  return component.mount(document.body);
};
// Real timers come back first, so that neither the clean-up nor the next test runs on stopped
// ones. `splice(0)` empties the list while handing it out, so no component is destroyed twice. The
// last check fails if a picker outlives its field.
afterEach(() => {
  vi.useRealTimers();
  for (const component of shown.splice(0)) component.destroy();
  expect(document.querySelector('.picker')).toBeNull();
});

type Unit = 1 | 1024 | 1048576;
/**
 * `as const` keeps the values as the literals 1, 1024 and 1048576; as plain numbers they wouldn't
 * fit `Unit`.
 */
const units = [
  { value: 1, text: 'B' },
  { value: 1024, text: 'kB' },
  { value: 1048576, text: 'MB' },
] as const;
const cities = ['Aalborg', 'Aarhus', 'Berlin', 'Bern'].map((name) => ({ value: name, text: name }));
const lines = () => [...document.querySelectorAll('.picker .choice')].map((row) => row.textContent?.trim());
const marked = () => document.querySelector('.picker .selected')?.textContent?.trim();
/**
 * The test's own settings are spread last and so win over these.
 */
const typed = (config: Partial<ComboBoxConfig<string>> = {}) =>
  show(new ComboBox<string>({ value: '', typing: 'free', choices: cities, queryDelay: 0, ...config }));

test('a value is picked by pointer and by keys, and the form has it in its own type', async () => {
  const unit = new ComboBox<Unit>({ value: 1024, choices: units });
  const form = new Form({ unit });
  show(new Container({ items: [unit] }));
  const picked: string[] = [];
  unit.on('select', (_, choice) => picked.push(choice.text));
  expect(unit.input.value).toBe('kB');
  await userEvent.click(unit.input);
  expect([lines(), marked(), unit.input.getAttribute('aria-expanded')]).toEqual([['B', 'kB', 'MB'], 'kB', 'true']);
  expect(document.activeElement).toBe(unit.input);
  await userEvent.click(document.querySelectorAll('.picker .choice')[2]);
  expect([unit.getValue(), unit.input.value, unit.isExpanded, form.changes]).toEqual([
    1048576,
    'MB',
    false,
    { unit: 1048576 },
  ]);
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{Enter}');
  expect(unit.getValue()).toBe(1024);
  await userEvent.keyboard('{ArrowDown}{Enter}'); // the chosen one counts too
  // The list is closed, so the letter picks `B` at once and `select` fires for it as well.
  await userEvent.keyboard('b');
  expect([picked, unit.getValue()]).toEqual([['MB', 'kB', 'kB', 'B'], 1]);
  unit.collapse();
  unit.setValue(null); // nothing: as it was made
  unit.expand();
  // `setValue(null)` has brought back 1024, as no choice has the value null. The arrow therefore
  // goes from `kB` to `MB`, and the space picks the marked row.
  await userEvent.keyboard('{ArrowDown} ');
  expect([unit.getValue(), unit.isExpanded]).toEqual([1048576, false]);
});

// The words match after a slash, after an underscore or merely at the end of a name, and a typed
// space finds an underscore. That space must reach the type-ahead before `usesKey` takes it as a
// pick of the marked row.
test.each([
  ['Paris', 'Europe/Paris'],
  ['Amsterdam', 'Europe/Amsterdam'],
  ['new york', 'America/New_York'],
  ['dakota', 'America/North_Dakota/New_Salem'],
  ['wich', 'Africa/Norwich'],
  ['Adelaide', 'UTC'], // isn't offered, so the value stays
])('with the list open, "%s" and Enter choose %s', async (word, chosen) => {
  const zones = ['Africa/Norwich', 'America/Adak', 'America/New_York', 'America/North_Dakota/New_Salem'];
  zones.push('Europe/Amsterdam', 'Europe/Paris', 'Pacific/Apia', 'UTC', 'Zulu');
  const field = show(new ComboBox({ value: 'UTC', choices: zones.map((zone) => ({ value: zone, text: zone })) }));
  await userEvent.click(field.input);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }); // a pause would begin a new word
  await userEvent.keyboard(`${word}{Enter}`);
  expect(field.getValue()).toBe(chosen);
});

// In the last case `sea` has already made `Deep sea` the value. The `l` then matches nothing, so
// `#follow` picks the entry from before the word and opens the list with nothing marked, and Enter
// confirms nothing.
test.each([
  ['Monthly report', 'Does not repeat'], // typed on after a choice
  ['har', 'Sites/Harbour'],
  ['sea{Enter}', 'Deep sea'], // "s" alone has led to another one
  ['seal{Enter}', 'Does not repeat'],
])('with the list closed, "%s" leads to %s', async (word, chosen) => {
  const choices = ['Does not repeat', 'Repeat monthly', 'Sites/Harbour', 'Deep sea'].map((text) => ({
    value: text,
    text,
  }));
  const field = show(new ComboBox({ value: 'Does not repeat', choices }));
  field.focus();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }); // a pause would begin a new word
  await userEvent.keyboard(word);
  expect(field.getValue()).toBe(chosen);
});

test.each([
  ['Tab', () => userEvent.keyboard('{Tab}'), 'Bern'],
  ['a press elsewhere', () => userEvent.click(document.querySelector('.webmailButton button') as Element), 'Bern'],
  ['Esc', () => userEvent.keyboard('{Escape}'), 'Berlin'],
])('%s finds the row that letters have marked, whatever the pointer has crossed since', async (_, leave, chosen) => {
  show(new Button({ text: 'Save' }));
  const field = show(new ComboBox<string>({ value: 'Berlin', choices: cities }));
  await userEvent.click(field.input);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }); // a pause would begin a new word
  await userEvent.keyboard('bern');
  // New choices make new rows, so `#refill` must find the marked one again by its value and
  // restore `movedBy`. If `movedBy` were lost, a press elsewhere would no longer take `Bern`.
  field.setChoices([...cities]); // late, from the server
  for (const row of document.querySelectorAll('.picker .choice')) await userEvent.hover(row);
  expect(marked()).toBe('Bern');
  await leave();
  expect([field.getValue(), field.isExpanded]).toEqual([chosen, false]);
});

// Both ways must end the typed word. If `bern` lived on, Backspace would shorten it to `ber`,
// which fits `Berlin` too, and the value could change.
test.each([
  ['a pick', () => userEvent.click(document.querySelectorAll('.picker .choice')[3])],
  ['leaving the field', () => (document.activeElement as HTMLElement).blur()],
])('after %s Backspace takes no letter from the word before', async (_, end) => {
  const field = show(new ComboBox<string>({ value: 'Berlin', choices: cities }));
  field.focus();
  await userEvent.keyboard('bern');
  field.expand();
  await end();
  field.focus();
  await userEvent.keyboard('{Backspace}{Backspace}{Backspace}{Backspace}');
  expect(field.getValue()).toBe('Bern');
});

test('after a name that is not offered the earlier value is back, also one that is offered no longer', async () => {
  const field = show(new ComboBox<string>({ value: 'Bergen', choices: cities }));
  const picked: string[] = [];
  field.on('select', (_, { value }) => picked.push(value));
  field.focus();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }); // a pause would begin a new word
  // `b` picks `Berlin`. `bex` fits nothing, so the row that `#present` made up for `Bergen` is
  // picked again, which is the second `select`. The list is then open with nothing marked, and
  // Enter leaves it so.
  await userEvent.keyboard('bex{Enter}');
  expect([field.getValue(), field.isExpanded, marked(), picked]).toEqual([
    'Bergen',
    true,
    undefined,
    ['Berlin', 'Bergen'],
  ]);
  await userEvent.keyboard('{Backspace}{Backspace}{Backspace}{Enter}');
  expect([field.getValue(), field.isExpanded]).toEqual(['Bergen', false]);
});

test('Enter and Esc serve the open list before the dialog around it', async () => {
  const [ok, cancel] = [new Button({ text: 'OK', isDefault: true }), new Button({ text: 'No', isCancel: true })];
  const field = new ComboBox({ value: 1, choices: units });
  show(new Container({ items: [field, ok, cancel], handleKeys: true }));
  const pressed: string[] = [];
  for (const button of [ok, cancel]) button.on('click', () => pressed.push(button.text));
  field.focus();
  // The first arrow opens the list and Escape closes it; the next one opens it again, the third
  // moves from `B` to `kB`, and Enter picks 1024. Neither key may reach the buttons until the list
  // is closed.
  await userEvent.keyboard('{ArrowDown}{Escape}{ArrowDown}{ArrowDown}{Enter}');
  expect([pressed, field.isExpanded, field.getValue()]).toEqual([[], false, 1024]);
  await userEvent.keyboard('{Escape}{Enter}');
  expect(pressed).toEqual(['No', 'OK']);
});

test('Enter closes a list in which nothing is marked, and only then means the dialog', async () => {
  const ok = new Button({ text: 'Send', isDefault: true });
  const field = new ComboBox<string>({ value: '', typing: 'free', choices: cities });
  show(new Container({ items: [field, ok], handleKeys: true }));
  let sent = 0;
  ok.on('click', () => sent++);
  // The trigger lists everything, and the empty value belongs to no row. An editable field then
  // marks none, so the first Enter has nothing to pick.
  await userEvent.click(field.el.querySelector('.fieldTrigger') as Element);
  await userEvent.keyboard('{Enter}');
  expect([field.isExpanded, field.getValue(), sent]).toEqual([false, '', 0]);
  await userEvent.keyboard('{Enter}');
  expect(sent).toBe(1);
});

test('typing lists what begins so; Tab takes only a row to which the user has moved, Enter also the first', async () => {
  const field = typed();
  await userEvent.type(field.input, 'b');
  await redrawn();
  expect([lines(), marked(), field.getValue()]).toEqual([['Berlin', 'Bern'], 'Berlin', 'b']);
  // `Berlin` is marked only for being the first match, not because the user moved there, so Tab
  // keeps the typed `b`.
  await userEvent.keyboard('{Tab}');
  expect([field.getValue(), field.isExpanded]).toEqual(['b', false]);
  await userEvent.type(field.input, 'e');
  await redrawn();
  await userEvent.keyboard('{Escape}{ArrowDown}');
  expect(lines()).toEqual(['Berlin', 'Bern']);
  await userEvent.keyboard('{ArrowDown}{Tab}');
  expect([field.getValue(), field.isExpanded]).toEqual(['Bern', false]);
  await userEvent.fill(field.input, 'b');
  await redrawn();
  await userEvent.keyboard('{Enter}');
  expect(field.getValue()).toBe('Berlin');
  // No city begins so: the list closes, and with free typing the text itself is the value.
  await userEvent.fill(field.input, 'Bremen');
  await redrawn();
  expect([field.isExpanded, field.getValue()]).toEqual([false, 'Bremen']);
  await userEvent.fill(field.input, '');
  await redrawn();
  expect(field.isExpanded).toBe(false);
  field.expand();
  expect(lines()).toHaveLength(4);
});

test('where only choices count, half a word is taken back', async () => {
  const field = typed({ typing: 'choices', value: 'Bern' });
  // `parse` needs the whole text of a choice, in upper or lower case. `Aarh` is none, so the value
  // stays `Bern`, while `aarhus` gives `Aarhus`.
  await userEvent.fill(field.input, 'Aarh');
  expect(field.getValue()).toBe('Bern');
  await userEvent.fill(field.input, 'aarhus');
  expect(field.getValue()).toBe('Aarhus');
  await userEvent.fill(field.input, 'Aa');
  field.input.blur();
  await redrawn();
  expect(field.input.value).toBe('Aarhus');
});

test('others may change what is looked for, or refuse', async () => {
  const field = typed({ minChars: 0 });
  // The listener changes the query object itself, so the list is filtered by `aal` although `x`
  // was typed.
  const off = field.on('beforequery', (_, query) => {
    query.text = 'aal';
  });
  await userEvent.type(field.input, 'x');
  await redrawn();
  expect(lines()).toEqual(['Aalborg']);
  off();
  field.collapse();
  field.on('beforequery', () => false);
  field.expand();
  expect(field.isExpanded).toBe(false);
});

test('a value outlives its choice, and filters outlive new choices', () => {
  const field = show(new ComboBox({ value: 1, choices: units }));
  // The filter limits what is offered, but the shown text is looked up among all choices, so `B`
  // stays. Later `Bytes` is shown although the filter leaves no row to offer.
  field.setFilter((choice) => choice.value > 1);
  expect([field.choices.length, field.input.value]).toEqual([2, 'B']);
  field.setChoices(units.slice(1));
  expect([field.getValue(), field.input.value]).toEqual([1, 'B']);
  field.setChoices([{ value: 1, text: 'Bytes' }]);
  expect([field.choices.length, field.input.value]).toEqual([0, 'Bytes']);
});

test('the list goes with a press elsewhere, with what holds the field, and when another screen comes up', async () => {
  const elsewhere = show(new Button({ text: 'Elsewhere' }));
  const field = new ComboBox({ value: 1, choices: units });
  const outer = show(new Container({ items: [field] }));
  // Read-only must come last, since nothing in the loop takes it back and `expand` no longer opens
  // the list afterwards. `outer.show()` undoes the hiding of the second way.
  const ways = [
    () => userEvent.click(elsewhere.el),
    () => outer.hide(),
    collapsePickers,
    () => field.setReadOnly(true),
  ];
  for (const close of ways) {
    outer.show();
    field.expand();
    expect(field.isExpanded).toBe(true);
    await close();
    await redrawn();
    expect([field.isExpanded, document.querySelector('.picker:not([hidden])')]).toEqual([false, null]);
  }
  field.expand();
  expect(field.isExpanded).toBe(false);
});
