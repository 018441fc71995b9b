/*
 * Checks who counts as the signer of a mail, and what is sent when a colleague's contact is copied
 * to receive a certificate.
 */
import { expect, test } from 'vitest';
import { certificateFor } from '../../common/certificates/testStore.ts';
import { usePeople } from '../../common/people/testPeople.ts';
import { MailModel } from '../data/MailModel.ts';
import { findSigner, giveCertificate } from './certificateSource.ts';

const anna = usePeople();

/**
 * Differs from the certificate's address in its capital letter, so the comparison has to ignore
 * case.
 */
const ben = { address: 'Ben@x.org' };
const cert = certificateFor('ben@x.org');

test.each([
  ['a good signature', { isSigned: true, isValid: true, cert }, ben],
  ['a broken one', { isSigned: true, isValid: false, cert }, undefined],
  ["somebody else's", { isSigned: true, isValid: true, cert: certificateFor('eve@x.org') }, undefined],
  ['none', undefined, undefined],
])('with %s the signer is %j', (_, signInfo, signer) => {
  // `toBe` asks for the very entry of the recipients' list, not for an equal one.
  expect(findSigner(new MailModel({ signInfo }), [{ address: 'ann@x.org' }, ben])).toBe(signer);
});

test("the signer's contact in a colleague's folder is copied with all its fields", async () => {
  const address = 'knut.park@lumen.example';
  expect(await giveCertificate({ address }, '')).toBe(true);
  const copy = { folderId: anna.folder('contacts'), profession: 'Lighting designer' };
  const created = await anna.sent('Contacts.create');
  expect(created).toMatchObject([{ contacts: [copy] }]);
  // The copy is a new contact and must not bring along a creation date from its source.
  expect(created).not.toMatchObject([{ contacts: [{ createDate: expect.any(String) }] }]);
});
