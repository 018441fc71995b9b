import { areSameDays, startOfDay } from '../../../ui/dates/days.ts';
import { environment } from '../../../ui/environment.ts';
import { relayKey } from '../../../ui/lists/AbstractItemList.ts';
import { RowSelectionModel } from '../../../ui/lists/RowSelectionModel.ts';
import { RowView } from '../../../ui/lists/RowView.ts';
import { child } from '../../../ui/render.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { tr } from '../../locale/translate.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { DayEntry, HighlightDays } from '../days.ts';
import type { CalendarColors } from '../folders/CalendarFolders.ts';
import { BaseViewPanel, type DayChange, type ViewPanelEvents } from '../screen/BaseViewPanel.ts';
import type { AgendaView } from './AgendaRanges.ts';
import type { AgendaRows } from './AgendaRows.ts';
import { AgendaScroller } from './AgendaScroller.ts';
import { agendaRow, groupTitle } from './agendaRow.ts';
import './AgendaPanel.css';

export interface AgendaPanelEvents extends ViewPanelEvents {
  /** Other days are in sight. */
  changedDayRange: [days: HighlightDays];
}

/** No look has lower rows. Pixels. */
const LOWEST_ROW = 40;

/** The list of the coming days, with a row for each occurrence and day. */
export class AgendaPanel extends BaseViewPanel implements AgendaView {
  static override readonly alias: string = 'agendaViewPanel';
  static override readonly cls: string = 'agendaPanel';
  declare readonly events: AgendaPanelEvents;

  readonly view: RowView<Occurrence>;
  readonly scroller: AgendaScroller;

  readonly #rows: AgendaRows;
  #colors: ReadonlyMap<string, CalendarColors> = new Map();
  /** Asked for by `select`; its row may be yet to come. */
  #wanted: Occurrence | undefined;
  /** During the user's own removal: the rows that take the selection over, the nearest first. */
  #heirs: readonly Occurrence[] = [];
  #highlight = '';

  constructor(rows: AgendaRows) {
    super({ itemId: 'agendaView', cls: 'agendaView' });
    this.#rows = rows;
    const colorOf = ({ folderId }: Occurrence) =>
      this.#colors.get(folderId)?.[environment.look === 'older' ? 'boxColor' : 'color'];
    const view = (this.view = this.own(
      new RowView<Occurrence>({
        label: tr('Agenda', 'calendar'),
        emptyText: tr('No events', 'calendar'),
        isVirtual: true,
        loadMask: false,
        selection: new AgendaSelection(),
        row: (record) => agendaRow(record, colorOf(record)),
        rowCls: (record) => (areSameDays(record.getDisplayStart(), getCurrentDate()) ? 'isToday' : ''),
        groupTitle: (_, first) => groupTitle(first.groupStart),
      }),
    ));
    this.scroller = this.own(new AgendaScroller(view, rows));
    view.bindStore(rows);
    for (const name of ['keydown', 'keyup'] as const) relayKey(this, view.el, name);

    this.scroller.on('scroll', () => {
      this.#wanted = undefined;
      this.#reportHighlight();
    });
    view.on('itemmousedown', () => {
      this.#wanted = undefined;
      this.scroller.unpin();
    });
    view.on('refresh', () => {
      this.#restoreSelection();
      this.#reportHighlight();
    });
    view.on('resize', () => this.#reportHighlight());
    this.on('deactivate', () => {
      this.scroller.stop();
      this.#wanted = undefined;
      view.selection.deselectAll();
    });
  }

  get rowCapacity(): number {
    return Math.ceil(this.view.el.clientHeight / LOWEST_ROW);
  }

  override setFolderColors(colors: ReadonlyMap<string, CalendarColors>): void {
    this.#colors = colors;
  }

  override getHighlightDays(): HighlightDays {
    const firstDay = this.t_getDays()[0]?.t_date ?? startOfDay(getCurrentDate());
    return this.scroller.getHighlightDays() ?? { firstDay, dayCount: 1 };
  }

  getSelection(): Occurrence[] {
    return this.view.selection.getSelection();
  }

  /** Selects the occurrence's first row and brings it into view, as soon as it is listed. */
  select(record: Occurrence): void {
    this.#wanted = record;
    this.#restoreSelection();
  }

  /**
   * The days that navigation has asked for are there, and the keys go on at the first of them; a command is meant for
   * nothing there yet. Whatever the user has done meanwhile comes first.
   */
  selectDay(day: Date): void {
    const record = this.#rows.getAt(this.#rows.indexAt(day));
    if (!record || !this.scroller.isPinned || this.#wanted) return;
    this.view.selection.deselectAll(true);
    this.view.selection.setLastFocused(record, true);
  }

  override selectAll(): void {
    this.view.selection.selectAll();
  }

  /** The user deletes these: until `written` ends, a selection that goes with them passes to the next row. */
  async handSelectionOn(removed: readonly Occurrence[], written: Promise<unknown>): Promise<void> {
    const selected = this.getSelection().find((row) => removed.includes(row.parentRecord ?? row));
    if (!selected) return;
    const [all, place] = [this.#rows.getRange(), this.#rows.indexOf(selected)];
    const heirs = (this.#heirs = [...all.slice(place + 1), ...all.slice(0, place).reverse()]);
    await this.view.selection.duringRemoval(() => written);
    // the other rows of the series are removed when the answer arrives, and drawn after that
    this.after(0, () => this.#heirs === heirs && (this.#heirs = []));
  }

  override focus(): void {
    this.view.focus();
  }

  protected override showDays([{ t_date }]: readonly DayEntry[], change: DayChange | undefined): void {
    const isFromScroller = change?.isFromScroller ?? false;
    if (!isFromScroller) this.#wanted = undefined;
    this.scroller.setFirstDay(t_date, isFromScroller);
  }

  protected override template() {
    return child(this.view);
  }

  #restoreSelection(): void {
    const [rows, wanted, { selection }] = [this.#rows, this.#wanted, this.view];
    const row = wanted && rows.all.find(({ record }) => (record.parentRecord ?? record) === wanted)?.record;
    if (row) {
      this.#wanted = undefined;
      this.scroller.unpin();
      selection.select(row);
    } else if (!selection.hasSelection()) {
      const heir = this.#firstListed(this.#heirs);
      if (heir) selection.select(heir, false, true);
    }
  }

  #firstListed(records: readonly Occurrence[]): Occurrence | undefined {
    return this.#rows.getById(records.find(({ id }) => this.#rows.getById(id))?.id ?? '');
  }

  #reportHighlight(): void {
    if (!this.live) return;
    const days = this.getHighlightDays();
    const highlight = `${days.firstDay.getTime()} ${days.dayCount}`;
    if (highlight !== this.#highlight) this.fire('changedDayRange', days);
    this.#highlight = highlight;
  }
}

class AgendaSelection extends RowSelectionModel<Occurrence> {
  /** The first Arrow Down selects the row at which the keys go on. */
  protected override moveTo(position: number, event: KeyboardEvent): void {
    const isFirst = event.key === 'ArrowDown' && !event.ctrlKey && !this.hasSelection();
    super.moveTo(isFirst ? this.positionOf(this.getLastFocused() ?? 0) : position, event);
  }
}

declare global {
  interface ComponentAliases {
    agendaViewPanel: AgendaPanel;
  }
}
