import { APPLICATION } from '../../app/pages.ts';
import type { Account } from '../world/account.ts';
import { checkCode } from '../world/secondSteps.ts';
import type { Call, Methods } from './call.ts';

/** The second factor of a sign-in, and the enrolment in it. */
export const twoFactor: Methods = {
  'Session.isTwoFAEnabled': ({ account }) => {
    const factor = account.data.secondFactor;
    return {
      twoFAEnabled: factor !== undefined,
      twoFAEnforced: factor !== undefined,
      twoFAExpirationDays: 30,
      performStatus: !factor ? 'TFAPUnknown' : factor.isEnrolled ? 'TFAPPerformed' : 'TFAPCleared',
    };
  },

  'Session.setupUserTwoFA': ({ account }) => {
    const factor = account.data.secondFactor;
    // whoever knows only the password must not learn the key of somebody who has enrolled
    if (!factor || factor.isEnrolled) return { status: false, performStatus: factor ? 'TFAPPerformed' : 'TFAPUnknown' };
    return { status: true, secretKey: factor.key, primaryEMailAddress: factor.recoveryAddress };
  },

  'Session.submitUserTwoFA': (call, { token, primaryEMailAddress }) => {
    const factor = call.account.data.secondFactor;
    const { status, noOfAttempts } = takeCode(call, token, false);
    if (factor && status === 'TFAASuccess') factor.recoveryAddress = primaryEMailAddress.trim();
    return { status, noOfAttempts };
  },

  'Session.authenticateUserTwoFA': (call, { token }) => takeCode(call, token, true),

  /** Nothing leaves the machine, so the mail that the answer promises is never sent. */
  'Session.recoverUserTwoFASecret': ({ account }) => {
    const factor = account.data.secondFactor;
    if (!factor?.isEnrolled) return { status: 'TFARNoSetupError' };
    return { status: factor.recoveryAddress ? 'TFARSuccess' : 'TFARNoPrimaryEmailError' };
  },
};

/** The web client's sign-in pages ask for the code before there is a session; the desktop program asks afterwards. */
export function owesCode(account: Account, application: unknown): boolean {
  const { name } = application as { name?: string }; // the catalogue's check has passed it
  return account.data.secondFactor !== undefined && name === APPLICATION.name;
}

/** Whether a session that still owes its code may call a method. */
export const isSecondStep = (method: string): boolean =>
  method === 'Session.logout' || Object.hasOwn(twoFactor, method);

function takeCode({ account, session, world }: Call, code: string, mustBeEnrolled: boolean) {
  const factor = account.data.secondFactor;
  if (!factor || factor.isEnrolled !== mustBeEnrolled) return { status: 'TFAANoSetupError', noOfAttempts: 0 } as const;
  const refusal = checkCode(factor, code, world.clock.now());
  const noOfAttempts = factor.failures;
  if (refusal?.for) return { status: 'TFAAMustWaitError', noOfAttempts, shouldWaitFor: Number(refusal.for) } as const;
  if (refusal) return { status: 'TFAAInvalidTokenError', noOfAttempts } as const;
  session.owesCode = false;
  return { status: 'TFAASuccess', noOfAttempts } as const;
}
