/*
 * Drives real fields in a browser by keys, pointer and calls, and checks their values, dirty
 * state, errors, events and focus. A test mounts its fields with `show`, which also registers them
 * to be destroyed afterwards, and may collect their events with `log`. Where a field settles only
 * with a redraw, the test awaits `redrawn` before it looks. The texts and address checks come from
 * the shared environment, which the last test replaces for itself.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { Component } from '../Component.ts';
import { Container } from '../Container.ts';
import { setEnvironment } from '../environment.ts';
import { child, html } from '../render.ts';
import { redrawn } from '../testWaits.ts';
import { BaseField } from './BaseField.ts';
import { Checkbox } from './Checkbox.ts';
import { RadioGroup } from './RadioGroup.ts';
import { TextArea } from './TextArea.ts';
import { TextField, type TextFieldConfig } from './TextField.ts';

const shown: Component[] = [];
/**
 * Registered before it is mounted, so a component whose mounting fails is destroyed too.
 */
const show = <T extends Component>(component: T): T => {
  shown.push(component);
  return component.mount(document.body);
};
afterEach(() => {
  // `splice(0)` hands over the components and empties the list in one step, so the next test
  // starts with none and nothing is destroyed twice.
  for (const component of shown.splice(0)) component.destroy();
});

/** Everything that a field tells, in order. */
function log(field: TextField | Checkbox | RadioGroup<string>): string[] {
  const heard: string[] = [];
  // `args[0]` is the field and `args[1]` the new value or flag, which gives lines such as `change
  // ab`. The returned array goes on filling after the call.
  field.observe((name, args) => {
    if (['change', 'dirtychange', 'validitychange', 'blur'].includes(name)) heard.push(`${name} ${args[1]}`);
  });
  return heard;
}

