/*
 * Draws a contact for reading: its big photo, up to two header lines, and below them either the
 * member list of a group or the detail blocks of a person. The member list is one child view, made
 * with this view and owned by it. A change of contact refills that child, and the markup places it
 * only when the contact is a group.
 */
import { child, html, type Markup, nothing } from '../../../ui/render.ts';
import { type ContactData, isGroup } from '../../common/people/cache/ContactData.ts';
import { ContactsUtils } from '../../common/people/cache/ContactsUtils.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { tr } from '../../locale/translate.ts';
import { EmailAddressesView } from '../group/EmailAddressesView.ts';
import { AbstractContactView } from './AbstractContactView.ts';
import { contactDetails } from './contactDetails.ts';

/** The older look's detail view: every filled field of a person, or the members of a group, to read. */
export class OlderContactView extends AbstractContactView {
  readonly #members = this.own(new EmailAddressesView({ itemId: 'groupBody', hasLinks: true, isReadOnly: true }));

  protected override onContactChange(contact: ContactData | undefined): void {
    // A person, or no contact at all, empties the list, so the members of a group shown before
    // don't stay in it.
    this.#members.setValue(contact && isGroup(contact) ? contact.emailAddresses : []);
  }

  protected override body(contact: ContactData): Markup {
    const [first, second] = headerLines(contact);
    const members = () => html`<h3 class="membersTitle">${tr('Contacts', 'contacts')}</h3>${child(this.#members)}`;
    return html`<div class="contactSheet">
      ${this.bigPhoto(contact)}
      <div class="contactDetailView">
        <div class="detailViewHeader">
          ${first ? html`<h2 class="first"><bdi>${shownText(first)}</bdi></h2>` : nothing}
          ${second ? html`<div class="second"><bdi>${shownText(second)}</bdi></div>` : nothing}
        </div>
        ${isGroup(contact) ? members() : contactDetails(contact)}
      </div>
    </div>`;
  }
}

function headerLines(contact: ContactData): (string | undefined)[] {
  if (isGroup(contact)) return [contact.commonName];
  const name = ContactsUtils.getPersonalName(contact) || contact.nickName;
  // A missing second entry simply leaves out the second line. Without a name or nickname the
  // company moves up to the heading, and without a company the first mail address does.
  return name ? [name, contact.companyName] : [contact.companyName || contact.emailAddresses?.[0]?.address];
}
