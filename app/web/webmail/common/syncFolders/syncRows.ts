/*
 * Turns the server's flat list of folders into display lines in tree order. For ActiveSync, the
 * calendars of resources are first taken out, to be added at the end under a single heading; for
 * CalDAV they stay in place and get a remark. The remaining folders are nested by `parentId`, and
 * a callback makes the line for each one as the tree is walked. A line without `folder` is a
 * heading, which is how users of the lines tell the two apart.
 */
import type { SyncFolder } from '../../api/catalogue/types.ts';
import { tr, trLater } from '../../locale/translate.ts';

export type SyncProtocol = 'CalDAV' | 'ActiveSync';

/** A line of the list. */
export interface SyncLine {
  /** Missing for a heading. */
  folder?: SyncFolder;
  name: string;
  /** Owner and place, if the name doesn't make clear whose folder it is. */
  remark: string;
  /** How many folders lie above it. */
  depth: number;
}

const SPECIAL_NAMES: Record<string, (() => string) | undefined> = {
  FSubInbox: trLater('Inbox', 'mail'),
  FSubSentItems: trLater('Sent', 'mail', { t_comment: 'folder of the mails that the user has sent' }),
  FSubDrafts: trLater('Drafts', 'mail'),
  FSubJunkEmail: trLater('Spam', 'mail', {
    t_comment: 'folder of unwanted mails; also the button that moves a mail there',
  }),
  FSubDeletedItems: trLater('Trash', 'mail'),
  FSubGalResources: trLater('Resources', 'folders', { t_comment: 'rooms and equipment' }),
  FSubGalContacts: trLater('Contacts', 'contacts'),
};

const DEFAULT_NAMES: Record<string, [shared: () => string, other: () => string] | undefined> = {
  FCalendar: [trLater('Calendar', 'mail'), trLater('Calendar', 'mail')],
  FContact: [trLater('Contacts', 'contacts'), trLater('My contacts', 'folders')],
  FTask: [trLater('Tasks', 'tasks'), trLater('My tasks', 'folders')],
  FNote: [trLater('Notes', 'common'), trLater('My notes', 'notes')],
};

/** The server's folders as lines, each below its parent. Without `loginName` no folder counts as the user's own. */
export function syncLines(folders: readonly SyncFolder[], protocol: SyncProtocol, loginName?: string): SyncLine[] {
  const { others, resources } =
    protocol === 'ActiveSync' ? extractResources(folders) : { others: folders, resources: [] };
  const lineOf = (folder: SyncFolder, depth: number): SyncLine =>
    folder.type === 'FRoot'
      ? { name: getTranslatedRoot(folder, loginName), remark: '', depth }
      : {
          folder,
          name: getTranslatedFolderName(folder, protocol),
          remark: protocol === 'CalDAV' ? remarkOf(folder, loginName) : '',
          depth,
        };
  // Without resources there is no heading either, so it never stands over nothing.
  const heading =
    resources.length > 0
      ? [
          {
            name: tr('RESOURCES', 'folders', {
              t_comment: 'rooms and equipment: heading, in capitals in most languages',
            }),
            remark: '',
            depth: 0,
          },
        ]
      : [];
  return [...inTreeOrder(others, lineOf), ...heading, ...resources.map((folder) => lineOf(folder, 0))];
}

/** A folder is shown inside its parent only if the parent comes earlier in the list. */
function inTreeOrder(
  folders: readonly SyncFolder[],
  lineOf: (folder: SyncFolder, depth: number) => SyncLine,
): SyncLine[] {
  interface Node {
    folder: SyncFolder;
    children: Node[];
  }
  const top: Node[] = [];
  // If an id occurs twice, the later folder takes the children that follow it.
  const byId = new Map<string | undefined, Node>();
  for (const folder of folders) {
    const node = { folder, children: [] };
    // A missing, unknown or later parent puts the folder at the top. The lookup comes before the
    // folder's own entry is set, so a parent is always an earlier node and the walk can't run in
    // circles.
    (byId.get(folder.parentId)?.children ?? top).push(node);
    if (folder.id) byId.set(folder.id, node);
  }
  const lines: SyncLine[] = [];
  const walk = (nodes: readonly Node[], depth: number) => {
    for (const { children, folder } of nodes) {
      lines.push(lineOf(folder, depth));
      // A root adds no depth: below a root at 0, Inbox is at 0 too, and Bills inside Inbox at 1.
      walk(children, folder.type === 'FRoot' ? depth : depth + 1);
    }
  };
  walk(top, 0);
  return lines;
}

