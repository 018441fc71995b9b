import { ajax, hooks } from '../../../api/api.ts';
import { MultiServer } from '../../../api/multiServer/MultiServer.ts';
import { constants, getMyMail } from '../../../frame/start/constants.ts';
import { tellAway } from './servers.ts';
import { getFolders } from './startFolders.ts';

/** From now on this window's requests go to the servers of the folders that they concern. */
export function startMultiServer(): void {
  new MultiServer({
    ajax,
    hooks,
    folders: getFolders,
    ownAddresses: () => [getMyMail().address, ...constants.userEmails, constants.loginName],
    publicTarget: () => constants.publicTarget ?? '',
    tellAway,
  }).init();
}
