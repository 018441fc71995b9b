import { environment } from '../../../../ui/environment.ts';
import { html, nothing, type TemplateResult } from '../../../../ui/render.ts';
import { trLater } from '../../../locale/translate.ts';
import { appInterface } from '../../start/AppInterface.ts';
import { getPhotoUrl } from '../../utils/ownerAddresses.ts';
import { shownText } from '../../utils/texts.ts';
import { backgroundImage } from './backgroundImage.ts';
import './ContactRenderer.css';
import { colorOf, initialsOf } from './initials.ts';
import { type Person, PlainPerson } from './Person.ts';
import { people } from './people.ts';

export const DEFAULT_LIST_PHOTO_SIZE = 45;

/** Whatever names a person: a contact, a user of the server, an address with a name. */
export interface PersonData {
  /** The user that the data wraps. */
  principal?: PersonData;
  address?: string;
  mailAddress?: string;
  emailAddresses?: readonly { address?: string }[];
  type?: string;
  firstName?: string;
  middleName?: string;
  surName?: string;
  displayName?: string;
  commonName?: string;
  name?: string;
  phantom?: boolean;
}

export interface RenderRecordOptions {
  /** A separate record even for people in the chat's roster. */
  forceFake?: boolean;
  /** With the status from the chat. */
  useRealStatusIfPossible?: boolean;
  /** Stands where there is no photo, in place of the initials. */
  icon?: string;
  /** Takes the place of the address book's photo, also when it is empty. */
  photoUrl?: string;
  /** The contact with the photo; it may be in another user's folder. */
  contactRecordId?: string;
}

interface Status {
  cls: string;
  text(): string;
}
const STATUSES: Readonly<Record<string, Status | undefined>> = {
  available: { cls: 'online', text: trLater('Online', 'status') },
  offline: { cls: 'offline', text: trLater('Offline', 'status') },
  away: { cls: 'away', text: trLater('Away', 'status') },
  dnd: { cls: 'dnd', text: trLater('Do not disturb', 'status') },
  // the user's own choice of the entry "Offline"
  invisible: { cls: 'invisible', text: trLater('Offline', 'status') },
};
const UNKNOWN: Status = { cls: 'unknown', text: () => '' };
const NOBODY: Status = { cls: 'none', text: () => '' };
const GROUP_TYPES = ['ctDistributionList', 'RefDistributionList'];

/**
 * Draws people, everywhere in the same way: a photo, or two letters on a colour of their own, with a mark for the chat
 * status, and the name beside it.
 *
 *     const { getPhotoTpl, getRenderRecord } = contactRenderer;
 *     html`${getPhotoTpl(getRenderRecord({ address, name }), 36)}`
 */
export class ContactRenderer {
  /** The avatar alone. Without a person it is an empty one of the same size. */
  readonly getPhotoTpl = (
    person: Person | undefined,
    size = DEFAULT_LIST_PHOTO_SIZE,
    photoUrl = '',
  ): TemplateResult => {
    return this.#photo(person, size, photoUrl, statusOf(person).text());
  };

  /** Avatar, name and status; the tooltip shows the address, unless the name is the address. */
  readonly getContactPhotoWithName = (person: Person, size?: number, withTooltip = false): TemplateResult => {
    const name = this.renderName(person);
    const email = person.get('email');
    const { cls, text } = statusOf(person);
    return html`<span class="contact photoRenderer">
      ${this.#photo(person, size, '')}
      <span class="nameWrap">
        <span class="name" title=${(withTooltip && email !== name && email) || nothing}><bdi>${name}</bdi></span>
        ${text() ? html`<span class="status ${cls}">${text()}</span>` : nothing}
      </span>
    </span>`;
  };

  /** The chat status in words; empty for people who aren't in the chat. */
  readonly getStatusText = (person: Person): string => statusOf(person).text();

  readonly renderName = (person: Person): string => person.get('displayName') ?? '';

  /** The record to draw for a person: the chat's live one if there is one. Redraw it on `update` of `people`. */
  readonly getRenderRecord = (data: PersonData, options: RenderRecordOptions = {}): Person => {
    const person = data.principal && !data.mailAddress ? data.principal : data;
    const address = person.address || person.mailAddress || addressOfContact(person);
    const known = address ? people.getByEmail(address) : undefined;
    if (known && !options.forceFake) return known;

    const photoUrl = options.photoUrl ?? ((address && people.getPhotoUrl(address)) || '');
    return new PlainPerson(
      {
        displayName: nameOf(person, address),
        email: address,
        status: (options.useRealStatusIfPossible && known?.get('status')) || '',
        photoUrl: options.contactRecordId ? getPhotoUrl(options.contactRecordId, photoUrl) : photoUrl,
        icon: options.icon,
      },
      person.phantom,
    );
  };

  /** `label`: the accessible name; not needed where the name is beside the avatar. */
  #photo(person: Person | undefined, size = DEFAULT_LIST_PHOTO_SIZE, photoUrl = '', label = ''): TemplateResult {
    const { cls } = statusOf(person);
    const icon = person?.get('icon');
    const url = photoUrl || person?.get('photoUrl') || '';
    const name = person?.get('displayName') ?? '';
    const initials = icon || url || !person || person.phantom ? '' : initialsOf(name) || unnamed();
    const classes = icon ? `${cls} ${icon}` : url ? cls : `${cls} noPhoto`;
    return html`<span
      class="photo photoRenderer ${classes}"
      style="--photo:${size || DEFAULT_LIST_PHOTO_SIZE}px${initials && `;--person:${colorOf(name)}`}"
      role=${label ? 'img' : nothing}
      aria-label=${label || nothing}
      aria-hidden=${label ? nothing : 'true'}
      ><span class="clippingBox ${classes}${initials && ' initials'}" ${backgroundImage(url && appInterface.getContactPhotoUrl(url))}
        >${icon && !url ? html`<span class="icon ${icon}"></span>` : initials}</span
      ></span
    >`;
  }
}

export const contactRenderer = new ContactRenderer();

const unnamed = () => (environment.look === 'older' ? '?' : '');

function statusOf(person: Person | undefined): Status {
  if (!person) return NOBODY;
  const status = person.get('status');
  return (status && STATUSES[status]) || UNKNOWN;
}

function addressOfContact({ emailAddresses, type }: PersonData): string {
  if (!type || GROUP_TYPES.includes(type)) return '';
  return emailAddresses?.[0]?.address ?? '';
}

function nameOf(person: PersonData, address: string): string {
  const names = [person.firstName, person.middleName, person.surName].filter(Boolean);
  return shownText(names.join(' ') || person.displayName || person.commonName || person.name || address);
}
