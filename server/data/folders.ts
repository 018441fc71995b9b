/*
 * Builds mailboxes with their folders and rights, for single accounts as well as for the public
 * folders and rooms. The folders are declared as nested tables, which one recursive function turns
 * into Folder objects, each with a callback that seeds its content. Rights that belong to one
 * user's copy of a shared table are pushed after planting, because the folders must exist by then.
 * Those pushes look folders up by segment or subtype and do nothing when none is found, so
 * renaming a segment here can silently drop a grant.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Account } from '../world/account.ts';
import { type Access, Folder, type FolderOptions, type Grant, Mailbox } from '../world/folder.ts';
import { REMEMBERED_SEGMENT } from '../world/ids.ts';
import { PUBLIC_USER, type World } from '../world/world.ts';
import { colleague, DIRECTORY, DOMAIN, isAnna, ROOMS } from './people.ts';

/**
 * Only segment and name are required; plant supplies the type and an empty list of grants where a
 * tree leaves them out.
 */
type Options = Partial<FolderOptions> & Pick<FolderOptions, 'segment' | 'name'>;
/** A folder and what lies below it. */
type Tree = Options & { below?: Tree[] };

/**
 * `work` and `dark` are the same colour in different letter case, so a comparison of the strings
 * tells them apart although the screen does not.
 */
const COLORS = {
  work: '#0169a4',
  white: '#ffffff',
  dark: '#0169A4',
  red: '#a60000',
  green: '#5db559',
  violet: '#7f7fc7',
  orange: '#be5d0f',
};

const mail = (segment: string, name: string, more: Partial<Tree> = {}): Tree => ({
  segment,
  name,
  type: 'FMail',
  ...more,
});
/**
 * Calendars start checked; an entry that should not be must say so in `more`, which is spread
 * last.
 */
const calendar = (segment: string, name: string, color: string, more: Partial<Tree> = {}): Tree => ({
  segment,
  name,
  type: 'FCalendar',
  color,
  checked: true,
  ...more,
});

/**
 * The folders of every user. The default folders of the other modules have fixed names too: clients look for
 * "Contacts".
 */
const SPECIAL: Tree[] = [
  mail('inbox', 'INBOX', { subType: 'FSubInbox', checked: true }),
  mail('drafts', 'Drafts', { subType: 'FSubDrafts' }),
  mail('sent', 'Sent Items', { subType: 'FSubSentItems' }),
  mail('junk', 'Junk E-mail', { subType: 'FSubJunkEmail' }),
  mail('deleted', 'Deleted Items', { subType: 'FSubDeletedItems' }),
];
const DEFAULTS: Tree[] = [
  calendar('calendar', 'Calendar', COLORS.work, { subType: 'FSubDefault' }),
  { segment: 'contacts', name: 'Contacts', type: 'FContact', subType: 'FSubDefault' },
  { segment: 'tasks', name: 'Tasks', type: 'FTask', subType: 'FSubDefault' },
  { segment: 'notes', name: 'Notes', type: 'FNote', subType: 'FSubDefault' },
];

/**
 * Stands in for SPECIAL and DEFAULTS together, so it has to bring every standard folder itself.
 * The slice takes drafts, sent and junk by position; inbox and deleted are written out because
 * they have folders below them. A new entry in SPECIAL must keep those positions or be matched
 * here.
 */
const ANNAS: Tree[] = [
  mail('inbox', 'INBOX', {
    subType: 'FSubInbox',
    checked: true,
    below: [mail('suppliers', 'Suppliers', { below: [mail('invoices', 'Invoices')] })],
  }),
  ...SPECIAL.slice(1, 4),
  mail('deleted', 'Deleted Items', {
    subType: 'FSubDeletedItems',
    below: [mail('old-competition', 'Town hall competition'), calendar('old-shifts', 'Old shifts', COLORS.violet)],
  }),
  mail('projects', 'Projects', {
    checked: true,
    below: [
      mail('library', 'Harbour Library', {
        checked: true,
        below: [mail('library-site', 'Building site'), mail('library-reports', 'Reports')],
      }),
      mail('park', 'Riverside Park', { below: [mail('settings', 'Light settings')] }),
    ],
  }),
  mail('rd-draft', 'R&D <draft>'),
  mail('summer', 'Été'),
  mail('long-name', 'Minutes, sketches and leftover ideas from the workshop week at the old lighthouse keeper’s'),
  mail('mail', 'Newsletters'),
  mail('reports', 'Reports'),
  mail('nothing', 'Empty'),
  ...DEFAULTS,
  calendar('white', 'Studio', COLORS.white),
  calendar('dark', 'Site works', COLORS.dark),
  calendar('plain', 'Family', ''),
  calendar('published', 'Open days', COLORS.green, { published: true }),
  calendar('unchecked', 'Deadlines', COLORS.red, { checked: false }),
  calendar('shared', 'Team holidays', COLORS.orange, { grants: [grant('ben.ortiz', 'FAccessReadWrite')] }),
  calendar('holidays', 'Holidays', COLORS.violet),
  { segment: 'partners', name: 'Partners', type: 'FContact' },
  { segment: 'private-contacts', name: 'Friends', type: 'FContact' },
  { segment: 'site-tasks', name: 'Site tasks', type: 'FTask' },
  { segment: 'home-tasks', name: 'Home', type: 'FTask' },
  { segment: 'ideas', name: 'Ideas', type: 'FNote' },
  { segment: 'recipes', name: 'Recipes', type: 'FNote' },
];

