/*
 * Shows the members of a group as a list with remove buttons, and holds the edited members until
 * the form reads them. Loading sorts them by name, while added ones go on top, and each is wrapped
 * in a row with an id of its own. Duplicates are allowed on screen and left out only when the
 * value is read. Adding and removing fire change, but loading doesn't do so here, which lets the
 * form fill the list without marking itself as edited.
 */
import { environment } from '../../../ui/environment.ts';
import { MemoryList } from '../../../ui/lists/ListData.ts';
import type { RowViewEvents } from '../../../ui/lists/RowView.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import type * as api from '../../api/api.ts';
import { GlobalContactStore } from '../../common/people/cache/GlobalContactStore.ts';
import { PeopleList } from '../../common/people/pickers/PeopleList.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { tr } from '../../locale/translate.ts';
import { compareTexts } from '../data/contactOrder.ts';
import { mailLink } from '../view/links.ts';
import './EmailAddressesView.css';
import { getDisplayAddress, getDisplayName, isNestedGroup } from './memberTexts.ts';

/** A row of the list. The same member may be in two of them until the group is saved. */
export interface MemberRow {
  /**
   * Belongs to the row, not to the member, so two rows of the same member stay distinct.
   */
  readonly id: string;
  readonly member: api.EmailAddress;
}

export interface EmailAddressesViewEvents extends RowViewEvents<MemberRow> {
  /** The user has added or removed a member. */
  change: [];
  /** The user has removed one with the mouse, or the last one, and may type the next. */
  removed: [];
}

export interface EmailAddressesViewConfig {
  itemId: string;
  /** Addresses are mail links, whose clicks the view around the list handles. */
  hasLinks?: boolean;
  isReadOnly?: boolean;
}

/**
 * Shared by all lists and never set back, so a reloaded list doesn't reuse the ids of its former
 * rows.
 */
let rows = 0;

/** The members of a group: those just added first, the others by name. */
export class EmailAddressesView extends PeopleList<MemberRow> {
  static override readonly alias: string = 'emailaddressesview';
  static override readonly cls: string = 'rowView peopleList mailAddressView';
  declare readonly events: EmailAddressesViewEvents;

  readonly #members: MemoryList<MemberRow>;
  readonly #hasLinks: boolean;
  #isReadOnly: boolean;

  constructor({ itemId, hasLinks = false, isReadOnly = false }: EmailAddressesViewConfig) {
    // Made ahead of super, which takes it as its store; this can't be used until super has
    // returned, so the list is taken over afterwards.
    const members = new MemoryList<MemberRow>();
    super({
      itemId,
      store: members,
      selectable: false,
      label: tr('Contacts', 'contacts'),
      emptyText: environment.look === 'older' ? tr('No Contacts', 'contacts') : '',
      getUserDetails: ({ member }) => ({
        displayName: member.name,
        mailAddress: member.address,
        type: isNestedGroup(member) ? 'ptGroup' : 'ptUser',
      }),
      // Needed only once there are rows, and the store is still empty while super runs. Private
      // members can't be reached before it has returned.
      actionCellTpl: (row) => this.#removeButton(row),
    });
    this.#members = this.own(members);
    this.#hasLinks = hasLinks;
    this.#isReadOnly = isReadOnly;
  }

  setValue(members: readonly api.EmailAddress[] = []): void {
    // Sorts a copy, so the array of the loaded contact keeps its order. A member without a name
    // sorts as an empty text.
    const sorted = members.toSorted((one, other) => compareTexts(one.name ?? '', other.name ?? ''));
    this.#members.loadRecords(sorted.map(rowOf));
  }

  /** Of several rows for the same group or address, the first one is used. */
  override getValue(): api.EmailAddress[] {
    const members = new Map<string | undefined, api.EmailAddress>();
    for (const { member } of this.#members.getRange()) {
      // A nested group picked in the form has an empty address, so groups are told apart by refId;
      // by address they would all fall together. Others go by address first, so two addresses of
      // one contact remain two members.
      const key = isNestedGroup(member) ? member.refId : member.address || member.refId;
      if (!members.has(key)) members.set(key, member);
    }
    return [...members.values()];
  }

  addMembers(members: readonly api.EmailAddress[]): void {
    // A batch keeps its own order above the older rows: adding a and b to a list with c gives a,
    // b, c.
    this.#members.insert(0, members.map(rowOf));
    this.fire('change');
  }

  setReadOnly(isReadOnly: boolean): void {
    this.#isReadOnly = isReadOnly;
    // The rows themselves haven't changed, so the redraw that shows or hides the buttons must be
    // asked for.
    this.requestUpdate();
  }

  protected override detailCell({ member }: MemberRow): Markup {
    // A blank name counts as none. The address then moves up to the first line and is left out of
    // the second, so it isn't shown twice.
    const name = member.name?.trim();
    const shown = isNestedGroup(member) ? getDisplayAddress(member) : getDisplayAddress(member).toLowerCase();
    const address = this.#hasLinks && member.address ? mailLink(shown, name) : shown;
    const isNewer = environment.look === 'newer';
    const icon = (cls: string) => (isNewer ? html`<span class="icon ${cls}" aria-hidden="true"></span>` : nothing);
    // The phone isn't part of the member: it is the first number of the contact found by refId,
    // and a dash stands in when there is none.
    const phone = GlobalContactStore.getInstance().getContact(member.refId ?? '')?.phoneNumbers?.[0]?.number;
    return html`<div class="plName"><bdi>${shownText(name) || address}</bdi></div>
      <div class="memberDetails">
        ${name ? html`<span class="memberAddress">${icon('mail')}<bdi>${address}</bdi></span>` : nothing}
        ${isNewer ? html`<span class="memberPhone">${icon('call')}<bdi>${phone || '-'}</bdi></span>` : nothing}
      </div>`;
  }

  #removeButton(row: MemberRow): Markup {
    if (this.#isReadOnly) return nothing;
    const remove = tr('Remove', 'common');
    // In a click event, detail counts the presses of the mouse and is 0 when a key set off the
    // click.
    return html`<button
      type="button"
      class="button flat iconOnly removeMember"
      title=${remove}
      aria-label="${remove} ${getDisplayName(row.member)}"
      @click=${({ detail }: MouseEvent) => this.#remove(row, detail === 0)}
    >
      <span class="icon close" aria-hidden="true"></span>
    </button>`;
  }

  #remove(row: MemberRow, isByKey: boolean): void {
    // Must be read before the row is gone. Of three rows, removing the one at 1 leads to the new
    // row at 1, and removing the one at 2 also leads to 1, now the last. Removing the only row
    // gives -1, which leaves no button to focus.
    const place = this.#members.indexOf(row);
    this.#members.remove(row);
    // the focus would be lost with the button
    const next = isByKey && this.getNode(Math.min(place, this.#members.getCount() - 1));
    if (next) next.querySelector<HTMLElement>('.removeMember')?.focus();
    else this.fire('removed');
    this.fire('change');
  }
}

function rowOf(member: api.EmailAddress): MemberRow {
  return { id: `member-${++rows}`, member };
}

declare global {
  interface ComponentAliases {
    emailaddressesview: EmailAddressesView;
  }
}
