import { Source, type SourceEvents } from '../../ui/Source.ts';
import * as api from '../api/api.ts';
import type { StatusModel } from '../common/people/roster/StatusModel.ts';
import { StatusStore } from '../common/people/roster/StatusStore.ts';
import { tr } from '../locale/translate.ts';
import { chatCall } from './chatCall.ts';
import { MessageStore } from './conversation/MessageStore.ts';
import { Opening } from './conversation/Opening.ts';

export interface OpenOptions {
  /** A click on a notice led here: the user has read nothing yet. */
  fromNotification?: boolean;
}

export interface ConversationsEvents extends SourceEvents {
  /** The user's choice has been carried out; it may be the conversation that was open already. */
  open: [opening: Opening];
  /** The person whose conversation is being created; undefined once it has opened or failed. */
  creating: [person: StatusModel | undefined];
  error: [text: string];
}

export const cannotCreateText = (id: string) => tr('Cannot create conversation %1', 'messages', { t_args: [id] });

/** The open conversation, changing to another one, and muting. */
export class Conversations extends Source {
  declare readonly events: ConversationsEvents;

  readonly #roster = StatusStore.started();
  #opening: Opening | undefined;
  /** The user's latest choice: a conversation created for an earlier one stays closed. */
  #choice: object | undefined;
  readonly #stores = new Map<StatusModel, MessageStore>();
  /** Unsubscriptions on their way, by conversation. */
  readonly #leaving = new Map<string, Promise<unknown>>();
  /** The latest mute request of a person, with the state to go back to when it is refused. */
  readonly #muting = new Map<StatusModel, { fallback: boolean }>();

  get opening(): Opening | undefined {
    return this.#opening;
  }

  get selectedThread(): StatusModel | undefined {
    return this.#opening?.store.thread;
  }

  get hasUnsentMessages(): boolean {
    return [...this.#stores.values()].some((store) => store.hasUnsent);
  }

  /** The open conversation stays until the chosen one exists. */
  async open(person: StatusModel, options: OpenOptions = {}): Promise<void> {
    const choice = (this.#choice = {});
    if (!person.getConversation()) {
      this.fire('creating', person);
      const outcome = await chatCall(() => api.im.createConversation({ contacts: [person.get('email')] }));
      if (this.destroyed || this.#choice !== choice) return;
      if (!outcome.ok || !outcome.result.conversation) {
        this.fire('creating', undefined);
        this.fire('error', cannotCreateText(person.id));
        return;
      }
      // what has been pushed meanwhile is newer
      person.set('conversation', { ...outcome.result.conversation, ...person.getConversation() });
    }
    const current = this.#opening;
    if (current?.store.thread !== person) this.#opening = this.#switchTo(person, options);
    else {
      void current.subscribe();
      if (!options.fromNotification) current.acknowledge();
    }
    if (this.#opening) this.fire('open', this.#opening);
    this.fire('creating', undefined);
  }

  /** Shows the new state at once, and takes it back when the server refuses. */
  async toggleMute(): Promise<void> {
    if (!this.#opening) return;
    const { conversationId, store } = this.#opening;
    const person = store.thread;
    const mute = !person.get('muted');
    const request = { fallback: this.#muting.get(person)?.fallback ?? !mute };
    this.#muting.set(person, request);
    this.#showMuted(person, mute);
    const { ok } = await chatCall(() => api.im.muteConversation({ conversationId, mute }));
    const latest = this.#muting.get(person);
    if (latest !== request) {
      if (ok && latest) latest.fallback = mute;
      return;
    }
    this.#muting.delete(person);
    if (ok) return;
    this.#showMuted(person, request.fallback);
    this.fire('error', tr('Cannot change conversation settings', 'messages'));
  }

  #switchTo(person: StatusModel, options: OpenOptions): Opening {
    if (this.#opening) this.#leave(this.#opening);
    const store = this.#stores.get(person) ?? this.own(new MessageStore(person, this.#roster.getMe()?.id ?? ''));
    this.#stores.set(person, store);
    const after = this.#leaving.get(person.getConversation()?.conversationId ?? '');
    const opening = this.own(new Opening(store, { ...options, after }));
    opening.on('historyfailed', () => this.fire('error', tr('Cannot load chat history', 'messages')));
    return opening;
  }

  #leave(opening: Opening): void {
    const { conversationId, isSubscribed } = opening;
    opening.destroy();
    if (!isSubscribed) return;
    const request = chatCall(() => api.im.unsubscribeMessages({ conversationId }));
    this.#leaving.set(
      conversationId,
      request.then(() => this.#leaving.delete(conversationId)),
    );
  }

  #showMuted(person: StatusModel, muted: boolean): void {
    Object.assign(person.getConversation() ?? {}, { muted });
    person.set('muted', muted);
    this.#roster.detectTotalUnreadChange();
  }
}
