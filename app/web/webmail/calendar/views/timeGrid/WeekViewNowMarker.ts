import { Component } from '../../../../ui/Component.ts';
import { tips } from '../../../../ui/floating/Tip.ts';
import { getCurrentDate } from '../../../frame/start/clock.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { tr } from '../../../locale/translate.ts';
import { timeOfDay, topOf } from '../gridTime.ts';
import { columnsWide } from '../parts.ts';

/** The line through today's column at the present time. */
export class WeekViewNowMarker extends Component {
  static override readonly alias: string = 't_nowmarker';
  static override readonly cls: string = 'calNowMarkerToday';

  /** The hour in which the line lies; undefined while today isn't shown. */
  hour: number | undefined;

  readonly #refresh = this.timer(() => this.t_setNowMarkerStyle());
  readonly #onHourChange: () => void;

  constructor(onHourChange: () => void) {
    super({ hidden: true });
    this.#onHourChange = onHourChange;
    tips(this, {
      delegate: `.${WeekViewNowMarker.cls}`,
      // not while time is being marked from here: the new event shows its own times
      text: (line) =>
        line.matches(':active')
          ? undefined
          : tr("It's %1.", 'calendar', {
              t_args: [formatDate(getCurrentDate(), 'time')],
              t_comment: '%1 is the time of day',
            }),
    });
    // timers don't run while the machine sleeps
    this.listen(document, 'visibilitychange', () => this.t_setNowMarkerStyle());
  }

  /** `column` is -1 when today isn't among the days. */
  t_handleMarker(column: number, dayColumns: number): void {
    this.setVisible(column >= 0);
    this.el.style.left = columnsWide(column, dayColumns);
    this.el.style.width = columnsWide(1, dayColumns);
    this.t_setNowMarkerStyle();
  }

  /** Moves the line to the present time, and again a second after each full minute. */
  t_setNowMarkerStyle(): void {
    const now = getCurrentDate();
    if (this.hidden) this.#refresh.cancel();
    else {
      this.el.style.top = `${Math.max(Math.ceil(topOf(timeOfDay(now))) - 1, 0)}px`;
      this.#refresh.restart((61 - now.getSeconds()) * 1000);
    }
    const hour = this.hidden ? undefined : now.getHours();
    if (hour === this.hour) return;
    this.hour = hour;
    this.#onHourChange();
  }
}

declare global {
  interface ComponentAliases {
    t_nowmarker: WeekViewNowMarker;
  }
}
