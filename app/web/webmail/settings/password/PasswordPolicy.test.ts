/*
 * Checks the password tests against one fixed user, and the choice of rules against several server
 * policies. Both read the shared constants when they are called, so each case sets them first.
 */
import { expect, test } from 'vitest';
import { setConstants } from '../../frame/start/constants.ts';
import { PasswordPolicy, policyRules } from './PasswordPolicy.ts';

const policy = new PasswordPolicy({ minLength: 4, requiredCharGroups: 3, canContainUserName: false });

// "éЖ😀" has four UTF-16 units, enough for the length, but no character of a group. "J." is a word
// of the name while "j" alone isn't, and ".org" and "localhost" pass because the last part of a
// domain is ignored.
test.each<[string, isLong: boolean, groups: number, isPersonal: boolean]>([
  ['', false, 0, false],
  ['aZ y', true, 3, false],
  ['éЖ😀', true, 0, false],
  ['a1~Z', true, 4, false],
  ['xANNx', true, 2, true],
  ['j', false, 1, false],
  ['J.', false, 2, true],
  ['mail', true, 1, true],
  ['quay', true, 1, true],
  ['.org', true, 2, false],
  ['desk', true, 1, true],
  ['localhost', true, 1, false],
  ['postbox', true, 1, true],
])('"%s" is long enough: %s, has %i groups, holds a name: %s', (password, isLong, groups, isPersonal) => {
  const emails = ['u1@mail.quay.org', 'desk@localhost', 'postbox'];
  // The extra spaces give empty words when the name is split. If they were kept, each password
  // would contain one.
  setConstants({ userDetails: { fullName: ' Ann  J. Lee', emails } }, 'newer');
  const { containsUserNameOrEmail, foundGroups, hasRequiredLength } = policy.validate(password);
  expect([hasRequiredLength, foundGroups, containsUserNameOrEmail]).toEqual([isLong, groups, isPersonal]);
});

// A missing length drops its rule, but a length of 0 keeps it.
test.each([
  [{ isEnabled: false, minLength: 8 }, []],
  [{ isEnabled: true }, ['requiredCharGroups', 'canContainUserName']],
  [{ isEnabled: true, minLength: 0 }, ['minLength', 'requiredCharGroups', 'canContainUserName']],
])('the policy %j has the rules %j', (passwordPolicy, ids) => {
  setConstants({ passwordPolicy }, 'newer');
  expect(policyRules().map(({ id }) => id)).toEqual(ids);
});
