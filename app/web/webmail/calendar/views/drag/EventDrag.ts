import { render } from '../../../../ui/render.ts';
import { Source } from '../../../../ui/Source.ts';
import type { DateFormat } from '../../../locale/formatDate.ts';
import type { Occurrence } from '../../data/Occurrence.ts';
import type { DateRange } from '../../data/times.ts';
import { eventColorStyle, eventMarkup, isBar, placeStyle, stateClasses } from '../box/boxMarkup.ts';
import type { EventBox } from '../box/EventBox.ts';
import { rangeText } from '../box/rangeText.ts';
import type { EventPart } from '../parts.ts';
import type { RangeViewPanel } from '../RangeViewPanel.ts';
import { FloatingBoxes } from './FloatingBoxes.ts';

const VIEW_CLASSES = { dayView: 'calDragDayView', weekView: 'calDragWeekView', monthView: 'calDragMonthView' };

/**
 * One drag of an event, from its first move to the drop. The occurrence's boxes are hidden and copies follow the pointer
 * in steps. It belongs to the panel, not to the pressed box, because a redraw may replace that box meanwhile.
 */
export abstract class EventDrag extends Source {
  protected readonly panel: RangeViewPanel;
  protected readonly record: Occurrence;
  /** The pressed part, as it was at the press. */
  protected readonly part: EventPart;
  /** How the hint beside the pointer writes the new times; without one there is no hint. */
  protected abstract readonly hintFormat: DateFormat | undefined;

  readonly #box: EventBox;
  readonly #copies = this.own(new FloatingBoxes());
  #pointer: PointerEvent | undefined;
  #shown: DateRange | undefined;

  constructor(box: EventBox) {
    super();
    this.#box = box;
    this.panel = box.t_panel;
    this.record = box.t_record;
    this.part = box.part;
  }

  startDrag(): void {
    const { panel, record } = this;
    panel.own(this);
    this.#box.t_select();
    panel.t_isEventDragging = true;
    panel.t_setDisplayed(record, false);
    this.listen(panel, 'eventsdrawn', () => this.#onRedraw());
    this.listen(panel, 'deactivate', () => this.endDrag(undefined));
    this.listen(panel.view.scroller, 'scroll', () => this.followAgain());
  }

  onDrag(pointer: PointerEvent): void {
    if (this.destroyed) return;
    this.#pointer = pointer;
    const { start, end } = this.record;
    const range = this.#isBeforeGrid(pointer) ? { start, end } : this.rangeAt(pointer);
    if (range.start.getTime() === this.#shown?.start.getTime()) return;
    this.#shown = range;
    this.#drawCopies(range);
    this.panel.fire('xtimechanged', range.start, range.end);
    const t_target = this.#copies.first;
    if (!this.hintFormat || !t_target) return;
    const t_title = rangeText(range.start, range.end, this.hintFormat);
    this.panel.fire('showtooltip', pointer, { t_target, t_title, t_quick: true });
  }

  /** Drops the event under the pointer; without one the drag was broken off, and nothing is changed. */
  endDrag(pointer: PointerEvent | undefined): void {
    if (this.destroyed) return;
    const { panel, record } = this;
    const isDropped = pointer !== undefined && !this.#isBeforeGrid(pointer);
    const { start, end } = isDropped ? this.rangeAt(pointer) : record;
    this.destroy();
    panel.fire('hidetooltip');
    panel.t_setDisplayed(record, true);
    panel.t_isEventDragging = false;
    panel.fire('xtimechanged', start, end);
    if (isDropped && panel.ask('beforeddeventupdate', record, start, end)) {
      panel.fire('updateevent', record, { start, end, modification: 'modifyThis' }, true);
    }
  }

  /** The grid has moved under a resting pointer. */
  protected followAgain(): void {
    if (this.#pointer) this.onDrag(this.#pointer);
  }

  /** The times that a drop here would give the event. */
  protected abstract rangeAt(pointer: PointerEvent): DateRange;

  /** The places of the copies for these times. */
  protected abstract partsAt(range: DateRange): EventPart[];

  /** On the list of calendars, above the grid, or beyond: whoever drops an event there doesn't mean another time. */
  #isBeforeGrid({ clientX, clientY }: PointerEvent): boolean {
    const { left, top } = this.panel.el.getBoundingClientRect();
    return clientX < left || clientY < top;
  }

  /** Others may have deleted the event, taken the right to move it, or made it one of another kind. */
  #onRedraw(): void {
    const { record, part } = this;
    const [now] = this.panel.t_getParts(record);
    const isSameKind = part.t_forceAllDayDraw || now?.t_container === part.t_container;
    if (!now || !isSameKind || now.t_isPartlyHidden || !record.t_isDraggable()) {
      this.endDrag(undefined);
      return;
    }
    this.#shown = undefined;
    this.followAgain();
  }

  #drawCopies(range: DateRange): void {
    const { record } = this;
    this.#copies.show(this.partsAt(range), (element, part) => {
      const kind = isBar(record, part) ? 'calDragAllDay' : '';
      element.className = `calEventEdited calDragElement ${stateClasses(record, part)} ${kind} ${VIEW_CLASSES[this.panel.t_id]}`;
      element.style.cssText = placeStyle(part.t_boxModel) + eventColorStyle(record, part, true);
      render(eventMarkup(record, part, true), element);
    });
  }
}
