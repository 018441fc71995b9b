import { html, type Markup, nothing } from '../../../../ui/render.ts';
import { shownText } from '../../../frame/utils/texts.ts';
import { tr } from '../../../locale/translate.ts';
import { MailAddressStore } from '../addresses/MailAddressStore.ts';
import { addressKey } from '../cache/AddressHolders.ts';
import type { UserDetails } from './PeopleList.ts';
import './suggestions.css';

/** An address of a contact, a contact group, or a principal of the server. */
export interface PersonRecord {
  readonly id: string;
  readonly data: UserDetails & {
    readonly isAutoCreated?: boolean;
    readonly emailAddresses?: readonly { readonly address?: string; readonly name?: string }[];
  };
}

/** A row of a list of suggestions. Lists number their rows, which must not happen to the records of a shared store. */
export interface Suggestion<R extends PersonRecord = PersonRecord> {
  readonly id: string;
  readonly record: R;
}

/** Those of all people and groups but single users, by their types. */
export const PEOPLE_ICONS: Readonly<Record<string, string | undefined>> = {
  ctDistributionList: 'groupPhoto',
  ptGroup: 'groupPhoto',
  ptDomain: 'groupPhoto',
  ptAuthUser: 'groupPhoto',
  ptAnonymous: 'publicPhoto',
  ptResource: 'resourcePhoto',
};

export function suggestionsOf<R extends PersonRecord>(records: readonly R[]): Suggestion<R>[] {
  return records.map((record) => ({ id: record.id, record }));
}

/** Who types a whole address doesn't mean a longer one that holds it. */
export function rowOfAddress<S extends Suggestion>(rows: readonly S[], text: string): S | undefined {
  return text ? rows.find(({ record }) => addressKey(record.data.mailAddress) === addressKey(text)) : undefined;
}

export const getIcon = ({ record: { data } }: Suggestion): string | undefined => PEOPLE_ICONS[data.type ?? ''];

/** The name of a row, and the text beside it, unless that would repeat the name. */
export function getNameAndAddress({ displayName, mailAddress = '', type }: UserDetails): [string, string] {
  let name = shownText(displayName) || mailAddress;
  let address = mailAddress;
  if (type === 'ptDomain') name = tr('Everyone from %1', 'sharing', { t_args: [name] });
  else if (type === 'ptAuthUser') name = tr('Everyone from server', 'sharing');
  else if (type === 'ptAnonymous') address = tr('Public access', 'sharing');
  else if (type === 'ptGroup') address = tr('[group]', 'sharing');
  return [name, address === name ? '' : address];
}

/** The button that forgets a remembered address; other rows have none. */
export function removeTool({ record }: Suggestion, cls: string): Markup {
  if (!record.data.isAutoCreated) return nothing;
  return html`<span class="removeTool ${cls}" title=${tr('Remove item', 'mail')} aria-hidden="true"
    ><span class="icon removeIcon"></span
  ></span>`;
}

/** Shift+Delete does what the button of the highlighted row does, as in a browser's own lists of suggestions. */
export function isRemoveKey(event: KeyboardEvent, row: Suggestion | undefined): boolean {
  return event.key === 'Delete' && event.shiftKey && row?.record.data.isAutoCreated === true;
}

/** Deletes a remembered address on the server. Lists follow by the store's `datachanged`. */
export function forgetAddress({ id }: PersonRecord): void {
  void MailAddressStore.getInstance().removeAutocreatedContacts([id]);
}

/** The row of a deleted address stays until the server has answered, and can't be chosen meanwhile. */
export function isBeingForgotten({ data, id }: PersonRecord): boolean {
  return data.isAutoCreated === true && MailAddressStore.getInstance().isRemoving(id);
}
