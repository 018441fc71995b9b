import type { ContactData } from '../../common/people/cache/ContactData.ts';
import { getStandardizedString } from '../../frame/utils/matching.ts';
import { unspacedNames } from '../../frame/utils/unspacedNames.ts';

const searchTexts = new WeakMap<ContactData, string>();

/** All that the quick search looks at, as one text. A word has no blank, so it can't span two fields. */
export function searchTextOf(contact: ContactData): string {
  let text = searchTexts.get(contact);
  if (text !== undefined) return text;
  const { companyName, profession, nickName, firstName, middleName, surName, commonName, comment } = contact;
  const values = [companyName, profession, nickName, firstName, middleName, surName, commonName, comment];
  for (const name of [[firstName, middleName, surName], [commonName]])
    values.push(unspacedNames(name.join(' ')).join(' '));
  for (const { name, address } of contact.emailAddresses ?? []) values.push(name, address);
  for (const { number } of contact.phoneNumbers ?? []) values.push(number);
  text = getStandardizedString(values.join(' '));
  searchTexts.set(contact, text);
  return text;
}

/** A test whether a contact contains every word of a text. A blank text matches nothing. */
export function matcherFor(text: string): (contact: ContactData) => boolean {
  const words = getStandardizedString(text.replace(/[·・]/g, ' ')).split(' ').filter(Boolean);
  return (contact) => {
    const searched = searchTextOf(contact);
    return words.length > 0 && words.every((word) => searched.includes(word));
  };
}