describe('a value and its baseline', () => {
  test('typing, coming back, loading and silence', async () => {
    const field = show(new TextField({ value: 'a', label: 'Name' }));
    const heard = log(field);
    await userEvent.type(field.input, 'b');
    expect([field.getValue(), field.isDirty()]).toEqual(['ab', true]);
    await userEvent.keyboard('{Backspace}');
    expect(field.isDirty()).toBe(false);
    // The first key settles the verdict as well, between the change and the dirty state. Backspace
    // leads back to the baseline `a`: the field is clean again, and since the verdict stays true
    // it isn't told twice.
    expect(heard).toEqual(['change ab', 'validitychange true', 'dirtychange true', 'change a', 'dirtychange false']);

    // Emptied in place, because the observer keeps writing to this same array.
    heard.length = 0;
    // An initial value moves the baseline along, so only `change` is heard. The silent one tells
    // nothing but still counts as a change against `loaded`, to which `reset` then returns.
    field.setValue('loaded', { initial: true });
    field.setValue('quiet', { silent: true });
    expect(heard).toEqual(['change loaded']);
    expect([field.input.value, field.isDirty()]).toEqual(['quiet', true]);
    field.reset();
    expect([field.input.value, field.isDirty()]).toEqual(['loaded', false]);
    field.setValue(undefined);
    expect(field.getValue()).toBe('');
  });

  test.each<[string, string]>([
    ['saved', 'Milk'],
    ['deleted by hand', 'Milk{Control>}a{/Control}{Delete}'],
  ])('what was typed for one record and %s never comes back in the next', async (_, typed) => {
    const field = show(new TextField());
    await userEvent.type(field.input, typed);
    // In the second row the field is empty already, so this call changes no text and must still
    // end the undo steps of the old record.
    field.setValue('', { initial: true });
    expect(document.activeElement).toBe(field.input);
    await userEvent.keyboard('Tea');
    const texts: string[] = [];
    // More undos than there are steps: the first takes out `Tea`, the other two find nothing,
    // where `Milk` would show if it were still kept. The redos mirror this.
    for (const key of ['z', 'z', 'z', 'y', 'y', 'y']) {
      await userEvent.keyboard(`{Control>}${key}{/Control}`);
      texts.push(field.getValue());
    }
    expect(texts).toEqual(['', '', '', 'Tea', 'Tea', 'Tea']);
  });

  test('Ctrl+Z changes no text while the focus is elsewhere', async () => {
    const field = show(new TextField());
    await userEvent.type(field.input, 'Plans');
    field.input.blur();
    await userEvent.keyboard('{Control>}z{/Control}');
    expect(field.getValue()).toBe('Plans');
    field.focus();
    await userEvent.keyboard('{Control>}z{/Control}');
    expect(field.getValue()).toBe('');
  });

  // Text added behind the caret leaves it at 4, and four characters added before it move it to 8.
  // A selection of everything still covers everything, 0 to 15. With nothing in common, the caret
  // goes to the end, 10.
  test.each([
    ['Old pier, north', [4, 4], [4, 4]],
    ['The Old pier', [4, 4], [8, 8]],
    ['Old pier, north', [0, 8], [0, 15]],
    ['Lighthouse', [4, 4], [10, 10]],
  ])('others make "Old pier" %s while the selection is %j', (text, [start, end], expected) => {
    const field = show(new TextField({ value: 'Old pier' }));
    field.focus();
    field.selectText(start, end);
    field.setValue(text, { initial: true });
    expect([field.input.selectionStart, field.input.selectionEnd]).toEqual(expected);
  });

  test('a field of one line parts the lines of its text, and changes none by showing them', () => {
    // The breaks and the blank line between the two parts become a single space and the last break
    // vanishes, but only in the entry: the value keeps the text as it was given, so the field
    // isn't dirty.
    const street = '12 Quay Street,\r\n \nFlat 3\n';
    const field = show(new TextField({ value: street }));
    expect([field.input.value, field.getValue(), field.isDirty()]).toEqual(['12 Quay Street, Flat 3', street, false]);
    expect(show(new TextArea({ value: 'a\nb' })).input.value).toBe('a\nb');
  });

  test('a value that code repeats leaves the caret and the undo steps where they are', async () => {
    const field = show(new TextField({ value: 'word' }));
    field.focus();
    field.selectText(2, 2);
    // The listener sets the value that the field has just taken. Writing it into the entry again
    // would move the caret from 3, behind the `X`, and disturb the browser's undo.
    field.on('change', (_, value) => field.setValue(value));
    await userEvent.keyboard('X');
    expect([field.input.value, field.input.selectionStart]).toEqual(['woXrd', 3]);
    await userEvent.keyboard('{Control>}z{/Control}');
    expect(field.input.value).toBe('word');
  });

  test('a disabled field, also one in a disabled container, is neither changed nor wrong, and cannot be typed into', async () => {
    const field = new TextField({ allowBlank: false });
    const outer = show(new Container({ items: [field] }));
    field.setValue('x');
    // Back to the empty baseline, so the field is clean but breaks `allowBlank: false`.
    field.setValue('');
    expect([field.isValid(), field.input.disabled]).toEqual([false, false]);
    outer.setDisabled(true);
    await redrawn();
    // The value is taken although the field is disabled; only the dirty state is held back. It
    // shows as soon as the container is enabled again.
    field.setValue('y');
    expect([field.isValid(), field.isDirty(), field.input.disabled]).toEqual([true, false, true]);
    outer.setDisabled(false);
    // No redraw is awaited here: the entry must be able to take the focus right after
    // `setDisabled(false)`.
    field.focus();
    expect([field.isDirty(), document.activeElement]).toEqual([true, field.input]);
  });
});

