import { Controller } from '../../../ui/Controller.ts';
import { addDays } from '../../../ui/dates/days.ts';
import type { EventCommands } from '../commands/EventCommands.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { Calendars } from '../folders/Calendars.ts';
import type { EventBox } from '../views/box/EventBox.ts';
import { boxesOf } from '../views/DrawnBoxes.ts';
import type { Layout } from '../views/parts.ts';
import type { RangeViewPanel } from '../views/RangeViewPanel.ts';

export interface MarksParts {
  calendars: Calendars;
  commands: EventCommands;
  getPanel(): RangeViewPanel | undefined;
}

/** Gives the grids the calendars' colours, and which event is selected or being edited. */
export class EventMarks extends Controller {
  readonly #parts: MarksParts;

  constructor(parts: MarksParts) {
    super();
    this.#parts = parts;
    const { selection, editing } = parts.commands;
    this.control({
      t_calviewpanel: {
        beforehandleevents: this.#concernsShownDays,
        boxesset: this.#color,
        eventsdrawn: () => {
          this.#markSelected(selection.record);
          this.#markEdited(editing.record);
        },
        click: ({ target }) => (target instanceof Element && target.closest('.calEvent')) || selection.clear(),
      },
      t_caleventbox: { select: (record) => selection.select(record) },
    });
    this.listen(selection, 'change', (record, previous) => this.#markSelected(record, previous));
    this.listen(editing, 'recordchange', (record, previous) => this.#markEdited(record, previous));
    let selected: Occurrence | undefined;
    this.listen(editing, 'beforeclose', () => (selected = selection.record));
    this.listen(editing, 'close', () => this.#keepFocus(selected));
  }

  /**
   * The editor gives the focus back to the box that had it, and so selects that event, or loses it when the event has left
   * the shown days. The next key is meant for the event that was just saved; a full day of the month has no box for it.
   */
  #keepFocus(selected: Occurrence | undefined): void {
    const { activeElement, body } = document;
    const panel = this.#parts.getPanel();
    const boxes = boxesOf((selected && panel?.t_getParts(selected)) ?? []).map(({ t_eventEl }) => t_eventEl);
    const isLost = activeElement === body || !activeElement?.checkVisibility();
    const isAtOther = activeElement?.matches('.calEvent') && !boxes.some((box) => box === activeElement);
    if (!isLost && !isAtOther) return;
    if (boxes.length > 0) {
      boxes[0].focus({ preventScroll: true });
      return;
    }
    if (isAtOther && selected) {
      (activeElement as HTMLElement).blur();
      this.#parts.commands.selection.select(selected);
    }
    panel?.focus();
  }

  #concernsShownDays(start: Date, end: Date): boolean {
    const days = this.#parts.getPanel()?.t_getDays() ?? [];
    if (days.length === 0 || !this.#parts.calendars.isLoaded) return false;
    return end >= days[0].t_date && start < addDays(days[0].t_date, days.length);
  }

  #color(layout: Layout): void {
    const { colors, names } = this.#parts.calendars;
    for (const [{ folderId }, parts] of layout) {
      const { boxColor, borderColor, color } = colors.get(folderId) ?? {};
      for (const part of parts) {
        Object.assign(part.t_boxModel, { t_colorCls: boxColor, t_borderColor: borderColor, t_iconColor: color });
        part.t_folderInfo = names.get(folderId);
      }
    }
  }

  #markSelected(record: Occurrence | undefined, previous?: Occurrence): void {
    this.#parts.getPanel()?.select(record ?? []);
    for (const box of this.#boxesOf(previous)) box.t_unselect();
    for (const box of this.#boxesOf(record)) box.t_select();
  }

  #markEdited(record: Occurrence | undefined, previous?: Occurrence): void {
    const panel = this.#parts.getPanel();
    if (previous) panel?.t_removeOpacity(previous);
    if (record) panel?.t_addOpacity(record);
  }

  /** The present boxes, without drawing: the selection also changes in the middle of a step or a merge. */
  #boxesOf(record: Occurrence | undefined): EventBox[] {
    return boxesOf((record && this.#parts.getPanel()?.view.boxes.partsOf(record)) ?? []);
  }
}
