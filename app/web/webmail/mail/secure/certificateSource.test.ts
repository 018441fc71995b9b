import { expect, test } from 'vitest';
import { certificateFor } from '../../common/certificates/testStore.ts';
import { MailModel } from '../data/MailModel.ts';
import { findSigner } from './certificateSource.ts';

const ben = { address: 'Ben@x.org' };
const cert = certificateFor('ben@x.org');

test.each([
  ['a good signature', { isSigned: true, isValid: true, cert }, ben],
  ['a broken one', { isSigned: true, isValid: false, cert }, undefined],
  ["somebody else's", { isSigned: true, isValid: true, cert: certificateFor('eve@x.org') }, undefined],
  ['none', undefined, undefined],
])('with %s the signer is %j', (_, signInfo, signer) => {
  expect(findSigner(new MailModel({ signInfo }), [{ address: 'ann@x.org' }, ben])).toBe(signer);
});
