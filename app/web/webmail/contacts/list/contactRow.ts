/*
 * Turns contacts into what the list displays: the markup of a row, the title of a letter group and
 * the text that follows the pointer during a drag. A row and the drag text of a single contact
 * both rely on `ContactsUtils` for the name, but the row sets the surname apart where the contact
 * has name parts.
 */
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { ContactsUtils } from '../../common/people/cache/ContactsUtils.ts';
import { shortened, shownText } from '../../frame/utils/texts.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { parseDate } from '../../locale/parseDate.ts';
import { tr } from '../../locale/translate.ts';
import type { ListedContact } from '../data/ListedContact.ts';
import { contactAvatar } from '../view/contactAvatar.ts';

const PHOTO_SIZE = 38;
/**
 * Limits only the name of a single dragged contact; the counted texts aren't cut.
 */
const LONGEST_DRAG_TEXT = 200;

export function contactRow(record: ListedContact, showsDate: boolean): Markup {
  // The date is parsed only when it will be shown. A contact whose date yields nothing gets a row
  // without the date element.
  const created = showsDate ? parseDate(record.contact.createDate, 'isoSeconds') : undefined;
  return html`<div class="contactItem">
    <span class="contactPhotoContainer">${contactAvatar(record.contact, PHOTO_SIZE)}</span>
    <span class="name"><bdi>${nameOf(record)}</bdi></span>
    ${record.isGroup ? html`<span class="aloud">${tr('Contact Group', 'contacts')}</span>` : nothing}
    ${created ? html`<span class="createDate">${formatDate(created, 'niceDateOrTime')}</span>` : nothing}
  </div>`;
}

export function groupTitle(letter: string): string {
  if (letter === ContactsUtils.SYMBOL_GROUP) return '?';
  return letter === ContactsUtils.NUMBER_GROUP ? '#' : letter;
}

/**
 * One record gives its name, more give a count. Three records with one group among them give "3
 * contacts and contact groups"; three groups give "3 contact groups".
 */
export function dragText(records: readonly ListedContact[]): string {
  const { length } = records;
  if (length === 1) return shortened(ContactsUtils.getDisplayName(records[0].contact), LONGEST_DRAG_TEXT);
  const counted = { t_args: [length], t_pluralityBy: length };
  const groups = records.filter(({ isGroup }) => isGroup).length;
  if (groups === 0) return tr('%1 [contact|contacts]', 'contact', counted);
  if (groups === length) return tr('%1 [contact group|contact groups]', 'contact', counted);
  // Needs no singular form: a mix holds at least one contact and one group, so the count is 2 or
  // more.
  return tr('%1 contacts and contact groups', 'contact', { t_args: [length] });
}

function nameOf({ contact }: ListedContact): Markup {
  const { firstName, middleName, surName, commonName, companyName, emailAddresses, nickName } = contact;
  if (ContactsUtils.hasNameParts(contact)) {
    // blanks around an empty element would be missing in the name that Chromium tells screen readers
    return html`${shownText([firstName, middleName].join(' '))} <span class="surName">${shownText(surName)}</span>`;
  }
  // Decides only the class. The text comes from `getDisplayName` in both cases, so a contact with
  // none of these four still gets whatever that returns, styled as `noName`.
  const isNamed = commonName || companyName || emailAddresses?.[0]?.address || nickName;
  return html`<span class=${isNamed ? 'displayName' : 'noName'}>${ContactsUtils.getDisplayName(contact)}</span>`;
}
