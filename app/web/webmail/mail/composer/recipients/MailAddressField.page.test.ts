/*
 * Runs the address field in a real browser, with a To and a Cc field freshly mounted for each
 * test. Input comes in two ways: events dispatched by hand, where a test needs exact control over
 * what arrives in one step, and `userEvent` for real keys, clicks and drags. Most outcomes are
 * read through `addresses`, which gives the value, and `picture`, which condenses tokens,
 * selection and caret into one string.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Container } from '../../../../ui/Container.ts';
import { Form } from '../../../../ui/fields/Form.ts';
import { HiddenSelectionField } from '../../../../ui/fields/HiddenSelectionField.ts';
import { Window } from '../../../../ui/floating/Window.ts';
import { redrawn, useClipboard } from '../../../../ui/testWaits.ts';
import '../../../styles/client.css';
import { MailAddressStore } from '../../../common/people/addresses/MailAddressStore.ts';
import { certified, contact, group } from '../../../common/people/pickers/testPeople.ts';
import { Editor } from '../../../common/richtext/Editor.ts';
import { MailAddressField } from './MailAddressField.ts';
import { acceptTokenDrops } from './MailAddressInputDragDrop.ts';

/**
 * Holds a backslash, quotes, a second address, a comma and markup, so it breaks any step that
 * joins, splits or renders names without escaping them.
 */
const HOSTILE = 'Eve\\" <evil@x.org>, "<b>x</b>';
const ann = contact('Ann Lee', 'Ann@x.org', certified('Ann@x.org'));
const eve = contact('Eve', 'eve@x.org', { firstName: HOSTILE, commonName: HOSTILE });
/**
 * Shares the beginning "an" with Ann, so that one more letter changes which suggestion is right.
 */
const anton = contact('Anton Roy', 'anton@x.org');
const CONTACTS = [
  ann,
  anton,
  contact('Bo', 'bo@x.org.uk'),
  eve,
  group('Team', [ann, eve]),
  group('Office', [anton, eve]),
];

let to: MailAddressField;
let cc: MailAddressField;
let screen: Container;

// The contacts are loaded before the fields exist, so suggestions and certificates are there from
// the first key on. Every test starts with the focus in To.
beforeEach(async () => {
  await MailAddressStore.getInstance().loadRecords(CONTACTS);
  to = new MailAddressField({ label: 'To:' });
  cc = new MailAddressField({ label: 'Cc:' });
  screen = new Container({ items: [cc, to], width: 400 }).mount(document.body);
  to.focus();
});
afterEach(() => {
  screen.destroy();
});

const input = () => to.mailInput.combo.input;
const addresses = (field = to) => field.getValue().map(({ address }) => address);
const fill = (names: string, field = to) =>
  field.setValue([...names].map((name) => ({ name, address: `${name}@x.org` })));
const label = (position: number, field = to) => field.el.querySelectorAll('.mailaddressfield-label')[position];
/**
 * Returns false when a handler has called `preventDefault`, which is how a test sees that the
 * field used the key.
 */
const press = (key: string, more: KeyboardEventInit = {}) =>
  input().dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more }));

/**
 * One `input` event for the whole text, so the field sees its length jump at once. `type` sends
 * one for each character instead and stays below the limit at which `Combo` assumes a paste.
 */
function insert(text: string, more: InputEventInit = {}): void {
  input().value += text;
  input().dispatchEvent(new InputEvent('input', { bubbles: true, ...more }));
}

function type(text: string): void {
  for (const character of text) insert(character);
}

/**
 * Like a browser, it inserts the text only if no handler has cancelled the paste event.
 */
function paste(text: string): void {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  if (input().dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }))) insert(text);
}

/** The tokens by their names: selected ones in capitals, `|` where the caret stands. */
function picture(): string {
  // Only tokens and caret are drawn. Text left in the input doesn't show, so tests that care about
  // it check `input().value` as well.
  const tokens = to.getInputAddressItems().map((token) => {
    const caret = token.caret === document.activeElement ? '|' : '';
    return caret + (token.isSelected() ? token.text.toUpperCase() : token.text);
  });
  return tokens.join('') + (document.activeElement === input() ? '|' : '');
}

