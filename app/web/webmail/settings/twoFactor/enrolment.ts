const ISSUER = 'Quorvel';

/** In the order of their codes. */
const PERFORM_STATUSES = ['Performed', 'Unknown', 'Initiated', 'RecoveryInitiated', 'Cleared', 'Expired', 'Locked'];
const ENROLLED = ['Performed', 'RecoveryInitiated', 'Expired'];
const OPEN = ['Initiated', 'Cleared'];

/** -1 for an unknown status. Servers differ in letter case. */
export function performCode(status = ''): number {
  return PERFORM_STATUSES.findIndex((name) => `TFAP${name}`.toLowerCase() === status.toLowerCase());
}

export const isEnrolled = (status?: string): boolean => ENROLLED.includes(PERFORM_STATUSES[performCode(status)]);

export const mayEnrol = (status?: string): boolean => OPEN.includes(PERFORM_STATUSES[performCode(status)]);

/** What an authenticator app reads from the QR code. A "#" or "?" in the name would cut the secret off. */
export function keyUri(loginName: string, secret: string): string {
  const issuer = encodeURIComponent(ISSUER);
  const account = encodeURIComponent(loginName).replaceAll('%40', '@');
  return `otpauth://totp/${issuer}:${account}?secret=${secret}&issuer=${issuer}&algorithm=SHA1&digits=6`;
}
