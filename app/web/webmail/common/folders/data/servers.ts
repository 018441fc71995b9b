import type { FolderType } from '../../../api/api.ts';
import { isFolderId } from '../../../api/feed/GuidParser.ts';
import { statusNotifier } from '../../../frame/notices/status/StatusNotifier.ts';
import { constants } from '../../../frame/start/constants.ts';
import { groupBy } from '../../../frame/utils/groupBy.ts';
import { tr } from '../../../locale/translate.ts';
import type { Folder } from './Folder.ts';
import { getFolders } from './startFolders.ts';

/** The user's own server. Other people's folders are there too, unless the installation has several servers. */
export const OWN_SERVER = '';

/** Names the server of a folder by the owner of what lies there. */
export function serverOf(folder: Folder | undefined): string {
  if (!constants.IS_MULTI_SERVER || !folder || folder.isPlaceMailbox()) return OWN_SERVER;
  return folder.t_isPlacePublic() ? (constants.publicTarget ?? 'FPlacePublic') : folder.emailAddress.toLowerCase();
}

/** Sorts folders by their servers, the user's own first. Without any, all that can be read of a type. */
export async function byServer(folderIds: readonly string[], type: FolderType): Promise<[string, readonly string[]][]> {
  if (!constants.IS_MULTI_SERVER) return [[OWN_SERVER, folderIds]];
  const folders = getFolders();
  await folders.load();
  const isReadable = (one: Folder) => one.type === type && isFolderId(one.id) && one.access !== 'FAccessListingOnly';
  const ids = folderIds.length > 0 ? folderIds : folders.all.filter(isReadable).map(({ id }) => id);
  const isElsewhere = ([server]: [string, unknown]) => Number(server !== OWN_SERVER);
  return [...groupBy(ids, (id) => serverOf(folders.getById(id)))].sort(
    (one, other) => isElsewhere(one) - isElsewhere(other),
  );
}

/** Says that somebody's server doesn't answer. */
export function tellAway(owner: string): void {
  statusNotifier.notify(awayText(owner));
}

function awayText(owner: string): string {
  if (owner === constants.publicTarget) return tr('Failed to load public folders. ', 'folders').trim();
  const folder = getFolders().all.find(({ emailAddress }) => emailAddress.toLowerCase() === owner);
  return tr('The folders of %1 cannot be loaded at the moment.', 'folders', {
    t_args: [folder?.ownerName || owner],
    t_comment: '%1 is the name of a colleague',
  });
}
