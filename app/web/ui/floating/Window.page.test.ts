/*
 * Checks in a real page how `Window` and `MessageBox` deal with keys, focus, size, closing and the
 * order of waiting boxes, and how a box treats keys that were meant for a text beneath it.
 * Dispatched keys make the browser neither click nor move the focus, so a change of focus comes
 * from the code under test, and the result of `press` tells whether the browser would have been
 * left to act. Components go through `own`, which has them destroyed after the test; the layer
 * must then be empty.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Button } from '../buttons/Button.ts';
import { Component } from '../Component.ts';
import { setEnvironment } from '../environment.ts';
import { startPageRules } from '../page.ts';
import { html } from '../render.ts';
import { TYPING_PAUSE } from '../typing.ts';
import { layer } from './layer.ts';
import { type Message, MessageBox } from './MessageBox.ts';
import { Window } from './Window.ts';

const made: Component[] = [];
const own = <T extends Component>(component: T): T => {
  made.push(component);
  return component;
};
/**
 * False when a handler has prevented the key's default, true when the key passes or there is no
 * element to send it to. The default for `on` is read at each call, so it follows the focus.
 */
const press = (key: string, on: Element | null = document.activeElement, more: KeyboardEventInit = {}) =>
  on?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more })) ?? true;

class Fields extends Component {
  protected override template() {
    return html`<input aria-label="first" /><textarea aria-label="second"></textarea><button>third</button>`;
  }
}

beforeEach(() => void vi.useFakeTimers());
// Something left open in the layer fails the test that left it, so what a test opens has to be
// handed to `own`.
afterEach(() => {
  vi.useRealTimers();
  for (const component of made.splice(0)) component.destroy();
  expect(layer.el.childElementCount).toBe(0);
});

test('Enter and Esc press the buttons that are meant, and leave other keys and texts alone', () => {
  const log: string[] = [];
  const button = (itemId: string, role: object) => {
    const one = new Button({ itemId, text: itemId, ...role });
    one.on('click', () => log.push(itemId));
    return one;
  };
  const [save, cancel] = [button('save', { isDefault: true }), button('cancel', { isCancel: true })];
  const dialog = own(new Window({ title: 'Edit', items: [new Fields()], buttons: [save, cancel] }));
  dialog.show();
  expect(document.activeElement?.getAttribute('aria-label')).toBe('first');
  // Of the five presses from here on two count: Enter in the input saves and Escape cancels, even
  // from the textarea. Enter with Ctrl, or in the textarea, does nothing.
  press('Enter');
  press('Enter', document.activeElement, { ctrlKey: true });
  press('Enter', dialog.el.querySelector('textarea'));
  press('Escape', dialog.el.querySelector('textarea'));
  press('Enter', cancel.el.querySelector('button')); // the browser clicks the button itself
  expect(log).toEqual(['save', 'cancel']);
  save.setDisabled(true);
  cancel.hide();
  // With one button disabled and the other hidden, both keys pass unprevented and the window stays
  // open.
  const passes = [press('Enter'), press('Escape')];
  expect([log.length, passes, dialog.isOpen]).toEqual([2, [true, true], true]);
});

test('Tab goes round in a dialog, past a radio button that is not chosen', () => {
  class Choice extends Component {
    protected override template() {
      return html`<button>first</button><input type="radio" name="a" checked /><input type="radio" name="a" />`;
    }
  }
  const dialog = own(new Window({ resizable: true, items: [new Choice()] }));
  dialog.show();
  // The third match, the radio button that is not chosen, is left out. Browsers let Tab stop only
  // at the chosen one of a group, so `chosen` is the last stop and Tab goes from there to `first`.
  const [first, chosen] = dialog.el.querySelectorAll<HTMLElement>('button, input');
  chosen.focus();
  press('Tab');
  expect(document.activeElement).toBe(first);
  press('Tab', first, { shiftKey: true });
  expect(document.activeElement).toBe(chosen);
});

