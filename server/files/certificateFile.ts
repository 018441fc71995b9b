import { createHmac } from 'node:crypto';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';

type Certificate = ApiRecord<'Certificate'>;

const HEADER = 'Quorvel stand-in for a PKCS#12 file';

const sealOf = (text: string, passphrase: string) => createHmac('sha256', passphrase).update(text).digest('hex');

/** This server has no real keys: its export holds the record, and a seal that only the passphrase reproduces. */
export function writeCertificateFile(certificate: Certificate, passphrase: string): Uint8Array {
  const text = JSON.stringify(certificate);
  return Buffer.from([HEADER, text, sealOf(text, passphrase)].join('\n'));
}

export function readCertificateFile(
  content: Uint8Array,
  passphrase: string,
): Certificate | 'invalid' | 'wrongPassphrase' {
  const [header, text, seal] = new TextDecoder().decode(content).split('\n');
  if (header !== HEADER || !seal) return 'invalid';
  return seal === sealOf(text, passphrase) ? JSON.parse(text) : 'wrongPassphrase';
}
