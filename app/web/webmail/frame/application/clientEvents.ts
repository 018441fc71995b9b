import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type * as api from '../../api/catalogue/types.ts';
import type { ApplicationServices } from './ModuleDefinition.ts';

export interface ClientEventMap extends SourceEvents {
  /** The client runs in this window. A window for feedback has no application. */
  started: [application: ApplicationServices | undefined];
  /** The number of unread mails in the Inbox. */
  unreadcount: [count: number];
  /** How full the mailbox is; each time the watchdog has asked. */
  quota: [quota: api.QuotaInfo];
  /** The user has logged out, or the server no longer knows the session. */
  sessionend: [];
}

class ClientEvents extends Source {
  declare readonly events: ClientEventMap;
}

/** Events for all of the client, and for a host such as the desktop program, beside the host actions. */
export const clientEvents = new ClientEvents();
