import type { Session } from '../../api/api.ts';
import { attempt } from '../../api/calls/attempt.ts';
import type { CallSettings } from '../../api/calls/types.ts';

/**
 * Ends the user's session, and with it this page. The caller tells the user of a failure. It is tried twice: the session
 * may have ended though the answer was lost, and then the second request finds none.
 */
export async function logOut(session: Pick<typeof Session, 'logout'>, settings?: CallSettings<'Session.logout'>) {
  const ask = () => attempt(session.logout({ ...settings, quiet: true }));
  const first = await ask();
  return first.ok ? first : ask();
}
