/*
 * Turns the fields of a person into blocks of labelled rows. Rows are first built for filled and
 * empty fields alike; then those with a falsy value are dropped, and a block left without rows
 * draws nothing. The helpers that make the values therefore have to hand back something falsy for
 * an empty field.
 */
import { limitCombiningMarks } from '../../../ui/combiningMarks.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import type * as api from '../../api/api.ts';
import { dialNumber } from '../../common/calls/dialNumber.ts';
import type { ContactData } from '../../common/people/cache/ContactData.ts';
import { ContactsUtils, type TypedEntry } from '../../common/people/cache/ContactsUtils.ts';
import { constants } from '../../frame/start/constants.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import { certificateMark } from './certificateMark.ts';
import { mailLink, webLink } from './links.ts';

type Row = readonly [label: string | undefined, value: Markup];

/** The filled fields of a person, in blocks. */
export function contactDetails(contact: ContactData): Markup {
  const { postalAddresses = [] } = contact;
  // The order here is the order on the page, and each inner list becomes a table of its own.
  const blocks: Row[][] = [
    [
      [tr('Job title', 'contacts'), contact.profession],
      ...rowsOf(contact.emailAddresses, 'EmailCustom', (entry) => mailAddress(entry, contact)),
    ],
    rowsOf(contact.phoneNumbers, 'TypeCustom', (entry) => phoneNumber(entry, contact)),
    rowsOf(contact.urls, 'UrlCustom', ({ url }) => url && webLink(url)),
    rowsOf(postalAddresses, 'AddressCustom', getPostalAddress),
    [[tr('Notes', 'contacts'), contact.comment]],
    [
      [tr('IM address', 'contacts'), contact.IMAddress],
      [tr('Nickname', 'contacts'), contact.nickName],
      [tr('Birthday', 'contacts'), day(contact.birthDay)],
      [tr('Office', 'contacts'), ContactsUtils.getOfficeNumber(postalAddresses)],
      [tr('Manager', 'contacts'), contact.managerName],
    ],
    [
      [tr('Anniversary', 'contacts'), day(contact.anniversary)],
      [tr('Department', 'contacts'), contact.departmentName],
      [tr('Assistant', 'contacts'), contact.assistantName],
    ],
  ];
  // Only plain text has its combining marks limited here; links and buttons arrive as finished
  // markup and pass unchanged.
  const row = ([label, value]: Row) =>
    html`<dt>${label}</dt><dd><bdi>${typeof value === 'string' ? limitCombiningMarks(value) : value}</bdi></dd>`;
  return blocks
    .map((rows) => rows.filter(([, value]) => value))
    .map((rows) => (rows.length > 0 ? html`<dl class="contactFieldsTable">${rows.map(row)}</dl>` : nothing));
}

/** The lines of an address; none for one that holds only a P.O. box or an office. */
export function getPostalAddress(address: api.PostalAddress): string {
  if (ContactsUtils.isAddressEmpty(address)) return '';
  const { pobox, street, locality, state, zip, country } = address;
  // The inner join keeps locality, state and zip on one line. Street "1 Main St", locality
  // "Springfield", no state and zip "12345" give "1 Main St", then "Springfield 12345". If all
  // three are empty, the inner join gives an empty string, which the outer filter removes, so no
  // blank line appears.
  return [pobox, street, [locality, state, zip].filter(Boolean).join(' '), country].filter(Boolean).join('\n');
}

function rowsOf<E extends TypedEntry>(
  entries: readonly E[] = [],
  customType: string,
  show: (entry: E) => Markup,
): Row[] {
  // A contact without such a list gets the empty default, and so no rows.
  return ContactsUtils.addToModelItemLabelName(entries, customType).map((entry) => [entry.labelName, show(entry)]);
}

function mailAddress({ address, isValidCertificate }: api.EmailAddress, { id, commonName }: ContactData): Markup {
  // An empty address is returned as it is. Wrapped in the array it would count as filled, and its
  // label would stand there without a value.
  return address && [isValidCertificate ? certificateMark(id, address) : nothing, mailLink(address, commonName)];
}

function phoneNumber({ number, type }: api.PhoneNumber, contact: ContactData): Markup {
  // An empty number drops its row; without the integration a filled one stays plain text.
  if (!number || !constants.IS_FONVEL_INTEGRATED) return number;
  const contactDisplayName = ContactsUtils.getPersonalName(contact) || contact.companyName;
  const dial = () => dialNumber({ number, type, contactDisplayName });
  return html`<button type="button" class="phoneNumber callTo" title=${tr('Call', 'click2call')} @click=${dial}>${number}</button>`;
}

function day(digits: string | undefined): string | undefined {
  // Without a parsed date the result stays falsy, which removes the row.
  const date = ContactsUtils.parseDate(digits);
  return date && formatDate(date, 'date');
}
