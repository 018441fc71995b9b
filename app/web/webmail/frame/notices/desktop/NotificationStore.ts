/** The data of a conversation that show whether there is a new message. */
export interface NotifiedChat {
  readonly id: string;
  readonly unreadCount: number;
  /** The last message that the user has read. */
  readonly receivedLastReadId: number;
}

const KEY = '_shownNotificationMap';

/**
 * Remembers for which chat messages the user has had a notice, so that only one of several windows shows it. Each
 * window that starts clears it for all.
 */
export class NotificationStore {
  #shown: Record<string, true> = {};
  /** When the storage is blocked or full, this window's own memory is used. */
  #isStored = false;
  readonly #openStorage: () => Storage;

  /** `openStorage` may throw: some browsers refuse even to name a blocked storage. */
  constructor(openStorage: () => Storage = () => localStorage) {
    this.#openStorage = openStorage;
    this.#write();
  }

  isNotificationShown(chat: NotifiedChat): boolean {
    this.#read();
    return Object.hasOwn(this.#shown, keyOf(chat));
  }

  set(chat: NotifiedChat): void {
    this.#read(); // another window may have added its own since
    this.#shown[keyOf(chat)] = true;
    this.#write();
  }

  #read(): void {
    if (!this.#isStored) return;
    try {
      this.#shown = { ...JSON.parse(this.#openStorage().getItem(KEY) ?? '{}') };
    } catch {
      this.#shown = {}; // not written by this client
    }
  }

  #write(): void {
    try {
      this.#openStorage().setItem(KEY, JSON.stringify(this.#shown));
      this.#isStored = true;
    } catch {
      this.#isStored = false;
    }
  }
}

function keyOf({ id, receivedLastReadId, unreadCount }: NotifiedChat): string {
  return [id, receivedLastReadId, unreadCount].join('_');
}

let shared: NotificationStore | undefined;

/** The one of this window, made with its start. */
export function notificationStore(): NotificationStore {
  return (shared ??= new NotificationStore());
}
