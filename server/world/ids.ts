/** The names by which the server and its clients call mailboxes, folders, items and parts of items. */
type IdKind = 'mail' | 'event' | 'occurrence' | 'contact' | 'task' | 'note';

export interface ItemAddress {
  kind: IdKind | 'attachment';
  domain: string;
  user: string;
  segment: string;
  number: number;
  /** Number of the attachment inside its item, then of the file inside that attachment, and so on. */
  parts: number[];
}

const SCHEME = 'tavrostorage://';

/** The watermark of everything that the server starts with. */
export const SEED_WATERMARK = 1;

/** For the folder of the addresses that a client remembers by itself. It is in no folder list. */
export const REMEMBERED_SEGMENT = 'remembered';

export const mailboxId = (domain: string, user: string) => `${SCHEME}mailbox/${domain}/${user}`;

export const folderId = (domain: string, user: string, segment: string) =>
  `${SCHEME}folder/${domain}/${user}/${segment}`;

/** The id of an item in a folder; cutting it before the number and putting "folder" first gives the folder's id. */
export const itemId = (kind: IdKind, folder: string, number: number) =>
  `${folder.replace(`${SCHEME}folder/`, `${SCHEME}${kind}/`)}/${number}`;

export const attachmentId = (folder: string, number: number, part: number) =>
  `${folder.replace(`${SCHEME}folder/`, `${SCHEME}attachment/`)}/${number}/${part}`;

/** The id without its scheme, as in the address of a download. */
export const idPath = (id: string) => id.slice(SCHEME.length);

/** Reads the id of an item or attachment, with or without the scheme. */
export function parseItemId(id: string): ItemAddress | undefined {
  const found =
    /^(?:tavrostorage:\/\/)?(mail|event|occurrence|contact|task|note|attachment)\/([^/]+)\/([^/]+)\/([^/]+)\/(\d+)(?:#\d+)?((?:\/\d+)*)$/.exec(
      id,
    );
  if (!found) return undefined;
  const [, kind, domain, user, segment, number, parts] = found;
  return {
    kind: kind as ItemAddress['kind'], // the pattern admits these words only
    domain,
    user,
    segment,
    number: Number(number),
    parts: parts.split('/').slice(1).map(Number),
  };
}