describe('the verdict', () => {
  // Two spaces count as blank, while an empty text passes `minLength`, as only `allowBlank`
  // demands one. With `trimValue`, ` ab ` is judged by its 2 characters, not 4. A hidden field has
  // no errors, whatever its validator says.
  test.each<[TextFieldConfig, string, string[]]>([
    [{ allowBlank: false }, '  ', ['This field is required']],
    [{ minLength: 3 }, '', []],
    [{ minLength: 3 }, 'ab', ['The minimum length for this field is 3']],
    [{ maxLength: 2 }, 'abc', ['The maximum length for this field is 2']],
    [{ minLength: 3, trimValue: true }, ' ab ', ['The minimum length for this field is 3']],
    [{ vtype: 'shortMail', vtypeText: 'No address' }, 'ann', ['No address']],
    [{ validator: (value) => value === 'ok' || 'Not ok' }, 'no', ['Not ok']],
    [{ validator: (value) => value === 'ok' || 'Not ok', hidden: true }, 'no', []],
  ])('%o judges "%s"', (config, value, errors) => {
    const field = show(new TextField({ ...config, value }));
    field.validate();
    expect(field.getActiveErrors()).toEqual(errors);
    expect(field.isValid()).toBe(errors.length === 0);
  });

  test('errors show when the field is left, are told to all, and go with the next key', async () => {
    const field = show(new TextField({ vtype: 'shortMail' }));
    const other = show(new TextField());
    const heard = log(field);
    await userEvent.type(field.input, 'ann');
    expect(field.getActiveErrors()).toEqual([]);
    other.focus();
    await redrawn();
    expect(heard).toContain('validitychange false');
    // `blur` comes after the verdict, so its listeners can already read the errors.
    expect(heard.at(-1)).toBe('blur [object FocusEvent]');
    expect(field.input.getAttribute('aria-invalid')).toBe('true');
    // The message stays tied to the entry by `aria-describedby` while its popover is closed; it
    // opens only with the focus on the field.
    const tip = document.getElementById(field.input.getAttribute('aria-describedby') ?? '');
    expect([tip?.textContent, tip?.matches(':popover-open')]).toEqual(['This is no e-mail address', false]);
    field.focus();
    expect(tip?.matches(':popover-open')).toBe(true);
    // The text is now `ann@`, which passes the check, so the error goes without another leaving.
    await userEvent.keyboard('@');
    expect([field.getActiveErrors().length, tip?.matches(':popover-open')]).toEqual([0, false]);
    expect(field.input.hasAttribute('aria-invalid')).toBe(false);
    expect(heard.at(-1)).toBe('validitychange true');
  });
});

describe('focus and keys', () => {
  test('somebody may hold the focus back', () => {
    const field = show(new TextField());
    const off = field.on('beforefocus', () => false);
    field.focus();
    expect(document.activeElement).not.toBe(field.input);
    off();
    field.focus();
    expect(document.activeElement).toBe(field.input);
  });

  test('a field that vanishes, or a window that loses the focus, is no leaving', async () => {
    const field = show(new TextField({ allowBlank: false }));
    const left = vi.fn();
    field.on('blur', left);
    field.focus();
    // A dispatched event moves no focus: the entry stays the active element, and this tells a
    // window that loses the focus from a field that is left.
    field.input.dispatchEvent(new FocusEvent('focusout', { bubbles: true })); // as when another window comes up
    await redrawn();
    field.el.remove();
    await redrawn();
    expect([left.mock.calls.length, field.getActiveErrors()]).toEqual([0, []]);
  });

  test('only the allowed characters are typed, and no more than fit; a press selects all', async () => {
    const field = show(new TextField({ maskRe: /[\d:]/, maxLength: 5, enforceMaxLength: true, selectOnFocus: true }));
    // The mask drops `x` and the space, which leaves `12:30:15`; the limit of 5 then ends it at
    // `12:30`.
    await userEvent.type(field.input, '1x2:3 0:15');
    expect(field.getValue()).toBe('12:30');
    field.input.blur();
    await redrawn();
    // The press selects the whole text, so the `9` replaces it rather than being refused by the
    // full field.
    await userEvent.click(field.input);
    await userEvent.keyboard('9');
    expect(field.getValue()).toBe('9');
  });

  test('keys that end or move are told apart from those that write', async () => {
    const field = show(new TextField());
    const special: string[] = [];
    field.on('specialkey', (_, event) => special.push(event.key));
    field.focus();
    await userEvent.keyboard('a{Enter}{Escape}');
    expect(special).toEqual(['Enter', 'Escape']);
  });
});

