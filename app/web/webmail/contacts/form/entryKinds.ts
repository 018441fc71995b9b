/*
 * Describes the kinds of repeatable rows in a contact form, each by its types and by a function
 * that builds the inputs of one row. The mail, phone and page rows share a single-field builder,
 * while a postal address gets a group of five fields. Each builder also returns a read function,
 * which gives undefined for a row left without content and otherwise the entry with the edits laid
 * over it. Properties that no input shows thus survive a save. The look is taken from the
 * environment when a row is built.
 */
import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { TextField, type TextFieldConfig } from '../../../ui/fields/TextField.ts';
import { plainSigns } from '../../../ui/inputMethods.ts';
import type * as api from '../../api/api.ts';
import { ContactsUtils } from '../../common/people/cache/ContactsUtils.ts';
import { isShortMail } from '../../locale/mailCheck.ts';
import { tr } from '../../locale/translate.ts';
import { hasContent } from './contactValues.ts';
import type { EntryKind, RowInput } from './EditableFieldContainer.ts';

/** The older look has labels beside the fields and placeholders in them; the newer one has labels above them. */
export function byLook<C extends { emptyText?: string }>(config: C): C {
  // The two settings come after the spread, so they win over what the caller passed.
  return environment.look === 'older' ? config : { ...config, emptyText: undefined, labelAbove: true };
}

export const EMAIL_ROWS: EntryKind<api.EmailAddress> = {
  itemId: 'emailAddressesContainer',
  types: ['EmailWork', 'EmailHome', 'EmailOther'],
  customType: 'EmailCustom',
  // With a flag of true, a changed address comes back with isValidCertificate false. An entry
  // without the flag doesn't gain the key, as spreading undefined adds nothing.
  createInput: (entry, label) =>
    textInput(
      entry,
      {
        label,
        value: entry.address,
        emptyText: tr('Email address', 'contacts'),
        // one that came untidy from elsewhere doesn't keep the other changes from being saved
        validator: (text) => !text || text === entry.address || isShortMail(text) || environment.texts.fields.mail,
      },
      // a certificate is that of one address
      (address) => ({ address, ...(entry.isValidCertificate && { isValidCertificate: false }) }),
      'email',
    ),
};

export const PHONE_ROWS: EntryKind<api.PhoneNumber> = {
  itemId: 'phoneNumbers',
  types: ['TypeMobile', 'TypeWorkVoice', 'TypeHomeVoice', 'TypeWorkFax', 'TypeOtherVoice'],
  customType: 'TypeCustom',
  createInput: (entry, label) =>
    textInput(
      entry,
      { label, value: entry.number, emptyText: tr('Phone numbers', 'contacts') },
      (number) => ({ number }),
      'tel',
    ),
};

export const URL_ROWS: EntryKind<api.Url> = {
  itemId: 'urls',
  types: ['UrlWork', 'UrlHome', 'UrlOther'],
  customType: 'UrlCustom',
  createInput: (entry, label) =>
    textInput(entry, { label, value: entry.url, emptyText: tr('WWW', 'contacts') }, (url) => ({ url })),
};

export const POSTAL_ROWS: EntryKind<api.PostalAddress> = {
  itemId: 'postalAddressFieldContainer',
  types: ['AddressWork', 'AddressHome', 'AddressOther'],
  customType: 'AddressCustom',
  // An entry without a row is still data: hasContent also counts a pobox or an extendedAddress.
  hasRow: (entry) => !ContactsUtils.isAddressEmpty(entry),
  createInput: postalInput,
};

function textInput<E>(
  entry: E,
  config: TextFieldConfig,
  changesFor: (text: string) => Partial<E>,
  inputMode = '',
): RowInput<E> {
  const read = inputMode ? plainSigns : undefined; // the address of a page may hold wide signs itself
  const field = new TextField(byLook({ ...config, trimValue: true, read }));
  Object.assign(field.input, { inputMode, spellcheck: false });
  return {
    component: field,
    fields: [field],
    read() {
      // Must come before the dirty check: a cleared field is dirty too, and its entry would come
      // back with an empty text instead of being dropped.
      if (!field.getValue()) return undefined;
      return field.isDirty() ? { ...entry, ...changesFor(field.getValue()) } : entry;
    },
  };
}

function postalInput(entry: api.PostalAddress, label: string): RowInput<api.PostalAddress> {
  const isOlder = environment.look === 'older';
  const part = (name: 'street' | 'locality' | 'state' | 'zip' | 'country', itemId: string, text: string) => {
    const shown = isOlder ? { emptyText: text } : { label: text, labelAbove: true };
    const field = new TextField({ name, itemId, cls: name, value: entry[name], ...shown });
    // Here the part's name is only a placeholder, so assistive technology gets it as a label as
    // well.
    if (isOlder) field.input.setAttribute('aria-label', text);
    return field;
  };
  // Made ahead of the list because their order depends on the look: the ZIP comes before the
  // country in the older one and after it in the newer.
  const zip = part('zip', 'contactZip', tr('ZIP', 'contacts'));
  const country = part('country', 'contactCountry', tr('Country', 'contacts'));
  const fields = [
    part('street', 'contactStreet', tr('Street', 'contacts')),
    part('locality', 'contactCity', tr('City', 'contacts')),
    part(
      'state',
      'contactState',
      tr('State', 'contacts', { t_comment: 'part of a postal address: region or federal state' }),
    ),
    ...(isOlder ? [zip, country] : [country, zip]),
  ];
  const component = new Container({ cls: 'postalAddressField', items: fields });
  component.el.setAttribute('role', 'group');
  // The inputs are named after their parts alone, so the group has to tell which address they
  // belong to.
  component.el.setAttribute('aria-label', label);
  component.el.classList.toggle('labelled', isOlder || entry.type === 'AddressCustom');
  return {
    component,
    fields,
    read() {
      // Each field bears the name of the property it edits, so the dirty ones form an object to
      // lay over the entry. Changing the street from Quay to Pier gives { street: 'Pier' }, and a
      // pobox of 7 stays.
      const changes = fields.filter((field) => field.isDirty()).map((field) => [field.name, field.getValue()]);
      const address = { ...entry, ...Object.fromEntries(changes) };
      // Clearing every shown part doesn't drop an address that still has a pobox or an
      // extendedAddress.
      return hasContent(address) ? address : undefined;
    },
  };
}
