import { environment } from '../../../../ui/environment.ts';
import type { TooltipRequest } from '../../../../ui/floating/Tooltip.ts';
import { html, nothing, render } from '../../../../ui/render.ts';
import { type Question, Source, type SourceEvents } from '../../../../ui/Source.ts';
import { narrow } from '../../../frame/shell/narrow/narrow.ts';
import { isContextMenuButton } from '../../../frame/utils/input.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import type { Occurrence } from '../../data/Occurrence.ts';
import type { ResizeStart } from '../drag/EventBoxProxy.ts';
import { trackEventDrag } from '../drag/trackEventDrag.ts';
import { timeOfDay, WeekViewConsts } from '../gridTime.ts';
import type { EventPart } from '../parts.ts';
import type { RangeViewPanel } from '../RangeViewPanel.ts';
import {
  classes,
  colorsOf,
  eventColorStyle,
  eventMarkup,
  hasDot,
  hasEnded,
  isBar,
  placeStyle,
  shownTexts,
  stateClasses,
  stateTexts,
  travelText,
} from './boxMarkup.ts';
import { flash } from './flash.ts';
import { timeText, tooltipContent } from './tooltipRequest.ts';

export interface EventBoxEvents extends SourceEvents {
  select: [record: Occurrence, box: EventBox];
  dblclick: [event: MouseEvent, record: Occurrence];
  /** A press anywhere on the box. */
  mousedown: [record: Occurrence];
  /** The menu is wanted, by pointer, key or a held finger. The box is selected by then. */
  contextmenu: [event: MouseEvent, record: Occurrence];
  showtooltip: [event: MouseEvent | undefined, request: TooltipRequest];
  hidetooltip: [];
  /** Whether a click on the summary may rename the event. */
  beforesummaryclick: Question<[record: Occurrence]>;
  summaryclick: [summary: HTMLElement, width: number];
  summarydblclick: [];
  draggingenabled: Question<[]>;
  /** The user has tried to drag an event without the right to. */
  eventaccessreadonly: [box: EventBox];
  eventaccessinvitee: [box: EventBox];
  resizestart: [start: ResizeStart, box: EventBox];
}

const RESIZERS = html`<div class="calEventResizer top"></div><div class="calEventResizer bottom"></div>`;

/** The drawn box of one part of an occurrence. It changes nothing itself: all that the user wants is raised as an event. */
export class EventBox extends Source {
  static readonly alias: string = 't_caleventbox';
  declare readonly events: EventBoxEvents;

  readonly t_eventEl = document.createElement('div');
  readonly t_panel: RangeViewPanel;
  t_record: Occurrence;
  part: EventPart;

  #isSelected = false;
  #isEdited = false;
  #isDisplayed = true;
  /** The focus that follows a press doesn't select: the click does, or the first click on a summary would rename it. */
  #isPressed = false;
  #isTouched = false;
  #style = '';
  #flash: Animation | undefined;