describe('text becomes tokens', () => {
  // The last row has 7 characters, within the 8 that `Combo` still takes for typing, so it stays
  // text although it is a complete address. The longer rows are split at once.
  test.each([
    ['a list', 'a@x.org, "B, b" <b@x.org>; c@x.org', ['a@x.org', 'b@x.org', 'c@x.org'], ''],
    ['a column', 'a@x.org\r\nb@x.org\nc@x.org\td@x.org\r\n', ['a@x.org', 'b@x.org', 'c@x.org', 'd@x.org'], ''],
    ['a list with a wrong part', 'a@x.org, nobody, b@x.org', ['a@x.org', 'b@x.org'], 'nobody'],
    ['what cannot be seen', '\u00a0a@x.org\u200b,\u00a0\u202ab@x.org\u202c', ['a@x.org', 'b@x.org'], ''],
    ['a few characters', 'a@x.org', [], 'a@x.org'],
  ])('pasting %s', (_, text, tokens, rest) => {
    paste(text);
    expect([addresses(), input().value]).toEqual([tokens, rest]);
  });

  test('not while an input method composes, nor by a comma', () => {
    // These 15 characters would count as pasted without `isComposing`. The comma and the blank
    // then come one by one, and neither commits the text.
    insert('long.name@x.org', { isComposing: true });
    type(', ');
    expect(addresses()).toEqual([]);
  });

  test('leaving makes tokens; what is no address stays, and is marked until the user is back', async () => {
    type('zed@x.org, nobody');
    // Typed text doesn't count as a recipient, so the field is empty, yet it is invalid as long as
    // such text is left.
    expect([to.isEmpty(), to.isValid()]).toEqual([true, false]);
    cc.focus();
    await expect.poll(() => [addresses(), to.getTypedText()]).toEqual([['zed@x.org'], 'nobody']);
    await expect.poll(() => to.getActiveErrors()).toEqual(['Invalid email address.']);
    to.focus();
    // Coming back removes the message but not the reason for it: "nobody" is still in the text.
    expect([to.getActiveErrors(), to.isValid()]).toEqual([[], false]);
  });

  test.each(['Enter', 'Tab'])(
    '%s within the delay of the query takes the suggestion for the whole text',
    async (key) => {
      // The list still highlights Ann, found for "an", when the key comes right after the "t". The
      // field has to search again for "ant", or Ann would be taken.
      type('an');
      await expect.poll(() => to.mailInput.combo.highlightedRecord?.id).toBe('Ann@x.org');
      type('t');
      expect(press(key)).toBe(false);
      expect([addresses(), input().value]).toEqual([['anton@x.org'], '']);
    },
  );

  test('Ctrl+Enter reaches the form with the typed address, and never with a suggestion in its place', async () => {
    const heard: string[][] = [];
    screen.el.addEventListener('keydown', () => heard.push(addresses()));
    type('bo@x.org');
    await expect.poll(() => to.mailInput.combo.isExpanded).toBe(true);
    press('Enter', { ctrlKey: true });
    expect(heard).toEqual([['bo@x.org']]);
  });

  // Picking Anton uses up the part of the text that was meant for him, be it his name, its
  // beginning or a misspelling. "Office" stays, although he is a member of that group.
  test.each([
    ['Anton Roy; Bo', 'Bo'],
    ['Anton Roy, "Lee, Ann"', 'Lee, Ann'],
    ['Anton Roy, Office', 'Office'],
    ['ant, zed@x.org', 'zed@x.org'],
    ['Atnon', ''],
  ])('of the typed "%s", "%s" stays after Anton was picked from the address book', (text, rest) => {
    type(text);
    // `preserveItems` adds to the tokens that are there, and `original: false` makes it a change
    // by the user, not a new starting value.
    to.setValue([{ name: 'Anton Roy', address: 'anton@x.org' }], { preserveItems: true, original: false });
    expect([addresses(), to.getTypedText()]).toEqual([['anton@x.org'], rest]);
  });

  test('a click on a group adds its members, whatever their names hold, and keeps the focus', async () => {
    await userEvent.keyboard('te');
    await expect.poll(() => document.querySelector('.picker .person')).not.toBeNull();
    await userEvent.click(document.querySelector('.picker .person') ?? document.body);
    // The address is lower-cased by `Combo.pick`, while `contactId` keeps its spelling. Eve was
    // made without a certificate, so hers is empty.
    const members = [
      { name: 'Ann Lee', address: 'ann@x.org', contactId: 'Ann@x.org' },
      { name: HOSTILE, address: 'eve@x.org', contactId: '' },
    ];
    expect([to.getValue(), document.activeElement]).toEqual([members, input()]);
    // its name holds another address
    expect([label(1).textContent?.trim(), to.el.querySelector('b')]).toEqual(['eve@x.org', null]);
    expect(to.el.querySelector('[role=status]')?.textContent).toContain('Ann Lee');

    await useClipboard();
    // Copying turns the tokens into text and pasting parses it again, so equal members prove that
    // even the awkward name survives both ways.
    await userEvent.keyboard('{Control>}ac{/Control}');
    cc.focus();
    await userEvent.paste();
    expect(cc.getValue()).toEqual(members);
  });
});