test('a window is centred, grows with its content up to the page, and stays in it when dragged', () => {
  const content = new Component({ width: 300, height: 100 });
  const dialog = own(new Window({ title: 'Long', items: [content], modal: false }));
  dialog.show();
  const { clientHeight, clientWidth } = document.documentElement;
  // Sums of opposite edges, which equal the page's size when the window is centred: in a page 1000
  // wide, 350 and 650 give 1000.
  const middle = () => {
    const { bottom, left, right, top } = dialog.el.getBoundingClientRect();
    return [Math.round(left + right), Math.round(top + bottom)];
  };
  expect(middle()).toEqual([clientWidth, clientHeight]);
  // Nothing is awaited before measuring, so size and place must be right as soon as the content
  // has changed.
  content.el.style.height = '4000px';
  expect(middle()).toEqual([clientWidth, clientHeight]);
  expect(dialog.el.offsetHeight).toBe(clientHeight - 30);

  // Makes the window small again, so that there is room to drag it.
  content.el.style.height = '100px';
  const move = (type: string, clientX: number, clientY: number) =>
    dialog.header.el.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX, clientY, pointerId: 1 }));
  move('pointerdown', 400, 400);
  move('pointermove', -9000, -9000);
  move('pointerup', -9000, -9000);
  const { left, top } = dialog.el.getBoundingClientRect();
  expect([left, top]).toEqual([5, 5]);
});

// The columns after the name are `fitViewport`, the height asked for, the height of the content
// and the height expected. Without `fitViewport` 300 stays 300 though the content has 800; with it
// 300 is a minimum, which content of 500 raises to 500, and the page less 30 is the limit.
test.each([
  ['as high as asked for', false, 300, 800, 300],
  ['at least as high as asked for', true, 300, 100, 300],
  ['as high as its content', true, 300, 500, 500],
  ['no higher than the page', true, 5000, 100, document.documentElement.clientHeight - 30],
])('a window is %s', (_, fitViewport, height, content, expected) => {
  const dialog = own(new Window({ fitViewport, height, items: [new Component({ height: content })] }));
  // Padding would add to the content's height and spoil the 500 expected in the third case.
  dialog.contentEl.style.padding = '0';
  dialog.show();
  expect(dialog.el.offsetHeight).toBe(expected);
});

test('every way of closing is told, and a refusal keeps the window', () => {
  const dialog = own(new Window({ closeAction: 'hide', title: 'x' }));
  const log: string[] = [];
  dialog.on('close', () => log.push('close'));
  dialog.on('hide', () => log.push('hide'));
  // Closing a window that was not shown yet tells `close` but no `hide`, as the log shows further
  // down.
  dialog.close();
  dialog.show();
  const off = dialog.on('beforeclose', () => false);
  dialog.close();
  expect([log, dialog.isOpen]).toEqual([['close'], true]);
  off();
  dialog.close();
  expect([log, dialog.isOpen, dialog.destroyed]).toEqual([['close', 'close', 'hide'], false, false]);
});

const openBox = () => {
  const box = own(new MessageBox());
  // Undefined while the box is hidden, so a heading left from an earlier message is not taken for
  // a current one.
  const title = () => (box.isVisible() ? box.el.querySelector('h2')?.textContent : undefined);
  return { box, title };
};

test('boxes come one after another, repeated notices once, and after ten only those whose answer somebody awaits', () => {
  const { box, title } = openBox();
  for (let n = 0; n < 3; n++) box.alert('A', 'same');
  box.alert('B', 'other');
  // Same as the first notice, but with B in between, so it is kept: A, A, A, B, A are seen as A,
  // B, A.
  box.alert('A', 'same');
  const seen: unknown[] = [];
  while (box.isVisible()) {
    seen.push(title());
    box.hide();
  }
  expect(seen).toEqual(['A', 'B', 'A']);
  const answers: string[] = [];
  // Twelve is more than the ten that may wait, yet each has a callback, so each must be answered;
  // Escape answers `close`.
  for (let n = 0; n < 12; n++) box.alert(String(n), '', (answer) => answers.push(answer));
  box.alert('nobody waits', '');
  while (box.isVisible()) press('Escape');
  expect(answers).toEqual(Array(12).fill('close'));
});

