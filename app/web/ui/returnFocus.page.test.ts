/*
 * Presses buttons, boxes, links and list rows in a browser page, types on, and checks which
 * element got the keys. The hooks install the focus handling before each test and take it away
 * afterwards, while the helpers mount controls into the body. Buttons and row flags write to a
 * shared log when they run, so a key that presses one by accident shows up there as an extra
 * entry. What reached a text is read from its value, which starts as "half". Many of the typed
 * strings begin with a blank, because a blank would press a button that still had the focus.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button } from './buttons/Button.ts';
import { TimeField } from './dates/TimeField.ts';
import { Checkbox } from './fields/Checkbox.ts';
import { ComboBox } from './fields/ComboBox.ts';
import { TextField } from './fields/TextField.ts';
import { FloatingPanel } from './floating/FloatingPanel.ts';
import { Menu } from './floating/Menu.ts';
import { MessageBox } from './floating/MessageBox.ts';
import { Window } from './floating/Window.ts';
import { MemoryList } from './lists/ListData.ts';
import { RowView } from './lists/RowView.ts';
import { html } from './render.ts';
import { returnFocus } from './returnFocus.ts';
import type { Off } from './Source.ts';

let off: Off;
let pressed: string[];
beforeEach(() => {
  // The listeners sit on the document, which outlives a test. Without the matching off() the next
  // test would run with two sets of them, both moving the focus.
  off = returnFocus();
  pressed = [];
});
afterEach(() => {
  off();
  document.body.replaceChildren();
});

function button(text: string, run?: () => void): Button {
  // Logs by its text, whoever presses it. The optional handler is a separate click listener, so
  // what a test does on the click never replaces the log entry.
  const made = new Button({ text, run: () => pressed.push(text) });
  if (run) made.on('click', run);
  return made.mount(document.body);
}

/**
 * Selecting on focus makes these tests strict: if the focus came back without the old caret, the
 * whole "half" would be selected and the next key would replace it.
 */
const text = () => new TextField({ value: 'half', selectOnFocus: true, label: 'Text' }).mount(document.body);

function list(): RowView<{ id: string }> {
  const store = new MemoryList<{ id: string }>();
  store.loadRecords([{ id: 'one' }, { id: 'two' }]);
  const row = ({ id }: { id: string }) =>
    html`<button title=${`Flag ${id}`} @click=${() => pressed.push(id)}>*</button>${id}`;
  return new RowView({ store, row, label: 'List' }).mount(document.body);
}

test.each<[string, () => Element]>([
  ['a button', () => button('Save').el],
  ['a button that opens a dialog and closes it', () => button('Ask', ask).el],
  [
    'a box to tick',
    () => new Checkbox({ boxLabel: 'Private' }).mount(document.body).el.querySelector('label') as Element,
  ],
  ['something in the row of a list', () => list().el.querySelector('button') as Element],
])('who presses %s by mouse goes on in the text', async (_, make) => {
  const field = text();
  const control = make();
  await userEvent.click(field.input);
  // End drops the selection, so the value becomes "half a" with the caret behind it. The later "
  // word" completes it only if both focus and caret are restored.
  await userEvent.keyboard('{End} a');
  await userEvent.click(control);
  // Counted after the click, since the tick box logs nothing and the others log once. Only a
  // further press by the typed blank can change the number.
  const count = pressed.length;
  await userEvent.keyboard(' word');
  expect([field.getValue(), pressed.length]).toEqual(['half a word', count]);
});

/** A question that is answered by mouse. */
function ask(): void {
  // Opens and closes within the click, when the focus has already gone back to the text, so that
  // is where the closing dialog has to leave it.
  const dialog = new Window({ title: 'Sure?' });
  dialog.show();
  dialog.close();
}

