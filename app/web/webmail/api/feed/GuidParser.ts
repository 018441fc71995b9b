/**
 * Identifiers of the server, `tavrostorage://mail/example.com/ann/inbox/42`: kind, domain, user, folder and number. An
 * occurrence has `#` and digits behind the number, an attachment `/` and more. They are opaque nearly everywhere; code
 * that needs a part of one uses this file. Segments are neither decoded nor encoded.
 */
const ITEM = /^tavrostorage:\/\/[^/]+\/([^/]+)\/([^/]+)\/([^/]+)\/\d+(?:#\d+)?(?:\/|$)/;
const FOLDER = /^tavrostorage:\/\/[^/]+\/([^/]+)\/([^/]+)\/[^/]+$/;
const MAILBOX = /^tavrostorage:\/\/mailbox\/([^/]+)\/([^/]+)$/;

export function isItemId(id = ''): boolean {
  return ITEM.test(id);
}

export function isFolderId(id = ''): boolean {
  return FOLDER.test(id);
}

export function isMailboxId(id = ''): boolean {
  return MAILBOX.test(id);
}

export function folderIdFromItemId(id = ''): string | undefined {
  const [, domain, user, folder] = ITEM.exec(id) ?? [];
  return domain && `tavrostorage://folder/${domain}/${user}/${folder}`;
}

/** The mail in which an attached one lies, however deep. */
export function outerMailId(id: string): string | undefined {
  const [, place] = /^tavrostorage:\/\/attachment((?:\/[^/]+){3}\/\d+)\//.exec(id) ?? [];
  return place && `tavrostorage://mail${place}`;
}

/** The new id of a mail, or of one that is attached to it. */
export function mailIdAfterMove(id: string, newIds: ReadonlyMap<string, string>): string | undefined {
  const outer = outerMailId(id) ?? id;
  const placeOf = (mailId: string) => mailId.replace('tavrostorage://mail', '');
  const newId = newIds.get(outer);
  return newId && id.replace(placeOf(outer), () => placeOf(newId));
}

/** The address of the item's owner; that of a public folder begins with ".public". */
export function getMailFromItemId(id = ''): string | undefined {
  return ownerOf(ITEM.exec(id));
}

export function getMailFromFolderId(id = ''): string | undefined {
  return ownerOf(FOLDER.exec(id));
}

export function getMailFromMailboxId(id = ''): string | undefined {
  return ownerOf(MAILBOX.exec(id));
}

function ownerOf(parts: RegExpExecArray | null): string | undefined {
  return parts ? `${parts[2]}@${parts[1]}` : undefined;
}
