/*
 * Ends or opens a user's sessions, tells the current second-factor code and changes the quota. The
 * code is worked out from the server's clock, so moving that clock also changes what `code`
 * answers.
 */
import { factorOf } from '../api/twoFactor.ts';
import { cookie, SESSION_COOKIE, TOKEN_COOKIE } from '../http/answer.ts';
import type { Quota } from '../world/account.ts';
import { codeAt } from '../world/oneTimeCode.ts';
import { type Commands, type StateSetters, userOf } from './command.ts';

export const sessionCommands: Commands = {
  /** `expire` ends the user's sessions; `rotate` opens a new one, as a login in another window does. */
  session: (services, { user, do: action, logoutURL }, response) => {
    const { integrationSessions, sessions } = services.world;
    const account = userOf(services, user);
    if (action === 'expire') {
      // Ordinary and integration sessions lie in separate stores, so both are gone through;
      // `logoutURL` goes to the ordinary ones only.
      for (const session of sessions.of(account)) sessions.close(session, logoutURL as string | undefined);
      for (const session of integrationSessions.of(account)) integrationSessions.close(session);
      return {};
    }
    if (action !== 'rotate') throw new Error('A session can "expire" or "rotate".');
    const session = sessions.open(account);
    // Set before the caller sends the answer, so that a browser which calls this carries on with
    // the new session.
    response.setHeader('Set-Cookie', [
      cookie(TOKEN_COOKIE, session.token, false),
      cookie(SESSION_COOKIE, session.secret, false),
    ]);
    return { token: session.token };
  },

  /** What the user's authenticator app shows now. */
  code: (services, { user }) => {
    const factor = factorOf(userOf(services, user));
    if (!factor) throw new Error(`"${user}" needs no code.`);
    return { code: codeAt(factor.key, services.world.clock.now()) };
  },
};

export const sessionState: StateSetters = {
  quota(quota: Partial<Quota>, { account }) {
    // Fields that are left out keep their values.
    Object.assign(account.data.quota, quota);
  },
};
