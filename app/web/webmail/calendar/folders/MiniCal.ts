import { DatePicker } from '../../../ui/dates/DatePicker.ts';
import type { HighlightDays } from '../days.ts';
import { highlightClasses } from './highlightClasses.ts';

/** One month to go to a day with, which also marks the days that the calendar shows. */
export class MiniCal extends DatePicker {
  static override readonly alias: string = 't_minical';

  #highlight: HighlightDays | undefined;

  constructor() {
    super({
      cls: 'miniCal',
      minDate: new Date(1601, 0, 2),
      maxDate: new Date(9999, 11, 31),
      dateCls: (date, index) => (this.#highlight ? highlightClasses(this.#highlight, date, index).join(' ') : ''),
    });
  }

  t_setHighlight(firstDay: Date, dayCount: number): void {
    this.#highlight = { firstDay, dayCount };
    this.requestUpdate();
  }
}

declare global {
  interface ComponentAliases {
    t_minical: MiniCal;
  }
}
