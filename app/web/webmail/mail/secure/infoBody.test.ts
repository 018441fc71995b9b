/*
 * Checks which obstacle the card names when several stand in the way of an encrypted mail's text,
 * and which action its button gets.
 */
import { expect, test } from 'vitest';
import { getEncryptedMailInfoBody, type InfoSituation } from './infoBody.ts';

/**
 * Nothing hinders this mail, so the row with no changes ends at "decryptemail". The sender's empty
 * name makes the address appear in the texts.
 */
const readable: InfoSituation = {
  kind: 'INCOMMING_ITEMS',
  from: { name: '', address: 'ann@x.org' },
  encryptInfo: { result: 'DecryptSuccesful' },
  isSecure: true,
  status: 'Opened',
};
/**
 * `as const` keeps the result a literal type, which the table's type asks for.
 */
const noKey = { encryptInfo: { result: 'DecryptNoKey' } } as const;
const error = { message: 'Too big: %1', positionalParameters: ['9 MB'] };

test.each<[Partial<InfoSituation>, text: RegExp, action: string | undefined]>([
  [{ isSecure: false, status: 'Uninitialized' }, /^ann@x.org has sent .* HTTPS/, 'loginsecurelyclick'],
  [{ ...noKey, status: 'Uninitialized', kind: 'OWN_ITEMS' }, /^This message .* initialize/, 'gotocertstore'],
  [{ ...noKey, status: 'FailedToOpen' }, /changed your password/, 'opencertstoreoldpwd'],
  [{ ...noKey, status: 'Closed', kind: 'EDIT_AS_NEW' }, /^The original .* locked/, 'opencertstore'],
  [{}, /^ann@x.org has sent you an encrypted message.$/, 'decryptemail'],
  [noKey, /private key/, 'gotocertstore'],
  [{ encryptInfo: { result: 'DecryptError', error } }, /^Too big: 9 MB$/, undefined],
  [{ encryptInfo: { result: 'DecryptError' } }, /^$/, undefined],
])('the first obstacle decides: %j', (situation, text, action) => {
  // The spread replaces `encryptInfo` as a whole: a row with an error keeps nothing of the
  // successful result.
  const body = getEncryptedMailInfoBody({ ...readable, ...situation });
  expect([body.text, body.button?.fires]).toEqual([expect.stringMatching(text), action]);
});
