import type * as api from '../../../api/api.ts';
import { type MailAddressFields, MailAddressModel } from '../../../frame/data/MailAddressModel.ts';
import { latinize } from '../../../frame/utils/latinize.ts';
import { getPhotoUrl } from '../../../frame/utils/ownerAddresses.ts';
import { soughtName, unspacedNames } from '../../../frame/utils/unspacedNames.ts';
import { tr } from '../../../locale/translate.ts';
import { addressKey } from '../cache/AddressHolders.ts';
import { type ContactData, isAutoCreated } from '../cache/ContactData.ts';

/** Nobody types more, and a name from outside may have a hundred thousand words. */
const LONGEST_SEARCHED_NAME = 1000;
const WORD_SEPARATORS = /[.,&"()[\]-]/g;

/**
 * What is offered for one address, given all contacts that hold it: one record for each name. A person in several
 * address books is offered once, with the certificate, photo and phone numbers of all copies. A remembered address is
 * offered only while no real contact has it.
 */
export function recordsOfAddress(key: string, holders: readonly ContactData[]): MailAddressModel[] {
  if (!key.includes('@')) return [];
  const regular = holders.filter((contact) => !isAutoCreated(contact));
  const copies = (regular.length > 0 ? regular : holders.slice(-1)).map((contact) => fieldsOf(contact, key));
  const offered = copies.length > 1 ? merge(copies) : copies;
  const certified = holders.find((contact) => hasCertificate(contact, key));
  return offered.map((fields) => {
    if (certified && !fields.hasValidCertificate) {
      fields.hasValidCertificate = true;
      fields.certContactId = certified.id;
    }
    return new MailAddressModel(fields);
  });
}

/** `members`: the addresses in the group, including those of nested groups. */
export function recordOfGroup(
  { id, folderId, commonName }: ContactData,
  members: api.EmailAddress[],
): MailAddressModel {
  const name = tidy(commonName);
  const key = name.toUpperCase();
  const list = members.map(({ name, address = '' }) => formatRecipient(name === address ? '' : name, address));
  return new MailAddressModel({
    id,
    folderId,
    type: 'ctDistributionList',
    displayName: name,
    name,
    displayAddress: `(${tr('Contact Group', 'mail')})`,
    emailAddresses: members,
    value: list.join(', ') || undefined,
    searchFields: [...new Set([key, latinize(key), ...unspacedNames(key)])],
    sortValue: `\uffffDL ${key}`, // behind all people
  });
}

export function contactIdOf(recordId: string): string {
  return recordId.replace(/#\d+$/, '');
}

function merge(copies: readonly MailAddressFields[]): MailAddressFields[] {
  const byName = new Map<string, MailAddressFields>();
  for (const copy of copies) {
    const name = copy.name?.toUpperCase();
    if (name && !byName.has(name)) byName.set(name, copy);
  }
  const [first, ...others] = byName.size > 0 ? byName.values() : copies.slice(0, 1);
  if (!first) return [];
  const merged = {
    ...first,
    phoneNumbers: copies.flatMap(({ phoneNumbers }) => phoneNumbers),
    photoUrl: first.photoUrl ?? copies.find(({ photoUrl }) => photoUrl)?.photoUrl,
    alternativeDisplayNames: new Set([...byName.keys()].slice(1)),
  };
  return [merged, ...others];
}

function fieldsOf(contact: ContactData, key: string): MailAddressFields {
  const { id, emailAddresses = [], photo } = contact;
  const position = emailAddresses.findIndex(({ address }) => addressKey(address) === key);
  const address = emailAddresses[position]?.address?.trim() ?? '';
  const { displayName, sortValue, keys } = namesOf(contact);
  return {
    id: emailAddresses.length > 1 ? `${id}#${position}` : id,
    certContactId: id,
    folderId: contact.folderId,
    type: 'ctContact',
    displayName,
    name: displayName,
    displayAddress: address,
    mailAddress: address,
    value: formatRecipient(displayName, address),
    isAutoCreated: isAutoCreated(contact),
    hasValidCertificate: hasCertificate(contact, key),
    searchFields: [soughtName(key)].concat(keys),
    sortValue: sortValue || key,
    phoneNumbers: contact.phoneNumbers ?? [],
    companyName: contact.companyName,
    photoUrl: photo?.url ? getPhotoUrl(id, photo.url) : undefined,
  };
}

function hasCertificate({ emailAddresses = [] }: ContactData, key: string): boolean {
  return emailAddresses.some(({ address, isValidCertificate }) => isValidCertificate && addressKey(address) === key);
}

function namesOf(contact: ContactData): { displayName: string; sortValue: string; keys: string[] } {
  const [first, middle, last] = [tidy(contact.firstName), tidy(contact.middleName), tidy(contact.surName)];
  const personal = joined(joined(first, middle), last);
  // a sender saved from a mail has only a common name
  const displayName = personal || tidy(contact.commonName) || tidy(contact.companyName);
  const common = tidy(contact.commonName) || (personal ? '' : displayName);
  const sortValue = (joined(last, first) || displayName).toUpperCase();
  return { displayName, sortValue, keys: searchKeysOf([common, first, middle, last]) };
}

/** Each name whole and word by word, in capitals, with and without accents. */
function searchKeysOf(wholeNames: readonly string[]): string[] {
  const names = wholeNames.map((name) => name.slice(0, LONGEST_SEARCHED_NAME));
  const spaced = names.map((name) => name.replace(WORD_SEPARATORS, ' ').toUpperCase());
  const [, first = '', middle = '', last = ''] = spaced;
  const candidates = [...spaced, joined(first, last), joined(joined(first, middle), last)];
  const keys = new Set(candidates.flatMap(unspacedNames));
  for (const name of spaced) if (name.includes(' ')) candidates.push(...name.split(' '));
  // so that "Anne-Marie" and "Smith & Co" are also found as they are written
  for (const name of names) if (name.search(WORD_SEPARATORS) >= 0) candidates.push(name.toUpperCase());
  for (const key of candidates) if (key.length > 1 && !keys.has(key)) keys.add(soughtName(key)).add(latinize(key));
  return [...keys];
}

/** Whatever the name holds, it stays inside its quotes. */
function formatRecipient(name: string | undefined, address: string): string {
  const bracketed = `<${address.toLowerCase()}>`;
  return name ? `"${name.replace(/["\\]/g, '\\$&')}" ${bracketed}` : bracketed;
}

function joined(first: string, second: string): string {
  return first && second ? `${first} ${second}` : first || second;
}

function tidy(text = ''): string {
  return text.replace(/\s+/g, ' ').trim();
}
