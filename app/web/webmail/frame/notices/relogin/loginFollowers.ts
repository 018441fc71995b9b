import { tr } from '../../../locale/translate.ts';

/** What other parts of the client have to do after a new login. Each enters itself when it starts. */
export const loginFollowers: {
  /** Brings the chat back under the new session. */
  refreshMyStatus?(): unknown;
  /** The new session has the certificate store open for reading at most. */
  endCertificateEditing?(): void;
  /** The present state of the certificate store. */
  certStoreStatus?(): string | undefined;
  /** Asks for the former password, which alone opens the certificate store. */
  verifyIdentity?(message: string): void;
} = {};

/** Between a login and the question for the former password. Milliseconds. */
export const IDENTITY_DELAY = 1500;

export const identityMessage = (): string =>
  tr(
    'After your last login to Halvern Quorvel® Client, you changed your password. To verify your identity, please type your old Halvern Quorvel® Client password.',
    'secureMessages',
  );
