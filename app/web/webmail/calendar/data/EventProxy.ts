/*
 * Turns the store's operations on occurrences into RPC requests. The base class builds the
 * parameters; for an update they are then completed with values that must travel together, and
 * stripped of those the user's access or the scope rules out. While a write is being filled, its
 * scope is noted by record in `sentScopes`. `OccurrenceStore` asks for it through `sentScopeOf`
 * once the answer is there, to announce the write and to drop what a removal took along.
 */
import { Unlimited } from '../../api/catalogue/consts.ts';
import type { ModificationType } from '../../api/catalogue/types.ts';
import type { Plain } from '../../frame/data/mapping.ts';
import type { Operation } from '../../frame/data/Operation.ts';
import type { FieldMapping, ProxyRequest, RpcMethods } from '../../frame/data/proxyTypes.ts';
import { ServerProxy } from '../../frame/data/ServerProxy.ts';
import { formatDate } from '../../locale/formatDate.ts';
import type { Occurrence } from './Occurrence.ts';

const ORGANIZERS_MEMBERS = ['location', 'start', 'end', 'isAllDay', 'priority', 'rule', 'attendees'];

/**
 * Works on copies, so the record's own lists keep their members: `without(['file'])` makes `[{ id:
 * 'a' }]` of `[{ id: 'a', file }]`.
 */
const without = (names: readonly string[]) => (list: readonly Plain[]) =>
  list.map((item) => Object.fromEntries(Object.entries(item).filter(([name]) => !names.includes(name))));

/** in both lists the editor has members of its own, and only a guest sets a reply */
const written = {
  seqNumber: undefined,
  attendees: without(['freeBusy', 'location', 'partStatus', 'creator']),
  attachments: without(['file']),
};

/** The server access of occurrences. Errors of writes aren't shown centrally: the commands have their own words. */
export class EventProxy extends ServerProxy<Occurrence> {
  protected override readonly rpcMethods: RpcMethods = {
    read: 'Occurrences.get',
    readOne: { method: 'Occurrences.getById', list: true, idParamName: 'ids' },
    create: { method: 'Events.create', list: true, dataParam: 'events' },
    update: { method: 'Occurrences.set', dataParam: 'occurrences' },
    destroy: { method: 'Occurrences.remove', dataParam: 'occurrences' },
  };

  protected override readonly fields =
    `id eventId folderId watermark access summary location description descriptionHtml
    label categories start end travelMinutes freeBusy isPrivate isAllDay priority rule attendees reminder isException
    hasReminder isRecurrent isCancelled seqNumber modification attachments`.split(/\s+/);

  protected override readonly defaultParams = { 'query.start': 0, 'query.limit': Unlimited, 'query.combining': 'And' };

  protected override readonly fieldMapping: FieldMapping = {
    outputCreate: {
      ...written,
      eventId: undefined,
      isRecurrent: undefined,
      isException: undefined,
      hasReminder: undefined,
    },
    outputUpdate: written,
  };

  protected override createRequest(operation: Operation<Occurrence>): ProxyRequest<Occurrence> {
    const request = super.createRequest(operation);
    if (operation.action !== 'read') request.settings = { quiet: true };
    return request;
  }

  protected override fillParams(operation: Operation<Occurrence>, request: ProxyRequest<Occurrence>): void {
    super.fillParams(operation, request);
    if (operation.action !== 'update') return;
    const { params } = request.jsonData;
    const changes = params.occurrences as Plain[]; // just made by the base, one for each record
    // Changes and records are paired by position, so both lists must have the same order. The
    // spread lets `completeUpdate` add and delete members without touching the base's objects.
    params.occurrences = operation.records.map((record, place) => completeUpdate({ ...changes[place] }, record));
    for (const record of operation.records) sentScopes.set(record, record.get('modification'));
  }

  protected override fillDestroyParams({ records }: Operation<Occurrence>, params: Plain): void {
    for (const record of records) {
      // An exception goes alone, whatever scope was asked for: with `modifyAll` on the record,
      // `modifyThis` is sent, and `removedWith` then matches just its id. This loop has to run
      // before the parameters are built, which read the scope back from the map.
      sentScopes.set(record, record.get('isException') ? 'modifyThis' : record.get('modification'));
    }
    params.occurrences = records.map((record) => ({ id: record.id, modification: sentScopeOf(record) }));
  }
}

/**
 * Keyed by the object and not by its id, which an accepted update may replace. A later write
 * overwrites the entry.
 */
const sentScopes = new WeakMap<Occurrence, ModificationType>();

/** The scope of the record's last write. Its own `modification` may be that of the next one already. */
export function sentScopeOf(record: Occurrence): ModificationType {
  return sentScopes.get(record) ?? 'modifyThis';
}

/**
 * Members are added first and stripped afterwards, and the order matters. If a guest's changes
 * hold `start`, then `start`, `end` and `isAllDay` are filled in and taken out again, while
 * `modification` and a dated reminder remain.
 */
function completeUpdate(changes: Plain, record: Occurrence): Plain {
  changes.modification = record.get('modification');
  // the server reads each of the three in the light of the others
  if ('start' in changes || 'end' in changes || 'isAllDay' in changes) {
    changes.start = formatDate(record.start, 'iso');
    changes.end = formatDate(record.end, 'iso');
    changes.isAllDay = record.isAllDay;
    // it would move with the start, also by hours
    const reminder = record.get('reminder');
    // A copy, because the record's reminder must keep its `Date`.
    if (reminder.isSet && reminder.date) changes.reminder = { ...reminder, date: formatDate(reminder.date, 'iso') };
  }
  // One occurrence can't carry the rule of its series. A changed rule that is no longer set stays
  // in.
  if (changes.modification === 'modifyThis' && record.get('rule').isSet) delete changes.rule;
  if (!record.t_isCreator()) for (const name of ORGANIZERS_MEMBERS) delete changes[name];
  if (record.get('access') === 'EAccessReadOnly') delete changes.isPrivate;
  return changes;
}
