import type * as api from '../../../api/api.ts';
import { getUserName } from '../../../frame/utils/ownerAddresses.ts';
import { getFirstName, getLastName, shownText } from '../../../frame/utils/texts.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { parseDate } from '../../../locale/parseDate.ts';
import { tr, trLater } from '../../../locale/translate.ts';

/** What the naming rules read of a contact. */
export interface NamedContact {
  type?: string;
  commonName?: string;
  titleBefore?: string;
  firstName?: string;
  middleName?: string;
  surName?: string;
  titleAfter?: string;
  nickName?: string;
  companyName?: string;
  displayName?: string;
  emailAddresses?: readonly { address?: string }[];
}

/** An e-mail address, phone number, postal address or web address of a contact. */
export interface TypedEntry {
  type?: string;
  extension?: { label?: string };
}

/** An entry with the text of its label. */
export type Labelled<T> = T & { labelName?: string };

const LABELS = new Map([
  ['TypeAssistant', trLater('Assistant', 'contacts')],
  ['TypeWorkVoice', trLater('Work phone', 'contacts')],
  ['TypeWorkFax', trLater('Work fax', 'contacts')],
  ['TypeCallback', trLater('Callback', 'contacts', { t_comment: 'kind of phone number' })],
  ['TypeCar', trLater('Car', 'contacts', { t_comment: 'kind of phone number' })],
  ['TypeCompany', trLater('Company', 'contacts')],
  ['TypeHomeVoice', trLater('Home phone', 'contacts')],
  ['TypeHomeFax', trLater('Home fax', 'contacts')],
  ['TypeIsdn', trLater('ISDN', 'contacts')],
  ['TypeMobile', trLater('Mobile', 'contacts', { t_comment: 'kind of phone number' })],
  ['TypeOtherVoice', trLater('Other', 'contacts')],
  ['TypeOtherFax', trLater('Other fax', 'contacts')],
  ['TypePager', trLater('Pager', 'contacts')],
  ['TypePrimary', trLater('Primary', 'contacts', { t_comment: 'kind of phone number: the main one' })],
  ['TypeRadio', trLater('Radio', 'contacts', { t_comment: 'kind of phone number: radio telephone' })],
  ['TypeTelex', trLater('Telex', 'contacts')],
  ['TypeTtyTdd', trLater('TTY/TDD', 'contacts')],
  ['EmailHome', trLater('Home email', 'contacts')],
  ['EmailOther', trLater('Other email', 'contacts')],
  ['EmailWork', trLater('Work email', 'contacts')],
  ['AddressHome', trLater('Home address', 'contacts')],
  ['AddressOther', trLater('Other address', 'contacts')],
  ['AddressWork', trLater('Work address', 'contacts')],
  ['UrlHome', trLater('Home web', 'contacts')],
  ['UrlOther', trLater('Other web', 'contacts')],
  ['UrlWork', trLater('Work web', 'contacts')],
  ['UrlCustom', trLater('Web', 'contacts', { t_comment: 'kind of web address' })],
]);

export const NAME_PARTS = ['titleBefore', 'firstName', 'middleName', 'surName', 'titleAfter'] as const;

// they begin with a private-use character, so that they sort behind the letters
const NUMBER_GROUP = '\uf0af\uabbe';
const SYMBOL_GROUP = '\uf0af\uabbf';
const ALPHA_REGEXP = /[A-Za-z]/;
const SYMBOL_REGEXP = /[\u0020-\u00bf\u00d7\u00f7\u20ac]/;

const noName = trLater('No name specified', 'contacts');

