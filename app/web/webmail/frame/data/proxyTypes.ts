import type { RequestOptions } from '../../api/calls/RequestInFlight.ts';
import type { JsonRpcRequest } from '../../api/calls/types.ts';
import type { MethodName } from '../../api/catalogue/shape.ts';
import type { Model, Snapshot } from './Model.ts';
import type { Mapping, Plain } from './mapping.ts';
import type { Action, Operation } from './Operation.ts';

/** What carries the requests: the window's connection to the server, or another one made by `makeApi`. */
export interface Connection {
  readonly ajax: { request(options: RequestOptions): unknown };
  readonly endpoints: { readonly API_PATH: string };
}

/** How an action calls the server. A bare name is a method with defaults for all the rest. */
export interface MethodDescription {
  method: MethodName;
  /** Create: send the list of records, not only the first one. Read one: the id travels in a list, and so does the record. */
  list?: boolean;
  /** Parameter that carries the records or ids; "list" by default. */
  dataParam?: string;
  /** Parameter that carries the id of a single read; "id" by default. */
  idParamName?: string;
  /** Member of the result that holds the record ("result" by default) or the list. */
  outParam?: string;
  /** Member of the result that holds the total count; only together with `outParam`. */
  totalParam?: string;
  /** Destroy: a parameter that is taken over from the operation. */
  otherParam?: string;
}

export type RpcMethods = { readonly [A in Action | 'readOne']?: MethodName | MethodDescription };

/** How server records become records of the client, and back. The more specific member goes before the general one. */
export interface FieldMapping {
  input?: Mapping;
  inputList?: Mapping;
  inputOne?: Mapping;
  output?: Mapping;
  outputCreate?: Mapping;
  outputUpdate?: Mapping;
  outputDestroy?: Mapping;
}

/** A request as the proxy finds it again at the end. */
export interface ProxyRequest<R extends Model = Model> extends RequestOptions {
  jsonData: JsonRpcRequest & { params: Plain };
  operation: Operation<R>;
  /** What was sent, in its order; in the notice of a failure, what failed. */
  records: R[];
  snapshots: readonly Snapshot[];
  /** A newer list read took its place. */
  isSuperseded: boolean;
}