test('while nothing is written the keys go on in the list, in the text around a link, or press nothing', async () => {
  const save = button('Save');
  await userEvent.click(save.el);
  await userEvent.keyboard(' {Enter}');
  // Nothing but the body had the focus before, so the button just loses it, and neither the blank
  // nor Enter presses it a second time.
  expect(pressed).toEqual(['Save']);
  const rows = list();
  rows.focus();
  await userEvent.click(save.el);
  expect(document.activeElement).toBe(rows.el);
  const letter = document.body.appendChild(document.createElement('article'));
  // This makes the article the nearest focusable block around the link. It then wins over the
  // list, which had the focus before the press.
  letter.tabIndex = 0;
  letter.innerHTML = '<p><a href="#">A link</a></p>';
  await userEvent.click(page.getByRole('link'));
  expect(document.activeElement).toBe(letter);
});

test('in a dialog without a text Enter and Esc still mean its buttons', async () => {
  const box = new Checkbox({ boxLabel: 'Never again' });
  const dialog = new Window({
    title: 'Sure?',
    items: [box],
    buttons: [new Button({ text: 'Yes', isDefault: true, run: () => pressed.push('Yes') })],
  });
  dialog.show();
  await userEvent.click(box.el.querySelector('label') as Element);
  // On a box that still had the focus this blank would take the tick away again.
  await userEvent.keyboard(' ');
  expect([box.getValue(), pressed]).toEqual([true, []]);
  await userEvent.keyboard('{Enter}');
  expect(pressed).toEqual(['Yes']);
  dialog.destroy();
});

test('a question that comes with the press is answered by Enter, not by what is typed', async () => {
  const field = text();
  const question = new MessageBox();
  const answers: string[] = [];
  // The timer shows the question in a later turn than the click, so the first letter may be typed
  // before it is there. Hence the wait below.
  const cancel = button('Cancel', () =>
    setTimeout(() => question.show({ buttons: 'YESNOCANCEL', fn: (answer) => answers.push(answer) })),
  );
  await userEvent.click(field.input);
  await userEvent.click(cancel.el);
  await userEvent.keyboard('a');
  await vi.waitUntil(() => question.isVisible());
  // The blanks matter here: either would press a button of the question that has the focus. Only
  // Enter may answer.
  await userEvent.keyboard('b c d');
  expect(answers).toEqual([]);
  await userEvent.keyboard('{Enter}');
  expect(answers).toEqual(['yes']);
  question.destroy();
});

test('a panel that stays open leaves the keys to the text over which it was opened', async () => {
  const field = text();
  // The arrow function keeps the index that map passes along from arriving as the click handler.
  const panel = new FloatingPanel({ items: ['Dismiss', 'Remind'].map((name) => button(name)) });
  const bell = button('Bell', () => {
    // The panel takes the focus after the click has given it back to the text. The text is still
    // the remembered place, because a panel or a control in it isn't remembered.
    panel.showBy(bell);
    panel.focus();
  });
  await userEvent.click(field.input);
  await userEvent.keyboard('{End}');
  await userEvent.click(bell.el);
  await userEvent.click(page.getByRole('button', { name: 'Dismiss' }));
  await userEvent.keyboard(' a word');
  expect([field.getValue(), pressed, panel.isOpen]).toEqual(['half a word', ['Bell', 'Dismiss'], true]);
  panel.destroy();
});

test('a panel that asks for a choice gets the keys, also after a press in it', async () => {
  const rows = list();
  const kind = new ComboBox({ label: 'Kind', value: 'Work', choices: KINDS });
  const more = new Checkbox({ boxLabel: 'Always' });
  const panel = new FloatingPanel({ items: [kind, more] });
  panel.defaultFocus = kind;
  const move = button('Move', () => panel.showBy(move));
  rows.focus();
  await userEvent.click(move.el);
  await userEvent.keyboard('{Delete}h');
  expect([kind.getValue(), kind.hasFocus]).toEqual(['Home', true]);
  await userEvent.click(kind.input);
  await userEvent.click(page.getByRole('option', { name: 'Work' }));
  await userEvent.click(more.el.querySelector('label') as Element);
  expect(kind.getValue()).toBe('Work');
  // The combo box had the focus before the tick, so it gets it back, and "h" changes Work to Home.
  // The tick itself stays.
  await userEvent.keyboard('h');
  expect([kind.getValue(), more.getValue()]).toEqual(['Home', true]);
  panel.destroy();
});

