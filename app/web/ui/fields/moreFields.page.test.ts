/*
 * Runs fields in a real page and checks what a user or the owning code would notice: values,
 * errors, heights, visible lines and events. What goes on the page is mounted through `show`,
 * which notes it in a shared list that the hook after each test empties. Input comes either from
 * real user events or from a value set by script with its event sent by hand, as such an
 * assignment fires none. Pauses run on fake timers, while layout is polled until it settles.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { Component } from '../Component.ts';
import { Container } from '../Container.ts';
import { ErrorField } from './ErrorField.ts';
import { ExpandDisplayField } from './ExpandDisplayField.ts';
import { FileChooser } from './FileChooser.ts';
import { Form } from './Form.ts';
import { NumberField, type NumberFieldConfig } from './NumberField.ts';
import { QuickSearchComboBox } from './QuickSearchComboBox.ts';
import { RadioButtonGroup } from './RadioButtonGroup.ts';
import { TextArea } from './TextArea.ts';
import { ToolbarComboBox } from './ToolbarComboBox.ts';

const shown: Component[] = [];
const show = <T extends Component>(component: T): T => {
  shown.push(component);
  return component.mount(document.body);
};
afterEach(() => {
  vi.useRealTimers();
  // `splice(0)` empties the list as it hands it over, so no later test destroys the same component
  // again.
  for (const component of shown.splice(0)) component.destroy();
});

// Each row gives config, typed text, value and first error. Text that is no number yields null,
// but a number out of range is still returned beside its error: '7201' over a maximum of 7200
// reads as 7201. Hexadecimal is refused, although `Number('0x1F')` would give 31. A minimum of 0
// has a message of its own.
test.each<[NumberFieldConfig, string, number | null, string | undefined]>([
  [{}, '42', 42, undefined],
  [{}, ' 007 ', 7, undefined],
  [{}, '４２', 42, undefined],
  [{}, '', null, undefined],
  [{ allowBlank: false }, '', null, 'This field is required'],
  [{}, '1.5', null, '1.5 is not a valid number'],
  [{ allowDecimals: true }, '1,5', 1.5, undefined],
  [{ allowDecimals: true }, '.5', 0.5, undefined],
  [{}, '0x1F', null, '0x1F is not a valid number'],
  [{ minValue: 1 }, '0', 0, 'The minimum value for this field is 1'],
  [{ minValue: 0 }, '-1', -1, 'The value cannot be negative'],
  [{ maxValue: 7200 }, '7201', 7201, 'The maximum value for this field is 7200'],
])('numbers: %o reads "%s"', (config, text, value, error) => {
  const field = show(new NumberField(config));
  field.input.value = text;
  field.input.dispatchEvent(new InputEvent('input'));
  expect([field.getValue(), field.getErrors()[0]]).toEqual([value, error]);
});

describe('several lines', () => {
  // A textarea turns '\r\n' into '\n' in its value, so comparing that with the text as it was
  // given would call an untouched field changed. Typing a letter and deleting it must lead back to
  // clean. A value set as `initial` becomes the new state to compare with.
  test('text with other line breaks is unchanged until somebody changes it', async () => {
    const text = show(new TextArea({ value: 'a\r\nb' }));
    await userEvent.type(text.input, 'x');
    await userEvent.keyboard('{Backspace}');
    expect(text.isDirty()).toBe(false);
    text.setValue('c\r\nd', { initial: true });
    expect([text.isDirty(), text.getValue()]).toEqual([false, 'c\nd']);
  });

  // The second typing comes 150 ms after the first and starts the pause again, so nothing is heard
  // at 300 ms. Another 60 ms make 210 since the last key, and one height arrives for both.
  test('the height follows the text after a pause, up to its limit', () => {
    vi.useFakeTimers();
    const text = show(new TextArea({ autoHeight: true, minHeight: 44, maxAutoHeight: 120 }));
    const heights: number[] = [];
    text.onAdjustHeight = (_, height) => heights.push(height);
    // A line height of 'normal' parses to NaN, and 18 stands in for it.
    const line = Number.parseFloat(getComputedStyle(text.input).lineHeight) || 18;
    const type = (value: string) => {
      text.input.value = value;
      text.input.dispatchEvent(new InputEvent('input'));
    };
    type('1\n2\n3');
    vi.advanceTimersByTime(150);
    type('1\n2\n3\n'); // a last empty line counts
    vi.advanceTimersByTime(150);
    expect(heights).toEqual([]);
    vi.advanceTimersByTime(60);
    expect(heights).toHaveLength(1);
    expect(heights[0]).toBeGreaterThan(3.5 * line);
    type('1\n'.repeat(99));
    vi.advanceTimersByTime(200);
    text.setValue('');
    const limit = Math.min(120, Math.floor(document.body.clientHeight / 3));
    // The limit is the smaller of 120 and a third of the page's height, but never below the
    // minimum of 44: a page of 300 pixels gives 100, one of 90 gives 44. Emptying the text by
    // `setValue` is expected to report 44 without any further wait.
    expect(heights.slice(1)).toEqual([Math.max(44, limit), 44]);
  });
});

test('a long text shows its first lines, all when asked, and the first again when something changes', async () => {
  const outer = show(new Container());
  outer.el.style.cssText = 'width:300px;font:14px/20px sans-serif';
  const field = outer.add(new ExpandDisplayField({ value: '1\n2\n3', detectLinks: (text) => `${text}!` }));
  const more = () => field.el.querySelector<HTMLButtonElement>('.readMore:not([hidden])');
  // Lines are 20 pixels high by the style of the container, so a height of 60 counts as 3.
  const lines = () => Math.round((field.el.querySelector('output')?.clientHeight ?? 0) / 20);
  const look = () => expect.poll(() => [lines(), more() !== null]);
  // The line breaks of the text show only with this, and the field inherits it from the container.
  outer.el.style.whiteSpace = 'pre-line';
  await look().toEqual([3, false]);
  field.setValue('1\n2\n3\n4\n5');
  await look().toEqual([3, true]);
  more()?.click();
  await look().toEqual([5, false]);
  // A new width may wrap the text differently, so the opened text folds up again.
  outer.el.style.width = '280px';
  await look().toEqual([3, true]);
  // The text is only cut off from view: its fifth line stays in the element while folded, with the
  // mark that `detectLinks` has added.
  expect(field.el.querySelector('output')?.textContent).toContain('5!');
});

// Hidden here means invisible with the room kept, so what lies below doesn't jump when an error
// appears. The height must be the same before and after showing, and a form that holds the line
// has no entry for it.
test('the line for errors keeps its room and is no value', () => {
  const error = new ErrorField({ hidden: true, value: 'Wrong password' });
  show(new Container({ items: [error] }));
  const height = error.el.offsetHeight;
  expect([error.hidden, height > 0, error.el.checkVisibility({ visibilityProperty: true })]).toEqual([
    true,
    true,
    false,
  ]);
  error.show();
  expect([error.hidden, error.el.offsetHeight]).toEqual([false, height]);
  expect(new Form({ error }).values).toEqual({});
});

test('joined buttons are a choice like any other', async () => {
  const options = ['Day', 'Week'].map((text) => ({ value: text, text }));
  const group = show(new RadioButtonGroup({ value: 'Day', options }));
  await userEvent.click(group.el.querySelectorAll('.boxLine')[1]);
  expect([group.getValue(), group.isDirty()]).toEqual(['Week', true]);
});

test('files are told once a choice, and the same can be chosen again', async () => {
  const chooser = show(new FileChooser({ buttonText: 'Attach', allowedMimeTypes: ['image/*', 'text/plain'] }));
  const heard: string[] = [];
  chooser.on('change', (_, files) => heard.push(files.map((file) => file.name).join()));
  // A script can't pick files in the browser's dialog, so a `DataTransfer` supplies the list and
  // the event follows by hand. The input is asked for on each call, so the test holds even if a
  // reset puts another in its place.
  const choose = async (...names: string[]) => {
    const files = new DataTransfer();
    for (const name of names) files.items.add(new File(['x'], name));
    const input = chooser.getFileInput();
    input.files = files.files;
    input.dispatchEvent(new Event('change', { bubbles: true }));
    return input;
  };
  await choose('a.txt', 'b.txt');
  expect(chooser.getFilelist().length).toBe(2);
  chooser.reset();
  expect(chooser.getFilelist().length).toBe(0);
  expect([chooser.getFileInput().accept, chooser.getFileInput().multiple]).toEqual(['image/*,text/plain', true]);
  await choose('a.txt', 'b.txt');
  // Two files chosen together make one event, and the reset between the choices adds none.
  expect(heard).toEqual(['a.txt,b.txt', 'a.txt,b.txt']);
  chooser.setDisabled(true);
  chooser.update();
  expect([chooser.button.disabled, chooser.getFileInput().disabled]).toEqual([true, true]);
});

// With a delay of 30 ms, keys at 0, 20 and 40 ms each come before the last query is due. Only
// 'ann' is told, at 70 ms, and the clock stops at 80. The arrow down then asks at once, with an
// empty text although the input still holds 'ann'.
test('a search tells its text after a pause, and asks for everything by the arrow down', () => {
  const search = show(new QuickSearchComboBox({ queryDelay: 30 }));
  const heard: unknown[] = [];
  search.on('query', (_, query) => heard.push(query));
  vi.useFakeTimers();
  search.focus();
  for (const text of ['a', 'an', 'ann']) {
    search.input.value = text;
    search.input.dispatchEvent(new InputEvent('input'));
    vi.advanceTimersByTime(20);
  }
  vi.advanceTimersByTime(20);
  search.selectText(1, 3);
  expect([search.caretPosition, search.selectionLength]).toEqual([1, 2]);
  search.input.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true }));
  expect(heard).toEqual([
    { text: 'ann', isAll: false },
    { text: '', isAll: true },
  ]);
});

// Picking only reports the choice. The box keeps 'Arial' until its owner calls `setValue` with
// what holds at the caret. A value outside the choices is shown as it is, and the class of the
// former choice goes.
test('the box of an editor shows what holds there, not what was picked', async () => {
  const fonts = [
    { value: 'Arial', text: 'Arial', cls: 'sans' },
    { value: 'Times New Roman', text: 'Times' },
  ];
  const box = show(new ToolbarComboBox({ value: 'Arial', choices: fonts }));
  const picked: string[] = [];
  box.on('select', (_, choice) => picked.push(choice.value));
  expect(box.input.classList.contains('sans')).toBe(true);
  box.expand();
  await userEvent.click(document.querySelectorAll('.picker .choice')[1]);
  expect([picked, box.input.value]).toEqual([['Times New Roman'], 'Arial']);
  box.setValue('Comic Neue');
  expect([box.input.value, box.input.classList.contains('sans')]).toEqual(['Comic Neue', false]);
});
