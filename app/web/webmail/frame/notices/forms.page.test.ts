import { afterEach, expect, test, vi } from 'vitest';
import { ErrorField } from '../../../ui/fields/ErrorField.ts';
import { msg } from '../application/Msg.ts';
import { displayServerError } from './errors/displayServerError.ts';
import { PopupErrorController } from './errors/PopupErrorController.ts';
import { FormMsg } from './FormMsg.ts';

const NAME = `<i>${'x'.repeat(40)}`;
const SHORT = `<i>${'x'.repeat(24)}...`;

afterEach(() => msg().hide());

const shown = () => ['.panelTitle', '.msgText'].map((part) => msg().el.querySelector(part)?.textContent?.trim());

test.each<[string, () => void, string[]]>([
  [
    'one field',
    () => FormMsg.showInvalidFieldWarning(1),
    ['Validation Warning', 'The highlighted field is incorrect.'],
  ],
  [
    'several',
    () => FormMsg.showInvalidFieldWarning(3),
    ['Validation Warning', 'The highlighted fields are incorrect.'],
  ],
  ['no name', () => FormMsg.showFinishChangesMsg(''), ['Finish your changes to continue.', '']],
  ['a long name', () => FormMsg.showFinishChangesMsg(NAME), [SHORT, `Finish your changes to "${SHORT}" to continue.`]],
])('the warning for %s', (_, show, expected) => {
  show();
  expect(shown()).toEqual(expected);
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
  PopupErrorController.close();
  expect(document.querySelector('.popup_error-container')).toBeNull();
});

test('the line of a form says what the server has refused', () => {
  const line = new ErrorField({ hidden: true }).mount(document.body);
  const messageParameters = { positionalParameters: ['5'], plurality: 1 };
  displayServerError(line, { code: 1003, message: 'At most %1 <b>', data: { messageParameters } });
  line.update();
  expect([line.hidden, line.el.textContent?.trim()]).toEqual([false, 'At most 5 <b>']);
  line.destroy();
});