// Where several buttons are offered, Enter takes `cancel` or `no` for the pairs, unless there is a
// prompt or a `defaultButton`. Undefined means that Enter gives no answer.
test.each<[Message, string | undefined]>([
  [{ buttons: 'OK' }, 'ok'],
  [{ buttons: 'OKCANCEL' }, 'cancel'],
  [{ buttons: 'YESNO' }, 'no'],
  [{ buttons: 'YESNO', defaultButton: 'yes' }, 'yes'],
  [{ buttons: 'YESNOCANCEL' }, 'yes'],
  [{ buttons: 'CANCEL' }, undefined],
  [{ buttons: 'OKCANCEL', prompt: true }, 'ok'],
])('Enter answers %o with %s', (message, expected) => {
  const { box } = openBox();
  let answer: string | undefined;
  box.show({ ...message, fn: (given) => (answer = given) });
  // Sent to the box and not to the focused button, where Enter would be left to the browser.
  press('Enter', box.el);
  expect(answer).toBe(expected);
  // the button that harms least has the focus
  if (expected === undefined) expect(box.el.contains(document.activeElement)).toBe(true);
});

test('an answer carries the text, and its callback may fail or ask again', () => {
  const { box, title } = openBox();
  const faults: unknown[] = [];
  setEnvironment({ unhandledException: (error) => faults.push(error) });
  const log: unknown[] = [];
  box.show({
    title: 'Name',
    prompt: true,
    buttons: 'OKCANCEL',
    // Asks again before it fails: the new box must still appear, and the error must reach
    // `unhandledException` once instead of whoever clicked.
    fn: (answer, text) => {
      log.push(answer, text);
      box.show({ title: 'Again', validityDuration: 5 });
      throw new Error('broken');
    },
  });
  const input = box.el.querySelector('input');
  expect(document.activeElement).toBe(input);
  // Set without an `input` event, so the answer has to take the text from the field itself.
  if (input) input.value = 'Ann';
  const field = own(new Fields()).mount(document.body);
  box.focusOnClose = field.el.querySelector('input') ?? undefined;
  box.el.querySelector<HTMLElement>('.webmailButton button')?.click();
  expect([log, title(), faults.length]).toEqual([['ok', 'Ann'], 'Again', 1]);
  // `validityDuration` counts in seconds: 5 are 5000 ms here.
  vi.advanceTimersByTime(5000);
  expect(box.isVisible()).toBe(false);
  setEnvironment({ unhandledException: undefined });
});

test('a box that goes by itself takes no key from whoever is typing', () => {
  const { box } = openBox();
  const field = own(new Fields()).mount(document.body).el.querySelector('input');
  // While the focus is inside a frame, the outer document names the frame itself as its
  // `activeElement`; that is why `place` can be compared in both rounds.
  const frame = document.body.appendChild(document.createElement('iframe'));
  const text = frame.contentDocument?.body;
  if (text) text.contentEditable = 'true';
  for (const place of [field, frame]) {
    (place === frame ? text : place)?.focus();
    box.show({ title: 'Offline', buttons: 'OK', validityDuration: 5 });
    // The box is visible, but the focus has not moved and the field is not inert, so typing can go
    // on.
    expect([box.isVisible(), document.activeElement, field?.closest('[inert]')]).toEqual([true, place, null]);
    vi.advanceTimersByTime(5000);
    expect([box.isVisible(), document.activeElement]).toEqual([false, place]);
    box.show({ title: 'Refused', buttons: 'OK' });
    expect(box.el.contains(document.activeElement)).toBe(true);
    box.hide();
  }
  frame.remove();
});

test('a box that only tells something waits until the user has stopped typing, or gives a command', async () => {
  const off = startPageRules();
  const { box, title } = openBox();
  const { el } = own(new Fields()).mount(document.body);
  const field = el.querySelector('input') as HTMLInputElement;
  field.focus();
  press('a', field);
  box.show({ title: 'Refused', buttons: 'OK' });
  vi.advanceTimersByTime(TYPING_PAUSE - 1);
  // Starts the pause anew: nearly two pauses go by in all, and the box still waits for the last
  // millisecond.
  press('b', field);
  vi.advanceTimersByTime(TYPING_PAUSE - 1);
  expect([box.isVisible(), document.activeElement]).toEqual([false, field]);
  vi.advanceTimersByTime(1);
  expect([title(), box.el.contains(document.activeElement)]).toEqual(['Refused', true]);
  box.hide();

  press('c', field);
  const answers: unknown[] = [];
  box.show({ title: 'Dropped', buttons: 'OK', fn: (answer) => answers.push(answer) });
  // Hidden before it was ever seen, the box still answers `close`, and it must not turn up later
  // in place of the next one.
  box.hide();
  box.show({ title: 'Failed', buttons: 'OK' });
  // Enter is a command and ends the wait, so the box comes without the rest of the pause.
  press('Enter', field);
  vi.advanceTimersByTime(0);
  expect([answers, title(), box.isVisible()]).toEqual([['close'], 'Failed', true]);
  box.hide();

  press('d', field);
  box.show({ title: 'Delete?', buttons: 'YESNO' }); // somebody waits for the answer
  expect(box.isVisible()).toBe(true);
  vi.advanceTimersByTime(TYPING_PAUSE);
  off();
});

