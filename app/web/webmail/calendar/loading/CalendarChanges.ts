import { Source } from '../../../ui/Source.ts';
import { changeDistributor } from '../../api/api.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import type { Change } from '../../api/feed/Change.ts';
import { reloadReminders } from '../../reminders/public.ts';
import type { CalendarContext } from '../context.ts';
import { calendarHooks } from '../data/hooks.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { AcceptedWrite } from '../data/storeTypes.ts';
import type { RangeLoader } from './RangeLoader.ts';

const LISTENER = 'calendarlistener';

/**
 * Keeps the store in step with the server: reads again what a change notice or an own write may have changed, and
 * announces own writes to the rest of the client. Notices name events, not occurrences, so whole calendars are reloaded.
 */
export class CalendarChanges extends Source {
  readonly #context: CalendarContext;
  readonly #loader: RangeLoader;

  constructor(context: CalendarContext, loader: RangeLoader) {
    super();
    this.#context = context;
    this.#loader = loader;
    this.own(
      changeDistributor.setListener({
        id: LISTENER,
        isFolder: false,
        itemTypes: ['itCalendar'],
        onChanges: (changes, isLocal) => this.#onChanges(changes, isLocal),
      }),
    );
    this.own(
      changeDistributor.setStateListener({
        id: LISTENER,
        changeTypes: ['changesMissed'],
        onChange: () => void loader.reload(),
      }),
    );
    this.listen(context.store, 'saved', (write) => void this.#afterWrite(write));
    // what has changed one occurrence, such as the answer to an invitation, has changed its series
    this.listen(context.store, 'idloaded', (records) => {
      if (records.some((record) => record.get('rule').isSet)) void loader.reload();
    });
  }

  #onChanges(changes: readonly Change[], isLocal: boolean): void {
    const concerned = changes.flatMap((change) => (isLocal ? concernedByOwn(change) : this.#concernedBy(change)));
    const shown = new Set(concerned.filter((id) => id === undefined || this.#context.calendars.isChecked(id)));
    if (shown.size > 0) void this.#loader.reload(shown.size === 1 ? [...shown][0] : undefined);
  }

  /** The calendars to reload; `undefined` means all. */
  #concernedBy({ type, itemId, parentId, origParentId }: Change): (string | undefined)[] {
    const { store } = this.#context;
    if (type === 'chtDeleted') {
      // a read that is in flight may still bring the event
      const isHeld = store.isLoading() || store.allRecords.some((record) => record.get('eventId') === itemId);
      if (!isHeld) return [];
    }
    return type === 'chtMoved' && origParentId ? [parentId, origParentId] : [parentId];
  }

  async #afterWrite(write: AcceptedWrite): Promise<void> {
    const { action, record } = write;
    if (action === 'create') await this.#afterCreate(record);
    else if (action === 'update') await this.#afterUpdate(write);
    else {
      const eventId = record.get('eventId');
      if (eventId)
        changeDistributor.fireChangeItemsDeleted([eventId], [{ ...record.getData(), modification: write.scope }]);
      calendarHooks.removeNotification?.(record, write.scope);
    }
  }

  async #afterCreate(record: Occurrence): Promise<void> {
    const isSeries = record.get('rule').isSet;
    if (isSeries || !record.hasOwnId()) await this.#loader.reload(record.folderId);
    if (!isSeries && record.hasOwnId()) this.#announce('chtCreated', record);
    else if (record.get('reminder').isSet) await reloadReminders();
  }

  async #afterUpdate({ record, scope, hasNewId }: AcceptedWrite): Promise<void> {
    const { store } = this.#context;
    if (scope !== 'modifyThis' || hasNewId) {
      const isMoved = scope === 'modifyThis' && !record.get('isRecurrent');
      await this.#loader.reload(isMoved || scope === 'modifyAllFollowing' ? record.folderId : undefined);
      // reminders are known by the ids of their occurrences, and a notice names one only
      await reloadReminders();
      return;
    }
    // the server completes these: replies are reset, rooms answer
    const isCompleted = record.get('isException') || record.get('attendees').length > 1;
    if (isCompleted && store.has(record)) await store.refresh([record.id], record, [ErrorCodeNoSuchEntity]);
    this.#announce('chtModified', record);
  }

  #announce(type: 'chtCreated' | 'chtModified', record: Occurrence): void {
    if (!this.#context.store.has(record)) return;
    changeDistributor.fireChangeItemsByPattern([record.id], type, [
      { ...record.getData(), modification: 'modifyThis' },
    ]);
  }
}

/** The store holds a single written occurrence already; the others of a series have to be read. */
function concernedByOwn({ data }: Change): (string | undefined)[] {
  if (!data) return [undefined];
  if (!data.isRecurrent || data.modification === 'modifyThis') return [];
  return [typeof data.folderId === 'string' ? data.folderId : undefined];
}
