/*
 * Keeps one contact as a record whose fields are declared with their defaults and conversions.
 * Values from the server enter through `takeServerValues`, which `load` also uses to complete a
 * record that has only part of them. Names, letter group, search texts and office number are
 * computed from those values by `convert` functions, and one computed field may read another. The
 * functions at the end do this for the fields that draw on several others.
 */
import * as api from '../../../api/api.ts';
import { records } from '../../../api/catalogue/areas/contacts.ts';
import type { Field, Fields } from '../../../frame/data/fields.ts';
import { Model } from '../../../frame/data/Model.ts';
import { latinize } from '../../../frame/utils/latinize.ts';
import { getPhotoUrl } from '../../../frame/utils/ownerAddresses.ts';
import { type ContactFoldersStore, getContactFolders } from '../../folders/data/moduleTrees.ts';
import { ContactsUtils, type Labelled, NAME_PARTS, type TypedEntry } from './ContactsUtils.ts';

/**
 * Types the values as `get` returns them, after conversion: days are dates and list entries carry
 * labels, while the api delivers a birthday as a string such as `19740215`.
 */
export interface ContactFields {
  /** False while the record has only the fields of the server's cache. */
  isFullyLoaded: boolean;
  isGalContact: boolean;
  createDate: string;
  /** The mail whose signature holds the contact's certificate. */
  certSourceId: string;
  id: string;
  folderId: string;
  type: api.ContactType;
  commonName: string;
  firstName: string;
  middleName: string;
  surName: string;
  titleBefore: string;
  titleAfter: string;
  nickName: string;
  phoneNumbers: Labelled<api.PhoneNumber>[];
  /** Of a group: its members. */
  emailAddresses: Labelled<api.EmailAddress>[];
  postalAddresses: Labelled<api.PostalAddress>[];
  urls: Labelled<api.Url>[];
  birthDay?: Date | '';
  anniversary?: Date | '';
  companyName: string;
  departmentName: string;
  profession: string;
  managerName: string;
  assistantName: string;
  comment: string;
  IMAddress: string;
  photo: api.PhotoAttachment;
  categories?: string[];
  /** Name, company and profession without accents. */
  searchList: string[];
  firstLetterSurName: string;
  isWriteable: boolean;
  displayName: string;
  officeNumber: string;
  watermark?: number;
}

/** The fields that the server has. */
const SERVER_FIELDS = Object.keys(records.Contact);

const text = { defaultValue: '', toDisplay: true };
/**
 * Takes over `toDisplay` from `text` but narrows the default to the literal `''`, because a
 * default typed as any string wouldn't fit `Date | ''`.
 */
const day = {
  ...text,
  defaultValue: '' as const,
  convert: ContactsUtils.parseDate,
};

/**
 * Declares a list field whose entries get a `labelName`. `customType` is the type whose entries
 * may bring their own label, so it differs by list: a `TypeCustom` phone number labelled `R&D <b>`
 * shows just that, while a `UrlCustom` entry without a label shows `Web`.
 */
function entries<T extends TypedEntry>(customType: string): Field<Labelled<T>[], ContactFields> {
  return {
    defaultValue: [],
    convert: (list: T[]) => ContactsUtils.addToModelItemLabelName(list, customType),
  };
}

/** A person or a contact group, to be read: all writes go through the cache (`GlobalContactStore`). */
export class GlobalContact extends Model<ContactFields> {
  static readonly FIELD_FIRST_LETTER_SURNAME = 'firstLetterSurName';
  static readonly FIELD_IS_WRITEABLE = 'isWriteable';
  static readonly FIELD_DISPLAY_NAME = 'displayName';

  /**
   * A `convert` that names its first parameter `_` ignores the field's own value and works from
   * the contact alone, so putting a value into such a field has no effect on what it computes.
   */
  static override readonly fields: Fields<ContactFields> = {
    isFullyLoaded: { defaultValue: false, persist: false },
    isGalContact: { defaultValue: false },
    createDate: { defaultValue: '', persist: false },
    certSourceId: { defaultValue: '' },
    id: { defaultValue: '' },
    folderId: { defaultValue: '' },
    type: { defaultValue: 'ctContact' },
    commonName: text,
    firstName: text,
    middleName: text,
    surName: text,
    titleBefore: text,
    titleAfter: text,
    nickName: text,
    phoneNumbers: entries('TypeCustom'),
    emailAddresses: entries('EmailCustom'),
    postalAddresses: entries('AddressCustom'),
    urls: entries('UrlCustom'),
    birthDay: day,
    anniversary: day,
    companyName: text,
    departmentName: text,
    profession: text,
    managerName: text,
    assistantName: text,
    comment: text,
    IMAddress: text,
    photo: {
      defaultValue: {},
      weakDependencies: true,
      // Without a url the photo is passed on as it is, which covers the empty default. Otherwise
      // the address is built from the contact's id and set on a copy, so that the server's object
      // keeps its own url.
      convert: (photo: api.PhotoAttachment, contact) =>
        photo.url ? { ...photo, url: getPhotoUrl(contact.get('id'), photo.url) } : photo,
    },
    categories: { persist: false },
    searchList: { persist: false, convert: (_, contact) => searchTextsOf(contact) },
    firstLetterSurName: { persist: false, convert: (_, contact) => firstLetterOf(contact) },
    isWriteable: { defaultValue: false, persist: false },
    displayName: { persist: false, toDisplay: true, convert: (_, contact) => displayNameOf(contact) },
    officeNumber: {
      persist: false,
      convert: (_, contact) => ContactsUtils.getOfficeNumber(contact.get('postalAddresses')),
    },
    watermark: {},
  };

