/*
 * Connects three things: the rows of the agenda, the ranges that decide which days to load, and
 * the panel that shows them. The constructor makes rows and ranges and hands the ranges to the
 * loader; `createPanel` later adds the list on screen and binds its mouse, menu and scroll events.
 * Scrolling moves navigation to another day, and whatever may leave the list too short asks the
 * loader for more. `loadDays` lets a caller wait until enough days are listed.
 */
import { areSameDays, startOfDay } from '../../../ui/dates/days.ts';
import type { Tooltip } from '../../../ui/floating/Tooltip.ts';
import { MenuRowMark } from '../../../ui/lists/MenuRowMark.ts';
import { html } from '../../../ui/render.ts';
import { Source } from '../../../ui/Source.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { BLACK, WHITE } from '../../frame/utils/colors.ts';
import type { EventCommands } from '../commands/EventCommands.ts';
import type { CalendarContext } from '../context.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { RangeLoader } from '../loading/RangeLoader.ts';
import { EventBoxTooltip } from '../views/box/EventBoxTooltip.ts';
import { rangeText } from '../views/box/rangeText.ts';
import { notesLinks, tooltipDataOf, tooltipTitle } from '../views/box/tooltipRequest.ts';
import { atTime } from '../views/gridTime.ts';
import { AgendaPanel } from './AgendaPanel.ts';
import { AgendaRanges } from './AgendaRanges.ts';
import { AgendaRows } from './AgendaRows.ts';

export interface AgendaParts {
  loader: RangeLoader;
  commands: EventCommands;
  tooltip: Tooltip;
}

/** Joins the agenda to the calendar: its ranges to the loader, and what the user does in its list to the commands. */
export class Agenda extends Source {
  readonly rows: AgendaRows;

  readonly #context: CalendarContext;
  readonly #parts: AgendaParts;
  readonly #ranges: AgendaRanges;

  constructor(context: CalendarContext, parts: AgendaParts) {
    super();
    this.#context = context;
    this.#parts = parts;
    const rows = (this.rows = this.own(new AgendaRows(context, () => parts.loader.prefetchData())));
    // The loader and this class share one object, so the panel set on it in `createPanel` also
    // counts when the loader asks for a range.
    parts.loader.agenda = this.#ranges = this.own(new AgendaRanges(context, rows));
    // Passes every answer on as a `load` of the rows, with an empty list of records, so that those
    // who listen to the rows also learn of an answer that brought nothing or failed.
    this.#ranges.on('answered', (isComplete) => rows.fire('load', rows, [], isComplete));
  }