test('also after a choice from a menu the next press leaves the keys to the text', async () => {
  const field = new TextField({ value: 'half', label: 'Text' }).mount(document.body);
  const more = new Button({ text: 'More', menu: new Menu({ items: [{ text: 'Sign' }] }) }).mount(document.body);
  const save = button('Save');
  await userEvent.click(field.input);
  await userEvent.keyboard('{End}');
  await userEvent.click(more.el);
  await userEvent.click(page.getByRole('menuitem', { name: 'Sign' }));
  await userEvent.click(save.el);
  await userEvent.keyboard(' a word');
  // Only Save is in the log, since the button with the menu isn't made by the helper that writes
  // to it.
  expect([field.getValue(), pressed]).toEqual(['half a word', ['Save']]);
  more.destroy();
});

test('the keys go on in the text also where browsers give no focus to a pressed button', async () => {
  const field = text();
  const save = button('Save');
  save.el.addEventListener('mousedown', (event) => {
    // Imitates such a browser: the button gets no focus and the text loses its own. The handler
    // listens in the capture phase, so it has remembered the text before this runs.
    event.preventDefault();
    field.input.blur();
  });
  await userEvent.click(field.input);
  await userEvent.click(save.el);
  await userEvent.keyboard(' word');
  // End wasn't pressed, so "half" was still selected. The restored selection, 0 to 4, is replaced
  // by what is typed.
  expect([field.getValue(), pressed]).toEqual([' word', ['Save']]);
});

test("a button that gets the focus in place of the pressed one isn't meant by what is typed", async () => {
  const field = text();
  const edit = button('Edit');
  const open = button('Open', () => edit.focus());
  await userEvent.click(field.input);
  await userEvent.keyboard('{End}');
  await userEvent.click(open.el);
  expect(edit.el.contains(document.activeElement)).toBe(true);
  // The focus moves during the keydown of the first blank, early enough for that blank to land in
  // the text instead of pressing Edit.
  await userEvent.keyboard(' a word');
  expect([field.getValue(), pressed]).toEqual(['half a word', ['Open']]);
});

/**
 * A test further up uses this constant, too. That works because test bodies run only after the
 * whole module has been evaluated.
 */
const KINDS = ['Work', 'Home'].map((value) => ({ value, text: value }));

test.each<[string, () => ComboBox<string> | TimeField, string]>([
  ['', () => new ComboBox({ label: 'Kind', value: 'Work', choices: KINDS }), 'input'],
  [' that its button has opened', () => new ComboBox({ label: 'Kind', value: 'Work', choices: KINDS }), 'button'],
  [' of times', () => new TimeField({ label: 'Start', minTime: '9:00', maxTime: '10:00' }), 'button'],
])('after a choice from a list%s the keys go on in the text, and choose nothing else', async (_, make, opener) => {
  // Gets the focus first, so that going back to the first text instead of the latest one would
  // fail.
  const other = text();
  const field = text();
  const box = make().mount(document.body);
  await userEvent.click(other.input);
  await userEvent.click(field.input);
  await userEvent.keyboard('{End} a');
  await userEvent.click(box.el.querySelector(opener) as Element);
  await userEvent.click(page.getByRole('option').last());
  const chosen = box.getRawValue();
  await userEvent.keyboard(' word');
  expect([field.getValue(), box.getRawValue(), box.isExpanded]).toEqual(['half a word', chosen, false]);
});

test('a time that is typed instead of chosen from the open list stays in its field', async () => {
  const field = text();
  const box = new TimeField({ label: 'Start' }).mount(document.body);
  await userEvent.click(field.input);
  await userEvent.click(box.el.querySelector('button') as Element);
  // The first character already makes the handler forget the opened field, so the focus stays
  // there even when the list closes during typing.
  for (const key of '17:30') {
    await userEvent.keyboard(key);
    await new Promise((resolve) => setTimeout(resolve)); // people are slower
  }
  expect([field.getValue(), box.getRawValue()]).toEqual(['half', '17:30']);
});