describe('the value', () => {
  // The third entry is the address expected in the token, by default the given one. Two addresses
  // in one value are not split but kept as a single invalid token.
  test.each([
    ['a%b@example.org', true],
    ['root@local_host', true],
    ['no address', false],
    ['Ann <ann@x.org>', true, 'ann@x.org'],
    ['ann@x,org', false],
    ['ann@x.org; bo@x.org', false],
  ])('%s is valid: %s', (address, isValid, taken = address) => {
    to.setValue([{ address }]);
    expect([to.isValid(), addresses()]).toEqual([isValid, [taken]]);
  });

  test('is changed by tokens that came or went, and the form hears of it', async () => {
    const form = screen.own(new Form({ to }));
    const heard: boolean[] = [];
    form.on('dirtychange', (_, isDirty) => heard.push(isDirty));
    // Sets the starting value, so it fires no `dirtychange`. The new token then makes the form
    // dirty, and removing it with Backspace restores a and b: hence true, then false.
    fill('ab');
    await userEvent.keyboard('z@x.org{Enter}{Backspace}');
    expect(heard).toEqual([true, false]);
    await userEvent.keyboard('{Backspace}');
    // Adds nothing and must not bring back b, which the Backspace before has removed.
    to.setValue([], { preserveItems: true, original: false });
    expect(form.changes).toMatchObject({ to: [{ address: 'a@x.org' }] });
    form.reset();
    expect([picture(), to.isDirty()]).toEqual(['ab|', false]);
    // Again two tokens, but a and z in place of a and b. They become the new starting value, and
    // disabling the tokens neither makes the field dirty nor takes them out of the form's values.
    await userEvent.keyboard('{Backspace}z@x.org{Enter}');
    to.resetOriginalValue();
    to.setDisableItems(true);
    expect([to.isDirty(), form.values.to?.length]).toEqual([false, 2]);
  });

  test('a recipient is read aloud also when he was the last one in the mail before', async () => {
    const aloud = () => to.el.querySelector('[role=status]')?.textContent;
    const heard: unknown[] = [];
    // The same address comes twice on purpose. If the status weren't emptied between the mails,
    // its text wouldn't change, and a screen reader would say nothing the second time.
    for (const _ of ['mail', 'next mail']) {
      to.setValue([]);
      await redrawn();
      heard.push(aloud());
      await userEvent.keyboard('z@x.org{Enter}');
      await redrawn();
      heard.push(aloud());
    }
    expect(heard).toEqual(['', 'Added: z@x.org', '', 'Added: z@x.org']);
  });

  test('certificates are looked up, and show only while the mail is to be encrypted', async () => {
    to.setValue([{ address: 'ANN@x.org' }, { address: 'bo@x.org' }]);
    const shown = async () => {
      await redrawn();
      return [to.el.querySelectorAll('.certificateMark').length, to.getInputAddressItems()[1].el.dataset.tip];
    };
    expect([to.getValue()[0].contactId, to.getNonCertValues()]).toMatchObject(['Ann@x.org', [{ address: 'bo@x.org' }]]);
    expect(await shown()).toEqual([0, 'bo@x.org']);
    to.setUseEncryption(true);
    // Both tokens carry a mark now, as a missing certificate is shown too.
    expect(await shown()).toEqual([2, 'bo@x.org\nNo valid certificate available']);
  });

  test('stays as it is while the field is read-only', async () => {
    fill('ab');
    to.setReadOnly(true);
    await userEvent.keyboard('{Backspace}{Home}{Delete}{Control>}a{/Control}{Delete}');
    expect(addresses()).toHaveLength(2);
  });
});