const ARCHIVE: Tree[] = [mail('archive-1', 'Before last year'), mail('archive-2', 'Town hall')];

/** Additional folders of some users. Folders without rights of their own are only the path to others. */
const MORE: Record<string, Tree[]> = {
  'ben.ortiz': [
    mail('ben-projects', 'Projects', {
      below: [
        mail('sketches', 'Sketches', { grants: [grant('anna.berg', 'FAccessReadWrite')] }),
        mail('fees', 'Fees', { grants: [grant('anna.berg', 'FAccessReadOnly')] }),
      ],
    }),
    {
      segment: 'library-tasks',
      name: 'Library tasks',
      type: 'FTask',
      grants: [grant('anna.berg', 'FAccessReadWrite')],
    },
    { segment: 'consultants', name: 'Consultants', type: 'FContact', grants: [grant('anna.berg', 'FAccessReadOnly')] },
    { segment: 'office-tasks', name: 'Office tasks', type: 'FTask', grants: [grant('anna.berg', 'FAccessReadOnly')] },
    { segment: 'site-notes', name: 'Site notes', type: 'FNote', grants: [grant('anna.berg', 'FAccessReadWrite')] },
    { segment: 'detail-notes', name: 'Details', type: 'FNote', grants: [grant('anna.berg', 'FAccessReadOnly')] },
  ],
  'clara.novak': [mail('competition', 'Competition', { grants: [grant('anna.berg', 'FAccessReadOnly')] })],
  'aisha.rahman': [mail('facade', 'Facade samples', { grants: [grant('library-team', 'FAccessReadOnly')] })],
  big: [
    mail('log', 'Building log'),
    calendar('trades', 'Trades', COLORS.orange, { checked: false }),
    calendar('rounds', 'Rounds', COLORS.green, { checked: false }),
  ],
};

/**
 * Plants the user's tree first, then registers the remembered contacts, then adds personal grants,
 * and for Anna finally a second root with the archive. Folders are looked up by segment across
 * both roots, so a segment must be unique within the whole mailbox.
 */
export function mailboxOf(account: Account, world: World): Mailbox {
  const mailbox = new Mailbox(account.domain, account.login, account.principal, account.login === 'clara.novak');
  const root = mailbox.add(undefined, { segment: 'root', name: account.fullName || account.login, type: 'FRoot' });
  // MORE is not consulted for Anna. Other users without an entry there get just the standard
  // folders.
  const own = isAnna(account.login) ? ANNAS : [...SPECIAL, ...DEFAULTS, ...(MORE[account.login] ?? [])];
  plant(mailbox, root, own, world);
  const fill = (folder: Folder) => world.kindOf(folder)?.seed(folder, world);
  // in no tree, so that no list of folders holds it
  const remembered = new Folder(mailbox, undefined, {
    segment: REMEMBERED_SEGMENT,
    name: 'Remembered',
    type: 'FContact',
    fill,
  });
  // This folder was constructed directly and not through mailbox.add, so it is put into the map by
  // hand to be reachable by its segment.
  mailbox.folders.set(remembered.segment, remembered);
  // Ben's calendar comes from DEFAULTS, which other users share. Writing the grant into that table
  // would open their calendars to Anna too.
  if (account.login === 'ben.ortiz')
    mailbox.folders.get('calendar')?.grants.push(grant('anna.berg', 'FAccessReadWrite'));
  // Compares the exact login where the folder choice uses isAnna, so any other login that isAnna
  // accepts would get the folders without these grants.
  if (account.login === 'anna.berg') {
    // her delegates
    const [tove, luca] = ['tove.holm', 'luca.ferri'].map((login) => grant(login, 'FAccessReadWrite'));
    // Contacts, tasks and notes carry FSubDefault as well; the folder type singles out the
    // calendar.
    mailbox.find('FSubDefault', 'FCalendar')?.grants.push(tove, luca);
    mailbox.find('FSubInbox')?.grants.push(tove);
    // a mail folder and a calendar with every kind of right
    const anybody = { id: '', type: 'ptAnonymous', displayName: '', mailAddress: '' } as const;
    mailbox.folders.get('suppliers')?.grants.push(grant('jonas.weber', 'FAccessReadOnly'));
    mailbox.folders.get('invoices')?.grants.push(...ofEveryKind('FAccessListingOnly'));
    // Adds six grants, five from ofEveryKind and one for anonymous visitors, to the one for Ben
    // that the tree already holds.
    mailbox.folders
      .get('shared')
      ?.grants.push(...ofEveryKind('FAccessReadOnly'), { principal: anybody, access: 'FAccessReadOnly' });
  }
  if (isAnna(account.login)) {
    const options = { segment: 'archive', name: 'Archive Folders', type: 'FRoot', place: 'FPlaceArchive' } as const;
    const archive = mailbox.add(undefined, options);
    plant(mailbox, archive, ARCHIVE, world);
  }
  return mailbox;
}

