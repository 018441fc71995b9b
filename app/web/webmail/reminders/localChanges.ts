import type { Change } from '../api/feed/Change.ts';
import { getFolders } from '../common/folders/data/startFolders.ts';
import { ReminderModel } from './ReminderModel.ts';
import type { Reminders } from './Reminders.ts';

/** The data of a task or an occurrence in a local change notice. */
interface ItemData {
  id?: string;
  eventId?: string;
  summary?: string;
  location?: string;
  start?: Date;
  end?: Date;
  due?: Date;
  done?: number;
  isAllDay?: boolean;
  isRecurrent?: boolean;
  isException?: boolean;
  reminder?: { isSet?: boolean; type?: string; date?: unknown; minutesBeforeStart?: number };
}

/**
 * Applies the user's own writes of tasks and events to the reminders: the server sends no change notice of these to the
 * window that made them. If a notice has too little data, the store is marked obsolete.
 */
export function applyLocalChanges(store: Reminders, changes: readonly Change[], now: Date): void {
  // of a series the earliest reminder is used
  const byBaseId = new Map(store.records.toReversed().map((reminder) => [reminder.get('baseId'), reminder]));
  for (const change of changes) {
    const data: ItemData = change.data ?? {};
    const isTask = change.itemType === 'itTask';
    const baseId = isTask ? change.itemId : data.eventId;
    const itemId = (isTask ? undefined : data.id) ?? change.itemId ?? '';
    const known = store.getById(itemId) ?? byBaseId.get(baseId ?? '');
    const isSame = known?.id === itemId;

    if (change.type === 'chtMoved')
      store.setObsolete(); // it has a new id
    else if (change.type === 'chtDeleted') drop(store, known, isSame, data);
    else if ((change.type !== 'chtCreated' && change.type !== 'chtModified') || !change.data) continue;
    else if (data.reminder?.isSet !== true || data.done === 100) drop(store, known, isSame, data);
    else put(store, known, { ...change, itemId }, baseId ?? itemId, now);
  }
  store.sort();
}

/** The item is gone, or no longer has a reminder. Only the server knows the next reminder of a series. */
function drop(store: Reminders, known: ReminderModel | undefined, isSame: boolean, data: ItemData): void {
  if (!known) return;
  if (isSame) store.remove(known);
  if (data.isRecurrent) store.setObsolete();
}

function put(store: Reminders, known: ReminderModel | undefined, change: Change, baseId: string, now: Date): void {
  const { itemId, itemType: type, parentId = '' } = change;
  const data: ItemData = change.data ?? {};
  const folder = getFolders().getById(parentId);
  if (folder?.t_isPlacePublic()) return;
  const reminderTime = reminderTimeOf(data);
  const isForeign = folder !== undefined && !folder.isPlaceMailbox();
  const isOfSeries = data.isRecurrent || (known && known.id !== itemId);
  // a reminder that would be due at once may have been dismissed or put off, which the item's data don't show
  if (!store.isInitialized || !reminderTime || reminderTime <= now || isForeign || isOfSeries) store.setObsolete();
  else if (!store.covers(reminderTime)) store.remove(known ?? []);
  else {
    const { summary = '', location = '', isAllDay = false, start, end, due } = data;
    const values = { type, baseId, reminderTime, summary, location, isAllDay, start, end, due };
    if (known) known.set(values);
    else store.add(new ReminderModel({ itemId, ...values }));
  }
}

function reminderTimeOf({ reminder = {}, start }: ItemData): Date | undefined {
  const { type, date, minutesBeforeStart = 0 } = reminder;
  if (type === 'ReminderRelative') return start && new Date(start.getTime() - minutesBeforeStart * 60_000);
  return date instanceof Date ? date : undefined;
}
