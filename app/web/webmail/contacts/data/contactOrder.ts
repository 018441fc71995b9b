import type * as api from '../../api/api.ts';
import { isGroup } from '../../common/people/cache/ContactData.ts';
import { ContactsUtils } from '../../common/people/cache/ContactsUtils.ts';
import type { FolderSort } from '../../common/sorting/SortProvider.ts';

/** What the order of a contact depends on, computed once. */
export interface SortKeys {
  readonly isGroup: boolean;
  /** The heading under which the list shows the contact. */
  readonly letter: string;
  /** Letters come first, then digits, then symbols. */
  readonly letterRank: number;
  readonly surName: string;
  readonly firstName: string;
  readonly commonName: string;
  /** In milliseconds. */
  readonly created: number | undefined;
}

export type ContactSort = Pick<FolderSort, 'property' | 'direction'>;

const { compare } = new Intl.Collator(undefined, { sensitivity: 'accent' });
const STAMP = /^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)(?:(Z)|([+-])(\d\d)(\d\d))?$/;

export function sortKeysOf(contact: api.Contact): SortKeys {
  const letter = ContactsUtils.getLetterGroup(contact);
  return {
    isGroup: isGroup(contact),
    letter,
    letterRank: [ContactsUtils.NUMBER_GROUP, ContactsUtils.SYMBOL_GROUP].indexOf(letter),
    surName: contact.surName?.trim() ?? '',
    firstName: contact.firstName?.trim() ?? '',
    commonName: contact.commonName?.trim() ?? '',
    created: creationTimeOf(contact.createDate),
  };
}

/** Groups stand before people, and contacts without a date after the others, in either direction. */
export function comparisonFor({ property, direction }: ContactSort): (one: SortKeys, other: SortKeys) => number {
  const sign = direction === 'Desc' ? -1 : 1;
  if (property !== 'createDate') {
    return (one, other) => Number(other.isGroup) - Number(one.isGroup) || sign * compareNames(one, other);
  }
  return (one, other) => {
    if (one.created === other.created) return compareNames(one, other);
    if (one.created === undefined) return 1;
    return other.created === undefined ? -1 : sign * (one.created - other.created);
  };
}

/** The instant of a time stamp in local time, in UTC, or with an offset. */
export function creationTimeOf(stamp = ''): number | undefined {
  const match = STAMP.exec(stamp);
  if (!match) return undefined;
  const [, year, month, day, hour, minute, second, utc, sign, offsetHours = 0, offsetMinutes = 0] = match;
  if (!utc && !sign) return new Date(+year, +month - 1, +day, +hour, +minute, +second).getTime();
  const offset = (+offsetHours * 60 + +offsetMinutes) * (sign === '-' ? -1 : 1);
  return Date.UTC(+year, +month - 1, +day, +hour, +minute - offset, +second);
}

function compareNames(one: SortKeys, other: SortKeys): number {
  return (
    one.letterRank - other.letterRank ||
    compareTexts(one.letter, other.letter) ||
    compareTexts(one.surName, other.surName) ||
    compareTexts(one.firstName, other.firstName) ||
    compareTexts(one.commonName, other.commonName)
  );
}

export function compareTexts(one: string, other: string): number {
  return one === other ? 0 : compare(one, other);
}
