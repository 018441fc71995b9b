/*
 * Simulates a phone system: a call is only the time it was dialled, kept per account, and its
 * status is worked out from the time passed since. Dialling needs a login and a registered line
 * and returns the id with which the client then asks for the status or hangs up. Status requests
 * are held open until the status changes or a limit is reached, and the side interface can log the
 * phone out, swap its lines or end its calls.
 */
import { setTimeout } from 'node:timers/promises';
import {
  ErrorCodeFonvelSessionExpired,
  ErrorCodeNoSuchEntity,
  ErrorCodeNotPermitted,
  ErrorCodeOperationFailed,
} from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiEnum, ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { StateSetters } from '../side/command.ts';
import { type Account, perAccount } from '../world/account.ts';
import type { Methods } from './call.ts';
import { ServerError } from './errors.ts';

type Line = ApiRecord<'FonvelExtension'>;

// all in ms
const RINGS_AFTER = 2000;
const CONNECTS_AFTER = 5000;
const LONGEST_HOLD = 170_000;
const CHECK_INTERVAL = 50;

const LINES: Line[] = [
  { extensionId: 'desk', telNum: '210', description: 'Desk phone', isRegistered: true },
  { extensionId: 'headset', telNum: '211', description: 'Headset', isRegistered: true },
  { extensionId: 'home', telNum: '212', description: 'Home office', isRegistered: false },
];

/** `calls`: when each running call was dialled, by id. */
const phoneOf = perAccount(() => ({ isLoggedIn: true, lines: LINES, dialled: 0, calls: new Map<string, number>() }));

export const telephony: Methods = {
  'CallManager.login'({ world, account }, { userName, password }) {
    // The name must lead to the caller's own account; another user's name is refused even with the
    // right password.
    if (world.account(userName) !== account || password !== account.data.password) {
      throw new ServerError(ErrorCodeOperationFailed, 'The user name or the password is wrong.');
    }
    phoneOf(account).isLoggedIn = true;
    return {};
  },

  'CallManager.getExtensions': ({ account }) => ({ extensions: loggedInPhone(account).lines }),

  'CallManager.dial'({ world, account }, { extensionId }) {
    const phone = loggedInPhone(account);
    if (!phone.lines.some((line) => line.extensionId === extensionId && line.isRegistered)) {
      throw new ServerError(ErrorCodeNotPermitted, 'The phone line is not registered.');
    }
    // For the login `ben` the first ids are `ben/1` and `ben/2`; hanging up doesn't lower the
    // counter, so an ended call's id isn't given out again.
    const callId = `${account.login}/${++phone.dialled}`;
    phone.calls.set(callId, world.clock.now());
    return { callId };
  },

  async 'CallManager.getCallStatus'({ world: { clock }, account, closed }, { callId, lastStatus }) {
    checkOwnCall(account, callId);
    const until = clock.now() + LONGEST_HOLD;
    const status = () => statusAt(clock.now(), phoneOf(account).calls.get(callId));
    // polled, because the side interface can move the clock
    while (status() === lastStatus && clock.now() < until && !closed.aborted) {
      // Without `ref: false` a waiting request could keep the process from exiting.
      await setTimeout(CHECK_INTERVAL, undefined, { ref: false });
    }
    // Read afresh, and possibly still equal to lastStatus when the time limit or an abort ended
    // the wait.
    return { status: status() };
  },

  'CallManager.hangup'({ account }, { callId }) {
    checkOwnCall(account, callId);
    phoneOf(account).calls.delete(callId);
    return {};
  },
};

export const telephonyState: StateSetters = {
  /** `hangUp`: the other side ends the user's calls. */
  telephony({ isLoggedIn, lines, hangUp }: { isLoggedIn?: boolean; lines?: Line[]; hangUp?: boolean }, { account }) {
    const phone = phoneOf(account);
    phone.isLoggedIn = isLoggedIn ?? phone.isLoggedIn;
    phone.lines = lines ?? phone.lines;
    if (hangUp) phone.calls.clear();
  },
};

function loggedInPhone(account: Account): ReturnType<typeof phoneOf> {
  const phone = phoneOf(account);
  if (!phone.isLoggedIn) throw new ServerError(ErrorCodeFonvelSessionExpired, 'The telephony login has expired.');
  return phone;
}

/**
 * Checks the owner only: an ended call passes and then reads as OcsUnknown. The slash keeps the
 * login `ann` from matching `anna/1`.
 */
function checkOwnCall(account: Account, callId: string): void {
  if (!callId.startsWith(`${account.login}/`)) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
}

/**
 * For a call dialled at 10000, a time of 11999 gives OcsPickUp, 12000 to 14999 OcsRinging, and
 * 15000 or later OcsConnected.
 */
function statusAt(now: number, dialledAt: number | undefined): ApiEnum<'FonvelCallStatus'> {
  if (dialledAt === undefined) return 'OcsUnknown';
  if (now - dialledAt < RINGS_AFTER) return 'OcsPickUp';
  return now - dialledAt < CONNECTS_AFTER ? 'OcsRinging' : 'OcsConnected';
}
