/*
 * Runs the filter editors in a browser page and checks what they show, refuse and hand over. A
 * test mounts an editor for one rule, works its rows through roles and labels as a user would,
 * then calls `validate` and `getValues`. The structured editor and the script editor share one
 * variable, so that a single clean-up serves both.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { RULES } from '../../../../../server/data/rules.ts';
import { redrawn } from '../../../ui/testWaits.ts';
import type * as api from '../../api/api.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { msg } from '../../frame/application/Msg.ts';
import '../../styles/client.css';
import type { AbstractFilterEditor } from './AbstractFilterEditor.ts';
import { isStructured } from './editorTypes.ts';
import { FilterEditor } from './FilterEditor.ts';
import { SieveFilterEditor } from './SieveFilterEditor.ts';

/**
 * Each test has to set this, through `edit` or by itself, because the clean-up after it destroys
 * whatever is held here.
 */
let editor: AbstractFilterEditor;

// the folders never arrive: what the rows give must not depend on them
vi.spyOn(getFolders(), 'load').mockReturnValue(new Promise(() => undefined));

// The message box lies outside the editor, so it is hidden separately; otherwise an open warning
// would remain for the next test.
afterEach(() => {
  msg().hide();
  editor.destroy();
});

function edit(rule: api.FilterRule, state: 'stored' | 'new' = 'stored'): void {
  editor = new FilterEditor({ id: 'key', rule, state }).mount(document.body);
  editor.setMode('edit');
}

const combo = (name: string, at = 0) => page.getByRole('combobox', { name }).nth(at);
const textbox = (name: string) => page.getByRole('textbox', { name, exact: true });
const click = (name: string) => page.getByRole('button', { name, exact: true }).last().click();

/**
 * `at` counts from 0 among the boxes of the same name, for rules with several rows.
 */
async function pick(name: string, choice: string, at = 0): Promise<void> {
  await combo(name, at).click();
  await page.getByRole('option', { name: choice, exact: true }).click();
}

/** The text of the warning, which is then closed; nothing if the editor can be saved. */
function warning(): string | undefined {
  // The text is read before the box is hidden. Validation also moves the focus to the refused
  // field, which the tests check afterwards.
  const text = editor.validate() ? undefined : msg().el.querySelector('.msgText')?.textContent;
  msg().hide();
  return text;
}

test.each(RULES.filter(isStructured))('"$description" can be saved unchanged, with its stop last', (rule) => {
  edit(rule);
  const { actions = [], conditions, description, evaluationMode } = rule;
  // The sort is stable and compares only 0 with 1, so [stop, A, B] becomes [A, B, stop] and the
  // other actions keep their order.
  const ordered = actions.toSorted((one, other) => Number(one.type === 'FaStop') - Number(other.type === 'FaStop'));
  expect([warning(), editor.getValues()]).toEqual([
    undefined,
    { description, evaluationMode, conditions, actions: ordered },
  ]);
});

test('what is wrong in a new rule is refused at its field', async () => {
  edit({}, 'new');
  await pick('Condition', 'Message size');
  // Array elements are evaluated from left to right, so the focus is read after the validation has
  // moved it.
  expect([warning(), document.activeElement?.ariaLabel]).toEqual([
    'The highlighted field is incorrect.',
    'Message size',
  ]);
  // No field is clicked here: the keys go to the size field that the refusal has focused. 1.5 in
  // the preset unit KB is 1.5 * 1024 = 1536 bytes.
  await userEvent.keyboard('1.5');
  // The first row already files into a folder, so the added row starts with the next free type,
  // the redirect, which has only an address.
  await click('Action');
  // Only commas separate addresses, so this is one piece with two addresses in it, and a piece
  // must hold exactly one.
  await textbox('address').fill('a@x.org; b@x.org');
  expect([warning(), document.activeElement?.ariaLabel]).toEqual(['Invalid email address.', 'address']);
  await textbox('address').fill('a@x.org, b@x.org');
  expect(warning()).toBeUndefined();
  expect(editor.getValues()).toMatchObject({
    conditions: [{ testedTarget: 'CtSize', comparator: 'CcOver', parameters: ['1536'] }],
    actions: [{ parameters: ['INBOX'] }, { parameters: ['a@x.org'] }, { parameters: ['b@x.org'] }],
  });

  // `click` takes the last button of that name, so the rows go from the bottom up.
  await click('Remove row');
  await click('Remove row');
  expect(warning()).toBe('You have to fill at least one action.');
  await page.getByRole('checkbox', { name: 'Skip other rules' }).click();
  expect([warning(), editor.getValues().actions]).toEqual([undefined, [{ type: 'FaStop', parameters: [] }]]);
});

test('"All messages" puts the other conditions aside, and a type brings its own text', async () => {
  edit({ ...RULES[0], actions: [{ type: 'FaReject', parameters: ['No.'] }] });
  // The emptied text of the rejection must not carry over: the notification below comes with its
  // default text.
  await textbox('text').last().clear();
  await pick('Condition', 'All messages');
  await pick('Action', 'Send notification');
  await textbox('address').fill('a@x.org');
  expect(warning()).toBeUndefined();
  expect(editor.getValues()).toMatchObject({
    conditions: [{ testedTarget: 'CtAll', parameters: [] }],
    actions: [{ parameters: ['a@x.org', '', '$from$: $subject$\n$text$'] }],
  });
  // Two conditions are back once the first row leaves "All messages", so the second was only
  // hidden and not deleted.
  await pick('Condition', 'To');
  expect([editor.getValues().conditions?.length, warning()]).toEqual([2, 'The highlighted field is incorrect.']);
});

test.each([
  ['has arrived', 'a{b;}', 'a{\nb;\n}', false],
  ['could not be read', undefined, 'Loading error', true],
])('a script that %s is handed over only when the user has edited it', async (_, script, shown, isLocked) => {
  editor = new SieveFilterEditor({ id: 'key', rule: { isIncomplete: true }, state: 'stored' }, async () => script);
  editor.mount(document.body).setMode('edit');
  await redrawn();
  await expect.element(textbox('Script')).toHaveValue(shown);
  // The field already shows the script with added line breaks, yet that alone doesn't count as an
  // edit.
  expect(editor.getValues().script).toBeUndefined();
  textbox('Script').element().focus();
  // The field is focused without placing the caret, so "#" lands before the text. After a failed
  // loading the typing has no effect.
  await userEvent.keyboard('#');
  expect(editor.getValues().script).toBe(isLocked ? undefined : `#${shown}`);
});