/** Takes the calendars of all resources out, the last one first, and with them the headings that they stood under. */
function extractResources(folders: readonly SyncFolder[]): { others: SyncFolder[]; resources: SyncFolder[] } {
  const others: SyncFolder[] = [];
  const resources: SyncFolder[] = [];
  let hasCalendarsBelow = false;
  // Read from the end, a calendar is met before its heading, so the flag is already set when the
  // heading comes. The first folder that isn't a resource clears it, which keeps a resource
  // heading with no calendar below. The copy is needed because `reverse` works in place.
  for (const folder of [...folders].reverse()) {
    if (!isResource(folder)) hasCalendarsBelow = false;
    if (isResource(folder) && folder.type === 'FCalendar') {
      resources.push(folder);
      hasCalendarsBelow = true;
    } else if (!(folder.type === 'FRoot' && hasCalendarsBelow)) others.push(folder);
  }
  // Only `others` is turned back to the server's order, which inTreeOrder needs to find parents
  // before their children.
  return { others: others.reverse(), resources };
}

function getTranslatedFolderName(folder: SyncFolder, protocol: SyncProtocol): string {
  const { name = '', ownerName = '', placeType, subType = '', type = '' } = folder;
  // A subtype without an entry here falls back to the name from the server.
  if (subType !== 'FSubDefault') return SPECIAL_NAMES[subType]?.() ?? name;
  // ActiveSync lines have no remark, so the owner's name has to tell one resource from another:
  // 'Hall', where CalDAV shows 'Calendar - Hall (resource)'.
  if (type === 'FCalendar' && isResource(folder) && protocol === 'ActiveSync') return ownerName;
  // For an unlisted type the optional chain skips the call as well, and the server's name is used.
  return DEFAULT_NAMES[type]?.[placeType === 'FPlacePeople' ? 0 : 1]() ?? name;
}

function getTranslatedRoot({ id = '', ownerName = '', placeType }: SyncFolder, loginName: string | undefined): string {
  if (placeType === 'FPlacePublic') return tr('Public Folders', 'folders');
  if (placeType === 'FPlaceArchive') return tr('ARCHIVE FOLDERS', 'folders');
  if (placeType === 'FPlaceResources') return tr('RESOURCES', 'folders');
  if (placeType === 'FPlacePeople') return `${tr('SHARED FOLDERS', 'folders')} - ${ownerName}`;
  // Without a login name, the part of the id after its last slash is shown: 'a/b' gives 'b'. An id
  // without a slash is shown whole, since -1 + 1 is 0.
  return loginName === undefined ? id.slice(id.lastIndexOf('/') + 1) : `~${loginName}`;
}

function remarkOf(folder: SyncFolder, loginName: string | undefined): string {
  const { emailAddress, ownerName, placeType } = folder;
  const isOwn = loginName !== undefined && emailAddress?.toLowerCase() === loginName.toLowerCase();
  // The owner 'Public Folders' is left out, since the place already says it: 'Town (public
  // folder)'.
  const owner = ownerName && ownerName !== 'Public Folders' && !isOwn ? ` - ${ownerName}` : '';
  if (placeType === 'FPlacePublic')
    return `${owner} (${tr('public folder', 'settings', { t_comment: "in parentheses after a folder's name" })})`;
  return isResource(folder)
    ? `${owner} (${tr('resource', 'settings', { t_comment: "in parentheses after the name of a room's or a device's folder" })})`
    : owner;
}

function isResource({ placeType }: SyncFolder): boolean {
  return placeType === 'FPlaceLocations' || placeType === 'FPlaceResources';
}
