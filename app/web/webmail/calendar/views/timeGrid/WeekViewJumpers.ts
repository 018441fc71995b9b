import { Component } from '../../../../ui/Component.ts';
import { html } from '../../../../ui/render.ts';
import { tr } from '../../../locale/translate.ts';
import type { RangeViewPanel } from '../RangeViewPanel.ts';
import { type JumperTargets, jumperTargets, type Viewport } from './scrolling.ts';
import type { TimedEvent } from './weekLayout.ts';

export interface JumpersConfig {
  panel: RangeViewPanel;
  jump(target: TimedEvent, isNext: boolean): void;
}

/** Two buttons for each day, which lead to its events above and below the visible hours. */
export class WeekViewJumpers extends Component {
  static override readonly cls: string = 'calJumpers';

  readonly #config: JumpersConfig;
  #eventsByDay: readonly (readonly TimedEvent[])[] = [];
  #targets: readonly JumperTargets[] = [];

  constructor(config: JumpersConfig) {
    super();
    this.#config = config;
  }

  /** Sorted by day once a redraw, so that scrolling only compares numbers. */
  setEvents(events: readonly TimedEvent[], dayColumns: number): void {
    this.#eventsByDay = Array.from({ length: dayColumns }, (_, day) => events.filter((event) => event.day === day));
  }

  t_setPrevNextEventsJumpers(view: Viewport): void {
    const before = this.#targets;
    this.#targets = this.#eventsByDay.map((events) => jumperTargets(events, view));
    const isSame = ({ prev, next }: JumperTargets, day: number) =>
      prev === before[day]?.prev && next === before[day]?.next;
    if (before.length === 0 || !this.#targets.every(isSame)) this.requestUpdate();
  }

  protected override template() {
    return this.#targets.map(
      ({ prev, next }, day) => html`<div>${this.#jumper(day, prev, false)}${this.#jumper(day, next, true)}</div>`,
    );
  }

  // no tab stops: the keyboard reaches the events themselves, and the focus scrolls to them
  #jumper(day: number, target: TimedEvent | undefined, isNext: boolean) {
    const { panel, jump } = this.#config;
    const cls = isNext ? 'calNextEvent' : 'calPrevEvent';
    const lead = isNext ? tr('Next event:', 'calendar') : tr('Preceding event:', 'calendar');
    const text = `${lead} ${target?.record.shownSummary ?? ''}`;
    const explain = (event: PointerEvent) => {
      if (event.target instanceof Element) panel.fire('showtooltip', event, { t_target: event.target, t_html: text });
    };
    const follow = (event: MouseEvent) => {
      event.stopPropagation();
      panel.fire('hidetooltip');
      if (target) jump(target, isNext);
    };
    return html`<button type="button" tabindex="-1" id="${panel.t_id}-${cls}-${day}" class=${cls} aria-label=${text}
      ?hidden=${!target} @pointerenter=${explain} @mousedown=${keepFocus} @click=${follow}><span class="icon ${isNext ? 'arrowDown' : 'arrowUp'}"></span></button>`;
  }
}

/** The button may be gone after its jump, and would take the focus with it. */
function keepFocus(event: MouseEvent): void {
  event.preventDefault();
}
