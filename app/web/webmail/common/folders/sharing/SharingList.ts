/*
 * Draws the sharing rows: the name with a note and a second line, the choice of a right, and the
 * button for removal. A chosen right is written straight into the row, and the shared list is told
 * of it. Removal is just announced by `removeitem`, because the picker may be editing that row and
 * has to end the edit first. The row without a person is where the picker puts its field, in the
 * cell that `getNameCell` returns.
 */
import { live } from 'lit-html/directives/live.js';
import type { MemoryList } from '../../../../ui/lists/ListData.ts';
import type { RowViewEvents } from '../../../../ui/lists/rowViewTypes.ts';
import { html, type Markup, nothing } from '../../../../ui/render.ts';
import type * as api from '../../../api/api.ts';
import { narrow } from '../../../frame/shell/narrow/narrow.ts';
import { tr, trLater } from '../../../locale/translate.ts';
import { hasPhoto, PeopleList } from '../../people/pickers/PeopleList.ts';
import { PEOPLE_ICONS } from '../../people/pickers/suggestions.ts';
import { isLocked, nameOf, type SharingRow } from './permissions.ts';

export interface SharingListEvents extends RowViewEvents<SharingRow> {
  removeitem: [list: SharingList, row: SharingRow];
}

/**
 * `option` is the value in the narrow layout's select, and `access` is what is stored in the row.
 * The texts are functions, so they are translated on each drawing.
 */
const RIGHTS: readonly { access: api.FolderAccess; option: string; text(): string }[] = [
  {
    access: 'FAccessReadOnly',
    option: 'reader',
    text: trLater('Reader', 'sharing', { t_comment: 'a right: may read the folder' }),
  },
  {
    access: 'FAccessReadWrite',
    option: 'editor',
    text: trLater('Editor', 'sharing', { t_comment: 'a right: may change what is in the folder' }),
  },
  {
    access: 'FAccessAdmin',
    option: 'owner',
    text: trLater('Owner', 'sharing', { t_comment: 'a right: may do everything with the folder' }),
  },
];

/** The people with rights on a folder: a row for each, with the rights to choose and a button that removes it. */
export class SharingList extends PeopleList<SharingRow> {
  static override readonly alias: string = 'sharinglist';
  static override readonly cls: string = 'rowView peopleList sharingList';
  declare readonly events: SharingListEvents;

  /** Shown in the row for public access. */
  publicAddress = '';

  readonly #rows: MemoryList<SharingRow>;

  constructor(rows: MemoryList<SharingRow>) {
    super({
      store: rows,
      selectable: false,
      keys: false,
      loadMask: false,
      label: tr('Sharing', 'folders'),
      emptyText: tr('Folder is not shared', 'peopleList'),
      // A row without a person passes on an empty id and no name or address.
      getUserDetails: ({ displayName, id, mailAddress, principal }) =>
        principal ? { id, displayName, mailAddress } : { id: '' },
      getIcon,
      // `this` exists only after `super` has returned, so the parent's constructor must not draw a
      // row.
      actionCellTpl: (row) => [this.#rights(row), this.#removeButton(row)],
    });
    this.#rows = rows;
    // The width decides which control `#rights` draws, so a change needs all rows drawn again.
    this.listen(narrow, 'change', () => this.refresh());
  }

  /** The place for the picker while a row has no person yet. */
  getNameCell(row: SharingRow): HTMLElement | undefined {
    // Drawn first, because a row that was added a moment ago may have no element yet. A row
    // without an element gives undefined, and the caller then starts no edit.
    this.refresh();
    this.getNode(row)?.scrollIntoView({ block: 'nearest' });
    return this.getNode(row)?.querySelector<HTMLElement>('.plDescriptionCell') ?? undefined;
  }

  protected override detailCell(row: SharingRow): Markup {
    // Inherited goes before delegate: a row that is both shows the first note alone.
    const info = row.inherited
      ? tr('[Inherited]', 'sharing', { t_comment: 'the right comes from a folder above' })
      : row.isDelegatee
        ? tr('[Delegate]', 'sharing', { t_comment: 'follows the name of somebody who may act for the user' })
        : '';
    const title = titleOf(row);
    // A row without a title gets a no-break space, so that its name line isn't empty.
    return html`<div class="plName" title=${title}>
        <bdi>${title || '\u00a0'}</bdi>${info ? html` <span class="info">${info}</span>` : nothing}
      </div>
      ${this.#secondLine(row)}`;
  }

  protected override rowCls(row: SharingRow, index: number): string {
    return `${isLocked(row) ? 'locked' : ''} ${super.rowCls(row, index)}`;
  }

  #secondLine(row: SharingRow): Markup {
    if (row.type === 'ptAnonymous') {
      // One press selects the whole address, ready to be copied.
      const selectAll = ({ target }: Event) => target instanceof HTMLInputElement && target.select();
      return html`<input class="publicLink" readonly aria-label=${tr('Public access', 'sharing')}
        .value=${this.publicAddress} @focus=${selectAll} @click=${selectAll} />`;
    }
    const isPerson = row.type === 'ptUser' || row.type === 'ptResource';
    // The address is a second line for people and resources that have a display name; without one
    // the line is left out.
    let text = isPerson && row.displayName ? row.mailAddress : '';
    // The loading text replaces the address and also goes before the note for a group.
    if (row.isLookingUp) text = tr('Loading…', 'common');
    else if (row.type === 'ptGroup')
      text = tr('[group]', 'sharing', { t_comment: 'follows the name of a group of people' });
    return text ? html`<div class="plDetail ellipsis"><bdi>${text}</bdi></div>` : nothing;
  }