describe('keys', () => {
  const shift = (keys: string) => `{Shift>}${keys}{/Shift}`;
  // Backspace deletes a token only with the caret at the start of the text: in
  // `x{ArrowLeft}{Backspace}` it takes d and leaves the x. A held key stops at a border:
  // `xy{Backspace>4/}` empties the text but spares d, and three repeats before c delete b alone.
  // With Shift the range grows from where the caret stood, so going back shrinks it: from before
  // c, two steps right and two left end with nothing of d selected.
  test.each([
    ['{Backspace}', 'abc|'],
    ['x{Backspace}', 'abcd|'],
    ['x{ArrowLeft}{Backspace}', 'abc|'],
    ['xy{Backspace>4/}', 'abcd|'],
    ['{ArrowLeft}{ArrowLeft}{Backspace>3/}', 'a|cd'],
    ['x{Home}', '|abcd'],
    ['x{Control>}a{/Control}', 'abcd|'],
    ['{ArrowLeft}{ArrowLeft}{Backspace}', 'a|cd'],
    ['{Home}{Backspace}{ArrowLeft}x{Tab}{Delete}', 'a|cd'],
    ['{ArrowLeft}{Delete}', 'abc|'],
    [`{Home}${shift('{ArrowLeft}')}`, '|abcd'],
    [`{Home}${shift('{Tab}')}`, 'abcd'],
    [`{Home}{ArrowRight}${shift('{End}')}`, 'aBCD'],
    [`{ArrowLeft}${shift('{Home}')}`, 'ABCd'],
    [shift('{Home}{ArrowRight}'), 'aBCD'],
    [`{ArrowLeft}{ArrowLeft}${shift('{ArrowRight}{ArrowRight}{ArrowRight}')}`, 'abCD'],
    [`{ArrowLeft}{ArrowLeft}${shift('{ArrowRight}{ArrowRight}{ArrowLeft}{ArrowLeft}')}`, 'aBCd'],
    [`{ArrowLeft}${shift('{ArrowLeft}{ArrowLeft}')}{ArrowLeft}`, 'a|bcd'],
    [`{ArrowLeft}${shift('{ArrowLeft}{ArrowLeft}')}{Tab}`, 'abc|d'],
    [`{ArrowLeft}${shift('{ArrowLeft}{ArrowLeft}')}{Delete}`, 'a|d'],
    ['{Meta>}a{/Meta}{Backspace}', '|'],
    ['{Control>}ax{/Control}', 'abcd|'],
  ])('%s gives %s', async (keys, expected) => {
    await useClipboard();
    fill('abcd');
    await userEvent.keyboard(keys);
    expect(picture()).toBe(expected);
  });

  test('what is typed on a selection gets into the text, from its first letter on', async () => {
    fill('ab');
    // The letters are those of the copy, select and paste shortcuts, which must count as text once
    // Ctrl is released. The tokens lose their selection but are not replaced.
    await userEvent.keyboard('{Control>}a{/Control}cav');
    expect([picture(), input().value]).toEqual(['ab|', 'cav']);
  });

  test('tokens can be selected inside a modal dialog', async () => {
    const dialog = screen.own(new Window({ items: [to] }));
    fill('ab');
    dialog.show();
    to.focus();
    await userEvent.keyboard('{Control>}a{/Control}');
    // While tokens are selected the focus is in the shared hidden input, not in the field, so the
    // dialog must let it go there. That is also why the picture has no caret.
    expect([picture(), document.activeElement]).toEqual(['AB', HiddenSelectionField.getInstance().input]);
  });
});

