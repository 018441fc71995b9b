import type * as api from '../../api/api.ts';
import { isGroup } from '../../common/people/cache/ContactData.ts';
import { ContactsUtils } from '../../common/people/cache/ContactsUtils.ts';
import type { FolderSort } from '../../common/sorting/SortProvider.ts';

export type ContactSort = Pick<FolderSort, 'property' | 'direction'>;

const { compare } = new Intl.Collator(undefined, { sensitivity: 'accent' });
const STAMP = /^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)(?:(Z)|([+-])(\d\d)(\d\d))?$/;
const AFTER_LETTERS = [ContactsUtils.NUMBER_GROUP, ContactsUtils.SYMBOL_GROUP];

/** What the order of a contact depends on, computed once. */
export class SortKeys {
  readonly isGroup: boolean;
  /** The heading under which the list shows the contact. */
  readonly letter: string;
  /** Letters come first, then digits, then symbols. */
  readonly letterRank: number;
  readonly surName: string;
  readonly firstName: string;
  readonly commonName: string;
  /** The time stamp as text, until it is first compared. */
  #created: string | number | undefined;

  constructor(contact: api.Contact) {
    this.isGroup = isGroup(contact);
    this.letter = ContactsUtils.getLetterGroup(contact);
    this.letterRank = AFTER_LETTERS.indexOf(this.letter);
    this.surName = contact.surName?.trim() ?? '';
    this.firstName = contact.firstName?.trim() ?? '';
    this.commonName = contact.commonName?.trim() ?? '';
    this.#created = contact.createDate;
  }

  /** In milliseconds. */
  get created(): number | undefined {
    if (typeof this.#created === 'string') this.#created = creationTimeOf(this.#created);
    return this.#created;
  }
}

/** Groups come before people, and contacts without a date after the others, in either direction. */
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
function creationTimeOf(stamp: string): number | undefined {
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
