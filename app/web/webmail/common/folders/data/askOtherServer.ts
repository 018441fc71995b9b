import { type Attempt, attempt } from '../../../api/calls/attempt.ts';
import { ErrorCodeSessionExpired } from '../../../api/catalogue/consts.ts';
import { BEFORE_FOLDERS, type FolderServer } from './folderTypes.ts';

/**
 * Makes a call that may go to the server of somebody else's mailbox. After the end of the session that one refuses at
 * once, while a call to the user's own server waits for the new login; so the refused one is made again after it.
 */
export async function askOtherServer<T>(
  { Session }: Pick<FolderServer, 'Session'>,
  ask: () => Promise<{ result: T }>,
): Promise<Attempt<T>> {
  const answer = await attempt(ask());
  if (!answer.errors.some(({ code }) => code === ErrorCodeSessionExpired)) return answer;
  await attempt(Session.whoAmI({ ...BEFORE_FOLDERS, quiet: true }));
  return attempt(ask());
}
