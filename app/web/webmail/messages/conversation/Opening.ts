import { Source, type SourceEvents } from '../../../ui/Source.ts';
import * as api from '../../api/api.ts';
import type { CallErrors } from '../../api/calls/types.ts';
import { StatusStore } from '../../common/people/roster/StatusStore.ts';
import { constants } from '../../frame/start/constants.ts';
import { chatCall } from '../chatCall.ts';
import type { MessageModel } from './MessageModel.ts';
import type { MessageStore } from './MessageStore.ts';

/** `failed`: there is no subscription, and none has been requested. Messages that came earlier stay. */
export type OpeningState = 'loading' | 'ready' | 'failed';

export interface OpeningEvents extends SourceEvents {
  statechange: [];
  /** The store holds the newest messages, in place of whatever it held. */
  filled: [];
  /** The partner has written while the conversation was open. */
  incoming: [messages: readonly MessageModel[]];
  historyfailed: [];
}

export interface OpeningOptions {
  /** A click on a notice led here: the user has read nothing yet. */
  fromNotification?: boolean;
  /** The answer to an earlier unsubscription of this conversation would end the new subscription too. */
  after?: Promise<unknown>;
}

interface Subscription {
  isSent?: boolean;
  /** The newest id known when it was asked for. A full answer that doesn't reach back to it leaves a gap. */
  joinsAt: number;
}

const FIRST_TIME_LOAD_MESSAGE_COUNT = 100;
const HISTORY_LOAD_MESSAGE_COUNT = 50;

/** One opening of a conversation: its subscription, its history and its read state. What arrives after its end is dropped. */
export class Opening extends Source {
  declare readonly events: OpeningEvents;

  readonly store: MessageStore;
  readonly conversationId: string;
  readonly #options: OpeningOptions;
  readonly #roster = StatusStore.started();
  /** A closed socket is no error: the reconnect renews the subscription. This ends the wait where none helps. */
  readonly #giveUp = this.timer(() => this.#setState('failed'));
  #state: OpeningState = 'loading';
  /** The subscription of the present socket, from the moment it is asked for. */
  #subscription: Subscription | undefined;
  /** Up to this id nothing is missing; undefined before the first answer. The user's own sends don't move it. */
  #completeUpTo: number | undefined;
  #isTopReached = true;
  #historyRequest: object | undefined;
  #hasHistoryFailed = false;
  #readUpTo = 0;

