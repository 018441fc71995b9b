import { type Question, Source, type SourceEvents } from '../../../ui/Source.ts';
import type * as api from '../catalogue/types.ts';
import type { CallResponse } from './CallResponse.ts';
import type { RequestOptions } from './RequestInFlight.ts';
import type { CallErrors } from './types.ts';

export interface ApiEventMap extends SourceEvents {
  /** The user is about to log out: what is still to be written has to go now. */
  beforelogout: [];
  /** The change feed is about to ask the server. A refusal lets it wait, for writes that are under way. */
  beforepoll: Question<[]>;
  /** The server refused something because the mailbox is full. */
  quotareached: [];
  /** A message window has sent a mail; `fullMessageId` is the id of the mail that it answers, else its own. */
  mailsent: [mailId: string, fullMessageId: string];
  /** A request got no answer in time, or none at all. */
  unanswered: [method: string | undefined];
}

/** Events of this layer. */
export class ApiEvents extends Source {
  declare readonly events: ApiEventMap;
}

/** What this layer asks of the client above it where exactly one answers; the client's start sets these. */
export interface ApiHooks {
  readonly events: ApiEvents;
  /**
   * The session has ended. `isLogout`: the user has logged out; else the server no longer knows the session. If it
   * returns true, the request is kept until `resendKeptRequests` or `abandonKeptRequests`.
   */
  sessionExpired?(isLogout: boolean, response: CallResponse, request: RequestOptions): boolean;
  /** Shows errors that no caller has dealt with. */
  serverErrors(errors: CallErrors): void;
  /** A page that isn't the server's came instead of an answer. It may show it and stop the response's error display. */
  foreignPage?(response: CallResponse): void;
  translate(text: string, context: string): string;
  /** The id of the user whose window this is. */
  userId(): string | undefined;
  /** Takes faults that concern the programmer, not the user. */
  reportError(error: unknown): void;

  /** Makes a mail record of a mail's raw data, which came from another window. */
  readMail(raw: unknown): unknown;
  /** The raw data of a mail record, for other windows. */
  rawMail(mail: unknown): unknown;
  folderIdByName(path: string): string | undefined;
  /** Undefined for a folder that the folder store doesn't know. */
  getUnreadCount(folderId: string): number | undefined;
  /** Stores the count without an event. */
  setUnreadCount(folderId: string, count: number): void;
  /** Stores the status without announcing it. */
  setCertStoreStatus(status: api.CertStoreStatus): void;
  /** Another window wants to chat with this address. */
  sendMessageToParent(address: string): void;
}

/** Enough until the client has set its own. */
export function defaultHooks(): ApiHooks {
  return {
    events: new ApiEvents(),
    serverErrors: (errors) => {
      for (const error of Array.isArray(errors) ? errors : [errors]) console.error(error.code, error.message);
    },
    translate: (text) => text,
    userId: () => undefined,
    reportError: (error) => (typeof reportError === 'function' ? reportError(error) : console.error(error)),
    readMail: (raw) => raw,
    rawMail: (mail) => mail,
    folderIdByName: () => undefined,
    getUnreadCount: () => undefined,
    setUnreadCount: () => {},
    setCertStoreStatus: () => {},
    sendMessageToParent: () => {},
  };
}

/** Runs a hook or listener; its exception is reported, and the others still run. */
export function guarded(hooks: ApiHooks, run: () => void): void {
  try {
    run();
  } catch (error) {
    hooks.reportError(error);
  }
}
