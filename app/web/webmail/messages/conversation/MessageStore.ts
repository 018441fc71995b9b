import { Source, type SourceEvents } from '../../../ui/Source.ts';
import * as api from '../../api/api.ts';
import type { StatusModel } from '../../common/people/roster/StatusModel.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { chatCall } from '../chatCall.ts';
import { type MessageModel, readMessage, readTime } from './MessageModel.ts';

export interface MessageStoreEvents extends SourceEvents {
  /** Messages have come or gone; `changed` are those that were there before and look different now. */
  datachanged: [changed: ReadonlySet<MessageModel>];
  sendfailed: [message: MessageModel];
}

/** Whether a message from the server is newer than everything that was known when the user sent one. */
type IsLater = (message: MessageModel) => boolean;

/**
 * The messages exchanged with one person, in display order: those of the server by their ids, then the unsent ones.
 * The unsent ones outlive `clear`, so they wait here while another conversation is open.
 */
export class MessageStore extends Source {
  declare readonly events: MessageStoreEvents;

  readonly thread: StatusModel;
  readonly #myId: string;
  #messages: readonly MessageModel[] = [];
  readonly #sent = new Map<number, MessageModel>();
  readonly #unsent = new Map<MessageModel, IsLater>();
  /** Ids of messages that this window has sent, so that they can't be taken for another one with the same text. */
  readonly #claimed = new Set<number>();
  /** "New messages" is shown above the first incoming message after this id. */
  #markerAfter: number | undefined;
  #marker: MessageModel | undefined;

  constructor(thread: StatusModel, myId: string) {
    super();
    this.thread = thread;
    this.#myId = myId;
  }

  get messages(): readonly MessageModel[] {
    return this.#messages;
  }

  get hasUnsent(): boolean {
    return this.#unsent.size > 0;
  }

  isOwn(message: MessageModel): boolean {
    return message.from === this.#myId;
  }

  /** Takes messages in by their ids, and answers those that are new. `replaces` drops whatever is older than these. */
  merge(list: readonly api.Message[], replaces = false): MessageModel[] {
    const incoming = list.map(readMessage).sort(byId);
    if (replaces) for (const id of this.#sent.keys()) if (id < incoming[0]?.messageId) this.#sent.delete(id);
    const added: MessageModel[] = [];
    for (const message of incoming) {
      if (this.#sent.has(message.messageId)) continue;
      this.#sent.set(message.messageId, message);
      this.#dropUnsentCopy(message);
      added.push(message);
    }
    this.#publish();
    return added;
  }

  /** Forgets what the server can give again. */
  clear(): void {
    this.#sent.clear();
    this.#markerAfter = undefined;
    this.#publish();
  }

  getUnreadMarker(): MessageModel | undefined {
    return this.#marker;
  }

  /** Marks the first incoming message after `lastReadId`; without an id the marker goes. */
  setUnreadMarker(lastReadId: number | undefined): void {
    if (lastReadId === this.#markerAfter) return;
    this.#markerAfter = lastReadId;
    this.#publish();
  }

  /** Shows the message at once, as being sent. Ends when it is sent or has failed. */
  async send(text: string): Promise<void> {
    if (text.trim() === '') return;
    const from = this.#myId;
    const to = this.thread.getConversation()?.conversationId;
    const message: MessageModel = { messageId: Infinity, text, from, time: getCurrentDate(), status: 'sending' };
    const isLater = this.#laterThanNow();
    this.#unsent.set(message, isLater);
    this.#publish();

    const outcome = await chatCall(() => api.im.sendMessage({ message: { text, to, from }, markAsRead: false }));
    if (outcome.ok) {
      const messageId = Number(outcome.result.messageId);
      Object.assign(message, { messageId, time: readTime(outcome.result.time), status: 'sent' });
      this.#unsent.delete(message);
      this.#claimed.add(messageId);
      if (!this.#sent.has(messageId)) this.#sent.set(messageId, message);
    } else {
      message.status = 'failed';
      message.isUncertain = outcome.uncertain;
      // a copy that has taken its place meanwhile came from another window, if the server has refused this one
      if (!outcome.uncertain) this.#unsent.set(message, isLater);
    }
    this.#publish(message);
    if (this.#unsent.has(message)) this.fire('sendfailed', message);
  }

  /**
   * Replaces the failed message by a new one with its text. `readNewest` merges the end of the conversation, which shows
   * whether the server has the message already; false when that failed.
   */
  async resend(message: MessageModel, readNewest: () => Promise<boolean>): Promise<void> {
    if (message.status !== 'failed') return;
    if (message.isUncertain) {
      message.status = 'sending';
      this.#publish(message);
      const isRead = await readNewest();
      message.status = 'failed';
      this.#publish(message);
      if (!isRead) {
        // unless the change feed has brought it meanwhile: it was sent after all
        if (this.#unsent.has(message)) this.fire('sendfailed', message);
        return;
      }
    }
    if (this.#unsent.delete(message)) await this.send(message.text);
  }

  #laterThanNow(): IsLater {
    const newest = this.#messages.findLast(({ status }) => status === 'sent');
    if (newest) {
      const newestId = newest.messageId;
      return ({ messageId }) => messageId > newestId;
    }
    // the history hasn't come yet, and may hold the same words from last week
    const lastActivity = this.thread.getLastActivity();
    return ({ time }) => lastActivity === undefined || time > lastActivity;
  }

  /** The server has stored a message whose answer was lost, or is still to come. */
  #dropUnsentCopy(message: MessageModel): void {
    if (!this.isOwn(message) || this.#claimed.has(message.messageId)) return;
    const [copy] = [...this.#unsent].find(([{ text }, isLater]) => text === message.text && isLater(message)) ?? [];
    if (!copy) return;
    this.#unsent.delete(copy);
    this.#claimed.add(message.messageId);
  }

  #publish(edited?: MessageModel): void {
    const shown = new Set(this.#messages);
    const changed = new Set(edited && [edited]);
    const sent = [...this.#sent.values()].sort(byId);
    const messages = [...sent, ...this.#unsent.keys()];
    let previous: MessageModel | undefined;
    for (const message of messages) {
      if (message.previous !== previous || (edited && previous === edited)) changed.add(message);
      message.previous = previous;
      previous = message;
    }
    const after = this.#markerAfter ?? Infinity;
    const marker = sent.find((message) => message.messageId > after && !this.isOwn(message));
    if (marker !== this.#marker) for (const message of [marker, this.#marker]) if (message) changed.add(message);
    for (const message of changed) if (!shown.has(message)) changed.delete(message);
    if (!this.hasUnsent) this.#claimed.clear();
    this.#marker = marker;
    this.#messages = messages;
    this.fire('datachanged', changed);
  }
}

const byId = (one: MessageModel, other: MessageModel) => one.messageId - other.messageId;
