/*
 * Checks which guests `inviteRecipients` passes on, and that it refuses when nobody but the user
 * is left. Spies stand in for the event and the message box and are restored after each test,
 * while the user's address is set once for the whole file.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { locations } from '../../frame/application/Locations.ts';
import { msg } from '../../frame/application/Msg.ts';
import { constants } from '../../frame/start/constants.ts';
import { MailFromStore } from '../data/MailFromStore.ts';
import { MailModel } from '../data/MailModel.ts';
import { inviteRecipients } from './inviteRecipients.ts';

Object.assign(constants, { userEmails: ['anna@north.example'] });
/**
 * The capital letter differs from the user's address above, so Anna is left out only if case is
 * ignored.
 */
const anna = { name: 'Anna', address: 'Anna@north.example' };

afterEach(() => vi.restoreAllMocks());

test('invites the sender and the other recipients, also whom the user acts for, with names that stay one entry', () => {
  const invite = vi.spyOn(locations, 'inviteToEvent').mockReturnValue(true);
  const principal = { displayName: 'Tove', mailAddress: 'tove@north.example' };
  MailFromStore.getInstance().resetData([{ principal, accepted: true }]);
  const from = { name: 'Ortiz, Ben', address: 'ben@north.example' };
  inviteRecipients(new MailModel({ from, to: [anna], cc: [{ name: '', address: 'tove@north.example' }] }));
  // Guests are joined by commas, so the name with a comma needs quotes; without a name only the
  // bracketed address remains.
  expect(invite.mock.calls).toEqual([['"Ortiz, Ben" <ben@north.example>,<tove@north.example>']]);
});

test('a mail to oneself invites nobody', () => {
  const invite = vi.spyOn(locations, 'inviteToEvent');
  const refuse = vi.spyOn(msg(), 'cantBeDone').mockReturnValue();
  inviteRecipients(new MailModel({ from: anna, to: [anna] }));
  expect([invite.mock.calls, refuse.mock.calls]).toEqual([[], [['Error', 'You cannot invite yourself']]]);
});
