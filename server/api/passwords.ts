/*
 * Changes login passwords and keeps the list of app passwords. Each account has its own state in
 * passwordsOf: whether it may change its password, the digests of former ones and the app
 * passwords; the current login password stays in account.data. A change passes four checks in
 * order (eligibility, current password, history, policy) and writes only after the last, so a
 * refused call leaves everything as it was.
 */
import { createHash } from 'node:crypto';
import { ErrorCodeAccessDenied, ErrorCodeChangePswFailed } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { isAnna } from '../data/people.ts';
import type { StateSetters } from '../side/command.ts';
import { type Account, perAccount } from '../world/account.ts';
import type { Methods } from './call.ts';
import { ServerError } from './errors.ts';

export const PASSWORD_POLICY = { isEnabled: true, minLength: 8 };

/**
 * Lowercase, uppercase, digits and ASCII symbols including the space. A letter such as "é" falls
 * into none of them, though it still counts towards the length.
 */
const GROUPS = [/[a-z]/, /[A-Z]/, /\d/, /[ -/:-@[-`{-~]/];
/**
 * In seconds, as creationDate is.
 */
const DAY = 86_400;

const digestOf = (password: string) => createHash('sha256').update(password).digest('hex');

/** Former passwords and app passwords are kept as digests. */
const passwordsOf = perAccount((account, world) => {
  // Ages in days before the world's start: 12 days put the creation date 1,036,800 seconds
  // earlier.
  const ages = isAnna(account.login)
    ? { 'Mail on the laptop': 410, 'Ostrel AI Service': 96, 'Studio scanner': 12 }
    : {};
  const appPasswords = Object.entries(ages).map(
    ([description, days]): ApiRecord<'AppPassword'> => ({
      description,
      creationDate: Math.floor(world.startedAt / 1000) - days * DAY,
      password: digestOf(description),
    }),
  );
  // The history starts with the present password, so setting the same one again is refused as
  // already used.
  return { isEligible: true, history: new Set([digestOf(account.data.password)]), appPasswords };
});

export const passwords: Methods = {
  'Session.canUserChangePassword': ({ account }) => ({ isEligible: passwordsOf(account).isEligible }),

  'Session.setPassword'({ account }, { currentPassword, newPassword }) {
    const { history, isEligible } = passwordsOf(account);
    if (!isEligible) throw new ServerError(ErrorCodeAccessDenied, "You haven't appropriate rights.");
    checkLoginPassword(account, currentPassword);
    // Tested before the policy, so a reused password gets the history message even if it also
    // breaks the policy.
    if (history.has(digestOf(newPassword))) {
      const text = 'The new password does not meet the history requirements. You have previously used this password.';
      throw new ServerError(ErrorCodeChangePswFailed, text);
    }
    if (!meetsPolicy(account, newPassword)) throw policyError();
    history.add(digestOf(newPassword));
    account.data.password = newPassword;
    return {};
  },

  'Session.getAppPasswords': ({ account }) => ({ appPasswords: passwordsOf(account).appPasswords }),

  'Session.setAppPasswords'({ account, world }, { appPasswords }) {
    const now = Math.floor(world.clock.now() / 1000);
    // The given list replaces the old one, so entries left out are gone. An entry with a creation
    // date is taken as one listed before, whose password is already a digest; digesting it again
    // would change it. One without a date is new and gets digest and date here.
    passwordsOf(account).appPasswords = appPasswords.map(({ creationDate, description = '', password = '' }) =>
      creationDate
        ? { description, creationDate, password }
        : { description, creationDate: now, password: digestOf(password) },
    );
    return {};
  },
};

export const passwordState: StateSetters = {
  isEligible(isEligible: boolean, { account }) {
    passwordsOf(account).isEligible = isEligible;
  },
};

export function checkLoginPassword(account: Account, password: string): void {
  if (password === account.data.password) return;
  throw new ServerError(ErrorCodeAccessDenied, "The password doesn't match the current login password.");
}

function meetsPolicy({ fullName, login }: Account, password: string): boolean {
  // Empty parts, as from a double space in the name, must go: every password includes the empty
  // text and would be refused.
  const names = [...fullName.split(' '), login].filter(Boolean);
  // For the name "Eva Lind", "Evaluate77" has the length and three groups but fails because it
  // contains "eva".
  return (
    password.length >= PASSWORD_POLICY.minLength &&
    GROUPS.filter((group) => group.test(password)).length >= 3 &&
    !names.some((name) => password.toLowerCase().includes(name.toLowerCase()))
  );
}

function policyError(): ServerError {
  const { minLength } = PASSWORD_POLICY;
  const error = new ServerError(
    ErrorCodeChangePswFailed,
    'The new password must be at least %1 [character|characters] long and must contain characters of at least three groups (lowercase, uppercase, numbers, symbols) and cannot include any part of your name, surname or login name.',
  );
  // The message keeps its placeholders; the values for them travel beside it, the length once as
  // text and once as a number for the plural form.
  error.data = { messageParameters: { positionalParameters: [String(minLength)], plurality: minLength } };
  return error;
}
