import type * as api from '../../../api/api.ts';
import type { Folder } from '../data/Folder.ts';

/** One line of the sharing dialog. */
export interface SharingRow {
  /** Of the row: a principal may have two, and "Everyone from server" has the empty id. */
  readonly id: string;
  /** What is sent. Missing until it is known whom the user has named. */
  principal?: api.Principal;
  type: api.PrincipalType;
  displayName: string;
  /** In a row without a principal, the typed text. */
  mailAddress: string;
  access: api.FolderAccess;
  readonly inherited: boolean;
  /** The rights come with a delegation, and are changed there. */
  readonly isDelegatee: boolean;
  isLookingUp?: boolean;
}

export type Permission = Required<Pick<api.FolderPermission, 'access' | 'principal' | 'inherited'>>;

export const PUBLIC_ID = 'public';
/** These come before people and groups, in this order. */
export const SORT_VALUES: Readonly<Partial<Record<api.PrincipalType, string>>> = {
  ptDomain: ' 0',
  ptAuthUser: ' 1',
  ptAnonymous: ' 2',
};

let rowCount = 0;

export function newRow(values: Partial<SharingRow> = {}): SharingRow {
  const empty = { displayName: '', mailAddress: '', inherited: false, isDelegatee: false };
  return { id: `sharing-${++rowCount}`, type: 'ptUser', access: 'FAccessReadOnly', ...empty, ...values };
}

export function rowsOf(permissions: readonly api.FolderPermission[], ignoreDelegates: boolean): SharingRow[] {
  const rows = permissions.map(({ access = 'FAccessReadOnly', inherited = false, isDelegatee, principal = {} }) =>
    newRow({
      ...detailsOf(principal),
      principal: principal.type === 'ptAnonymous' ? { ...principal, id: PUBLIC_ID } : principal,
      access,
      inherited,
      isDelegatee: isDelegatee === true && !ignoreDelegates,
    }),
  );
  const sortValue = (row: SharingRow) => SORT_VALUES[row.type] ?? nameOf(row).toUpperCase();
  return rows.sort((one, other) => sortValue(one).localeCompare(sortValue(other)));
}

/** Fills a new row with a person or group. */
export function fillRow(row: SharingRow, principal: api.Principal): void {
  const details = detailsOf(principal);
  const { type } = details;
  const id = type === 'ptAuthUser' ? '' : principal.id;
  Object.assign(row, details, { principal: { id, type } });
  // its row has no switch, so a higher right couldn't be seen
  if (type === 'ptAnonymous') row.access = 'FAccessReadOnly';
}

export const isLocked = (row: SharingRow) => row.inherited || row.isDelegatee;
export const nameOf = (row: SharingRow) => row.displayName || row.mailAddress;

/** What is to be written: one entry for each principal, with the rights of its last row. */
export function permissionsOf(rows: readonly SharingRow[]): Permission[] {
  const entries = new Map<string, Permission>();
  const overruled = new Set(rowsAgainstDelegates(rows));
  for (const row of rows) {
    const { access, inherited, principal } = row;
    if (!principal || inherited || overruled.has(row)) continue;
    entries.set(keyOf(row), { access, principal: entries.get(keyOf(row))?.principal ?? principal, inherited });
  }
  return [...entries.values()];
}

/** The rows that would change the rights of a delegate. */
export function rowsAgainstDelegates(rows: readonly SharingRow[]): SharingRow[] {
  const delegates = new Set(rows.filter((row) => row.isDelegatee).map(keyOf));
  return rows.filter((row) => row.principal && !row.isDelegatee && !row.inherited && delegates.has(keyOf(row)));
}

/** The web address of a public calendar. `domain` is that of the signed-in user. */
export function publicAddressOf(folder: Folder, server: string, domain: string): string {
  const place = folder.t_isPlacePublic() ? `${domain}/public` : folder.emailAddress;
  const name = folder.t_isSubtypeDefault() ? 'Calendar' : folder.name;
  // `encodeURI` throws for half a surrogate pair, and leaves the two characters that would end the path
  const path = encodeURI(name.replace(/\p{Surrogate}/gu, '\ufffd')).replace(/[?#]/g, encodeURIComponent);
  return `${server}/ical/${place}/${path}`;
}

function detailsOf({ displayName = '', mailAddress = '', type = 'ptUser' }: api.Principal) {
  return { type, displayName: displayName.trim(), mailAddress };
}

export const keyOf = ({ principal }: Pick<SharingRow, 'principal'>) => `${principal?.type}:${principal?.id}`;
