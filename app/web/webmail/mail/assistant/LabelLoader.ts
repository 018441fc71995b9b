import { Source } from '../../../ui/Source.ts';
import { assistant } from '../../common/assistant/OstrelClient.ts';
import { ostrelApi } from '../../frame/application/OstrelApi.ts';
import type { MailModel } from '../data/MailModel.ts';
import { askedAsItself, askedForLabels, readHeaders } from './mailHeaders.ts';

/** Asks for the labels of a list's mails that lack fresh ones, in one batch at a time. */
export class LabelLoader extends Source {
  readonly #getMailIds: () => readonly string[];
  #batch: AbortController | undefined;
  #isWantedAgain = false;
  /** No token was to be had: the list asks for none until one has come by another way. */
  #hasGivenUp = false;

  constructor(getMailIds: () => readonly string[]) {
    super();
    this.#getMailIds = getMailIds;
    this.listen(assistant, 'outdated', () => this.#restart());
    this.listen(ostrelApi, 'change', () => this.#restart());
    this.listen(assistant.session, 'token', () => this.#batch ?? this.fetchAiLabelsForVisibleEmails());
    this.own(() => this.#batch?.abort());
  }

  async fetchAiLabelsForVisibleEmails(): Promise<void> {
    this.#isWantedAgain = this.#batch !== undefined;
    if (this.#batch || !ostrelApi.isOstrelActiveForUser() || this.#missingIds().length === 0) return;
    const batch = new AbortController();
    this.#batch = batch;
    try {
      await this.#load(batch.signal);
    } finally {
      if (this.#batch === batch) this.#batch = undefined;
    }
    if (this.#isWantedAgain && !batch.signal.aborted) await this.fetchAiLabelsForVisibleEmails();
  }

  /** Loads the service's data of one mail; true when there is any. */
  async fetchAndCacheMetadata(mail: MailModel): Promise<boolean> {
    const data = assistant.cache.getCachedLabels(mail.id);
    if (data) return data.found && data.labels.length > 0;
    const asked = await askedAsItself(mail);
    return asked !== undefined && (await assistant.getEmailMetadata(asked)).ai_insights !== undefined;
  }

  /** The answer of a running batch no longer holds. */
  #restart(): void {
    this.#batch?.abort();
    this.#batch = undefined;
    this.#hasGivenUp = false;
    void this.fetchAiLabelsForVisibleEmails();
  }

  #missingIds(): string[] {
    return this.#getMailIds().filter((id) => assistant.cache.needsLabels(id));
  }

  async #load(signal: AbortSignal): Promise<void> {
    const { cache, session } = assistant;
    const token = this.#hasGivenUp ? session.getToken() : await session.waitForSessionToken();
    if (signal.aborted) return;
    this.#hasGivenUp = !token;
    if (!token) return;
    const mails = await readHeaders(this.#missingIds(), { quiet: true, signal });
    if (signal.aborted) return;
    for (const { id, inReplyTo, messageId } of mails) {
      for (const fullId of [inReplyTo, messageId]) if (fullId) cache.storeMessageIdMapping(id, fullId);
    }
    await assistant.getEmailLabelsBatch(
      mails.flatMap((mail) => askedForLabels(mail) ?? []),
      signal,
    );
  }
}
