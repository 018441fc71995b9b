import { constants } from '../../frame/start/constants.ts';
import { type AiLabelType, typeOfInsights, typeOfLabels } from './aiLabels.ts';
import type { LabelData, Metadata } from './replies.ts';

/** How the embedded application names a mail. Without any id, all mails are meant. */
export interface ChangedMail {
  messageId?: string;
  fullMessageId?: string;
}

interface Entry<T> {
  data: T;
  timestamp: number;
}

const CACHE_TTL = 30 * constants.oneMinuteMilliseconds;

const isFresh = (timestamp = -Infinity) => Date.now() - timestamp < CACHE_TTL;

/**
 * What the service has said of mails. A message id is a mail's id in the mailbox; a full message id is the header by
 * which the service knows it, and several mails may share one. Stale labels still show until newer ones have come.
 */
export class AssistantCache {
  /** Each entry is stored under the message id and under the full message id. */
  readonly #labels = new Map<string, Entry<LabelData>>();
  readonly #metadata = new Map<string, Entry<Metadata>>();
  /** When the service last left a mail out of its results. No entry among the labels: that would hide the metadata's. */
  readonly #leftOutAt = new Map<string, number>();
  /** The full message ids under which a mail has been asked for, the latest last. */
  readonly #fullIds = new Map<string, string[]>();

  storeMessageIdMapping(messageId: string, fullMessageId: string): void {
    const others = this.#fullIds.get(messageId)?.filter((id) => id !== fullMessageId) ?? [];
    this.#fullIds.set(messageId, [...others, fullMessageId]);
  }

  /** Without data: the service was asked, and gave no result for this mail. */
  cacheLabels(messageId: string, data: LabelData | undefined): void {
    if (!data) {
      this.#dropLabels(messageId);
      this.#leftOutAt.set(messageId, Date.now());
      return;
    }
    const entry = { data, timestamp: Date.now() };
    for (const key of [messageId, data.full_message_id]) if (key) this.#labels.set(key, entry);
  }

  getCachedLabels(messageId: string): LabelData | undefined {
    return (this.#labels.get(messageId) ?? this.#labels.get(this.#fullIds.get(messageId)?.at(-1) ?? ''))?.data;
  }

  /** The service hasn't been asked for this mail's labels lately. */
  needsLabels(messageId: string): boolean {
    return !isFresh(this.#labels.get(messageId)?.timestamp) && !isFresh(this.#leftOutAt.get(messageId));
  }

  hasStaleLabels(): boolean {
    return [...this.#labels.values()].some(({ timestamp }) => !isFresh(timestamp));
  }

  cacheMetadata(messageId: string, data: Metadata): void {
    this.#metadata.set(messageId, { data, timestamp: Date.now() });
  }

  getCachedMetadata(messageId: string): Metadata | undefined {
    const entry = this.#metadata.get(messageId);
    return isFresh(entry?.timestamp) ? entry?.data : undefined;
  }

  /** Labels win over metadata, also an empty list of them. */
  getLabelType(messageId: string): AiLabelType | undefined {
    const data = this.getCachedLabels(messageId);
    if (data) return typeOfLabels(data.labels);
    const insights = this.getCachedMetadata(messageId)?.ai_insights;
    return insights && typeOfInsights(insights);
  }

  /** Drops labels and metadata of a mail, and of every mail that the service knows by the same id. */
  drop({ messageId = '', fullMessageId = '' }: ChangedMail): void {
    const fullIds = [fullMessageId, this.#labels.get(messageId)?.data.full_message_id ?? ''].filter(Boolean);
    const sharing = [...this.#fullIds].filter(([, ids]) => ids.some((id) => fullIds.includes(id))).map(([id]) => id);
    for (const id of [messageId, fullMessageId, ...sharing]) {
      this.#dropLabels(id);
      this.#leftOutAt.delete(id);
      this.#metadata.delete(id);
    }
  }

  /** Everything is to be asked for again. The labels stay meanwhile, or all rows would flicker. */
  expire(): void {
    for (const entry of this.#labels.values()) entry.timestamp = -Infinity;
    this.#leftOutAt.clear();
    this.#metadata.clear();
  }

  clear(): void {
    this.#labels.clear();
    this.#fullIds.clear();
    this.expire();
  }

  #dropLabels(key: string): void {
    this.#labels.delete(this.#labels.get(key)?.data.full_message_id ?? '');
    this.#labels.delete(key);
  }
}
