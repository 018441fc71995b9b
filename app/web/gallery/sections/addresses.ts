/*
 * Shows the address fields and the people lists of the gallery with invented contacts. `show`
 * first fills the shared `MailAddressStore` and then builds two columns: the fields in their
 * different states, and a sharing list to which an inline picker adds rows. The picker edits
 * inside a temporary row, which each way of ending the edit takes out again.
 */
import { Button } from '../../ui/buttons/Button.ts';
import { Container } from '../../ui/Container.ts';
import { Checkbox } from '../../ui/fields/Checkbox.ts';
import { MemoryList } from '../../ui/lists/ListData.ts';
import { child, html } from '../../ui/render.ts';
import { MailAddressStore } from '../../webmail/common/people/addresses/MailAddressStore.ts';
import { UserPrincipals } from '../../webmail/common/people/delegation/UserPrincipals.ts';
import { AddContactEditor } from '../../webmail/common/people/pickers/AddContactEditor.ts';
import { ContactAutocomplete } from '../../webmail/common/people/pickers/ContactAutocomplete.ts';
import { PeopleCombobox } from '../../webmail/common/people/pickers/PeopleCombobox.ts';
import { PeopleList, type UserDetails } from '../../webmail/common/people/pickers/PeopleList.ts';
import { certified, contact, group } from '../../webmail/common/people/pickers/testPeople.ts';
import { constants } from '../../webmail/frame/start/constants.ts';
import { MailAddressField } from '../../webmail/mail/composer/recipients/MailAddressField.ts';

/**
 * Also the value by which the gallery picks a single section, as in `?only=Addresses`.
 */
export const title = 'Addresses';
export const order = 71;

const FIRST_NAMES = ['Anna', 'Anton', 'Ben', 'Clara', 'Élodie', 'Freya', 'Ines', 'Jonas', 'Nadia', 'Per', 'Zsófia'];
const SURNAMES = ['Adler', 'Andersen', 'Berg', 'Ferrand', 'Kiss', 'Lund', 'Novak', 'Ortiz', 'Oyelaran-Castellanos'];
const COMPANIES = ['Harbour Library', '', 'North Architects', 'Bank of the Islands', ''];

const addressOf = (name: string) =>
  `${name.normalize('NFD').replace(/\p{M}/gu, '').replace(' ', '.').toLowerCase()}@north.example`;

function fillAddressStore(): void {
  // Two of the contacts below carry this same folder id, which marks them as belonging to the
  // autocomplete folder.
  Object.assign(constants, { AUTO_COMPLETE_CONTACTS_FOLDER_ID: 'remembered' });
  // 9 surnames with 11 first names each give 99 people, ordered by surname: 0 is Anna Adler and 11
  // is Anna Andersen.
  const names = SURNAMES.flatMap((surname) => FIRST_NAMES.map((first) => `${first} ${surname}`));
  // Companies repeat every five people, some of them empty, and every second person is certified.
  // Anna Adler (0) has a certificate and Anton Adler (1) has none, so the "To:" field below holds
  // one of each kind. Spreading `false` adds nothing.
  const people = names.map((name, n) =>
    contact(name, addressOf(name), { companyName: COMPANIES[n % 5], ...(n % 2 === 0 && certified(addressOf(name))) }),
  );
  // Used twice below, on its own and inside 'All on site', to have a group within a group.
  const jury = group('Jury', people.slice(20, 23));
  void MailAddressStore.getInstance().loadRecords([
    ...people,
    contact('', 'accounts@timber.example', { folderId: 'remembered' }),
    contact('Anders Aalto', 'anders@aalto.example', { folderId: 'remembered' }),
    jury,
    group('All on site', [...people.slice(40, 46), jury]),
  ]);
}

