import type * as api from '../../api/catalogue/types.ts';
import type { Fields } from './fields.ts';
import { Model } from './Model.ts';

export interface MailAddressFields {
  id: string;
  folderId?: string;
  type?: 'ctContact' | 'ctDistributionList';
  phoneNumbers: NonNullable<api.Contact['phoneNumbers']>;
  displayName?: string;
  displayAddress?: string;
  mailAddress: string;
  /** The members of a group. */
  emailAddresses?: api.Contact['emailAddresses'];
  isAutoCreated: boolean;
  /** What an address field inserts when the record is chosen. */
  value?: string;
  name?: string;
  /** The texts by which the record is found, in capitals. */
  searchFields?: string[];
  sortValue?: string;
  photoUrl?: string;
  companyName?: string;
  comment?: string;
  /** The contact whose certificate applies to the address. */
  certContactId?: string;
  hasValidCertificate?: boolean;
  /** Further names, in capitals, under which other records offer the same address. */
  alternativeDisplayNames?: ReadonlySet<string>;
}

/** One address of a contact, or one contact group, as the address fields of the client offer it. */
export class MailAddressModel extends Model<MailAddressFields> {
  static override readonly fields: Fields<MailAddressFields> = {
    id: {},
    folderId: {},
    type: {},
    phoneNumbers: { defaultValue: [], persist: false },
    displayName: { toDisplay: true },
    displayAddress: { toDisplay: true },
    mailAddress: { defaultValue: '', persist: false },
    emailAddresses: {},
    isAutoCreated: { defaultValue: false, persist: false },
    value: {},
    name: {},
    searchFields: {},
    sortValue: {},
    photoUrl: {},
    companyName: {},
    comment: {},
    certContactId: {},
    hasValidCertificate: {},
    alternativeDisplayNames: { persist: false },
  };

  isDistributionList(): boolean {
    return this.get('type') === 'ctDistributionList';
  }

  isContact(): boolean {
    return this.get('type') === 'ctContact';
  }
}
