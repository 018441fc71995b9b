import { Component, type ComponentEvents } from '../../../ui/Component.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { DayEntry, HighlightDays } from '../days.ts';
import type { CalendarColors, CalendarNames } from '../folders/CalendarFolders.ts';

export interface ViewPanelEvents extends ComponentEvents {
  /** Raised at the end of every `t_setDays`; the toolbar's caption follows it. */
  dayschanged: [days: readonly DayEntry[]];
  /** The list container passes these on to the module's key handling. */
  keydown: [event: KeyboardEvent, code: number];
  keyup: [event: KeyboardEvent, code: number];
}

/** What only the agenda needs of a change of the days. */
export interface DayChange {
  baseDay: Date;
  isFromScroller: boolean;
}

/**
 * What the calendar module needs of the panel that shows the days: the day, week or month grid, or the agenda. Its item
 * id is its view type. It gets `activate` and `deactivate` from its container.
 */
export abstract class BaseViewPanel extends Component {
  static override readonly alias: string = 'calbaseviewpanel';
  declare readonly events: ViewPanelEvents;

  #days: readonly DayEntry[] = [];

  /** Empty until the first `t_setDays`. */
  t_getDays(): readonly DayEntry[] {
    return this.#days;
  }

  /** Also called with the same dates when the day changes at midnight, so that the marks of today move. */
  t_setDays(days: readonly DayEntry[], change?: DayChange): void {
    this.#days = days;
    this.showDays(days, change);
    this.fire('dayschanged', days);
  }

  /** By calendar id. */
  setFolderColors(_colors: ReadonlyMap<string, CalendarColors>): void {}

  setFolderNames(_names: ReadonlyMap<string, CalendarNames>): void {}

  /** One step up (-1) or down (1); without a direction it restores the scroll position. */
  t_doScroll(_direction?: -1 | 1): void {}

  t_doScrollToTime(_time: Date): void {}

  /** Redraws the events of the shown days. With a range that was loaded, `beforehandleevents` may refuse. */
  t_handleEvents(_start?: Date, _end?: Date): void {}

  /** Dims the boxes of the occurrence that is being edited. */
  t_addOpacity(_record: Occurrence): void {}

  t_removeOpacity(_record: Occurrence): void {}

  /** Only the agenda selects more than one occurrence. */
  selectAll(): void {}

  /** The days in sight, where they differ from the displayed days. */
  getHighlightDays(): Partial<HighlightDays> {
    return {};
  }

  /** Draws the grid of these days; the events follow by `t_handleEvents`. */
  protected abstract showDays(days: readonly DayEntry[], change: DayChange | undefined): void;
}

declare global {
  interface ComponentAliases {
    calbaseviewpanel: BaseViewPanel;
  }
}
