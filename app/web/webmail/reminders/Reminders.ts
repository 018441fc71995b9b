import { addDays } from '../../ui/dates/days.ts';
import { changeUnasked } from '../../ui/unasked.ts';
import { Alarms, attempt } from '../api/api.ts';
import { ErrorCodeNoSuchEntity } from '../api/catalogue/consts.ts';
import { ListStore } from '../frame/data/ListStore.ts';
import type { ListEvents } from '../frame/data/storeTypes.ts';
import { AppActions } from '../frame/start/AppActions.ts';
import { appInterface } from '../frame/start/AppInterface.ts';
import { getServerDate } from '../frame/start/clock.ts';
import { formatDate } from '../locale/formatDate.ts';
import { ReminderModel } from './ReminderModel.ts';
import { splitReminders } from './splitReminders.ts';

export interface RemindersEvents extends ListEvents<ReminderModel> {
  /** The reminders that are due, in display order; also when nothing has changed. */
  currentloaded: [current: readonly ReminderModel[], now: Date];
}

const DAYS_BACK = 60;
const AHEAD = 60 * 60_000;
/** A reminder whose item is gone needs no dismissal. */
const GONE = { quiet: [ErrorCodeNoSuchEntity] };

/**
 * A cache of the server's reminders from 60 days back to an hour ahead. `loadCurrent` picks the due ones from it, and
 * asks the server only when that hour has passed or the cache is obsolete.
 */
export class Reminders extends ListStore<ReminderModel> {
  declare readonly events: RemindersEvents;

  /** A load has succeeded. */
  isInitialized = false;
  /** The last load has failed. */
  hasFailed = false;

  #isObsolete = true;
  #window: { since: Date; until: Date } | undefined;
  #current: readonly ReminderModel[] = [];
  #isLoading = false;
  /** Writes in flight. No load starts meanwhile, since it might undo their optimistic updates. */
  #writes = 0;
  /** The records were changed here while a load was in flight, so its answer is outdated. */
  #isCrossed = false;

  constructor() {
    super({ model: ReminderModel, sorters: [{ property: 'start' }] });
    this.on('update', (_, reminder, __, names) => {
      if (names.includes('reminderTime')) appInterface.dispatch(AppActions.reminderDissmised(reminder.id));
    });
    this.on('remove', (_, reminders) => {
      for (const { id } of reminders) appInterface.dispatch(AppActions.reminderClosed(id));
    });
    for (const name of ['add', 'update', 'remove'] as const) this.on(name, () => (this.#isCrossed = true));
  }

  /** The reminders that were due at the last check, in display order. */
  getEvents(): ReminderModel[] {
    return [...this.#current];
  }

  isObsolete(): boolean {
    return this.#isObsolete;
  }

  setObsolete(): void {
    this.#isObsolete = true;
  }

  /** Whether the cache covers this moment; false before the first load. */
  covers(time: Date): boolean {
    return this.#window !== undefined && time >= this.#window.since && time <= this.#window.until;
  }

  /** Ends with `currentloaded`, after a reload if one is needed. */
  loadCurrent(): void {
    const now = getServerDate();
    const needsLoad = this.#isObsolete || !this.#window || this.#window.until <= now;
    if (needsLoad && !this.#isLoading && this.#writes === 0) void this.#load(now);
    else if (this.isInitialized) changeUnasked(() => this.showCurrent());
  }

  /** Picks the due reminders from the cache as it is. */
  showCurrent(): void {
    const now = getServerDate();
    const due = this.records.filter((reminder) => Number(reminder.get('reminderTime')) <= now.getTime());
    this.#current = splitReminders(due, now);
    this.fire('currentloaded', this.getEvents(), now);
  }

  async dismiss(itemIds: readonly string[]): Promise<void> {
    if (itemIds.length === 0) return;
    this.remove(itemIds.flatMap((id) => this.getById(id) ?? []));
    await this.#write(Alarms.dismiss({ itemIds: [...itemIds] }, GONE));
  }

  async remindAgain(itemId: string, nextTime: Date): Promise<void> {
    const reminder = this.getById(itemId);
    if (reminder && this.covers(nextTime)) reminder.set({ reminderTime: nextTime });
    else if (reminder) this.remove(reminder);
    await this.#write(Alarms.set({ itemIds: [itemId], nextTime: formatDate(nextTime, 'iso') }, GONE));
  }

  /** Shows an optimistic update; after a failure the reminders are as the server has them. */
  async #write(call: Promise<{ result: unknown }>): Promise<void> {
    this.#writes++;
    this.showCurrent();
    const { ok } = await attempt(call);
    this.#writes--;
    if (!ok) this.setObsolete();
    this.loadCurrent();
  }

  async #load(now: Date): Promise<void> {
    const window = { since: addDays(now, -DAYS_BACK), until: new Date(now.getTime() + AHEAD) };
    this.#isLoading = true;
    this.#isObsolete = false;
    this.#isCrossed = false;
    const params = { since: formatDate(window.since, 'iso'), until: formatDate(window.until, 'iso') };
    // the error is shown once, not at every check
    const { ok, result } = await attempt(Alarms.get(params, { quiet: this.hasFailed }));
    if (this.destroyed) return;
    this.#isLoading = false;
    this.hasFailed = !ok;
    if (ok && !this.#isCrossed) {
      this.#window = window;
      this.isInitialized = true;
      this.loadData(result.list);
    } else this.setObsolete();
    changeUnasked(() => this.showCurrent());
    // after a failure the next check asks again
    if (ok && this.#isObsolete) this.loadCurrent();
  }
}

let reminders: Reminders | undefined;

/** The reminders of the main window. */
export function getReminders(): Reminders {
  if (!reminders || reminders.destroyed) reminders = new Reminders();
  return reminders;
}
