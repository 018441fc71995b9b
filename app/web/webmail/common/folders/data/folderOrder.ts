import type { FolderNode } from './FolderNode.ts';

const PLACES = [
  undefined, // the entry for all contacts
  'FPlaceMailbox',
  'FakeIcal',
  'FakeDelegation',
  'FPlacePeople',
  'FPlaceResources',
  'FPlaceLocations',
  'FPlacePublic',
  'FPlaceArchive',
  'FPlaceMicrosoft',
];
const ROLES = [
  'FSubInbox',
  'FSubSentItems',
  'FSubDrafts',
  'FSubJunkEmail',
  'FSubDeletedItems',
  'FSubDefault',
  'FakeSubType',
  'FSubNone',
];

const ranks = (values: readonly (string | undefined)[]) => new Map(values.map((value, rank) => [value, rank]));
const placeRanks = ranks(PLACES);
const roleRanks = ranks(ROLES);
const names = new Intl.Collator(undefined, { sensitivity: 'accent' });

/** Orders names as the user's language does, whatever their case. */
export const compareNames: (one: string, other: string) => number = names.compare;

/** The order of all trees: by place, then special folders first, then by name. */
export function sortFolders(nodes: FolderNode[]): void {
  if (nodes.length < 2) return;
  const rankOf = ({ folder: { placeType, type }, role }: FolderNode) =>
    (placeRanks.get(placeType) ?? 0) * 100 + (type === 'FRoot' ? 50 : 0) + (roleRanks.get(role) ?? ROLES.length - 1);
  const ranked = nodes.map((node) => ({ node, rank: rankOf(node) }));
  ranked.sort((one, other) => one.rank - other.rank || compareNames(one.node.name, other.node.name));
  ranked.forEach(({ node }, place) => {
    nodes[place] = node;
  });
}
