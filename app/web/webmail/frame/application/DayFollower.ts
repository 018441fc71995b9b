import { Controller } from '../../../ui/Controller.ts';
import { queryAll } from '../../../ui/query.ts';
import { getCurrentDate } from '../start/clock.ts';

/** Milliseconds. A timer set for midnight would be late after the machine has slept. */
const DAY_CHECK = 5000;

/** Draws the lists anew when a new day has begun: their rows say "Today" and "Yesterday". */
export class DayFollower extends Controller {
  #today = getCurrentDate().toDateString();

  constructor() {
    super();
    this.every(DAY_CHECK, () => this.#look());
  }

  #look(): void {
    const today = getCurrentDate().toDateString();
    if (today === this.#today) return;
    this.#today = today;
    for (const list of queryAll('dataview, messagelist')) list.refresh();
    for (const preview of queryAll('notespreviewpanel')) preview.requestUpdate();
  }
}