/** The rules by which a contact reads alike everywhere. */
export const ContactsUtils = {
  NUMBER_GROUP,
  SYMBOL_GROUP,
  ALPHA_REGEXP,
  SYMBOL_REGEXP,

  getUserName,
  getFirstName,
  getLastName,
  getDisplayName,
  hasNameParts,
  /** The same with titles such as "Dr.", for a contact that has them. */
  getFullName: (contact: NamedContact): string => shownText(contact.commonName) || getDisplayName(contact),
  /** Of a person, with titles; empty for a contact that is only a company or an address. */
  getPersonalName: (contact: NamedContact): string =>
    hasNameParts(contact) ? ContactsUtils.getCommonName(contact) : shownText(contact.commonName),
  isAddressEmpty,

  getNameByType: (type = ''): string | undefined => LABELS.get(type)?.(),

  getTypeByName: (name: string): string | undefined => [...LABELS].find(([, label]) => label() === name)?.[0],

  /** Copies of the entries, each with its label: an entry of the custom type brings its own. */
  addToModelItemLabelName<T extends TypedEntry>(entries: readonly T[], customType: string): Labelled<T>[] {
    return entries.map((entry) => {
      const own = entry.type === customType ? entry.extension?.label : undefined;
      return { ...entry, labelName: own || LABELS.get(entry.type ?? '')?.() };
    });
  },

  /** The character under which a list shows the contact, or one of the two groups for digits and symbols. */
  getFirstLetterDisplayName(contact: NamedContact): string {
    if (contact.type === 'ctDistributionList') return tr('GROUPS', 'contacts');
    const name = contact.surName?.trim() || contact.displayName || getDisplayName(contact);
    const [first = ''] = name;
    if (ALPHA_REGEXP.test(first)) return first;
    if (/[0-9]/.test(first)) return NUMBER_GROUP;
    return SYMBOL_REGEXP.test(first) || name === noName() ? SYMBOL_GROUP : first;
  },

  /** The heading under which a list shows the contact. */
  getLetterGroup(contact: NamedContact): string {
    if (contact.type === 'ctDistributionList') return tr('CONTACT GROUPS', 'contacts');
    const letter = ContactsUtils.getFirstLetterDisplayName(contact);
    // the second character of these two has a capital form
    return letter === NUMBER_GROUP || letter === SYMBOL_GROUP ? letter : letter.toUpperCase();
  },

  /** The full name to be saved, from what was edited and, for the rest, what was loaded. */
  getCommonName(edited: NamedContact, loaded: NamedContact = {}): string {
    return NAME_PARTS.map((part) => (part in edited ? edited : loaded)[part])
      .filter(Boolean)
      .join(' ');
  },

  getOfficeNumber: (addresses: readonly api.PostalAddress[]): string =>
    addresses.find(({ type, extendedAddress }) => type === 'AddressWork' && extendedAddress)?.extendedAddress ?? '',

  allPostalAddressesEmpty: (addresses: readonly api.PostalAddress[]): boolean => addresses.every(isAddressEmpty),

  /** A birthday or anniversary: the empty text when there is none, nothing when it can't be read. */
  parseDate(value: Date | string | null | undefined): Date | '' | undefined {
    if (!value) return '';
    if (typeof value !== 'string') return value;
    return /^\d{8}$/.test(value) ? parseDate(value, 'iso') : undefined;
  },

  formatDate: (value: Date | '' | undefined): string | undefined => value && formatDate(value, 'Ymd'),
};

/** The name as it is shown. */
function getDisplayName(contact: NamedContact): string {
  const name = contact.type === 'ctDistributionList' ? contact.commonName : nameOfPerson(contact);
  return shownText(name) || noName();
}

function nameOfPerson(contact: NamedContact): string | undefined {
  // a sender who was saved from a mail has a name in one piece only
  if (!hasNameParts(contact)) {
    const { commonName, companyName, emailAddresses, nickName } = contact;
    return shownText(commonName) || companyName || emailAddresses?.[0]?.address || nickName;
  }
  return [contact.firstName, contact.middleName, contact.surName]
    .map((part) => part?.trim())
    .filter(Boolean)
    .join(' ');
}

/** Titles don't count. */
function hasNameParts({ firstName, middleName, surName }: NamedContact): boolean {
  return Boolean(firstName || middleName || surName);
}

function isAddressEmpty({ street, locality, state, zip, country }: api.PostalAddress): boolean {
  return !(street || locality || state || zip || country);
}