  constructor(record: Occurrence, panel: RangeViewPanel, part: EventPart) {
    super();
    this.t_record = record;
    this.t_panel = panel;
    this.part = part;
    const element = this.t_eventEl;
    element.tabIndex = 0;
    element.role = 'button';
    // a grid makes hundreds of boxes at a time, and these listeners end with the element
    element.addEventListener('pointerenter', (event) => this.#onEnter(event));
    element.addEventListener('pointerdown', (event) => this.#onPress(event));
    element.addEventListener('mousedown', () => (this.#isPressed = true));
    element.addEventListener('blur', () => (this.#isPressed = false));
    element.addEventListener('focus', (event) => this.#onFocus(event));
    element.addEventListener('click', (event) => this.#onClick(event));
    element.addEventListener('dblclick', (event) => this.#onDoubleClick(event));
    element.addEventListener('contextmenu', (event) => this.#onContextMenu(event));
    this.t_update(record, part);
    panel.own(this);
  }

  /** Selected, edited or hidden for a drag: such a box can't be given another occurrence. */
  get isMarked(): boolean {
    return this.#isSelected || this.#isEdited || !this.#isDisplayed;
  }

  /** Shows the occurrence as it is now, at the place of this part. */
  t_update(record: Occurrence, part: EventPart): void {
    if (record !== this.t_record) this.#endTooltip();
    this.t_record = record;
    this.part = part;
    this.#flash?.cancel();
    this.#flash = undefined;
    const element = this.t_eventEl;
    render([eventMarkup(record, part), this.#isResizable() ? RESIZERS : nothing], element);
    // bars of whole and several days have it in their times
    const day = record.isAllDay || part.t_isMultiDay ? [] : [formatDate(record.start, 'dayHeader')];
    const name = [...shownTexts(record, part), timeText(record, part), ...day, ...stateTexts(record)].join(', ');
    if (element.ariaLabel !== name) element.ariaLabel = name;
    this.#paint();
    if (element.parentNode !== part.t_container) part.t_container.append(element);
    if (hovered?.deref() === this) this.#showTooltip(); // others may have moved the event while the pointer rests on it
  }

  t_select(): void {
    if (this.#isSelected) return;
    this.#isSelected = true;
    this.#paint();
    this.fire('select', this.t_record, this);
  }

  t_unselect(): void {
    if (!this.#isSelected) return;
    this.#isSelected = false;
    this.#paint();
  }

  setDisplayed(isDisplayed: boolean): void {
    this.#isDisplayed = isDisplayed;
    this.#paint();
  }

  /** Dims the box while its occurrence is open in the editor. */
  t_addOpacityCls(): void {
    this.#isEdited = true;
    this.#paint();
  }

  t_removeOpacityCls(): void {
    this.#isEdited = false;
    this.#paint();
  }

  t_getSummaryEl(): HTMLElement {
    return this.t_eventEl.querySelector<HTMLElement>('.calEventPropertiesSummary') ?? this.t_eventEl;
  }

  /** The room for the summary, in pixels. */
  t_getEventWrapperWidth(): number {
    return this.t_getSummaryEl().parentElement?.offsetWidth ?? 0;
  }

  /** Flashes the box; false when it is no longer in the page. */
  highlightEvent(): boolean {
    if (!this.t_eventEl.isConnected) return false;
    this.#flash?.cancel();
    this.#flash = flash(this.t_eventEl, colorsOf(this.part), this.#isSelected);
    return true;
  }

  override destroy(): void {
    this.#endTooltip();
    super.destroy();
    this.t_eventEl.remove();
  }

  #endTooltip(): void {
    if (hovered?.deref() !== this) return;
    hovered = undefined;
    this.fire('hidetooltip');
  }

  #paint(): void {
    const { t_eventEl: element, t_record: record, part } = this;
    const className = `calEvent ${stateClasses(record, part)} ${classes({
      [isBar(record, part) ? 'calAllDay' : 'calPartDay']: true,
      inMonthView: hasDot(part),
      calSeveralDays: part.t_countOfVisibleDays > 1 || !part.t_isStartVisible || !part.t_isEndVisible,
      ended: environment.look === 'newer' && hasEnded(record),
      calSelectedEvent: this.#isSelected,
      calEventEdited: this.#isEdited,
      calEventHidden: !this.#isDisplayed,
    })}`;
    if (element.className !== className) element.className = className;
    const style = placeStyle(part.t_boxModel) + eventColorStyle(record, part, this.#isSelected);
    if (style !== this.#style) element.style.cssText = style;
    this.#style = style;
  }

  #isResizable(): boolean {
    const record = this.t_record;
    return !isBar(record, this.part) && record.t_isCreator() && !record.isInPublishedFolder() && !record.t_isReadOnly();
  }

  /** The search gives the focus back to the event that had it before, but the keys are meant for the hit by then. */
  #onFocus({ relatedTarget }: FocusEvent): void {
    if (this.#isPressed) return;
    const { t_panel: panel } = this;
    const [selected] = panel.getSelectionModel().getSelection();
    const isFromSearch = relatedTarget instanceof Element && relatedTarget.closest('[role="search"]') !== null;
    if (!isFromSearch || !selected || selected === this.t_record) this.t_select();
    else {
      const box = panel.t_getParts(selected).find(({ t_eventBox }) => t_eventBox)?.t_eventBox;
      (box?.t_eventEl ?? panel.view.scroller).focus({ preventScroll: true });
    }
  }

  #onEnter(event: PointerEvent): void {
    if (event.buttons !== 0 || event.pointerType === 'touch' || this.t_panel.t_isEventDragging) return;
    hovered = new WeakRef(this);
    this.#showTooltip(event);
  }

  #showTooltip(event?: PointerEvent): void {
    const { t_panel: panel, t_record: record, part } = this;
    this.fire('showtooltip', event, {
      ...tooltipContent(record, part),
      t_target: this.t_eventEl,
      ...(isBar(record, part) ? { t_position: 'bottom' } : { t_position: 'right', t_constrain: panel.view.scroller }),
    });
  }

  #onPress(press: PointerEvent): void {
    this.fire('hidetooltip');
    this.fire('mousedown', this.t_record);
    this.#isTouched = press.pointerType === 'touch'; // not every browser tells it with the click
    // a finger that moves scrolls the grid
    if (isContextMenuButton(press) || press.pointerType === 'touch') return;
    const resizer = within(press, '.calEventResizer');
    if (!resizer) {
      trackEventDrag(press, this);
      return;
    }
    this.t_select();
    this.t_panel.t_trackResize(press, () =>
      this.fire('resizestart', this.#resizeStart(press, resizer.classList.contains('bottom')), this),
    );
  }

  #resizeStart(press: PointerEvent, isBottom: boolean): ResizeStart {
    const { t_record: record, part } = this;
    const { colorSelectedBkg, colorSelectedText } = colorsOf(part);
    const from = timeOfDay(record.start);
    return {
      t_isResizer: true,
      t_isAllDay: false,
      t_extEvent: press,
      t_start: new Date(record.start),
      t_end: new Date(record.end),
      t_swapTime: isBottom ? from : from + record.t_getLength() - WeekViewConsts.t_granularity,
      t_summary: record.shownSummary,
      t_location: record.shownLocation,
      t_travelHeight: part.t_boxModel.t_travelHeight,
      travelTime: travelText(record),
      boxColor: colorSelectedBkg,
      textColor: colorSelectedText,
    };
  }

  #onClick(event: MouseEvent): void {
    if (narrow.isOn || this.#isTouched) {
      // a tap opens, as in the lists
      this.t_select();
      this.fire('dblclick', event, this.t_record);
      return;
    }
    const summary = within(event, '.calEventPropertiesSummary');
    // before the box is selected, which is what the answer depends on
    if (summary && this.ask('beforesummaryclick', this.t_record)) {
      this.fire('summaryclick', summary, this.t_getEventWrapperWidth());
    }
    this.t_select();
  }

  #onDoubleClick(event: MouseEvent): void {
    event.stopPropagation();
    this.fire('summarydblclick');
    this.fire('dblclick', event, this.t_record);
  }

  #onContextMenu(event: MouseEvent): void {
    event.preventDefault();
    event.stopPropagation();
    this.fire('hidetooltip');
    this.t_select();
    this.fire('contextmenu', event, this.t_record);
  }
}

/** The box that has last asked for the tooltip, which must not outlast it. */
let hovered: WeakRef<EventBox> | undefined;

function within({ target }: Event, selector: string): HTMLElement | null {
  return target instanceof Element ? target.closest<HTMLElement>(selector) : null;
}

declare global {
  interface ComponentAliases {
    t_caleventbox: EventBox;
  }
}
