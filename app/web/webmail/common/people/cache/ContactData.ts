import type * as api from '../../../api/api.ts';
import { constants } from '../../../frame/start/constants.ts';

/** A saved contact in the server's form. The cache shares these objects, so they must not be changed. */
export interface ContactData extends Readonly<api.Contact> {
  readonly id: string;
  /** False while it holds only the `CACHE_FIELDS`: no form may be filled from it then. */
  readonly isFullyLoaded?: boolean;
}

/** The fields that the server's own cache has of a contact. */
export const CACHE_FIELDS = [
  'id',
  'folderId',
  'watermark',
  'type',
  'commonName',
  'titleAfter',
  'titleBefore',
  'firstName',
  'middleName',
  'surName',
  'nickName',
  'emailAddresses',
  'phoneNumbers',
  'photo',
  'companyName',
  'createDate',
] as const;

export function hasId(contact: api.Contact): contact is api.Contact & { id: string } {
  return Boolean(contact.id);
}

export function isGroup({ type }: api.Contact): boolean {
  return type === 'ctDistributionList';
}

/** The folder of the addresses that the client remembers by itself; no folder list shows it. */
export function autoFolderId(): string {
  return constants.AUTO_COMPLETE_CONTACTS_FOLDER_ID ?? '';
}

export function isAutoCreated({ folderId }: api.Contact): boolean {
  return Boolean(folderId) && folderId === autoFolderId();
}
