/*
 * Supplies sample mails whose signature or encryption is in a particular state. Each entry is a
 * writer that takes the desk and returns a whole mail with a ready verdict in signInfo or
 * encryptInfo; nothing is signed or decrypted here. The signed ones pass the desk on, because the
 * dates of their certificates are reckoned from its day.
 */
import type { ApiRecord } from '../../../app/web/webmail/api/catalogue/shape.ts';
import type { ServerMessage } from '../../messages.ts';
import { colleague } from '../people.ts';
import { type Desk, day, type Email, type Writer } from './letter.ts';

/**
 * The parameters after the message fill its placeholders in order, %1 first; a message without
 * placeholders gets an empty list.
 */
const problem = (message: ServerMessage, ...positionalParameters: string[]): ApiRecord<'LocalizableMessage'> => ({
  message,
  positionalParameters,
  plurality: 1,
});

/**
 * A valid certificate runs from 730 days ago to 365 days ahead. An invalid one has the same start
 * but ended 365 days ago, so its dates agree with its validity.
 */
function certificate(desk: Desk, owner: Email, isValid = true): ApiRecord<'Certificate'> {
  // A year counts as 365 days, so a leap day in between moves the date by one; the time is
  // midnight UTC.
  const years = (count: number) => `${day(desk, count * 365).digits}T000000+0000`;
  return {
    id: `certificate-${owner.address}`,
    subject: {
      commonName: owner.name,
      organizationName: 'North Studio',
      countryName: 'NO',
      emailAddresses: [owner.address ?? ''],
    },
    issuer: { commonName: 'Northhaven Trust', organizationName: 'Town of Northhaven', countryName: 'NO' },
    validFrom: years(-2),
    validTo: years(isValid ? 1 : -1),
    serial: '4C:19:A0:07',
    validity: isValid ? { isValid } : { isValid, error: { message: '', positionalParameters: [], plurality: 1 } },
  };
}

const astrid = { name: 'Astrid Lund', address: 'astrid.lund@northhaven.example' };

/** Signed and encrypted mails in all states that a reader can meet. */
export const SECURE: Record<string, Writer> = {
  signedValid: (desk) => ({
    from: astrid,
    subject: 'Building permit, signed',
    text: 'Dear Ms Berg,\n\nthe permit for the terrace is granted. Congratulations, and please mind the gulls.\n\nAstrid Lund',
    signInfo: { isSigned: true, isValid: true, cert: certificate(desk, astrid) },
  }),
  // The certificate is within its dates here; it is the signature that fails.
  signedBroken: (desk) => ({
    from: astrid,
    subject: 'Permit for the crane',
    text: 'Dear Ms Berg,\n\nthe crane may stand on the quay until the end of the month.\n\nAstrid Lund',
    signInfo: {
      isSigned: true,
      isValid: false,
      error: problem('The signature is missing or is invalid.'),
      cert: certificate(desk, astrid),
    },
  }),
  // The error is the same as in signedBroken, but this certificate has run out, so only its dates
  // and validity tell the two apart.
  signedInvalid: (desk) => {
    const arne = { name: 'Arne Dale', address: 'arne.dale@neighbours.example' };
    return {
      from: arne,
      subject: 'Snow, since 1951',
      text: 'Here is my table of all winters. My certificate is as old as some of them.\n\nArne',
      signInfo: {
        isSigned: true,
        isValid: false,
        error: problem('The signature is missing or is invalid.'),
        cert: certificate(desk, arne, false),
      },
    };
  },
  // Sender and certificate owner differ on purpose. The address given for %1 is written out by
  // hand and has to stay equal to the one in the certificate.
  signedByOther: (desk) => ({
    from: colleague('henrik.dahl'),
    subject: 'Contract with the boatyard',
    text: 'I have signed it from Karin’s computer, mine was busy.\n\nHenrik',
    signInfo: {
      isSigned: true,
      isValid: false,
      error: problem(
        'The signature is valid, but it is not known if the sender and the person who signed the message are the same person. The email in the signature (%1) is different from the sender.',
        'karin.ek@north.example',
      ),
      cert: certificate(desk, colleague('karin.ek')),
    },
  }),
  encryptedOpen: () => ({
    from: colleague('clara.novak'),
    subject: 'Competition: our idea, for your eyes only',
    text: 'The path goes over the water, not along it. Don’t tell anybody before the jury has seen it!\n\nClara',
    encryptInfo: { isEncrypted: true, result: 'DecryptSuccesful' },
  }),
  // With no key there is no text to show, hence the empty parts; the result stands alone, without
  // an error record.
  encryptedNoKey: () => ({
    from: colleague('ruth.adler'),
    subject: 'Salaries for next year',
    parts: [],
    encryptInfo: { isEncrypted: true, result: 'DecryptNoKey' },
  }),
  encryptedBroken: () => ({
    from: astrid,
    subject: 'Confidential: the other offers',
    parts: [],
    encryptInfo: {
      isEncrypted: true,
      result: 'DecryptError',
      error: problem('There is no suitable private key to decrypt the message in your personal certificate store.'),
    },
  }),
};