  /** A right that isn't one of the three shows as none of them, and stays until another is chosen. */
  #rights(row: SharingRow): Markup {
    if (row.type === 'ptAnonymous') return nothing;
    const label = tr('Rights of %1', 'sharing', { t_args: [titleOf(row)] });
    const choose = (access: api.FolderAccess | undefined) => {
      // An undefined choice leaves the right as it is.
      row.access = access ?? row.access;
      this.#rows.changed(row, 'access');
    };
    // Both forms end in `choose`. In the wide form the radio buttons of a row are one group
    // through their shared `name`, the row's id. `live` compares with the actual state of the
    // button, which the browser changes by itself on a press; a plain binding would compare with
    // the value drawn last and could miss a needed update.
    if (narrow.isOn) {
      // The dash has an empty value that matches no entry, so `find` gives undefined and the row
      // keeps a right that isn't among the three.
      const chosen = ({ target }: Event) =>
        choose(RIGHTS.find(({ option }) => target instanceof HTMLSelectElement && option === target.value)?.access);
      return html`<select class="mobileAccessSelect" aria-label=${label} ?disabled=${isLocked(row)} @change=${chosen}>
        ${RIGHTS.some(({ access }) => access === row.access) ? nothing : html`<option value="" selected>–</option>`}
        ${RIGHTS.map(({ access, option, text }) => html`<option value=${option} ?selected=${access === row.access}>${text()}</option>`)}
      </select>`;
    }
    // the markup of a `RadioButtonGroup`: hundreds of rows need no component each
    const segments = RIGHTS.map(
      ({ access, text }) => html`<div class="boxOption"><label class="boxLine"><input type="radio" name=${row.id}
        ?disabled=${isLocked(row)} .checked=${live(access === row.access)} @change=${() => choose(access)}
      /><span class="boxLabel">${text()}</span></label></div>`,
    );
    return html`<div class="field radioGroup radioButtonGroup"><div class="boxes" role="radiogroup" aria-label=${label}>${segments}</div></div>`;
  }

  #removeButton(row: SharingRow): Markup {
    const remove = tr('Remove', 'common');
    // The label has the title of the row in it, such as 'Remove anna', so that a screen reader can
    // tell the buttons apart.
    return html`<button type="button" class="button flat iconOnly small" ?disabled=${isLocked(row)}
      title=${remove} aria-label="${remove} ${titleOf(row)}"
      @click=${() => this.fire('removeitem', this, row)}
    ><span class="icon removeIcon" aria-hidden="true"></span></button>`;
  }
}

/**
 * The words for a row, used for the name line and for the labels of its controls. Groups of users
 * such as a whole domain get a phrase, and the other rows what `nameOf` gives.
 */
function titleOf(row: SharingRow): string {
  if (row.type === 'ptDomain')
    return tr('Everyone from %1', 'sharing', { t_args: [nameOf(row)], t_comment: '%1 is a domain' });
  if (row.type === 'ptAuthUser') return tr('Everyone from server', 'sharing');
  return row.type === 'ptAnonymous' ? tr('Calendar is public', 'sharing') : nameOf(row);
}

function getIcon({ mailAddress, principal, type }: SharingRow): string | undefined {
  if (!principal) return 'addIcon';
  // An address with a photo gets no icon; the others get the one for their type.
  return hasPhoto(mailAddress) ? undefined : PEOPLE_ICONS[type];
}