test('who answers an opened list by letters and Enter goes on from there', async () => {
  const field = text();
  const box = new ComboBox({ label: 'Kind', value: 'Work', choices: KINDS }).mount(document.body);
  await userEvent.click(field.input);
  await userEvent.click(box.input);
  await userEvent.keyboard('ho{Enter}');
  await new Promise((resolve) => setTimeout(resolve)); // people are slower
  expect([field.getValue(), box.getValue(), box.hasFocus]).toEqual(['half', 'Home', true]);
});

test('without a text the arrow keys open the list again from which something was chosen by mouse', async () => {
  const box = new ComboBox({ label: 'Kind', value: 'Work', choices: KINDS }).mount(document.body);
  await userEvent.click(box.input);
  await userEvent.click(page.getByRole('option').last());
  await new Promise((resolve) => setTimeout(resolve)); // people are slower
  // With neither a text nor a list to go back to, a combo box keeps the focus, and the arrow key
  // still reaches it.
  await userEvent.keyboard('{ArrowDown}');
  expect([box.getValue(), box.isExpanded]).toEqual(['Home', true]);
});

test.each([' ', '{Escape}'])('"%s" that closes a list is the last key for it', async (key) => {
  const field = text();
  const box = new ComboBox({ label: 'Kind', value: 'Work', choices: KINDS }).mount(document.body);
  await userEvent.click(field.input);
  await userEvent.keyboard('{End}');
  await userEvent.click(box.input);
  await userEvent.keyboard(key);
  // The focus goes back in a timer that the closing key starts. Without this wait "home" could
  // still reach the combo box and change Work to Home.
  await new Promise((resolve) => setTimeout(resolve)); // people are slower
  await userEvent.keyboard('home');
  expect([field.getValue(), box.getValue(), box.isExpanded]).toEqual(['halfhome', 'Work', false]);
});

test('after a tap the text has the focus without the keyboard on the screen, and the next thing to remove never', async () => {
  const field = text();
  const next = button('Remove b');
  // Moves on only while the focus is still in the pressed button. As it has left by then, Enter
  // can't remove the next thing.
  const { el } = button('Remove a', () => el.contains(document.activeElement) && next.focus());
  const tapped = el.querySelector('button') as HTMLElement;
  await userEvent.click(field.input);
  for (const type of ['pointerdown', 'mousedown', 'click']) {
    // A click with detail 0 counts as made by keyboard and would be ignored, hence the 1.
    // Dispatched events don't move the focus either, so the line below does it by hand.
    tapped.dispatchEvent(new PointerEvent(type, { pointerType: 'touch', bubbles: true, detail: 1 }));
    if (type === 'mousedown') tapped.focus();
  }
  expect([document.activeElement, field.input.inputMode]).toEqual([field.input, 'none']);
  await userEvent.keyboard('{Enter}');
  expect(pressed).toEqual(['Remove a']);
  await userEvent.click(field.input);
  expect(field.input.inputMode).toBe('');
});

test('Tab goes on from what was pressed', async () => {
  const field = text();
  // Stands between the first text and the button: Tab counted from the text would stop here,
  // counted from Save it reaches the last one.
  text();
  const save = button('Save');
  const last = text();
  await userEvent.click(field.input);
  await userEvent.click(save.el);
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(last.input);
});

test('by keyboard the focus stays beside what was pressed', async () => {
  const field = text();
  const save = button('Save');
  field.focus();
  await userEvent.keyboard('{Tab} ');
  // A blank on a button makes a click with detail 0, which the handler leaves alone, so the focus
  // isn't taken back to the text.
  expect([pressed, document.activeElement]).toEqual([['Save'], save.el.querySelector('button')]);
});