  /** Updates the record from the server's values. */
  takeServerValues(contact: Readonly<api.Contact> & { isFullyLoaded?: boolean }): void {
    const values: Readonly<Record<string, unknown>> = contact;
    // Goes through the known field names, not through the keys of `contact`: a field that the
    // server left out is passed on as undefined instead of being skipped, and keys that aren't in
    // the catalogue are ignored.
    for (const name of SERVER_FIELDS) this.put(name, values[name]);
    // Set on its own from the extra flag. A caller that leaves the flag out passes undefined, so
    // only one that has read all fields, as `load` does, should give true.
    this.put('isFullyLoaded', contact.isFullyLoaded);
    this.raw = contact;
  }

  /** The entry to write to; its address is empty for a contact without any. */
  getPreferredEmailAddress(): api.EmailAddress {
    const addresses = this.get('emailAddresses');
    // The first entry marked as preferred wins over the order of the list: of `a` and a preferred
    // `b`, `b` is returned. The last fallback is a new object outside the list, so filling it in
    // doesn't add it to the contact.
    return addresses.find(({ preferred }) => preferred) ?? addresses[0] ?? { address: '' };
  }

  t_isContact(): boolean {
    return this.get('type') === 'ctContact';
  }

  t_isDistributionList(): boolean {
    return this.get('type') === 'ctDistributionList';
  }

  t_getFolderStore(): ContactFoldersStore {
    return getContactFolders();
  }

  /** The name with its titles, as plain text. */
  getFullName(): string {
    // Dropping empty parts before joining avoids double spaces where a title or middle name is
    // missing. Unlike `displayName` there is no fallback to the company or an address: with no
    // part set the result is an empty string.
    return NAME_PARTS.map((part) => this.get(part))
      .filter(Boolean)
      .join(' ');
  }

  /** Reads the fields that the server's cache lacks. False when that failed, which the user has been shown. */
  async load(): Promise<boolean> {
    if (this.get('isFullyLoaded')) return true;
    const { result } = await api.attempt(api.Contacts.getById({ ids: [this.id] }));
    // A failed call and an answer without the contact both leave `contact` undefined. The record
    // then keeps its values and its flag, so a later call asks again.
    const [contact] = result?.result ?? [];
    if (contact) this.takeServerValues({ ...contact, isFullyLoaded: true });
    return contact !== undefined;
  }
}

// These read the same fields for every contact, so that what they depend on is recorded once for the class.

function displayNameOf(contact: Model<ContactFields>): string {
  // The object is complete before the call, so the eight fields are read even for a group. A `get`
  // moved behind a condition could be missing from the recorded dependencies if the first contact
  // read skipped it.
  return ContactsUtils.getDisplayName({
    type: contact.get('type'),
    commonName: contact.get('commonName'),
    firstName: contact.get('firstName'),
    middleName: contact.get('middleName'),
    surName: contact.get('surName'),
    companyName: contact.get('companyName'),
    nickName: contact.get('nickName'),
    emailAddresses: contact.get('emailAddresses'),
  });
}

/**
 * Reads the computed `displayName`, so a new company name reaches the letter through it: with no
 * surname, changing the company to `Žula` gives Ž.
 */
function firstLetterOf(contact: Model<ContactFields>): string {
  const names = { surName: contact.get('surName'), displayName: contact.get('displayName') };
  return ContactsUtils.getLetterGroup({ ...names, type: contact.get('type') });
}

function searchTextsOf(contact: Model<ContactFields>): string[] {
  // A missing middle name leaves two spaces, which are reduced to one below: `Eva`, nothing and
  // `Šik` become `Eva Šik`, then `Eva Sik`. Empty texts stay in the list, so name, company and
  // profession keep their positions.
  const name = `${contact.get('firstName')} ${contact.get('middleName')} ${contact.get('surName')}`;
  return [name.trim().replace(/ +/g, ' '), contact.get('companyName'), contact.get('profession')].map(latinize);
}
