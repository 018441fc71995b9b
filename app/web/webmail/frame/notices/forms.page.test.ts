/*
 * Checks what the user is told when a form can't go on: the message box of FormMsg, the red bar of
 * PopupErrorController and the line that displayServerError fills. Box and bar belong to the whole
 * page, so they are closed again for the next test. Several inputs contain tags, which have to
 * appear as plain text.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Container } from '../../../ui/Container.ts';
import { ErrorField } from '../../../ui/fields/ErrorField.ts';
import { TextField } from '../../../ui/fields/TextField.ts';
import { msg } from '../application/Msg.ts';
import { displayServerError } from './errors/displayServerError.ts';
import { PopupErrorController } from './errors/PopupErrorController.ts';
import { FormMsg } from './FormMsg.ts';

const NAME = `<i>${'x'.repeat(40)}`;
/**
 * A name of 43 characters is cut to its first 27, the tag included, and three dots make it 30.
 */
const SHORT = `<i>${'x'.repeat(24)}...`;

afterEach(() => msg().hide());

const shown = () => ['.panelTitle', '.msgText'].map((part) => msg().el.querySelector(part)?.textContent?.trim());

test.each<[string, () => void, string[]]>([
  ['no name', () => FormMsg.showFinishChangesMsg(''), ['Finish your changes to continue.', '']],
  ['a long name', () => FormMsg.showFinishChangesMsg(NAME), [SHORT, `Finish your changes to "${SHORT}" to continue.`]],
])('the warning for %s', (_, show, expected) => {
  show();
  expect(shown()).toEqual(expected);
});

test.each([
  [1, 'The highlighted field is incorrect.'],
  [2, 'The highlighted fields are incorrect.'],
])('after the warning of %i wrong fields the first one has the caret, and says what is wrong', async (count, text) => {
  const form = new Container().mount(document.body);
  // A correct field comes first, so the caret has to find items[1], the first wrong one, and not
  // simply the first field of the form.
  form.add(new TextField({ label: 'Name' }));
  for (let n = 0; n < count; n++)
    form.add(new TextField({ label: 'Number', validator: () => 'No number.' })).validate();
  FormMsg.showInvalidFieldWarning(form.el);
  expect(shown()).toEqual(['Validation Warning', text]);
  // Enter answers the box. The caret may move to the field a little later, so the next line polls
  // for it.
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => form.items[1].el.contains(document.activeElement)).toBe(true);
  await expect.element(page.getByText('No number.').first()).toBeVisible();
  form.destroy();
});

test('whoever answers in haste keeps the changes', () => {
  const answer = vi.fn();
  FormMsg.showChangesWillBeLostConfirm(answer);
  msg().el.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  expect(answer.mock.calls[0]?.[0]).toBe('no');
});

test('the error bar shows one text, as it stands, until it is closed', () => {
  PopupErrorController.open('first');
  PopupErrorController.open('<b>second</b>');
  const bars = document.querySelectorAll('.popup_error-container');
  expect([bars.length, bars[0]?.querySelector('.popup-error')?.textContent]).toEqual([1, '<b>second</b>']);
  bars[0]?.querySelector<HTMLElement>('.popup-error-close button')?.click();
  // The button has closed the bar already; closing once more without a bar must do no harm.
  PopupErrorController.close();
  expect(document.querySelector('.popup_error-container')).toBeNull();
});

test('the line of a form says what the server has refused', () => {
  const line = new ErrorField({ hidden: true }).mount(document.body);
  // The server sends the text with a placeholder: "5" takes the place of %1, which gives "At most
  // 5".
  const messageParameters = { positionalParameters: ['5'], plurality: 1 };
  displayServerError(line, { code: 1003, message: 'At most %1 <b>', data: { messageParameters } });
  line.update();
  expect([line.hidden, line.el.textContent?.trim()]).toEqual([false, 'At most 5 <b>']);
  line.destroy();
});
