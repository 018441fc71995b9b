import type { CallResponse } from './CallResponse.ts';
import type { UploadProgress } from './http.ts';
import type { AnyHandlers, JsonRpcRequest } from './types.ts';

/** A request as its maker describes it. Data proxies add members of their own, which they find again at the end. */
export interface RequestOptions {
  url: string;
  /** Milliseconds. */
  timeout: number;
  headers: Record<string, string>;
  /** Absent for an upload. */
  jsonData?: JsonRpcRequest;
  settings?: AnyHandlers;
  /**
   * For makers that read the answer themselves. Runs exactly once, with the status -1 when the request was aborted.
   * Without it the handlers of `settings` get the outcome.
   */
  callback?(options: RequestOptions, success: boolean, response: CallResponse): void;
  /**
   * Where there are several servers: gets what is there when others take longer than the user's own. The whole answer
   * follows as usual.
   */
  early?(response: CallResponse): void;
  scope?: object;
  /** If it is aborted before, nothing is sent. */
  signal?: AbortSignal;
  /** See the settings of a call. */
  asksWhoIsSignedIn?: boolean;
  keepalive?: boolean;
  /** The file of an upload, sent as it is. */
  rawData?: Blob;
  /** How much of that file has left; begins anew when the request is sent again. */
  onProgress?(progress: UploadProgress): void;
}

/** A request from its making to its one outcome. */
export interface RequestInFlight {
  readonly options: RequestOptions;
  aborted: boolean;
  /** Ends the request from our side, whatever it waits for at the moment. Nothing once it has ended. */
  cancel?: () => void;
  /** Runs after the one outcome has been delivered. */
  ended?: () => void;
  /** Goes to another user's server: if a session has ended there, the user's own still holds. */
  isForOtherServer?: boolean;
  /** Items that had changed on the server just before this request asked for them. */
  justChanged?: JustChangedRead;
}

export interface JustChangedRead {
  ids: readonly unknown[];
  changed: ReadonlySet<string>;
}
