import { Component } from '../../../ui/Component.ts';
import { addDays } from '../../../ui/dates/days.ts';
import { trackDrag } from '../../../ui/drag/trackDrag.ts';
import { isContextMenuButton } from '../../frame/utils/input.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { DayEntry } from '../days.ts';
import { DrawnBoxes } from './DrawnBoxes.ts';
import { clamp } from './gridTime.ts';
import type { RangeStart, RangeUpdate } from './panelEvents.ts';
import type { Layout } from './parts.ts';
import type { RangeViewPanel } from './RangeViewPanel.ts';

/** A gesture that moves the selection box. */
export interface RangeGesture {
  /** Asked at each move until it answers true: the box is there, and follows from now on. */
  begin(event: PointerEvent): boolean;
  update(event: PointerEvent): RangeUpdate;
}

/**
 * The base of the time grid and the month grid. A grid gives its markup in `template` and the places of the occurrences
 * in `layOut`; the boxes are drawn here. The user's actions are raised as events of the panel.
 */
export abstract class RangeView extends Component {
  static override readonly cls: string = 'calPanel';

  abstract readonly t_dayColumns: number;
  /** Pixels that timed boxes leave free at the right of a day. */
  readonly t_rightSpace: number = 0;
  readonly boxes: DrawnBoxes;
  protected readonly panel: RangeViewPanel;

  #areEventsStale = false;
  #followPointer: (() => void) | undefined;

  constructor(panel: RangeViewPanel) {
    super();
    this.panel = panel;
    this.boxes = new DrawnBoxes(panel);
  }

  /** The containers of the bars, one for each week row; each spans exactly the day columns. */
  abstract get barLayers(): readonly HTMLElement[];

  /** What scrolls; it also holds the focus while no event has it, so it needs a `tabindex`. */
  abstract get scroller(): HTMLElement;

  get days(): readonly DayEntry[] {
    return this.panel.t_getDays();
  }

  /** A range is being marked, or an event resized. */
  get isSelecting(): boolean {
    return this.#followPointer !== undefined;
  }

  /** Lays the occurrences out anew; all calls of one turn become one redraw. */
  t_handleEvents(): void {
    this.#areEventsStale = true;
    this.requestUpdate();
  }

  /** Draws now what `t_handleEvents` has asked for. */
  flush(): void {
    if (this.#areEventsStale) this.update();
  }

  /** The column under this x of the window, or the nearest one. */
  t_getDayIndexFromXMouse(x: number): number {
    const { left, width } = this.barLayers[0].getBoundingClientRect();
    return clamp(Math.floor(((x - left) / width) * this.t_dayColumns), 0, this.t_dayColumns - 1);
  }

  /** The shown day under this point, or the nearest one. */
  dayIndexAt({ clientX }: Pick<MouseEvent, 'clientX' | 'clientY'>): number {
    return this.t_getDayIndexFromXMouse(clientX);
  }

  /** Lets the selection box follow when the grid has moved under a resting pointer. */
  t_updateMouse(): void {
    this.#followPointer?.();
  }

  t_doScroll(_direction?: -1 | 1): void {}

  t_doScrollToTime(_time: Date): void {}

  /** Scrolls just far enough to show the row of this time. */
  reveal(_time: Date): void {}

  /** Follows a press on a resize handle. `begin` is called once the pointer has moved. */
  t_trackResize(_press: PointerEvent, _begin: () => void): void {}

  /** Whether the pointer is on the grid itself, not on a box, a link or a scroll bar. */
  isFreeSpace({ target, offsetX }: MouseEvent): boolean {
    if (!(target instanceof HTMLElement) || target.closest('.calEvent:not(.calEventBoxProxy), button, a')) return false;
    return !(target.scrollHeight > target.clientHeight && offsetX >= target.clientWidth);
  }

  /** Follows a press on free space that may mark a new range; `start` answers once the pointer has moved far enough. */
  trackNewRange(
    press: PointerEvent,
    start: (event: PointerEvent) => RangeStart | undefined,
    update: RangeGesture['update'],
  ): void {
    this.panel.fire('mousedown', press);
    // a finger that moves scrolls the grid
    if (isContextMenuButton(press) || press.pointerType === 'touch') return;
    const begin = (event: PointerEvent) => {
      const range = this.panel.ask('beforeproxybox') ? undefined : start(event);
      if (range) this.panel.fire('proxyboxstart', range);
      return range !== undefined;
    };
    this.trackRange(press, { begin, update });
  }

  trackRange(press: PointerEvent, gesture: RangeGesture): void {
    const follow = (event: PointerEvent) => {
      this.#followPointer = () => this.panel.fire('proxyboxupdate', gesture.update(event));
      this.#followPointer();
    };
    trackDrag(press, {
      threshold: 3,
      endsOnEscape: true,
      start: () => true,
      move: (event) => {
        if (this.isSelecting || gesture.begin(event)) follow(event);
      },
      end: (event) => {
        if (!this.isSelecting) return;
        if (event) follow(event);
        this.#followPointer = undefined;
        this.panel.fire(event ? 'proxyboxend' : 'proxyboxcancel');
      },
    });
  }

  /** The places of the occurrences in the shown days. The template has been drawn before. */
  protected abstract layOut(records: readonly Occurrence[]): Layout;

  protected override draw(): void {
    super.draw();
    const [first] = this.days;
    if (!this.#areEventsStale || !first) return;
    this.#areEventsStale = false;
    const records = this.panel.occurrences.t_getEvents(first.t_date, addDays(first.t_date, this.days.length));
    const layout = this.layOut(records);
    this.panel.fire('boxesset', layout);
    this.boxes.draw(layout);
    this.panel.fire('eventsdrawn', records);
  }
}
