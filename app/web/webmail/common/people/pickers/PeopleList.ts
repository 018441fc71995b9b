import type { ListRecord } from '../../../../ui/lists/ListData.ts';
import { RowView, type RowViewConfig } from '../../../../ui/lists/RowView.ts';
import { html, type Markup, nothing } from '../../../../ui/render.ts';
import { Model } from '../../../frame/data/Model.ts';
import { contactRenderer } from '../../../frame/shell/people/ContactRenderer.ts';
import { people } from '../../../frame/shell/people/people.ts';
import { shownText } from '../../../frame/utils/texts.ts';
import { tr } from '../../../locale/translate.ts';
import './PeopleList.css';

/** What the list reads of a person. */
export interface UserDetails {
  readonly id?: string;
  /** `ptUser` is drawn as a person, any other type as a group. */
  readonly type?: string;
  readonly displayName?: string;
  readonly mailAddress?: string;
}

export interface PeopleListConfig<R extends ListRecord> extends Omit<RowViewConfig<R>, 'row'> {
  /** The person of a row, such as a delegate's principal; missing: the row itself. */
  getUserDetails?(row: R): UserDetails | undefined;
  /** Missing: the name, or else the address. */
  detailCellTpl?(row: R, list: PeopleList<R>): Markup;
  actionCellTpl?(row: R, list: PeopleList<R>): Markup;
  /** The content under the person. */
  getOtherRowTpl?(row: R, list: PeopleList<R>): Markup;
  /** Takes the place of photo and initials. */
  getIcon?(row: R): string | undefined;
  /** The list is as high as its first `maxVisibleRows` rows, three by default. */
  autoHeight?: boolean;
  photoSize?: number;
}

const PHOTO_SIZE = 38;
const MAX_VISIBLE_ROWS = 3;

/**
 * People and groups, each with an avatar, a description and a cell for actions.
 *
 *     new PeopleList({ store: delegates, getUserDetails: (row) => row.get('principal'), actionCellTpl: moreButton })
 */
export class PeopleList<R extends ListRecord = ListRecord> extends RowView<R> {
  static override readonly alias: string = 'peoplelist';
  static override readonly cls: string = 'rowView peopleList';

  readonly #config: PeopleListConfig<R>;

  constructor(config: PeopleListConfig<R> = {}) {
    super({
      emptyText: tr('No items', 'peopleList'),
      ...config,
      maxVisibleRows: config.autoHeight ? (config.maxVisibleRows ?? MAX_VISIBLE_ROWS) : undefined,
    });
    this.#config = config;
    this.el.classList.toggle('autoHeight', config.autoHeight === true);
    if (!this.isSelectable) this.selection.setLocked(true); // else it would select each row that is added
    // presence and photos arrive later than the rows
    this.listen(people, 'update', () => this.requestUpdate());
    this.listen(people, 'addressbookchange', () => this.requestUpdate());
  }

  /** The data of all rows, in order. */
  getValue(): object[] {
    return (this.store?.getRange() ?? []).map((row) => (row instanceof Model ? row.getData() : row));
  }

  getUserDetails(row: R): UserDetails | undefined {
    if (this.#config.getUserDetails) return this.#config.getUserDetails(row);
    return row instanceof Model ? row.data : row;
  }

  /** A no-break space keeps the height of a line without either. */
  getNameOrMail(row: R): string {
    const details = this.getUserDetails(row);
    return shownText(details?.displayName) || details?.mailAddress || '\u00a0';
  }

  getIcon(row: R): string | undefined {
    if (this.#config.getIcon) return this.#config.getIcon(row);
    const { mailAddress, type } = this.getUserDetails(row) ?? {};
    return type === 'ptUser' || hasPhoto(mailAddress) ? undefined : 'groupPhoto';
  }

  /** The default description; a derived list may add to it. */
  protected detailCell(row: R): Markup {
    return this.#config.detailCellTpl?.(row, this) ?? html`<div class="plName">${this.getNameOrMail(row)}</div>`;
  }

  protected override row(row: R): Markup {
    const { actionCellTpl, getOtherRowTpl, photoSize = PHOTO_SIZE } = this.#config;
    const { displayName, mailAddress } = this.getUserDetails(row) ?? {};
    const icon = this.getIcon(row);
    const person = contactRenderer.getRenderRecord({ displayName, mailAddress }, icon ? { icon, photoUrl: '' } : {});
    return html`<div class="plMainRow">
        <div class="plPhotoCell">${contactRenderer.getPhotoTpl(person, photoSize)}</div>
        <div class="plDescriptionCell">${this.detailCell(row)}</div>
        <div class="plActionsCell">${actionCellTpl?.(row, this) ?? nothing}</div>
      </div>
      ${getOtherRowTpl?.(row, this) ?? nothing}`;
  }

  protected override rowCls(row: R, index: number): string {
    const isBeingAdded = this.getUserDetails(row)?.id === '';
    return `person ${isBeingAdded ? 'edited' : ''} ${super.rowCls(row, index)}`;
  }
}

export function hasPhoto(address: string | undefined): boolean {
  return Boolean(address && people.getPhotoUrl(address));
}

declare global {
  interface ComponentAliases {
    peoplelist: PeopleList;
  }
}
