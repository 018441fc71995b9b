import { Source, type SourceEvents } from '../../../ui/Source.ts';
import { changeUnasked } from '../../../ui/unasked.ts';
import * as api from '../../api/api.ts';
import { UNREACHABLE_CODES } from '../../api/calls/attempt.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import type { GlobalFolderStore } from '../../common/folders/data/GlobalFolderStore.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { InboundDelegation } from '../../common/people/delegation/InboundDelegation.ts';
import { getLastAnswerDate } from '../../frame/start/clock.ts';
import { constants } from '../../frame/start/constants.ts';
import { InboxEntry } from './InboxEntry.ts';
import { KnownUpdates, type UpdateList } from './KnownUpdates.ts';
import { mergeUpdates, type Update } from './mergeUpdates.ts';

export interface CalendarInboxEvents extends SourceEvents {
  /** Entries have come, gone or changed. */
  datachanged: [];
  /** An entry has left the list, for whatever reason. */
  remove: [entry: InboxEntry];
  /** Entries that have arrived are paired with their occurrences, as far as those could be read. */
  paired: [];
}

const IGNORE_GONE = { quiet: [ErrorCodeNoSuchEntity] };

const lists = new WeakMap<GlobalFolderStore, CalendarInbox>();

/** The window's list, made at the first request. */
export function getCalendarInbox(): CalendarInbox {
  const folders = getFolders();
  let list = lists.get(folders);
  if (!list) lists.set(folders, (list = new CalendarInbox(folders)));
  return list;
}

/**
 * The meeting updates that wait for the user, one entry for each occurrence, the latest first. It reads the occurrences
 * for itself, so it needs none of the calendar's code and leaves its store alone.
 */
export class CalendarInbox extends Source {
  declare readonly events: CalendarInboxEvents;

  readonly #folders: GlobalFolderStore;
  readonly #known = new KnownUpdates();
  /** Updates whose deletion is under way. */
  readonly #dismissed = new Set<string>();
  /** By key; also those that aren't listed just now but have something to keep. */
  #all = new Map<string, InboxEntry>();
  readonly #pairedBy = new WeakMap<InboxEntry, number>();
  #entries: readonly InboxEntry[] = [];

