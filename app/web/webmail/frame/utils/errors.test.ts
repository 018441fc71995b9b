/*
 * Checks how the errors of a failed call, one alone or a list, get a common shape and become plain
 * text. The texts go through the real `tr`, so a translation must be in place before the first
 * test; the parameters then fill the placeholders and choose the plural form.
 */
import { beforeAll, expect, test } from 'vitest';
import { lib } from '../../locale/namespace.ts';
import { normalizeServerErrors, translateError, translateNormalizeServerErrors } from './errors.ts';

// With `serverMessage` empty no message has a translation, so each comes out in its own wording.
beforeAll(() => {
  lib.translation = { t_currentLanguage: 'en', serverMessage: {} };
});

/**
 * The tags must come out unchanged, because the result is plain text and not markup.
 */
const one = { positionalParameters: ['<b>Plans</b>'], plurality: 1 };

test('the parameters of a failed call move from its data to the error', () => {
  expect(normalizeServerErrors({ code: 1002, message: 'No %1', data: { messageParameters: one } })).toEqual([
    { code: 1002, message: 'No %1', messageParameters: one },
  ]);
});

test.each([
  [
    'with parameters of its own',
    { message: 'Folder "%1" is gone.', messageParameters: one },
    'Folder "<b>Plans</b>" is gone.',
  ],
  ['without any, as of an expired session', { code: -32001, message: 'Session expired' }, 'Session expired'],
  ['without a text', { code: 1000 }, ''],
])('an error %s becomes plain text', (_, error, text) => expect(translateNormalizeServerErrors(error)).toEqual([text]));

test('every error of a list is translated, with its own count', () => {
  // `plurality` picks the form: 1 gives "mail", 3 gives "mails". Equal texts would be merged into
  // one, but these two differ.
  const errors = [1, 3].map((count, inputIndex) => ({
    inputIndex,
    message: '%1 [mail|mails] not moved',
    messageParameters: { positionalParameters: [String(count)], plurality: count },
  }));
  expect(translateNormalizeServerErrors(errors)).toEqual(['1 mail not moved', '3 mails not moved']);
});

test('the result of a certificate check carries its parameters itself', () => {
  expect(translateError({ message: 'Signed by %1', positionalParameters: ['Ann'], plurality: 1 })).toBe(
    'Signed by Ann',
  );
});
