import { X509Certificate } from 'node:crypto';
import type { CertificateRecord } from '../channels.ts';
import { portOf } from '../origin/serverAddress.ts';

export const CertificateParser = {
  /** What the user is shown of a server's certificate; null for a text that is none. */
  fromPemCertificate(server: URL, pem: string, reason: string): CertificateRecord | null {
    try {
      const { fingerprint256, issuer, subject, validFrom, validTo } = new X509Certificate(pem);
      return {
        host: `${server.hostname}:${portOf(server)}`,
        reason,
        subject: inOneLine(subject),
        issuer: inOneLine(issuer),
        validFrom: Date.parse(validFrom),
        validTo: Date.parse(validTo),
        fingerprint: fingerprint256,
      };
    } catch {
      return null;
    }
  },
};

const inOneLine = (names = '') => names.replaceAll('\n', ', ');