test('a blank that was typed for the text beneath is no answer', () => {
  const { box } = openBox();
  const { el } = own(new Fields()).mount(document.body);
  // `from` is where the focus is when the box opens, and so decides whether a blank may have been
  // meant for a text.
  const ask = (from: string, message: Message = {}) => {
    box.hide();
    el.querySelector<HTMLElement>(from)?.focus();
    box.show({ buttons: 'YESNO', ...message });
  };
  // a button is clicked unless both the press and the release are dropped
  const release = () => {
    const event = new KeyboardEvent('keyup', { key: ' ', bubbles: true, cancelable: true });
    return document.activeElement?.dispatchEvent(event);
  };
  const blank = () => [press(' '), release()];
  const answers = [true, true];
  const isTyped = [false, false];

  ask('input', { buttons: 'OKCANCEL', prompt: true });
  expect(blank()).toEqual(answers); // it gets into the entry
  ask('input');
  expect(blank()).toEqual(isTyped);
  vi.advanceTimersByTime(TYPING_PAUSE - 1);
  // A press that was dropped stays dropped until its release, though the pause ends while the key
  // is held. The next blank counts, so dropped ones don't prolong the pause.
  const held = [press(' ')];
  vi.advanceTimersByTime(1);
  held.push(press(' ', document.activeElement, { repeat: true }));
  expect([...held, release()]).toEqual([false, false, false]);
  expect(blank()).toEqual(answers);
  // A letter shows that the user is still typing, so blanks are dropped again.
  press('a');
  expect(blank()).toEqual(isTyped);

  ask('input');
  // Tab shows that the user has turned to the buttons, so the blank after it counts within the
  // pause.
  press('Tab');
  expect(blank()).toEqual(answers);

  ask('button');
  expect(blank()).toEqual(answers);
});

test('a Tab that was typed for the text beneath leads to no other button', () => {
  const { box } = openBox();
  const { el } = own(new Fields()).mount(document.body);
  el.querySelector('input')?.focus();
  box.show({ buttons: 'YESNOCANCEL' });
  const [yes, no, cancel] = box.el.querySelectorAll('button');
  // True when the box has prevented Tab, so that the browser would not move the focus.
  const isStopped = () => !press('Tab');
  expect(isStopped()).toBe(false); // who has read the question goes to its buttons at once
  // With Ctrl a letter is a command and not typing, so Tab still passes.
  press('c', yes, { ctrlKey: true });
  expect(isStopped()).toBe(false);
  press('a');
  expect(isStopped()).toBe(true);
  cancel.focus(); // from where Tab goes round
  expect([isStopped(), document.activeElement]).toEqual([true, cancel]);
  press('a');
  expect(document.activeElement).toBe(yes); // Enter may come next
  // After the pause a Tab passes again, and the letter that follows it leaves the focus on `no`
  // instead of taking it back to `yes`.
  vi.advanceTimersByTime(TYPING_PAUSE);
  no.focus();
  expect(isStopped()).toBe(false);
  press('n');
  expect(document.activeElement).toBe(no); // he has read it, and chosen
  box.hide();
  box.show({ buttons: 'OKCANCEL', prompt: true });
  // Here typing belongs to the box's own entry, so Tab may lead on to the buttons.
  press('a', box.el.querySelector('input'));
  expect(isStopped()).toBe(false);
});

test('titles and messages are text unless they are templates', () => {
  const { box } = openBox();
  // The string must come out letter by letter, with its angle brackets and ampersand, while the
  // template becomes real elements.
  box.show({ title: '<b>R&D</b>', msg: html`<b>sure</b>?`, buttons: 'OK' });
  expect(box.el.querySelector('h2')?.textContent).toBe('<b>R&D</b>');
  expect(box.el.querySelector('.msgText b')?.textContent).toBe('sure');
});