  /** Ends when rows begin on so many days from the first shown one, or no more can come. False after a failure. */
  async loadDays(requiredDayCount: number): Promise<boolean> {
    // With no calendar checked no rows can come, and waiting for them would be pointless.
    if (this.#context.calendars.checkedIds.length === 0) return true;
    // Each round asks again, since one answer may bring too few days. If a request is still
    // pending after a successful call, the loop waits for the next answer: a complete one leads to
    // another round, a failed one ends in false.
    while (await this.#parts.loader.prefetchData({ requiredDayCount })) {
      if (!this.#ranges.isPending) return true;
      // another chain's request is under way
      const isComplete = await new Promise((done) => this.#ranges.on('answered', done, { once: true }));
      if (!isComplete) break;
    }
    return false;
  }

  createPanel(): AgendaPanel {
    const { store, calendars, navigation } = this.#context;
    const { loader, commands, tooltip } = this.#parts;
    const panel = new AgendaPanel(this.rows);
    const { view, scroller } = panel;
    // The panel plays two parts: it tells the ranges how many rows fit, and it is the agenda's
    // list for the selection of the commands.
    this.#ranges.view = commands.selection.agenda = panel;

    scroller.on('scrolledToOtherDay', (day, scrollerEnd) => {
      // The flag tells that the list has moved by itself: `showDays` of the panel then keeps a row
      // that is still to be selected. A day outside the allowed range leaves navigation as it is.
      if (navigation.isInAllowedRange(day)) navigation.changeDate(day, { isFromScroller: true, scrollerEnd });
    });
    scroller.on('scroll', () => commands.menus.t_hideMenu());
    view.on('refresh', () => panel.live && tooltip.hide());
    view.on('itemmouseenter', (_, record, row, __, event) => this.#showTooltip(record, row, event, view.el));
    // With Ctrl or Shift the clicks are meant for the selection, so they don't open the editor.
    view.on('itemdblclick', (_, record, __, ___, { ctrlKey, shiftKey }) => {
      if (!ctrlKey && !shiftKey) commands.editing.editEvent(record);
    });
    this.#bindMenus(panel);
    panel.listen(commands.editing, 'close', () => panel.live && panel.focus());
    panel.listen(commands.removal, 'removing', (records) => {
      // the write starts right after this event
      const written = Promise.resolve().then(() => store.whenWritten(records));
      // The first part of this method runs at once, while the removed rows are still listed, and
      // so it can note their neighbours as heirs.
      void panel.handSelectionOn(records, written);
    });
    panel.listen(navigation, 'todaychange', () => view.refresh());

    // with fewer rows or more room the list may no longer overflow
    const fill = () => panel.live && void loader.prefetchData();
    view.on('resize', fill, { buffer: 100 });
    // Checking a calendar can't shorten the list, so only unchecking asks for more.
    panel.listen(calendars, 'checkchange', (_, isChecked) => isChecked || fill());
    panel.listen(store, 'saved', ({ action }) => action === 'destroy' && fill());
    return panel;
  }

  /** A right click leaves the selection alone. */
  #bindMenus(panel: AgendaPanel): void {
    const { menus } = this.#parts.commands;
    const { view } = panel;
    const mark = panel.own(new MenuRowMark(view));
    // Besides giving the place, this keeps the browser's own menu away and hides the tooltip,
    // which would cover the menu.
    const placeOf = (event: MouseEvent) => {
      event.preventDefault();
      this.#parts.tooltip.hide();
      return [event.clientX, event.clientY] as const;
    };
    // The new event starts at the next full hour: at 14:20 the minutes are (14 + 1) * 60 = 900,
    // which is 15:00. From 23:00 on they are 1440, the end of that day.
    const showNew = (event: MouseEvent, day: Date) =>
      menus.t_showNew(placeOf(event), { start: atTime(day, (getCurrentDate().getHours() + 1) * 60), isAllDay: false });

    view.on('containercontextmenu', (_, event) => showNew(event, startOfDay(getCurrentDate())));
    view.on('groupcontextmenu', (_, title, __, event) => {
      // The title leads to its line and from there to the first row of the group, whose
      // `groupStart` is the day. If no line is found, the index is -1 and no menu is shown.
      const first = this.rows.getAt(view.lineOf(title)?.line.index ?? -1);
      if (first) showNew(event, first.groupStart);
    });
    view.on('itemcontextmenu', (_, record, __, ___, event) => {
      // On a selected row the menu is for the whole selection, on another row for that one alone.
      // The mark shows which rows are meant, as the selection may be elsewhere.
      const records = view.selection.isSelected(record) ? panel.getSelection() : [record];
      mark.begin(records);
      menus.t_showEvent(placeOf(event), record, records);
    });
  }

  #showTooltip(record: Occurrence, row: HTMLElement, event: MouseEvent, list: HTMLElement): void {
    // No tooltip while a menu is open or a mouse button is held down, as in a drag.
    if (!this.#parts.commands.menus.t_isHidden() || event.buttons !== 0) return;
    // An occurrence over several days has a row for each day; the parent record has the whole
    // span, so each row shows the same full time.
    const { start, end, isAllDay } = record.parentRecord ?? record;
    const {
      calendarName,
      color = WHITE,
      borderColor = BLACK,
    } = this.#context.calendars.names.get(record.folderId) ?? {};
    // 9:00 to 10:00 on one day is shown as "time", 22:00 to 1:00 of the next day as "multiDay"; an
    // all-day event is a "date" however long it is.
    const time = rangeText(start, end, isAllDay ? 'date' : areSameDays(start, end) ? 'time' : 'multiDay');
    this.#parts.tooltip.t_setContent(event, {
      t_target: row,
      t_title: tooltipTitle(record),
      t_html: [
        html`<div>${time}</div>`,
        EventBoxTooltip.getAttendeeTooltipHtml(tooltipDataOf(record), record.t_isCreator(), true),
        notesLinks(record),
        EventBoxTooltip.getLabelAndCalendarTooltipHtml(record.get('label'), calendarName, { color, borderColor }),
      ],
      t_position: 'bottom',
      t_constrain: list,
      checkVisibility: true,
    });
  }
}
