import { APPLICATION } from '../../app/pages.ts';
import type { ApiEnum } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { StateSetters } from '../side/command.ts';
import { type Account, perAccount, type SecondFactor } from '../world/account.ts';
import { newKey } from '../world/oneTimeCode.ts';
import { checkCode } from '../world/secondSteps.ts';
import type { Call, Methods } from './call.ts';

interface Enrolment {
  isEnabled: boolean;
  /** A setup that the user has begun by choice. It doesn't change the sign-in until its first code has come. */
  begun?: SecondFactor;
  /** Answered in place of the true status. */
  performStatus?: ApiEnum<'jsonapi.TwoFAPerformStatus'>;
}

const enrolmentOf = perAccount((): Enrolment => ({ isEnabled: true }));

/** The key in the user's authenticator app. */
export const factorOf = (account: Account): SecondFactor | undefined =>
  account.data.secondFactor ?? enrolmentOf(account).begun;

/** The second factor of a sign-in, and the enrolment in it. */
export const twoFactor: Methods = {
  'Session.isTwoFAEnabled': ({ account }) => ({
    twoFAEnabled: enrolmentOf(account).isEnabled,
    twoFAEnforced: account.data.secondFactor?.isEnforced ?? false,
    twoFAExpirationDays: 30,
    performStatus: performStatusOf(account),
  }),

  'Session.setupUserTwoFA': ({ account }) => {
    const enrolment = enrolmentOf(account);
    const { secondFactor } = account.data;
    // the password alone must not be enough to read the key of a user who has enrolled
    if (!enrolment.isEnabled || secondFactor?.isEnrolled)
      return { status: false, performStatus: performStatusOf(account) };
    const factor = secondFactor ?? {
      key: newKey(),
      isEnrolled: false,
      recoveryAddress: '',
      failures: 0,
      closedUntil: 0,
    };
    if (!secondFactor) enrolment.begun = factor;
    return {
      status: true,
      secretKey: factor.key,
      primaryEMailAddress: factor.recoveryAddress,
      performStatus: 'TFAPInitiated',
    };
  },

  'Session.submitUserTwoFA': (call, { token, primaryEMailAddress }) => {
    const { account } = call;
    const factor = factorOf(account);
    const { status, noOfAttempts } = takeCode(call, token, false);
    if (factor && status === 'TFAASuccess') {
      factor.recoveryAddress = primaryEMailAddress.trim();
      account.data.secondFactor = factor;
    }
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

export const twoFactorState: StateSetters = {
  twoFactor(values: Partial<Pick<Enrolment, 'isEnabled' | 'performStatus'>>, { account }) {
    Object.assign(enrolmentOf(account), values);
  },
};

function performStatusOf(account: Account): ApiEnum<'jsonapi.TwoFAPerformStatus'> {
  const { begun, performStatus } = enrolmentOf(account);
  if (performStatus) return performStatus;
  if (account.data.secondFactor?.isEnrolled) return 'TFAPPerformed';
  return begun ? 'TFAPInitiated' : 'TFAPCleared';
}

/** The web client's sign-in pages ask for the code before there is a session; the desktop program asks afterwards. */
export function owesCode(account: Account, application: unknown): boolean {
  const { name } = application as { name?: string }; // the catalogue's check has passed it
  return account.data.secondFactor !== undefined && name === APPLICATION.name;
}

/** Whether a session that still owes its code may call a method. */
export const isSecondStep = (method: string): boolean =>
  method === 'Session.logout' || Object.hasOwn(twoFactor, method);

function takeCode({ account, session, world }: Call, code: string, mustBeEnrolled: boolean) {
  const factor = factorOf(account);
  if (!factor || factor.isEnrolled !== mustBeEnrolled) return { status: 'TFAANoSetupError', noOfAttempts: 0 } as const;
  const refusal = checkCode(factor, code, world.clock.now());
  const noOfAttempts = factor.failures;
  if (refusal?.for) return { status: 'TFAAMustWaitError', noOfAttempts, shouldWaitFor: Number(refusal.for) } as const;
  if (refusal) return { status: 'TFAAInvalidTokenError', noOfAttempts } as const;
  session.owesCode = false;
  return { status: 'TFAASuccess', noOfAttempts } as const;
}
