import { expect, test } from 'vitest';
import { MailModel } from './MailModel.ts';
import { formatEmail } from './mailMarkup.ts';

test('x', () => {
  const mail = MailModel.from({ id: 'a', subject: 'x' });
  expect(mail.isUnread()).toBe(false);
  expect(formatEmail({ name: 'a' })).toBeTruthy();
  expect(MailModel.proxy).toBeTruthy();
});
