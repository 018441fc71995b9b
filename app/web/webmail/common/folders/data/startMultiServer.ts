import { ajax, hooks } from '../../../api/api.ts';
import { MultiServer } from '../../../api/multiServer/MultiServer.ts';
import { statusNotifier } from '../../../frame/notices/status/StatusNotifier.ts';
import { constants, getMyMail } from '../../../frame/start/constants.ts';
import { tr } from '../../../locale/translate.ts';
import { getFolders } from './startFolders.ts';

/** From now on this window's requests go to the servers of the folders that they concern. */
export function startMultiServer(): void {
  new MultiServer({
    ajax,
    hooks,
    folders: getFolders,
    ownAddresses: () => [getMyMail().address, ...constants.userEmails, constants.loginName],
    publicTarget: () => constants.publicTarget ?? '',
    tellAway: (owner) => statusNotifier.notify(awayText(owner)),
  }).init();
}

function awayText(owner: string): string {
  if (owner === constants.publicTarget) return tr('Failed to load public folders. ', 'folders').trim();
  const folder = getFolders().all.find(({ emailAddress }) => emailAddress.toLowerCase() === owner);
  return tr('The folders of %1 cannot be loaded at the moment.', 'folders', {
    t_args: [folder?.ownerName || owner],
    t_comment: '%1 is the name of a colleague',
  });
}
