import { randomBytes } from 'node:crypto';
import type { Account, SecondFactor } from './account.ts';
import { isCode } from './oneTimeCode.ts';

const MINUTE = 60_000;
const PATIENCE = 10 * MINUTE; // after the password, for finding the telephone
const TRIES = 3;
const PAUSE = 30_000; // ms, after that many wrong codes

/** A user who has given the right password, but not the code yet. */
interface Waiting {
  account: Account;
  until: number;
}

/** The parameters for the page of codes: `reason` and the numbers for it. */
export type Refusal = Record<string, string>;

/** People between password and code. */
export class SecondSteps {
  readonly #waiting = new Map<string, Waiting>();
  readonly #now: () => number;

  constructor(now: () => number) {
    this.#now = now;
  }

  /** @returns the secret by which the browser is known at the next step */
  begin(account: Account): string {
    for (const [secret, { until }] of this.#waiting) if (until < this.#now()) this.#waiting.delete(secret);
    const secret = randomBytes(24).toString('hex');
    this.#waiting.set(secret, { account, until: this.#now() + PATIENCE });
    return secret;
  }

  find(secret = ''): { account: Account; factor: SecondFactor } | undefined {
    const found = this.#waiting.get(secret);
    const factor = found?.account.data.secondFactor;
    return found && factor && found.until >= this.#now() ? { account: found.account, factor } : undefined;
  }

  /** Checks a code. Undefined when it is right: the session is then open. */
  check(secret: string, factor: SecondFactor, code: string): Refusal | undefined {
    const refusal = checkCode(factor, code, this.#now());
    if (!refusal) this.#waiting.delete(secret);
    return refusal;
  }
}

/**
 * Checks a code and counts wrong ones; after several it refuses all for a while. A right one also completes the
 * enrolment.
 */
export function checkCode(factor: SecondFactor, code: string, now: number): Refusal | undefined {
  if (factor.closedUntil > now) return mustWait(factor.closedUntil - now);
  if (!isCode(factor.key, now, code.replaceAll(/\s/g, ''))) {
    factor.failures++;
    if (factor.failures % TRIES === 0) {
      factor.closedUntil = now + PAUSE;
      return mustWait(PAUSE);
    }
    if (!factor.isEnrolled) return { reason: 'invalidsetuptoken' };
    return { reason: 'invalidtoken', attempts: String(factor.failures) };
  }
  factor.failures = 0;
  factor.isEnrolled = true;
  return undefined;
}

const mustWait = (time: number): Refusal => ({ reason: 'mustwait', for: String(Math.ceil(time / 1000)) });