  constructor(folders: GlobalFolderStore) {
    super();
    this.#folders = folders;
    this.listen(folders, 'datachanged', () => this.#all.size > 0 && this.#merge());
  }

  get entries(): readonly InboxEntry[] {
    return this.#entries;
  }

  /** Without those whose answer or deletion is under way: the user is done with them, unless the server refuses. */
  get waiting(): InboxEntry[] {
    return this.#entries.filter(({ isBusy }) => !isBusy);
  }

  /** The user acts for other people too, so entries have to name the recipient. */
  get isDelegated(): boolean {
    return this.#folders.all.some(({ isDelegated }) => isDelegated);
  }

  /** Reads both lists anew. What is listed stays until its answer is there, and after a failure. */
  async loadEventUpdateList(): Promise<void> {
    await Promise.all([this.#load('own', api.Events.getEventUpdateList()), this.#loadShared()]);
  }

  async loadEventUpdatesById(ids: readonly string[]): Promise<void> {
    const request = this.#known.nextRequest();
    const { result } = await api.attempt(api.Events.getEventUpdates({ ids: [...ids] }, IGNORE_GONE));
    const updates = withIds(result?.eventUpdates);
    this.#known.add(updates, request);
    await this.#takeIn(updates, updates.every(isOwnAnswer) ? (change) => change() : changeUnasked);
    // moving a series can make the updates of its exceptions obsolete, without a change notice
    const moved = updates.filter(({ actions }) => actions?.includes('EActionChangedTime'));
    const isStale = ({ update }: InboxEntry) =>
      update.isException && moved.some(({ eventId, isException }) => eventId === update.eventId && !isException);
    if (this.#entries.some(isStale)) await this.loadEventUpdateList();
  }

  /** The server no longer has these updates. An entry goes with its latest one. */
  removeById(ids: readonly string[]): void {
    const gone = new Set(ids);
    const merged = this.#entries.flatMap(({ update }) => (gone.has(update.id) ? update.mailIds : []));
    this.#known.remove([...ids, ...merged]);
    changeUnasked(() => this.#merge());
  }

  /** Deletes updates on the server. Their entry leaves at once, and comes back when the server refuses. */
  async dismiss(mailIds: readonly string[]): Promise<void> {
    const ids = mailIds.filter((id) => !this.#dismissed.has(id));
    if (ids.length === 0) return;
    for (const id of ids) this.#dismissed.add(id);
    this.#merge();
    const { refused } = await api.attempt(api.Events.removeEventUpdates({ ids }, IGNORE_GONE));
    const gone = ids.filter((_, index) => !refused.has(index) || refused.get(index)?.code === ErrorCodeNoSuchEntity);
    this.#known.remove(gone);
    for (const id of ids) this.#dismissed.delete(id);
    this.#merge();
    api.changeDistributor.fireChangeItemsDeleted(gone);
  }

  /** Reads the entries' occurrences, and gives the entries whose occurrence the server no longer has. */
  async pair(entries: readonly InboxEntry[], show = changeUnasked): Promise<InboxEntry[]> {
    if (entries.length === 0) return [];
    const request = this.#known.nextRequest();
    const ids = entries.map(({ update }) => update.occurrenceId ?? '');
    const { result, refused } = await api.attempt(api.Occurrences.getById({ ids }, IGNORE_GONE));
    const found = new Map(result?.result?.map((occurrence) => [occurrence.id, occurrence]));
    for (const [index, entry] of entries.entries()) {
      const event = found.get(ids[index]);
      if (!event || (this.#pairedBy.get(entry) ?? 0) > request) continue;
      this.#pairedBy.set(entry, request);
      entry.event = event;
    }
    show(() => this.fire('datachanged'));
    return entries.filter((_, index) => refused.get(index)?.code === ErrorCodeNoSuchEntity);
  }

  setBusy(entry: InboxEntry, isBusy: boolean): void {
    entry.isBusy = isBusy;
    const show = () => this.fire('datachanged');
    if (isBusy) show();
    else changeUnasked(show); // it may come back
  }

  async #loadShared(): Promise<void> {
    const delegations = await InboundDelegation.getInstance().load();
    if (!delegations) return;
    const mailboxIds = delegations.flatMap(({ accepted, mailboxId }) => (accepted && mailboxId) || []);
    const none = Promise.resolve({ result: { eventUpdates: [] } });
    // nobody has asked for them, and the server of a colleague may be away for hours
    const ask = () => api.Events.getSharedEventUpdateList({ mailboxIds }, { quiet: UNREACHABLE_CODES });
    await this.#load('shared', mailboxIds.length > 0 ? ask() : none);
  }

  async #load(list: UpdateList, call: Promise<{ result: { eventUpdates: api.EventUpdate[] } }>): Promise<void> {
    const request = this.#known.nextRequest();
    const { ok, result } = await api.attempt(call);
    const updates = withIds(result?.eventUpdates);
    // one mailbox may have failed while the others have answered
    if (!ok) this.#known.add(updates, request, list);
    else if (!this.#known.replace(list, updates, request)) return;
    await this.#takeIn(updates);
  }

  async #takeIn(updates: readonly Update[], show = changeUnasked): Promise<void> {
    await this.#folders.load();
    show(() => this.#merge());
    const ids = new Set(updates.map(({ id }) => id));
    const isNew = ({ update }: InboxEntry) => update.mailIds.some((id) => ids.has(id));
    await this.pair([...this.#all.values()].filter(isNew), show);
    this.fire('paired');
  }

  #merge(): void {
    const updates = this.#known.all.filter(({ id }) => !this.#dismissed.has(id));
    const { merged, obsoleteIds } = mergeUpdates(updates, getLastAnswerDate());
    const before = this.#all;
    const isKept = ({ replyComment, update }: InboxEntry) => replyComment !== '' || this.#dismissed.has(update.id);
    this.#all = new Map([...before].filter(([, entry]) => isKept(entry)));
    const entries = merged.flatMap((update) => {
      const entry = before.get(update.key) ?? new InboxEntry(update);
      entry.update = update;
      entry.folder = this.#folders.getById(update.eventFolderId ?? '');
      this.#all.set(update.key, entry);
      return entry.folder ? entry : [];
    });
    const listed = new Set(entries);
    const left = this.#entries.filter((entry) => !listed.has(entry));
    this.#entries = entries;
    for (const entry of left) this.fire('remove', entry);
    this.fire('datachanged');
    if (obsoleteIds.length === 0) return;
    this.#known.remove(obsoleteIds);
    void api.attempt(api.Events.removeEventUpdates({ ids: obsoleteIds }, IGNORE_GONE));
  }
}

/** The organizer's mailbox has got it, which this user looks after, too. */
function isOwnAnswer({ attendee, type }: Update): boolean {
  const address = attendee?.emailAddress?.toLowerCase();
  return type === 'EUpdateReply' && constants.userEmails.some((own) => own.toLowerCase() === address);
}

function withIds(updates: readonly api.EventUpdate[] = []): Update[] {
  return updates.filter((update): update is Update => Boolean(update.id));
}
