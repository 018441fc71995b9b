import { reportFault } from '../../../ui/faults.ts';
import { Source, type SourceEvents } from '../../../ui/Source.ts';
import { ajax, endpoints } from '../../api/api.ts';
import { type CallResponse, errorsOf, isRecord } from '../../api/calls/CallResponse.ts';
import { LIMITS } from '../../api/calls/limits.ts';
import { ErrorCodeInternalError, ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import { passes } from './filters.ts';
import type { Model, ModelClass } from './Model.ts';
import { applyMappingOnRecords, cloneDeep, isSameDeep, type Mapping, type Plain, type Rules } from './mapping.ts';
import { type Action, Operation, type OperationCallback, type RecordProxy, type ResultSet } from './Operation.ts';
import type { Connection, FieldMapping, MethodDescription, ProxyRequest, RpcMethods } from './proxyTypes.ts';
import { fillQuery } from './query.ts';
import { TemporaryStorage } from './TemporaryStorage.ts';
import { findRefused, readResults } from './writeAnswer.ts';

/** Lists leave out what was deleted so long ago, because the server may still show it for a while. */
const DELETED_ITEMS_LIFETIME = 120_000;
/** For an answer with neither a result nor an error. */
const UNUSABLE_ANSWER = { code: ErrorCodeInternalError, message: 'Server error.' };

export interface ServerProxyEvents<R extends Model = Model> extends SourceEvents {
  /**
   * A read or write failed. `response.request.options.records` are the records that the server refused. A listener that
   * deals with the errors itself calls `response.stopErrorProcessing()`; otherwise they are shown.
   */
  exception: [proxy: ServerProxy<R>, response: CallResponse, operation: Operation<R>];
}

/**
 * The way of one record class to the server. A module's proxy mostly fills in what is called and how records are
 * mapped:
 *
 *     class NoteProxy extends ServerProxy<Note> {
 *       protected override readonly rpcMethods: RpcMethods = {
 *         read: 'Notes.get',
 *         create: { method: 'Notes.create', list: true, dataParam: 'notes' },
 *         update: { method: 'Notes.set', dataParam: 'notes' },
 *       };
 *     }
 *     class Note extends Model<NoteFields> {
 *       protected static override createProxy() { return new NoteProxy(Note); }
 *     }
 *
 * An action of a module's own is a further entry of `rpcMethods`, whose parameters `fillParams` has to fill.
 */
export class ServerProxy<out R extends Model = Model> extends Source implements RecordProxy<R> {
  declare readonly events: ServerProxyEvents<R>;

  protected readonly rpcMethods: RpcMethods = {};
  protected readonly fieldMapping: FieldMapping = {};
  /** Fields to ask for in list reads; all of them without any. */
  protected readonly fields: readonly string[] = [];
  /** Fixed parameters of list reads by dotted path (`query.limit`); `undefined` takes a parameter out. */
  protected readonly defaultParams: Readonly<Plain> = {};
  /** Members of a list answer that hold the records and their total count. */
  protected readonly reader = { root: 'list', totalProperty: 'totalItems' };
  /** A list read makes the answer to the one before it unwanted. */
  protected abortPreviousReadRequestOnRead = false;
  /** Members that an update sends beside the id and what has changed. */
  protected readonly alwaysSent: readonly string[] = [];

  protected readonly deletedItems = new TemporaryStorage<true>(DELETED_ITEMS_LIFETIME);
  #lastReadRequest: ProxyRequest<R> | undefined;
  readonly #outputs = new Map<keyof FieldMapping, Mapping | undefined>();

  constructor(
    readonly model: ModelClass<R>,
    protected readonly connection: Connection = { ajax, endpoints },
  ) {
    super();
  }

  /** Sends an operation; throws for an action without a method. */
  doRequest(operation: Operation<R>, callback: OperationCallback<R> = () => undefined, scope?: unknown): unknown {
    const request = this.createRequest(operation);
    request.callback = (_, success, response) => {
      this.processResponse(success, operation, request, response, callback, scope);
    };
    if (operation.action !== 'update') this.setSendingFlagToRecords(request.records, true);
    if (this.abortPreviousReadRequestOnRead && this.shouldAbortPreviousRequest(request)) {
      if (this.#lastReadRequest) this.#lastReadRequest.isSuperseded = true;
      this.#lastReadRequest = request;
    }
    return this.send(request);
  }

  protected send(request: ProxyRequest<R>): unknown {
    return this.connection.ajax.request(request);
  }

  // The request

  protected createRequest(operation: Operation<R>): ProxyRequest<R> {
    const request: ProxyRequest<R> = {
      url: this.connection.endpoints.API_PATH,
      timeout: LIMITS.REQUEST_TIMEOUT,
      headers: { Accept: 'application/json-rpc', 'Content-Type': 'application/json' },
      // the transport numbers the requests
      jsonData: { jsonrpc: '2.0', id: 1, method: this.getRpcMethod(operation), params: {} },
      settings: { quiet: operation.options.quiet },
      scope: this,
      operation,
      records: [...operation.records],
      snapshots: operation.records.map((record) => record.snapshot()),
      isSuperseded: false,
    };
    this.fillParams(operation, request);
    return request;
  }

  protected getRpcMethod(operation: Operation<R>): string {
    const action = isReadById(operation) ? 'readOne' : operation.action;
    const entry = this.rpcMethods[action];
    if (entry === undefined) throw new Error(`Action ${action} is undefined.`);
    return typeof entry === 'string' ? entry : entry.method;
  }

  /** The description of an action; empty for a bare method name. */
  protected describe(action: Action | 'readOne'): Partial<MethodDescription> {
    const entry = this.rpcMethods[action];
    return typeof entry === 'object' ? entry : {};
  }

  protected fillParams(operation: Operation<R>, request: ProxyRequest<R>): void {
    const { params } = request.jsonData;
    if (isReadById(operation)) this.fillReadOneParams(operation, params);
    else if (operation.action === 'read') this.fillReadParams(operation, params);
    else if (operation.action === 'create') this.fillCreateParams(operation, params);
    else if (operation.action === 'update') this.#fillChanges(operation, params);
    else if (operation.action === 'destroy') this.fillDestroyParams(operation, params);
    else throw new Error(`unexpected action error ${operation.action}`);
  }

  protected fillReadParams(operation: Operation<R>, params: Plain): void {
    fillQuery(params, operation, this.fields, this.defaultParams);
  }

  protected fillReadOneParams(operation: Operation<R>, params: Plain): void {
    const { list, idParamName = 'id' } = this.describe('readOne');
    params[idParamName] = list ? (operation.options.ids ?? [operation.id]) : operation.id;
  }

  protected fillCreateParams(operation: Operation<R>, params: Plain): void {
    const { list, dataParam = 'list' } = this.describe('create');
    const items = this.#output('outputCreate', operation.records);
    params[dataParam] = list || typeof this.rpcMethods.create === 'string' ? items : items[0];
  }

  /** The whole records; what of it is sent is decided afterwards. */
  protected fillUpdateParams(operation: Operation<R>, params: Plain): void {
    params[this.getUpdateParamName()] = this.#output('outputUpdate', operation.records);
  }

  protected getUpdateParamName(): string {
    return this.describe('update').dataParam ?? 'list';
  }

  protected fillDestroyParams(operation: Operation<R>, params: Plain): void {
    const { dataParam = 'list', otherParam } = this.describe('destroy');
    const ids = this.fieldMapping.outputDestroy
      ? this.#output('outputDestroy', operation.records).map((item) => String(item[this.model.idProperty]))
      : operation.records.map((record) => record.id);
    for (const id of ids) this.putToDeletedItems(id);
    params[dataParam] = ids;
    if (otherParam && operation.params[otherParam]) params[otherParam] = operation.params[otherParam];
  }

  protected shouldAbortPreviousRequest(request: ProxyRequest<R>): boolean {
    const { action, options } = request.operation;
    return action === 'read' && !options.isAside && !isReadById(request.operation);
  }

  protected putToDeletedItems(id: string): void {
    this.deletedItems.put(id, true);
  }

  protected setSendingFlagToRecords(records: readonly R[], flag: boolean): void {
    for (const record of records) record.sending = flag;
  }

  /**
   * Records are often loaded in part, and may have been changed elsewhere meanwhile, so only the user's changes are
   * sent. They are found by mapping both the present and the saved version of each record, so that members which a
   * mapping computes are right, too.
   */
  #fillChanges(operation: Operation<R>, params: Plain): void {
    this.fillUpdateParams(operation, params);
    const name = this.getUpdateParamName();
    const present = params[name];
    const known = operation.records.map((record) => record.savedVersion());
    if (!Array.isArray(present) || !known.some(Boolean)) return;

    const before: Plain = {};
    const saved = operation.records.map((record, place) => known[place] ?? record);
    this.fillUpdateParams(new Operation(operation.action, saved, operation.options), before);
    const past = before[name];
    // a mapping that gives more or fewer objects than there are records leaves nothing to compare
    if (!Array.isArray(past) || past.length !== known.length || present.length !== known.length) return;
    params[name] = present.map((item: Plain, place) => (known[place] ? this.#changesOf(item, past[place]) : item));
  }

  #changesOf(item: Plain, past: Plain): Plain {
    const always = [this.model.idProperty, ...this.alwaysSent];
    return Object.fromEntries(
      Object.entries(item).filter(([name, value]) => always.includes(name) || !isSameDeep(value, past[name])),
    );
  }

  #output(kind: 'outputCreate' | 'outputUpdate' | 'outputDestroy', records: readonly R[]): Plain[] {
    if (!this.#outputs.has(kind)) {
      this.#outputs.set(kind, this.#withFieldRules(this.fieldMapping[kind] ?? this.fieldMapping.output));
    }
    const items = records.map((record) => cloneDeep(record.getData() as Plain)); // a mapping may change them
    return applyMappingOnRecords(this.#outputs.get(kind), items);
  }

  /** Leaves out the client's own fields and applies `deconvert`, except to fields with a mapping of their own. */
  #withFieldRules(mapping: Mapping = {}): Mapping {
    if (typeof mapping === 'function') return mapping;
    const mapped = new Set(Object.keys(mapping).map((name) => name.split('#', 1)[0]));
    const rules = Object.entries(this.model.fields).flatMap(([name, field]) => {
      const isOurs = field.persist === false || field.deconvert !== undefined;
      return isOurs && !mapped.has(name) ? [[name, field.deconvert] as const] : [];
    });
    return { ...mapping, ...Object.fromEntries(rules) } satisfies Rules;
  }

  // The answer

  /** Runs exactly once for every request, whatever became of it. */
  protected processResponse(
    _success: boolean,
    operation: Operation<R>,
    request: ProxyRequest<R>,
    response: CallResponse,
    callback: OperationCallback<R>,
    scope?: unknown,
  ): void {
    operation.response = response;
    if (operation.action !== 'update') this.setSendingFlagToRecords(request.records, false);
    const isRead = request.records.length === 0;
    operation.aborted = request.isSuperseded || response.status === -1;
    if (operation.aborted) response.stopErrorProcessing();
    if (operation.aborted && isRead) {
      if (operation.abort) operation.abort();
      else callback.call(scope, operation);
      return;
    }
    try {
      if (isRead) this.#finishRead(operation, response);
      else this.#finishWrite(operation, request, response);
    } catch (error) {
      // a mapping that fails is a fault to be reported; the caller still gets an outcome
      reportFault(error);
      operation.successful = false;
    }
    if (!operation.aborted) this.#notifyFailure(operation, request, response);
    callback.call(scope, operation);
  }

  protected transformGetResponseData(result: Plain, operation: Operation<R>): ResultSet<R> {
    const { outParam, totalParam } = this.describe('read');
    const list = result[outParam ?? this.reader.root];
    const items = this.filterDeletedItems(Array.isArray(list) ? list : []);
    const { inputList, input } = this.fieldMapping;
    const records = applyMappingOnRecords(inputList ?? input, items)
      .map((item) => this.model.from(item))
      .filter((record) => operation.filters.every((filter) => !filter.filterFn || passes(record, filter)));
    const total = result[(outParam && totalParam) || this.reader.totalProperty];
    return { records, total: typeof total === 'number' ? total : records.length };
  }

  protected transformGetOneResponseData(result: Plain, operation: Operation<R>): ResultSet<R> {
    const { inputOne, input } = this.fieldMapping;
    const found = result[this.describe('readOne').outParam ?? 'result'];
    const came = ([found].flat() as (Plain | null | undefined)[]).filter((item) => isRecord(item));
    const items = operation.options.ids ? this.filterDeletedItems(came) : came;
    const records = applyMappingOnRecords(inputOne ?? input, items).map((item) => this.model.from(item));
    return { records, total: records.length };
  }

  /** Leaves out what was deleted a moment ago. */
  protected filterDeletedItems(items: Plain[]): Plain[] {
    return items.filter((item) => !this.deletedItems.get(String(item[this.model.idProperty])));
  }

  #finishRead(operation: Operation<R>, response: CallResponse): void {
    const { decoded } = response;
    if (!decoded || decoded.error || !('result' in decoded)) return;
    const result = isRecord(decoded.result) ? decoded.result : {};
    if (errorsOf(decoded)) {
      if (!Array.isArray(result.result) || result.result.length === 0) return;
      response.forgetErrors(); // some of the records are there, and they are what was asked for
    }
    operation.resultSet = isReadById(operation)
      ? this.transformGetOneResponseData(result, operation)
      : this.transformGetResponseData(result, operation);
    operation.successful = true;
  }

  #finishWrite(operation: Operation<R>, request: ProxyRequest<R>, response: CallResponse): void {
    const isCreate = operation.action === 'create';
    const results = readResults(response);
    operation.settle(findRefused(request.records, response, isCreate ? results : undefined));
    const refused = new Set(operation.failed);
    request.records.forEach((record, place) => {
      const snapshot = request.snapshots[place];
      const { id, watermark } = results.get(place) ?? {};
      if (refused.has(record)) {
        const isGone = operation.errorOf(record)?.code === ErrorCodeNoSuchEntity;
        if (operation.action === 'destroy' && !isGone) this.deletedItems.remove(record.id);
      } else if (operation.action !== 'destroy' && snapshot) {
        if (id && isCreate) record.setId(String(id));
        else if (id) record.put('newId', String(id));
        record.accept(snapshot);
        if (watermark) record.put('watermark', watermark);
      }
    });
  }

  #notifyFailure(operation: Operation<R>, request: ProxyRequest<R>, response: CallResponse): void {
    const { failed } = operation;
    if (operation.successful && failed.length === 0) return;
    // or lost work would go unnoticed
    if (!errorsOf(response.decoded)) response.decoded = { ...response.decoded, error: UNUSABLE_ANSWER };
    let notice = operation;
    if (operation.successful) {
      notice = new Operation(operation.action, failed, operation.options);
      notice.settle(new Map(failed.map((record) => [record, operation.errorOf(record)])));
      notice.response = response;
    }
    request.records = notice.records;
    this.fire('exception', this, response, notice);
  }
}

function isReadById(operation: Operation): boolean {
  return operation.action === 'read' && (operation.id !== undefined || operation.options.ids !== undefined);
}
