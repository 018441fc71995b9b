import { APPLICATION, PAGES } from '../pages.ts';
import { attempt, makeApi } from '../web/webmail/api/api.ts';
import type { CallError } from '../web/webmail/api/calls/types.ts';
import { ErrorCodeMethodNotFound, ErrorCodeOperationFailed } from '../web/webmail/api/catalogue/consts.ts';
import type { Result } from '../web/webmail/api/catalogue/shape.ts';

/** How a sign-in ended. `code` and `setup` name the page of the second step; the password was right then. */
export type SignInOutcome =
  | { kind: 'signedIn' | 'code' | 'setup'; token: string }
  | { kind: 'wrongPassword' | 'unreachable' }
  | { kind: 'refused'; error: CallError };

/** A separate connection: the client's sends nothing after its session has expired, and shows errors in its own way. */
export const shellApi = makeApi();
// long enough for the question about a certificate
export const QUIET = { quiet: true, timeout: 600_000 } as const;

/** Opens a session with the configured server. */
export async function signIn(userName: string, password: string, version: string): Promise<SignInOutcome> {
  const { ajax, Session } = shellApi;
  const login = await attempt(Session.login({ userName, password, application: { ...APPLICATION, version } }, QUIET));
  if (!login.ok) return failureOf(login);
  const { token } = login.result;
  ajax.setToken(token);
  const factor = await attempt(Session.isTwoFAEnabled({ storedToken: '' }, QUIET));
  if (factor.ok) return { kind: secondStepOf(factor.result), token };
  // a server from before second factors
  return factor.errors[0]?.code === ErrorCodeMethodNotFound ? { kind: 'signedIn', token } : failureOf(factor, false);
}

export function secondStepOf(status: Result<'Session.isTwoFAEnabled'>): 'signedIn' | 'code' | 'setup' {
  if (!status.twoFAEnabled) return 'signedIn';
  if (/^TFAP(?:Performed|RecoveryInitiated|Expired|Locked)$/i.test(status.performStatus)) return 'code';
  return status.twoFAEnforced ? 'setup' : 'signedIn';
}

/** Goes to one of the shell's pages, and leaves no way back in the history. */
export function goTo(page: keyof typeof PAGES, rest = ''): void {
  location.replace(PAGES[page] + rest);
}

function failureOf(
  { errors: [error], uncertain }: { errors: CallError[]; uncertain: boolean },
  isLogin = true,
): SignInOutcome {
  if (uncertain) return { kind: 'unreachable' };
  return isLogin && error.code === ErrorCodeOperationFailed ? { kind: 'wrongPassword' } : { kind: 'refused', error };
}
