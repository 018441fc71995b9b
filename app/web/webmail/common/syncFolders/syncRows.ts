import { tr, trLater } from '../../locale/translate.ts';

export type SyncProtocol = 'CalDAV' | 'ActiveSync';

/** A folder as the server offers it for synchronisation, as far as the list reads it. */
export interface SyncFolder {
  readonly id?: string;
  readonly parentId?: string;
  readonly name?: string;
  readonly type?: string;
  readonly subType?: string;
  readonly placeType?: string;
  readonly ownerName?: string;
  readonly emailAddress?: string;
  readonly isSelectable?: boolean;
  readonly synchronize?: boolean;
}

/** A line of the list. */
export interface SyncLine<F extends SyncFolder> {
  /** Missing for a heading. */
  folder?: F;
  name: string;
  /** Owner and place, where the name alone doesn't say whose folder it is. */
  remark: string;
  /** How many folders lie above it. */
  depth: number;
}

const SPECIAL_NAMES: Record<string, (() => string) | undefined> = {
  FSubInbox: trLater('Inbox', 'mail'),
  FSubSentItems: trLater('Sent', 'mail'),
  FSubDrafts: trLater('Drafts', 'mail'),
  FSubJunkEmail: trLater('Spam', 'mail'),
  FSubDeletedItems: trLater('Trash', 'mail'),
  FSubGalResources: trLater('Resources', 'folders'),
  FSubGalContacts: trLater('Contacts', 'contacts'),
};

const DEFAULT_NAMES: Record<string, [shared: () => string, other: () => string] | undefined> = {
  FCalendar: [trLater('Calendar', 'mail'), trLater('Calendar', 'mail')],
  FContact: [trLater('Contacts', 'contacts'), trLater('My contacts', 'folders')],
  FTask: [trLater('Tasks', 'tasks'), trLater('My tasks', 'folders')],
  FNote: [trLater('Notes', 'contacts'), trLater('My notes', 'notes')],
};

/** The server's folders as lines, each below its parent. Without `loginName` nobody's folders count as the user's own. */
export function syncLines<F extends SyncFolder>(
  folders: readonly F[],
  protocol: SyncProtocol,
  loginName?: string,
): SyncLine<F>[] {
  const { others, resources } = protocol === 'ActiveSync' ? extractResources(folders) : { others: folders, resources: [] };
  const lineOf = (folder: F, depth: number): SyncLine<F> =>
    folder.type === 'FRoot'
      ? { name: getTranslatedRoot(folder, loginName), remark: '', depth }
      : {
          folder,
          name: getTranslatedFolderName(folder, protocol),
          remark: protocol === 'CalDAV' ? remarkOf(folder, loginName) : '',
          depth,
        };
  const heading = resources.length > 0 ? [{ name: tr('RESOURCES', 'folders'), remark: '', depth: 0 }] : [];
  return [...inTreeOrder(others, lineOf), ...heading, ...resources.map((folder) => lineOf(folder, 0))];
}

/** A folder counts as inside its parent only when that comes earlier in the list. */
function inTreeOrder<F extends SyncFolder, L>(folders: readonly F[], lineOf: (folder: F, depth: number) => L): L[] {
  interface Node {
    folder: F;
    children: Node[];
  }
  const top: Node[] = [];
  const byId = new Map<string | undefined, Node>();
  for (const folder of folders) {
    const node = { folder, children: [] };
    (byId.get(folder.parentId)?.children ?? top).push(node);
    if (folder.id) byId.set(folder.id, node);
  }
  const lines: L[] = [];
  const walk = (nodes: readonly Node[], depth: number) => {
    for (const { children, folder } of nodes) {
      lines.push(lineOf(folder, depth));
      walk(children, folder.type === 'FRoot' ? depth : depth + 1);
    }
  };
  walk(top, 0);
  return lines;
}

/** Takes the calendars of all resources out, the last one first, and with them the headings that they stood under. */
function extractResources<F extends SyncFolder>(folders: readonly F[]): { others: F[]; resources: F[] } {
  const others: F[] = [];
  const resources: F[] = [];
  let hasCalendarsBelow = false;
  for (const folder of [...folders].reverse()) {
    if (!isResource(folder)) hasCalendarsBelow = false;
    if (isResource(folder) && folder.type === 'FCalendar') {
      resources.push(folder);
      hasCalendarsBelow = true;
    } else if (!(folder.type === 'FRoot' && hasCalendarsBelow)) others.push(folder);
  }
  return { others: others.reverse(), resources };
}

function getTranslatedFolderName(folder: SyncFolder, protocol: SyncProtocol): string {
  const { name = '', ownerName = '', placeType, subType = '', type = '' } = folder;
  if (subType !== 'FSubDefault') return SPECIAL_NAMES[subType]?.() ?? name;
  if (type === 'FCalendar' && isResource(folder) && protocol === 'ActiveSync') return ownerName;
  return DEFAULT_NAMES[type]?.[placeType === 'FPlacePeople' ? 0 : 1]() ?? name;
}

function getTranslatedRoot({ id = '', ownerName = '', placeType }: SyncFolder, loginName: string | undefined): string {
  if (placeType === 'FPlacePublic') return tr('Public Folders', 'folders');
  if (placeType === 'FPlaceArchive') return tr('ARCHIVE FOLDERS', 'folders');
  if (placeType === 'FPlaceResources') return tr('RESOURCES', 'folders');
  if (placeType === 'FPlacePeople') return `${tr('SHARED FOLDERS', 'folders')} - ${ownerName}`;
  return loginName === undefined ? id.slice(id.lastIndexOf('/') + 1) : `~${loginName}`;
}

function remarkOf(folder: SyncFolder, loginName: string | undefined): string {
  const { emailAddress, ownerName, placeType } = folder;
  const isOwn = loginName !== undefined && emailAddress?.toLowerCase() === loginName.toLowerCase();
  const owner = ownerName && ownerName !== 'Public Folders' && !isOwn ? ` - ${ownerName}` : '';
  if (placeType === 'FPlacePublic') return `${owner} (${tr('public folder', 'settings')})`;
  return isResource(folder) ? `${owner} (${tr('resource', 'settings')})` : owner;
}

function isResource({ placeType }: SyncFolder): boolean {
  return placeType === 'FPlaceLocations' || placeType === 'FPlaceResources';
}
