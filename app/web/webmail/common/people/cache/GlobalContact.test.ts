/*
 * Checks what a record built by `GlobalContact.from` derives from its data: the display name with
 * its letter group, the search texts, and the labels of phone numbers and urls.
 */
import { expect, test } from 'vitest';
import type * as api from '../../../api/api.ts';
import { ContactsUtils } from './ContactsUtils.ts';
import { GlobalContact } from './GlobalContact.ts';

const { NUMBER_GROUP, SYMBOL_GROUP } = ContactsUtils;

// The letter comes from the surname when there is one, otherwise from the display name: `Jan
// novák` stands under N for `novák`, but `Nia Voss`, given as a common name, also stands under N
// and not under V.
test.each<[api.Contact, string, string]>([
  [{ firstName: 'Jan ', surName: ' novák' }, 'Jan novák', 'N'],
  [{ firstName: 'Eva', surName: '  šik' }, 'Eva šik', 'Š'],
  [{ companyName: ' Acme ', nickName: 'Bobby' }, 'Acme', 'A'],
  [{ commonName: 'Nia Voss', companyName: 'Acme' }, 'Nia Voss', 'N'],
  [{ emailAddresses: [{ address: '3m@x.org' }], nickName: 'Bobby' }, '3m@x.org', NUMBER_GROUP],
  [{ emailAddresses: [{}, { address: 'second@x.org' }], nickName: 'Bobby' }, 'Bobby', 'B'],
  [{ companyName: '€uro' }, '€uro', SYMBOL_GROUP],
  [{ firstName: ' ', companyName: 'Acme' }, 'No name specified', 'N'],
  [{ type: 'ctDistributionList', commonName: 'Team', surName: 'X' }, 'Team', 'CONTACT GROUPS'],
])('%j reads as "%s" under %s', (data, name, letter) => {
  const contact = GlobalContact.from(data);
  expect([contact.get('displayName'), contact.get('firstLetterSurName')]).toEqual([name, letter]);
});

test('computed fields follow every field that they read, whichever contact was read first', () => {
  // Reading a group before the person matters: dependencies are recorded once for the class, so a
  // name function that stopped reading at the group's type would miss `companyName`, and the `set`
  // below would change nothing.
  GlobalContact.from({ type: 'ctDistributionList' }).getData();
  const contact = GlobalContact.from({ nickName: 'Zed' });
  contact.getData();
  contact.set('companyName', 'Žula');
  expect(contact.getData()).toMatchObject({
    displayName: 'Žula',
    firstLetterSurName: 'Ž',
    searchList: ['', 'Zula', ''],
  });
});

test('entries get their labels in the record only, and a label with markup stays as it is', () => {
  const phoneNumbers = [{ type: 'TypeMobile' }, { type: 'TypeCustom', extension: { label: 'R&D <b>' } }];
  const contact = GlobalContact.from({ phoneNumbers, urls: [{ type: 'UrlCustom' }] });
  const labels = [...contact.get('phoneNumbers'), ...contact.get('urls')].map(({ labelName }) => labelName);
  expect(labels).toEqual(['Mobile', 'R&D <b>', 'Web']);
  // The labels must go onto copies, since the list passed in belongs to the caller.
  expect(phoneNumbers[0]).toStrictEqual({ type: 'TypeMobile' });
});
