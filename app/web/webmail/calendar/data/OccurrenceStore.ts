import type { Off } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import { isUncertain } from '../../api/calls/attempt.ts';
import { errorsOf, listErrors } from '../../api/calls/CallResponse.ts';
import { ErrorCodeInternalError, ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import { Operation, type RecordProxy } from '../../frame/data/Operation.ts';
import type { CalendarFolders } from '../folders/CalendarFolders.ts';
import { Creations } from './Creations.ts';
import { getCalendarFolders } from './calendarFolders.ts';
import { sentScopeOf } from './EventProxy.ts';
import type { Occurrence } from './Occurrence.ts';
import { OccurrenceReads } from './OccurrenceReads.ts';
import type { OccurrenceValues } from './occurrenceFields.ts';
import { readDaysOf } from './reads.ts';
import { type Place, SeriesChanges } from './SeriesChanges.ts';
import type { AcceptedWrite, Refusal } from './storeTypes.ts';

declare global {
  interface StoreIds {
    'calendar.viewPanel.Events': OccurrenceStore;
  }
}

/** Milliseconds after which a server that didn't answer is asked again. */
const RETRY_PERIOD = 10_000;

const stores = new WeakMap<CalendarFolders, OccurrenceStore>();

/** The window's occurrences, made at the first request. The calendar needn't have been opened. */
export function getOccurrences(): OccurrenceStore {
  const calendars = getCalendarFolders();
  let store = stores.get(calendars);
  if (!store) stores.set(calendars, (store = new OccurrenceStore()));
  return store;
}

/** Loads occurrences into the window's store; see `t_loadById`. */
export function getEventById(ids: readonly string[], record?: Occurrence): Promise<Occurrence[] | undefined> {
  return getOccurrences().t_loadById(ids, record);
}

/**
 * The cache of occurrences that all views show. Every write shows at once and is undone when the server refuses it. It
 * gives the reason then, and nothing after a success; telling the user is left to the commands.
 */
export class OccurrenceStore extends OccurrenceReads {
  readonly #creations = new Creations((id) => this.getById(id) !== undefined);
  /** How many of the user's changes wait for an answer, by record. */
  readonly #unanswered = new Map<Occurrence, number>();
  readonly #refusals = new WeakMap<Occurrence, Refusal>();
  readonly #seriesChanges = new SeriesChanges();
  /** New events that the server may have, as they were sent, and what was known then. */
  readonly #unconfirmed = new Map<Occurrence, { sent: Occurrence[]; others: Set<string> }>();

  constructor() {
    super('calendar.viewPanel.Events');
  }

  /**
   * After a failure the same record is to be created again: if the server may have the event already, it's looked for
   * first, and only what has changed since is sent.
   */
  async create(record: Occurrence): Promise<Refusal | undefined> {
    record.put('modification', 'modifyAll');
    const { sent, others } = this.#unconfirmed.get(record) ?? {
      sent: [],
      others: new Set(this.allRecords.map(({ id }) => id)),
    };
    this.#unconfirmed.set(record, { sent: [...sent, record.copy()], others });
    this.add(record);
    const refusal = await this.#write(record);
    if (!refusal || !isUncertain(refusal.error)) this.#unconfirmed.delete(record);
    if (!refusal && record.get('eventId') === undefined) {
      // it was found: the list that was searched has given it its id alone
      await this.refresh([record.id], record, true);
      this.#notify({ action: 'create', record, scope: 'modifyAll', hasNewId: false });
    }
    if (!refusal || !record.phantom || !this.has(record)) return refusal;
    // the search had no answer either
    this.remove(record, true);
    return { ...refusal, values: record.getData() };
  }

  /**
   * Gives up a new event. Gives what the server has created of it without an answer. `isLate`: that could only be read
   * later on, so somebody else may have made the very same event meanwhile, or the user in another window.
   */
  async discardNew(record: Occurrence): Promise<{ created: Occurrence; isLate: boolean } | undefined> {
    const { sent = [], others } = this.#unconfirmed.get(record) ?? {};
    this.#unconfirmed.delete(record);
    if (sent.length === 0) return undefined;
    let listed = (await readDaysOf(sent)).resultSet;
    const isLate = !listed;
    while (!listed) {
      const ends: Off[] = [];
      await new Promise<void>((resolve) => {
        ends.push(
          this.on('afterload', () => resolve()),
          this.after(RETRY_PERIOD, resolve),
        );
      });
      for (const end of ends) end();
      listed = (await readDaysOf(sent)).resultSet;
    }
    if (isLate) void this.reload(); // the shown days may lack it
    await this.whenWritten([...this.#unconfirmed.keys()]);
    const isOf = (versions: Occurrence[], one: Occurrence) =>
      versions.some((version) => version.isLike(one) && invitedTo(version) === invitedTo(one));
    const created = listed.records
      .map((one) => this.getById(one.id) ?? one)
      .find((one) => !others?.has(one.id) && !one.isCreatedSince(0) && isOf(sent, one));
    // the user is just making the same event again
    const isWanted = created && [...this.#unconfirmed.values()].some((other) => isOf(other.sent, created));
    return created && !isWanted ? { created, isLate } : undefined;
  }

  /** An occurrence that has left the store meanwhile is put back: the server still finds it by its id. */
  async update(
    record: Occurrence,
    values: OccurrenceValues,
    scope: api.ModificationType,
  ): Promise<Refusal | undefined> {
    // waiting changes go out in one request, which has one scope
    const isWaiting = (this.#unanswered.get(record) ?? 0) > 1;
    if (isWaiting && record.get('modification') !== scope) await this.whenWritten([record]);
    if (!this.has(record)) this.putBack(record, this.getCount());
    const isForSeries = scope !== 'modifyThis' && record.get('isRecurrent');
    const endChange = isForSeries ? this.#seriesChanges.begin(record, values, scope) : undefined;
    record.put('modification', scope);
    record.set(values);
    const refusal = await this.#write(record);
    endChange?.(refusal);
    return refusal;
  }

  /** Whether the id of an occurrence, event or calendar has come after the record was last read. */
  hasAppearedSince(id: string | undefined, record: Occurrence): boolean {
    return this.log.hasAppearedSince(id, record);
  }

  /** Where the occurrence should be by now, after the user's own changes of its series. */
  placeOf(record: Occurrence): Place {
    return this.#seriesChanges.placeOf(record, (order) => this.log.isReadSince(record, order));
  }

  /** Gives each record's refusal, in their order. */
  removeFromServer(records: readonly Occurrence[], scope: api.ModificationType): Promise<(Refusal | undefined)[]> {
    for (const record of records) {
      if (!this.has(record)) this.putBack(record, this.getCount());
      record.put('modification', scope);
    }
    this.remove(records);
    return Promise.all(records.map((record) => this.#write(record)));
  }

  // For the writer of the base class

  override get proxy(): RecordProxy<Occurrence> {
    const proxy = super.proxy;
    return {
      doRequest: (operation, callback) =>
        operation.action === 'create'
          ? this.#creations.run(operation).then(() => callback?.(operation))
          : proxy.doRequest(operation, callback),
    };
  }

  override readAside(sought: readonly Occurrence[]): Promise<Operation<Occurrence>> {
    return readDaysOf(sought);
  }

  /** Only raises `outdated`: the store doesn't know which days are shown. */
  override reload(): Promise<Operation<Occurrence>> {
    this.fire('outdated');
    return Promise.resolve(new Operation('read'));
  }

  override onCreateRecords(_: Occurrence[], operation: Operation<Occurrence>): void {
    const accepted = this.#settle(operation);
    this.remove(operation.failed, true);
    for (const record of accepted) this.#notify({ action: 'create', record, scope: 'modifyAll', hasNewId: false });
    if (operation.failed.some((record) => isUncertain(operation.errorOf(record)))) void this.reload();
  }

  override onUpdateRecords(_: Occurrence[], operation: Operation<Occurrence>): void {
    for (const record of this.#settle(operation)) {
      const hasNewId = this.#takeNewId(record);
      this.#notify({ action: 'update', record, scope: sentScopeOf(record), hasNewId });
    }
  }

  override onDestroyRecords(_: Occurrence[], operation: Operation<Occurrence>): void {
    for (const record of this.#settle(operation)) {
      const scope = sentScopeOf(record);
      const isRemoved = removedWith(record, scope);
      this.log.noteSettled(isRemoved);
      this.remove(
        this.allRecords.filter((other) => !other.parentRecord && isRemoved(other)),
        true,
      );
      this.#notify({ action: 'destroy', record, scope, hasNewId: false });
    }
  }

  protected override isWriting(record: Occurrence): boolean {
    return this.#unanswered.has(record);
  }

  protected override isWithheld(loaded: Occurrence): boolean {
    if (this.#unanswered.size === 0) return false;
    return this.#creations.includes(loaded) || [...this.#unanswered.keys()].some(({ id }) => id === loaded.id);
  }

  async #write(record: Occurrence): Promise<Refusal | undefined> {
    this.#unanswered.set(record, (this.#unanswered.get(record) ?? 0) + 1);
    const isAccepted = await this.save([record]);
    const left = (this.#unanswered.get(record) ?? 1) - 1;
    if (left > 0) this.#unanswered.set(record, left);
    else this.#unanswered.delete(record);
    return isAccepted ? undefined : this.#refusals.get(record);
  }

  /** Notes the outcome of a request, before the refused records are set back. Gives the accepted ones. */
  #settle(operation: Operation<Occurrence>): Occurrence[] {
    const { aborted, failed, response } = operation;
    for (const record of failed) {
      const error = operation.errorOf(record) ??
        listErrors(errorsOf(response?.decoded))[0] ?? { code: ErrorCodeInternalError, message: 'Server error.' };
      this.#refusals.set(record, { error, aborted, values: record.getData() });
      if (error.code === ErrorCodeNoSuchEntity) this.#retireId(record.id);
    }
    const accepted = operation.successful ? operation.records : [];
    for (const record of accepted) this.log.noteWritten(record);
    return accepted;
  }

  /** At once, because a further change may be waiting, and the old id names nothing any more. */
  #takeNewId(record: Occurrence): boolean {
    const newId = record.get('newId');
    if (newId === undefined) return false;
    record.put('newId', undefined);
    if (newId === record.id) return true;
    this.#retireId(record.id);
    const twin = this.getById(newId);
    if (twin) this.remove(twin, true);
    record.setId(newId);
    return true;
  }

  #retireId(id: string): void {
    this.log.noteSettled((loaded) => loaded.id === id);
  }

  #notify(write: AcceptedWrite): void {
    this.fire('saved', write);
  }
}

/** One text for each set of people and rooms. */
const invitedTo = (record: Occurrence) =>
  record
    .get('attendees')
    .flatMap(({ role, emailAddress = '' }) => (role === 'RoleOrganizer' ? [] : emailAddress.toLowerCase()))
    .sort()
    .join();

/** Which occurrences a removal takes away. */
export function removedWith(record: Occurrence, scope: api.ModificationType): (other: Occurrence) => boolean {
  const eventId = record.get('eventId');
  if (scope === 'modifyThis' || eventId === undefined) return ({ id }) => id === record.id;
  const from = scope === 'modifyAllFollowing' ? record.start : undefined;
  return (other) => other.get('eventId') === eventId && (!from || other.start >= from);
}
