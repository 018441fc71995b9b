import { isAnna, ROOMS } from '../data/people.ts';
import { perAccount } from '../world/account.ts';
import { folderId } from '../world/ids.ts';

/** The folders of Ben's that Anna has subscribed. */
const FROM_BEN = ['sketches', 'calendar', 'consultants', 'library-tasks', 'office-tasks', 'site-notes', 'detail-notes'];

/** What a user has chosen of other people's folders, by id: which to see, which are unfolded or shown, and their colours. */
export const subscriptionsOf = perAccount(({ domain, login }) => {
  const at = (user: string, segment: string) => folderId(domain, user, segment);
  const rooms = ROOMS.filter(({ isThing }) => !isThing).map(({ user }) => at(user, 'calendar'));
  const annas = [...FROM_BEN.map((segment) => at('ben.ortiz', segment)), at('clara.novak', 'competition'), ...rooms];
  return {
    subscribed: new Set(isAnna(login) ? annas : []),
    checked: new Map<string, boolean>(rooms.map((id) => [id, false])),
    colors: new Map<string, string>(),
  };
});
