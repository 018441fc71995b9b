import type { Session } from '../../api/api.ts';
import type { CallSettings } from '../../api/calls/types.ts';

/**
 * Ends the user's session, and with it this page. Rejects when the user stays signed in, which the caller tells. A session
 * may have ended though the answer was lost: then the second question finds none.
 */
export function logOut(session: Pick<typeof Session, 'logout'>, settings?: CallSettings<'Session.logout'>) {
  const ask = () => session.logout({ ...settings, failure: (_errors, { response }) => response.stopErrorProcessing() });
  return ask().catch(ask);
}