function addressFields(): Container {
  const fields = ['To:', 'Cc:', 'Bcc:'].map((label) => new MailAddressField({ label }));
  const recipients = (...names: string[]) => names.map((name) => ({ name, address: addressOf(name) }));
  fields[0].setValue(recipients('Anna Adler', 'Anton Adler'));
  // Three edge cases: a very long name, a text that is no mail address, and an address without a
  // name.
  fields[1].setValue([
    { name: 'The committee for the opening of the Harbour Library and its park', address: 'opening@north.example' },
    { address: 'no address' },
    { address: 'build@example.org' },
  ]);
  const plain = new MailAddressField({ label: 'Plain:', isPlain: true });
  const readOnly = new MailAddressField({ label: 'Read-only:', readOnly: true });
  const disabled = new MailAddressField({ label: 'Disabled:' });
  for (const field of [plain, readOnly, disabled]) field.setValue(recipients('Per Lund'));
  disabled.setDisableItems(true);
  const encrypt = new Checkbox({ boxLabel: 'Encrypt' });
  // Reaches only To, Cc and Bcc; the plain, read-only and disabled fields keep their state.
  encrypt.on('change', () => {
    for (const field of fields) field.setUseEncryption(encrypt.getValue());
  });
  const items = [
    ...fields,
    encrypt,
    plain,
    readOnly,
    disabled,
    new PeopleCombobox({ label: 'People field:', emptyText: 'Invite People' }),
    new ContactAutocomplete({ label: 'Group members:', emptyText: 'Add Contact', isEmptyAllowed: true }),
  ];
  return new Container({ layout: 'fields', items, flex: 2, minWidth: 260 });
}

/** A list of people to which the inline picker adds rows. */
function sharingList(): Container {
  const principals = new UserPrincipals();
  principals.loadData([
    { id: 'd', type: 'ptDomain', displayName: 'north.example' },
    { id: 'p', type: 'ptAnonymous', displayName: 'Public access' },
    { id: 'g', type: 'ptGroup', displayName: 'Site team' },
    { id: 'r', type: 'ptResource', displayName: 'Meeting room', mailAddress: 'room@north.example' },
    ...['Ben Ortiz', 'Clara Novak', 'Freya Lund'].map((displayName) => ({
      id: displayName,
      type: 'ptUser' as const,
      displayName,
      mailAddress: addressOf(displayName),
    })),
  ]);
  // The second row lacks a name and the third an address, so the list has to do without either.
  const rows = new MemoryList<UserDetails & { id: string }>([
    { id: '1', type: 'ptUser', displayName: 'Nadia Ferrand', mailAddress: addressOf('Nadia Ferrand') },
    { id: '2', type: 'ptUser', mailAddress: 'guest@example.org' },
    { id: '3', type: 'ptGroup', displayName: 'Front desk' },
  ]);
  const list = new PeopleList({
    store: rows,
    selectable: false,
    autoHeight: true,
    maxVisibleRows: 6,
    actionCellTpl: () => 'Reader',
  });
  const picker = list.own(new AddContactEditor({ store: principals }));
  // Its empty id can't clash with the numbered rows. The same object is used to add, find and
  // remove the row.
  const placeholder = { id: '', type: 'ptUser' };
  // The placeholder goes first, so that it isn't counted: with three rows left, the new one gets
  // the id '4'. Without details, as after a cancelled edit, nothing is added.
  const end = (details?: UserDetails) => {
    rows.remove(placeholder);
    if (details) rows.add({ ...details, id: String(rows.getCount() + 1) });
  };
  picker.on('select', (_, principal) => end(principal.getData()));
  picker.on('complete', (_, mailAddress) => end({ type: 'ptUser', mailAddress }));
  picker.on('canceledit', () => end());
  // Escape only asks the picker to cancel; the row is removed by the 'canceledit' handler.
  picker.on('specialkey', (_, { key }) => key === 'Escape' && picker.cancelEdit());
  const add = () => {
    // A second click during an edit would otherwise add the placeholder twice.
    if (picker.editing) return;
    rows.add(placeholder);
    // The list shows at most six rows, so the new one is brought into view before its cell is
    // looked up.
    list.scrollToRow(placeholder);
    const cell = list.getNode(placeholder)?.querySelector<HTMLElement>('.plName');
    if (cell) picker.startEdit(cell);
  };
  // The last list has an empty store, to show how it looks without people.
  const items = [
    list,
    new Button({ text: 'Add', run: add }),
    new PeopleList({ store: new MemoryList(), autoHeight: true }),
  ];
  return new Container({ layout: 'column', items, flex: 1, minWidth: 260 });
}

export const show = () => {
  fillAddressStore();
  return html`<div class="gallery-panel" style="align-items: start; gap: var(--space-8)">
    ${child(addressFields())}${child(sharingList())}
  </div>`;
};