test('boxes are ticked by their words, unless they are to be read only', async () => {
  const box = show(new Checkbox({ boxLabel: 'All day' }));
  const heard = log(box);
  await userEvent.click(box.el.querySelector('.boxLabel') as HTMLElement);
  expect([box.getValue(), heard]).toEqual([true, ['change true', 'validitychange true', 'dirtychange true']]);
  // Both are checked after the click, the value and the tick itself, since the browser would flip
  // the tick of a checkbox on its own.
  box.setReadOnly(true);
  await redrawn();
  await userEvent.click(box.input);
  expect([box.getValue(), box.input.checked]).toEqual([true, true]);
});

describe('one of several', () => {
  const options = ['right', 'bottom', 'hidden'].map((value) => ({ value, text: value }));

  test('by pointer and keys', async () => {
    const group = show(new RadioGroup({ value: 'right', options }));
    await userEvent.click(group.el.querySelectorAll('.boxLabel')[1] as HTMLElement);
    expect(group.getValue()).toBe('bottom');
    // The click on the words has put the focus on the radio button, and the browser moves the
    // choice among buttons of one name.
    await userEvent.keyboard('{ArrowDown}');
    expect([group.getValue(), group.isDirty()]).toEqual(['hidden', true]);
    group.reset();
    // The parent of the ticked input is its label, whose text is that of the option.
    expect(group.el.querySelector<HTMLInputElement>(':checked')?.parentElement?.textContent).toBe('right');
  });

  test('an unknown value changes nothing; a known one becomes the baseline when it is loaded', () => {
    const group = show(new RadioGroup<string | null>({ value: null, options }));
    group.setValue('left');
    expect(group.getValue()).toBeNull();
    group.setValue('bottom');
    // The value is the same as before, yet the call isn't idle: it makes `bottom` the baseline.
    group.setValue('bottom', { initial: true });
    expect(group.isDirty()).toBe(false);
    // `null` is accepted though no option offers it, and unticks them all.
    group.setValue(null);
    expect(group.el.querySelector(':checked')).toBeNull();
  });
});

test('anything can be a field: here a list of words with an entry of its own', () => {
  class Words extends BaseField<readonly string[]> {
    readonly entry = document.createElement('input');
    constructor() {
      super({ label: 'Words' }, []);
    }
    /**
     * Arrays are equal to JavaScript only when they are the same object, so without this a list
     * with the same words would count as changed.
     */
    override isEqual(one: readonly string[], other: readonly string[]): boolean {
      return one.join() === other.join();
    }
    addWord(word: string): void {
      // A new array, so that a list held as the baseline isn't changed along with the value.
      this.take([...this.getValue(), word]);
      this.requestUpdate();
    }
    protected body() {
      return html`${this.getValue().map((word) => html`<b>${word}</b>`)}${child(this.entry)}`;
    }
    protected showValue(): void {
      this.requestUpdate();
    }
  }
  const words = show(new Words());
  words.setValue(['a'], { initial: true });
  words.addWord('b');
  // Draws at once, so the text can be read on the next line: the label `Words`, then `a` and `b`.
  words.update();
  expect([words.isDirty(), words.el.textContent]).toEqual([true, 'Wordsab']);
  words.reset();
  expect(words.isDirty()).toBe(false);
});

test('the checks of addresses are those of the client', () => {
  const before = (text: string) => text.includes('@');
  // Stricter than a search for `@`: `x@b` fails only if the field asks the replaced check.
  setEnvironment({ fieldChecks: { shortMail: (text) => text === 'a@b', shortMailList: before } });
  const field = show(new TextField({ vtype: 'shortMail', value: 'x@b' }));
  expect(field.isValid()).toBe(false);
  field.setValue('a@b');
  expect(field.isValid()).toBe(true);
  // The environment outlives the test, so the narrow check must not stay in it.
  setEnvironment({ fieldChecks: { shortMail: before, shortMailList: before } });
});
