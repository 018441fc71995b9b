/*
 * Draws the rows of a SyncChoices as indented check boxes and hands the user's clicks back to it.
 * A `load` makes the first selectable row the current one, and only the current row's box gets
 * tabindex 0. The arrow keys merely move the focus: the box that receives it reports through its
 * focus handler, so a click and a key both change the current row in #setCurrent.
 */
import { live } from 'lit-html/directives/live.js';
import { styleMap } from 'lit-html/directives/style-map.js';
import type { ComponentConfig } from '../../../ui/Component.ts';
import { RowView } from '../../../ui/lists/RowView.ts';
import { html, type Markup } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import { isSelectable, type SyncChoices, type SyncRow } from './SyncChoices.ts';
import './SyncFolderList.css';

const KIND_ICONS: Record<string, string | undefined> = {
  FCalendar: 'calendar',
  FContact: 'contacts',
  FTask: 'tasks',
  FNote: 'notes',
};
const MAIL_ICONS = ['FSubInbox', 'FSubDrafts', 'FSubSentItems', 'FSubDeletedItems', 'FSubJunkEmail'];
const PAGE = 10; // rows

/** A tree of check boxes for the folders to synchronise. It is one stop for Tab; the arrow keys go from box to box. */
export class SyncFolderList extends RowView<SyncRow> {
  static override readonly alias: string = 'syncfolderlist';
  static override readonly cls: string = 'rowView syncFolderList';

  readonly #choices: SyncChoices;
  /** The row whose box Tab reaches. */
  #current: SyncRow | undefined;

  constructor(choices: SyncChoices, config: ComponentConfig & { label: string }) {
    super({
      ...config,
      store: choices,
      selectable: false,
      isVirtual: true,
      emptyText: tr('No items', 'peopleList'),
      deferEmptyText: true,
    });
    this.#choices = choices;
    // A failed read fires `load` without rows; #current is then undefined, and #moveByKey leaves
    // the keys alone.
    this.listen(choices, 'load', (_, rows) => {
      this.#current = rows.find(isSelectable);
      this.el.style.setProperty('--rows', String(rows.length));
      this.update();
    });
    this.listen(this.el, 'keydown', (event) => this.#moveByKey(event));
  }

  protected override row(row: SyncRow): Markup {
    const { depth, folder, name, remark } = row;
    if (!folder) return html`<div class="syncRoot ellipsis" title=${name}>${name}</div>`;
    const { subType = '', type = '' } = folder;
    // The type goes before the subtype: FNote with FSubDefault gives 'notes', FSubInbox without a
    // listed type serves as its own icon name, and anything else gives 'folder'.
    const icon = KIND_ICONS[type] ?? (MAIL_ICONS.includes(subType) ? subType : 'folder');
    // A click changes the box before any render, so `live` compares with the box itself and not
    // with the last value rendered.
    return html`<label class="syncFolder" style=${styleMap({ '--depth': depth })} title=${name + remark}>
      <input
        type="checkbox"
        tabindex=${row === this.#current ? 0 : -1}
        .checked=${live(row.isChecked)}
        ?disabled=${!isSelectable(row)}
        @change=${() => this.#choices.check(row, !row.isChecked)}
        @focus=${() => this.#setCurrent(row)}
      />
      <span class="icon ${icon}" aria-hidden="true"></span>
      <span class="ellipsis"><bdi>${name}</bdi><span class="owner">${remark}</span></span>
    </label>`;
  }

  #setCurrent(row: SyncRow): void {
    if (row === this.#current) return;
    this.#current = row;
    this.requestUpdate();
  }

  #moveByKey(event: KeyboardEvent): void {
    const rows = this.#choices.getRange().filter(isSelectable);
    const steps: Record<string, number | undefined> = {
      ArrowUp: -1,
      ArrowDown: 1,
      PageUp: -PAGE,
      PageDown: PAGE,
      Home: -rows.length,
      End: rows.length,
    };
    const step = steps[event.key];
    if (step === undefined || !this.#current) return;
    event.preventDefault();
    // Clamped to the ends: with 25 rows, PageDown from index 20 gives 30 and lands on 24, and Home
    // gives -5 and lands on 0.
    const next = rows[Math.min(Math.max(rows.indexOf(this.#current) + step, 0), rows.length - 1)];
    // The order matters: the target may have no node until the list has scrolled and rendered, and
    // the focus needs one.
    this.scrollToRow(next);
    this.update();
    this.getNode(next)?.querySelector('input')?.focus({ preventScroll: true });
  }
}

declare global {
  interface ComponentAliases {
    syncfolderlist: SyncFolderList;
  }
}
