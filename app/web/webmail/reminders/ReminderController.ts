// Reminders: the next hour's alarms, checked once a minute by the server's clock. They follow the local change notices
// of tasks and events; a write that raises none calls `reloadReminders()`.

import { Controller } from '../../ui/Controller.ts';
import { queryAll } from '../../ui/query.ts';
import { changeDistributor } from '../api/api.ts';
import type { Change } from '../api/feed/Change.ts';
import { locations } from '../frame/application/Locations.ts';
import type { LaunchedController } from '../frame/application/ModuleDefinition.ts';
import { getServerDate } from '../frame/start/clock.ts';
import { applyLocalChanges } from './localChanges.ts';
import type { ReminderModel } from './ReminderModel.ts';
import { ReminderNotifier } from './ReminderNotifier.ts';
import { getReminders } from './Reminders.ts';

const LISTENER = 'reminderstore_eventlistener';
/** The user gets a first look at the client before anything pops up. */
const FIRST_CHECK_DELAY = 15_000;
const CHECK_PERIOD = 60_000;

/** Checks the reminders once a minute, feeds the bell and the notifications, and carries out what the pop-up asks for. */
export class ReminderController extends Controller implements LaunchedController {
  readonly #store;
  readonly #notifier = new ReminderNotifier(goToItem);

  constructor(store = getReminders()) {
    super();
    this.#store = store;
  }

  init(): void {
    const store = this.#store;
    const dismiss = (reminders: readonly ReminderModel[]) => void store.dismiss(reminders.map(({ id }) => id));
    this.control({
      reminderpopup: {
        gotoitem: goToItem,
        dismiss: (reminder) => dismiss([reminder]),
        dismissall: dismiss,
        dismissallmissed: dismiss,
        remindagain: (itemId, nextTime) => void store.remindAgain(itemId, nextTime),
      },
      settings_reminders: {
        reminderstatechanged: (isEnabled) => {
          for (const bell of queryAll('reminderinfo')) bell.setVisible(isEnabled);
        },
      },
      // a bell that is switched on doesn't wait for the next check
      reminderinfo: { show: () => this.#count() },
    });
  }

  onLaunch(): void {
    const store = this.#store;
    this.listen(store, 'currentloaded', (current) => {
      const value = { count: current.length, remindedEventsIds: current.map(({ id }) => id) };
      for (const bell of queryAll('reminderinfo')) if (!bell.hidden) bell.setValue(value);
      this.#notifier.follow(current);
    });
    this.own(
      changeDistributor.setListener({
        id: LISTENER,
        itemTypes: ['itCalendar', 'itTask'],
        onChanges: (changes, isLocal) => this.#onChanges(changes, isLocal),
      }),
    );
    this.own(
      changeDistributor.setStateListener({
        id: LISTENER,
        changeTypes: ['changesMissed'],
        onChange: () => {
          store.setObsolete();
          if (store.isInitialized) store.loadCurrent();
        },
      }),
    );
    this.after(FIRST_CHECK_DELAY, () => {
      store.loadCurrent();
      this.every(CHECK_PERIOD, () => store.loadCurrent());
    });
  }

  #count(): void {
    for (const bell of queryAll('reminderinfo')) if (!bell.hidden) bell.setCount(this.#store.getEvents().length);
  }

  #onChanges(changes: readonly Change[], isLocal: boolean): void {
    const store = this.#store;
    const own = changes.filter(({ itemType }) => itemType === 'itCalendar' || itemType === 'itTask');
    if (!isLocal) {
      // of others' changes only the notices of their folders are sure to come; the next check reloads
      if (own.some(({ isFolder }) => isFolder)) store.setObsolete();
      return;
    }
    const items = own.filter(({ isFolder }) => !isFolder);
    if (items.length === 0) return;
    applyLocalChanges(store, items, getServerDate());
    // before the first check there is nothing to put right
    if (!store.isInitialized) return;
    if (store.isObsolete()) store.showCurrent();
    store.loadCurrent();
  }
}

function goToItem(reminder: ReminderModel): void {
  if (reminder.t_isTypeTask()) locations.goToTask(reminder.id);
  else locations.goToEvent(reminder.id);
}
