/*
 * Defines how the server stores a contact and which of its fields clients may write. BLANK_CONTACT
 * is the source of both: a field added there gets a default, becomes writable and is required in
 * stored contacts.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Picture } from '../data/pictures.ts';
import type { Item } from '../world/item.ts';

type Contact = ApiRecord<'Contact'>;

/** What clients can write, with the values of an empty contact. */
export const BLANK_CONTACT = {
  type: 'ctContact',
  commonName: '',
  firstName: '',
  middleName: '',
  surName: '',
  titleBefore: '',
  titleAfter: '',
  nickName: '',
  phoneNumbers: [],
  emailAddresses: [],
  postalAddresses: [],
  urls: [],
  birthDay: '',
  anniversary: '',
  companyName: '',
  departmentName: '',
  profession: '',
  managerName: '',
  assistantName: '',
  comment: '',
  IMAddress: '',
  categories: [],
  certSourceId: '',
} satisfies Contact;

type Writable = keyof typeof BLANK_CONTACT;
export const WRITABLE = Object.keys(BLANK_CONTACT) as Writable[]; // its own keys

export interface StoredContact extends Item, Required<Pick<Contact, Writable | 'isGalContact' | 'createDate'>> {
  /**
   * Not among the writable fields, so a plain copy of the given fields never sets it.
   */
  photo?: Picture;
  /** Those of its addresses. */
  certificates?: ApiRecord<'Certificate'>[];
}