/**
 * Returns the public mailbox first, followed by one mailbox for each entry of ROOMS, in that
 * order.
 */
export function commonMailboxes(world: World): Mailbox[] {
  const everybody: Grant = {
    principal: { id: '', type: 'ptAuthUser', displayName: '', mailAddress: '' },
    access: 'FAccessReadWrite',
  };
  const owner = { id: 'public', type: 'ptAnonymous', displayName: 'Public', mailAddress: `#public@${DOMAIN}` } as const;
  const common = new Mailbox(world.domain, PUBLIC_USER, owner);
  // The root lets every signed-in user write and makes Anna its administrator, while the events
  // calendar below has a read-only grant of its own.
  const root = common.add(undefined, {
    segment: 'public',
    name: 'Public Folders',
    type: 'FRoot',
    place: 'FPlacePublic',
    grants: [everybody, grant('anna.berg', 'FAccessAdmin')],
  });
  const folders: Tree[] = [
    mail('press', 'Press'),
    calendar('events', 'Town events', COLORS.green, { grants: [{ ...everybody, access: 'FAccessReadOnly' }] }),
    { segment: 'public-contacts', name: 'Craftspeople', type: 'FContact' },
    { segment: 'public-tasks', name: 'House', type: 'FTask' },
  ];
  plant(common, root, folders, world);

  // Each room is a mailbox of its own, which is why they can all use the segments `root` and
  // `calendar` without clashing.
  const rooms = ROOMS.map(({ user, name, isThing }) => {
    const principal = { id: user, type: 'ptResource', displayName: name, mailAddress: `${user}@${DOMAIN}` } as const;
    const mailbox = new Mailbox(world.domain, user, principal);
    const place = isThing ? 'FPlaceResources' : 'FPlaceLocations';
    const top = mailbox.add(undefined, { segment: 'root', name, type: 'FRoot', place });
    // The spread keeps the principal of `everybody`, and the later property lowers its access from
    // read-write to read-only.
    const grants = [{ ...everybody, access: 'FAccessReadOnly' as const }];
    plant(mailbox, top, [calendar('calendar', 'Calendar', '', { subType: 'FSubDefault', grants })], world);
    return mailbox;
  });
  return [common, ...rooms];
}

/**
 * Works depth first: a folder is added before its children, since they need it as their parent.
 * `projects` comes first, then `library`, then `library-site`. An empty `below` ends the
 * recursion.
 */
function plant(mailbox: Mailbox, parent: Folder, trees: readonly Tree[], world: World): void {
  const fill = (folder: Folder) => world.kindOf(folder)?.seed(folder, world);
  // Taking `below` out here keeps it from reaching mailbox.add along with the remaining options.
  for (const { below = [], type = 'FMail', grants = [], ...options } of trees) {
    // The grants are copied because the tables are module constants used for several mailboxes.
    // Without the copy, the pushes in mailboxOf would end up in the tables and so in other users'
    // folders.
    const folder = mailbox.add(parent, { ...options, type, grants: [...grants], fill });
    plant(mailbox, folder, below, world);
  }
}

/** Rights for a delegate of Anna's, a group, a domain, a room and everybody. */
function ofEveryKind(forEverybody: Access): Grant[] {
  // Uses the first room, so ROOMS must not be empty; destructuring would throw.
  const [{ name: displayName, user: id }] = ROOMS;
  return [
    grant('tove.holm', 'FAccessReadWrite'),
    grant('gardeners', 'FAccessReadWrite'),
    grant('site.north.example', 'FAccessReadOnly'),
    { principal: { id, type: 'ptResource', displayName, mailAddress: `${id}@${DOMAIN}` }, access: 'FAccessReadOnly' },
    { principal: { id: '', type: 'ptAuthUser', displayName: '', mailAddress: '' }, access: forEverybody },
  ];
}

/**
 * Looks for the id in the directory first and takes it for a colleague's login otherwise. An id in
 * both places therefore means the directory entry. That principal is used as it is, not copied, so
 * grants for the same group share one object.
 */
function grant(id: string, access: Access): Grant {
  const group = DIRECTORY.find((one) => one.id === id);
  if (group) return { principal: group, access };
  const { name: displayName, address: mailAddress } = colleague(id);
  const principal: ApiRecord<'Principal'> = { id, type: 'ptUser', displayName, mailAddress };
  return { principal, access };
}