describe('the pointer', () => {
  // Near the left edge of the label, to miss the remove button at its right end.
  const click = (position: number, ...modifiers: ('Control' | 'Shift')[]) =>
    userEvent.click(label(position), { modifiers, position: { x: 5, y: 10 } });
  const drag = (position: number, target: Element) =>
    userEvent.dragAndDrop(label(position), target, { sourcePosition: { x: 5, y: 10 }, steps: 10 });

  test('selects one, more and ranges, and another field takes the selection away', async () => {
    fill('abcd');
    fill('e', cc);
    await click(0);
    await click(2, 'Control');
    expect(picture()).toBe('AbCd');
    await click(3, 'Shift');
    await userEvent.click(label(2).querySelector('.removeBtn') ?? document.body);
    // The Shift click replaced the selection by the range from c, clicked last, to d, so a is no
    // longer in it. Removing c leaves d, and the hidden input follows with the text to be copied.
    expect([picture(), HiddenSelectionField.getInstance().input.value]).toEqual(['abD', '"d" <d@x.org>']);
    await userEvent.click(label(0, cc), { position: { x: 5, y: 10 } });
    expect([picture(), cc.mailInput.hasSelectedItems()]).toEqual(['abd', true]);
  });

  test('moves the selection to another field, which changes both; its own field and a read-only one refuse', async () => {
    to.setValue([{ address: 'ann@x.org' }, { name: 'b', address: 'b@x.org' }, { address: 'wrong' }]);
    // Neither drop may change anything: the first ends in the token's own field, the second in a
    // read-only one.
    await drag(1, input());
    cc.setReadOnly(true);
    await drag(1, cc.mailInput.el);
    expect([picture(), to.isDirty(), addresses(cc)]).toEqual(['ann@x.orgbwrong|', false, []]);

    cc.setReadOnly(false);
    await click(2);
    await click(0, 'Control');
    await drag(0, cc.mailInput.el);
    // The tokens arrive in the order of their field, not in that of the clicks. An invalid one
    // moves as well and makes Cc invalid.
    expect([picture(), addresses(cc), cc.hasFocus]).toEqual(['b', ['ann@x.org', 'wrong'], true]);
    expect([to.isDirty(), cc.isDirty(), cc.isValid(), cc.getNonCertValues().length]).toEqual([true, true, false, 1]);
  });

  test('moves tokens into the text of a mail', async () => {
    const editor = screen.add(new Editor({ height: 120 }));
    acceptTokenDrops(editor);
    // The editor's frame loads on its own time, and there is nothing to drop into before its body
    // exists.
    await expect.poll(() => editor.getEditorBody()).toBeTruthy();
    to.setValue([{ name: '<i>', address: 'a@x.org' }, { address: 'b@x.org' }]);
    // Dragging one selected token takes the whole selection along.
    to.mailInput.selectAllItems();
    await drag(0, editor.el);
    // The name `<i>` must arrive as visible text and not as an element, or `textContent` would
    // lack it.
    expect([editor.getEditorBody()?.textContent, addresses()]).toEqual(['<i> <a@x.org>, b@x.org', []]);
  });
});