  constructor(store: MessageStore, options: OpeningOptions = {}) {
    super();
    this.store = store;
    this.conversationId = store.thread.getConversation()?.conversationId ?? '';
    this.#options = options;
    store.clear();
    this.own(() => store.clear());
    this.listen(this.#roster, 'readyAfterReconnect', () => this.subscribe());
    void this.subscribe();
  }

  get state(): OpeningState {
    return this.#state;
  }

  /** The server may have a subscription, which must be ended with this opening. */
  get isSubscribed(): boolean {
    return this.#subscription?.isSent ?? false;
  }

  /** Does nothing if there is a subscription, or one has been requested. */
  async subscribe(): Promise<void> {
    if (this.#subscription && this.#state !== 'failed') return;
    const subscription: Subscription = { joinsAt: this.#completeUpTo ?? -1 };
    this.#subscription = subscription;
    if (this.#state === 'failed') this.#setState('loading');
    if (this.#state === 'loading') this.#giveUp.start(constants.REQUEST_TIMEOUT);
    await this.#options.after;
    if (this.destroyed) return;

    const isCurrent = () => !this.destroyed && this.#subscription === subscription;
    const success = ({ list = [] }: { list?: api.Message[] }) => isCurrent() && this.#take(list, subscription);
    const failure = (error: CallErrors) => {
      if (!isCurrent()) return;
      this.#subscription = undefined;
      const isSocketClosed = Object.keys(error).length === 0;
      if (!isSocketClosed) this.#setState('failed');
    };
    const { ok } = await chatCall(() => {
      if (!isCurrent()) return undefined;
      subscription.isSent = true;
      const { conversationId } = this;
      const params = { conversationId, currentMessageId: this.#lastReadId || -1, count: FIRST_TIME_LOAD_MESSAGE_COUNT };
      return api.im.subscribeMessages(params, { success, failure });
    });
    if (!ok && isCurrent()) this.#setState('failed');
  }

  /** Sends a failed message again, unless the server turns out to have it. */
  resend(message: MessageModel): Promise<void> {
    return this.store.resend(message, () => this.#readNewest());
  }

  /** After a failure only the user asks again: otherwise every new message would bring another error box. */
  async loadEarlierMessages(cause: 'scroll' | 'layout' = 'scroll'): Promise<void> {
    if (this.#isTopReached || this.#historyRequest || this.destroyed) return;
    if (this.#hasHistoryFailed && cause === 'layout') return;
    const request = (this.#historyRequest = {});
    const { conversationId, store } = this;
    const params = { conversationId, currentMessageId: store.messages[0].messageId, count: HISTORY_LOAD_MESSAGE_COUNT };
    const outcome = await chatCall(() => api.im.getMessages(params));
    if (this.destroyed || this.#historyRequest !== request) return;
    this.#historyRequest = undefined;
    this.#hasHistoryFailed = !outcome.ok;
    if (!outcome.ok) {
      this.fire('historyfailed');
      return;
    }
    const list = outcome.result.list ?? [];
    // a page without an older message would be asked for again and again
    const leadsBack = list.some(({ messageId }) => Number(messageId) < params.currentMessageId);
    this.#isTopReached = list.length !== HISTORY_LOAD_MESSAGE_COUNT || !leadsBack;
    store.merge(list);
  }

  /** The user works in the conversation: everything shown is read, and no longer new. */
  acknowledge(): void {
    this.#markRead();
    this.store.setUnreadMarker(undefined);
  }

  /** Puts "New messages" above the first message that is unread now. */
  placeUnreadMarker(): void {
    if (this.#completeUpTo !== undefined) this.store.setUnreadMarker(this.#lastReadId);
  }

  get #lastReadId(): number {
    return Math.max(this.store.thread.getConversation()?.receivedLastReadId ?? 0, this.#readUpTo);
  }

  /** Only a new subscription answers with the end of the conversation. False when that failed, or the opening ended. */
  #readNewest(): Promise<boolean> {
    this.#setState('loading');
    this.#subscription = undefined;
    void this.subscribe();
    return new Promise((done) => {
      this.on('statechange', () => done(this.#state === 'ready'), { once: true });
      this.own(() => done(false));
    });
  }

  #take(list: readonly api.Message[], subscription: Subscription): void {
    const ids = list.map(({ messageId }) => Number(messageId));
    const known = this.#completeUpTo;
    const isFull = list.length >= FIRST_TIME_LOAD_MESSAGE_COUNT;
    // not tied to the first answer, which a push may overtake
    const replaces = known === undefined || (isFull && ids.every((id) => id > subscription.joinsAt));
    if (isFull) subscription.joinsAt = Infinity;
    this.#completeUpTo = Math.max(known ?? 0, ...ids);
    if (replaces || !this.store.getUnreadMarker()) this.placeUnreadMarker();
    const added = this.store.merge(list, replaces).filter((message) => !this.store.isOwn(message));
    this.#setState('ready');
    if (replaces) {
      this.#isTopReached = !isFull;
      this.#historyRequest = undefined;
      this.fire('filled');
    }
    if (known === undefined && !this.#options.fromNotification) this.#markRead();
    if (known !== undefined && added.length > 0) this.fire('incoming', added);
  }

  #markRead(): void {
    const { conversationId, store } = this;
    const lastReadId = store.messages.findLast((message) => !store.isOwn(message))?.messageId;
    if (lastReadId === undefined || (lastReadId <= this.#lastReadId && store.thread.get('unreadCount') === 0)) return;
    this.#readUpTo = lastReadId;
    void chatCall(() => api.im.readConversation({ conversationId, lastReadId }));
    store.thread.setAllRead();
    this.#roster.detectTotalUnreadChange();
  }

  #setState(state: OpeningState): void {
    if (state !== 'loading') this.#giveUp.cancel();
    if (state === this.#state) return;
    this.#state = state;
    this.fire('statechange');
  }
}
