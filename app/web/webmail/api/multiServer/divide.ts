import { isRecord } from '../calls/CallResponse.ts';
import { folderIdFromItemId, isFolderId, isItemId } from '../feed/GuidParser.ts';

export type Params = Record<string, unknown>;

/** What one owner's server is asked. */
export interface Division {
  owner: string;
  params: Params;
  /** For each of its inputs the place in the caller's list; missing where the call has no list of inputs. */
  positions?: number[];
}

/** The owner of a folder or mailbox; of anything else, and of nothing, the user. */
export type OwnerOf = (id?: string) => string;

/** Lists that name what they concern by ids alone. */
const ID_LISTS = ['ids', 'mailboxIds'];
/** As deep as an id is looked for, in members and list elements. */
const SEARCH_DEPTH = 5;

/**
 * Divides the parameters of a call by the owners of what they name, in the order in which these first appear. Every input
 * goes to exactly one division. With one owner the parameters stay as they are.
 */
export function divide(method: string, params: Params, ownerOf: OwnerOf): Division[] {
  const byList = (name: string, placeOf: (input: unknown) => string | undefined, list: readonly unknown[]) =>
    divideList(params, name, list, placeOf, ownerOf);
  const whole = (id?: string): Division[] => [{ owner: ownerOf(id), params }];

  if (isFilledList(params.folderIds)) {
    return byList('folderIds', folderOf, [...new Set(params.folderIds)]).map(({ owner, params }) => ({
      owner,
      params,
    }));
  }
  for (const name of ID_LISTS) {
    const ids = params[name];
    if (isFilledList(ids)) return byList(name, folderOf, ids);
  }
  if (isFilledList(params.attachmentIds)) return whole(folderOf(params.attachmentIds[0]));
  if (isFolderReference('sourceId', params.sourceId)) return whole(params.sourceId);

  // a new item has no id yet, and may name others that have
  const searches = /\.create/.test(method) ? [isFolderReference] : [isItemReference, isFolderReference];
  for (const fits of searches) {
    for (const [name, value] of Object.entries(params)) {
      const found = find(name, value, fits, SEARCH_DEPTH);
      if (found === undefined) continue;
      if (!Array.isArray(value)) return whole(folderOf(found));
      return byList(name, (input) => folderOf(find(name, input, fits, SEARCH_DEPTH - 1)), value);
    }
  }
  return whole();
}

function divideList(
  params: Params,
  name: string,
  inputs: readonly unknown[],
  placeOf: (input: unknown) => string | undefined,
  ownerOf: OwnerOf,
): Division[] {
  const byPlace = new Map<string | undefined, number[]>();
  inputs.forEach((input, position) => {
    const place = placeOf(input);
    const positions = byPlace.get(place);
    if (positions) positions.push(position);
    else byPlace.set(place, [position]);
  });
  const byOwner = new Map<string, number[]>();
  for (const [place, positions] of byPlace) {
    const owner = ownerOf(place);
    byOwner.set(owner, (byOwner.get(owner) ?? []).concat(positions));
  }
  return [...byOwner].map(([owner, positions]) =>
    byOwner.size === 1
      ? { owner, params }
      : { owner, positions, params: { ...params, [name]: positions.map((position) => inputs[position]) } },
  );
}

type Fits = (name: string, value: unknown) => boolean;

const isItemReference: Fits = (name, value) => name === 'id' && typeof value === 'string' && isItemId(value);
const isFolderReference = (_name: string, value: unknown): value is string =>
  typeof value === 'string' && isFolderId(value);
const isFilledList = (value: unknown): value is unknown[] => Array.isArray(value) && value.length > 0;

/** The folder of an item; any other id as it is. */
function folderOf(id: unknown): string | undefined {
  return typeof id === 'string' ? (folderIdFromItemId(id) ?? id) : undefined;
}

/** A record's own members come before what lies deeper: a mail's id before those of its attachments. */
function find(name: string, value: unknown, fits: Fits, depth: number): unknown {
  if (fits(name, value)) return value;
  if (depth <= 1 || !(isRecord(value) || Array.isArray(value))) return undefined;
  const members = Object.entries(value);
  const own = members.find(([key, member]) => fits(key, member));
  if (own) return own[1];
  for (const [key, member] of members) {
    const found = find(key, member, fits, depth - 1);
    if (found !== undefined) return found;
  }
  return undefined;
}
