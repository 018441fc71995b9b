/*
 * Keeps the chats of two people in memory and tells the sockets of both members what changes.
 * Sending, reading and muting first update the stored state and then push, since the pushes are
 * worked out from that state. One object serves both members, and records and messages are written
 * anew for the reader, whose time zone and side of the chat they depend on.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { type Account, perAccount } from '../world/account.ts';
import { writeWallStamp } from '../world/zone.ts';
import { type ChatSocket, socketsOf } from './ChatSocket.ts';

interface Message {
  id: number;
  from: Account;
  text: string;
  time: number;
}

/** A user's conversations by id. Both members hold the same object. */
export const conversationsOf = perAccount(() => new Map<string, Conversation>());

/** The chat of two people. */
export class Conversation {
  readonly id: string;
  readonly members: readonly [Account, Account];
  /** Oldest first; a message's id is its index plus one. */
  readonly #messages: Message[] = [];
  /**
   * The highest id read by each member; a member without an entry has read nothing, which counts
   * as 0.
   */
  readonly #lastReadIds = new Map<Account, number>();
  readonly #mutedBy = new Set<Account>();

  /** The existing conversation, or a new one. */
  static between(one: Account, other: Account): Conversation {
    // Sorted, so that the id is the same whichever of the two begins.
    const id = [one.login, other.login].sort().join('+');
    const conversation = conversationsOf(one).get(id) ?? new Conversation(id, [one, other]);
    // Entered for both members, which is why looking in the map of one is enough above.
    for (const member of [one, other]) conversationsOf(member).set(id, conversation);
    return conversation;
  }

  private constructor(id: string, members: [Account, Account]) {
    this.id = id;
    this.members = members;
  }

  partnerOf(member: Account): Account {
    return this.members[this.members[0] === member ? 1 : 0];
  }

  recordFor(reader: Account): ApiRecord<'Conversation'> {
    const partner = this.partnerOf(reader);
    const last = this.#messages.at(-1);
    // As an id is the index plus one, slicing at the mark skips just what was read: with mark 3
    // the slice begins at id 4. The reader's own messages are not counted.
    const receivedLastReadId = this.#lastReadId(reader);
    return {
      conversationId: this.id,
      contacts: [partner.address.toLowerCase(), reader.address.toLowerCase()],
      lastActivity: last ? writeWallStamp(last.time, reader.timeZone) : '',
      sentLastReadId: this.#lastReadId(partner),
      receivedLastReadId,
      receivedUnreadCount: this.#messages.slice(receivedLastReadId).filter(({ from }) => from !== reader).length,
      muted: this.#mutedBy.has(reader),
    };
  }

  /** Up to `count` messages, oldest first: the newest, or those right before an id. */
  history(reader: Account, count: number, beforeId = Infinity): ApiRecord<'Message'>[] {
    // With 320 messages, `beforeId` 5 gives end 4 and thus ids 1 to 4; without it, a count of 100
    // gives 221 to 320. An id of 1 or less gives an empty list.
    const end = Math.max(0, Math.min(beforeId - 1, this.#messages.length));
    return this.#messages.slice(Math.max(0, end - count), end).map((message) => this.#messageFor(reader, message));
  }

  /** Stores a message without any push, and returns its id. */
  add(from: Account, text: string, time: number): number {
    // `push` returns the new length, which is the id just given.
    return this.#messages.push({ id: this.#messages.length + 1, from, text, time });
  }

  /** `origin` gets no push of the message: its client shows it already. */
  send(from: Account, text: string, time: number, origin?: ChatSocket): number {
    const id = this.add(from, text, time);
    for (const member of this.members) {
      // Written per member for the sake of the time zone. The message must be stored by now, as
      // this takes the newest one.
      const list = this.history(member, 1);
      for (const socket of socketsOf(member)) {
        if (socket !== origin) socket.push('im.subscribeMessages', { list }, this.id);
      }
      const { lastActivity, receivedUnreadCount, contacts } = this.recordFor(member);
      // The sender's unread count does not change, so it is left out. The contacts go with message
      // 1, when a client may not know the conversation yet.
      this.#push(member, {
        lastActivity,
        ...(member !== from && { receivedUnreadCount }),
        ...(id === 1 && { contacts }),
      });
    }
    return id;
  }

  read(reader: Account, upToId: number): void {
    // an id from the future would mark messages as read before they are written
    const id = Math.min(upToId, this.#messages.length);
    // Marks only move forward. With three messages, 99 becomes 3; a later 3 or 0 changes nothing
    // and pushes nothing.
    if (id <= this.#lastReadId(reader)) return;
    this.#lastReadIds.set(reader, id);
    // The same mark has two names: `receivedLastReadId` for the reader, `sentLastReadId` for the
    // partner whose messages were read.
    this.#push(reader, { receivedLastReadId: id, receivedUnreadCount: this.recordFor(reader).receivedUnreadCount });
    this.#push(this.partnerOf(reader), { sentLastReadId: id });
  }

  mute(member: Account, muted: boolean, origin?: ChatSocket): void {
    if (muted) this.#mutedBy.add(member);
    else this.#mutedBy.delete(member);
    // Goes to the member's other sockets only; the partner is not told.
    this.#push(member, { muted }, origin);
  }

  #lastReadId(member: Account): number {
    return this.#lastReadIds.get(member) ?? 0;
  }

  #messageFor(reader: Account, { id, from, text, time }: Message): ApiRecord<'Message'> {
    const stamp = writeWallStamp(time, reader.timeZone);
    return { messageId: id, text, to: this.id, from: from.address.toLowerCase(), time: stamp };
  }

  /**
   * Sends just the changed fields with the conversation's id, so clients have to merge them into
   * the record they hold.
   */
  #push(member: Account, change: ApiRecord<'Conversation'>, except?: ChatSocket): void {
    for (const socket of socketsOf(member)) {
      if (socket !== except)
        socket.push('im.subscribeConversations', { list: [{ conversationId: this.id, ...change }] });
    }
  }
}
