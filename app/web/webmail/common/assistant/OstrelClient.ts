import { Source, type SourceEvents } from '../../../ui/Source.ts';
import { type OstrelApi, ostrelApi } from '../../frame/application/OstrelApi.ts';
import { constants, getMyMail } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { AssistantCache, type ChangedMail } from './AssistantCache.ts';
import { type AiLabel, aiLabel } from './aiLabels.ts';
import { type ForwardSettings, failed, forward, JSON_BODY, type Outcome, type ServiceRequest } from './forward.ts';
import { type LabelData, type Metadata, readLabels, readMetadata, textOf } from './replies.ts';
import { SessionToken } from './SessionToken.ts';

/** A mail as requests to the service name it. */
export interface ServiceMail {
  /** The mail's header by which the service identifies it. */
  full_message_id: string;
  /** Its id in the mailbox. */
  message_id: string;
  timestamp?: string;
}

export type FeedbackType = 'THUMBS_UP' | 'THUMBS_DOWN';

export interface OstrelClientEvents extends SourceEvents {
  /** What is known of mails has changed: labels are to be drawn anew. */
  mailschange: [];
  /** The service has new data: views with labels or insights ask again. */
  outdated: [];
}

interface MetadataRequest {
  answer: Promise<Metadata>;
  ending: AbortController;
}

const EMAIL = '/integrations/qv/email';
/** The service needs a moment until its answers hold what its application has reported. */
const REFRESH_DELAY = 1500;
const FEEDBACK_TIMEOUT = 150_000;
/** With more at a time, the oldest request is cancelled: its mail is hardly shown any more. */
const MAX_METADATA_REQUESTS = 2;

/** The calls to the assistant's service, and the cache of their answers. No failure is shown to the user. */
export class OstrelClient extends Source {
  declare readonly events: OstrelClientEvents;

  readonly session = this.own(new SessionToken());
  readonly cache = new AssistantCache();

  readonly #switches: OstrelApi;
  readonly #metadataRequests = new Map<string, MetadataRequest>();
  /** Increases with each change after which earlier answers are outdated. */
  #epoch = 0;
  #lastReport: Promise<unknown> = Promise.resolve();

  constructor(switches: OstrelApi) {
    super();
    this.#switches = switches;
    this.listen(switches, 'change', () => this.#followSwitches());
    this.#followSwitches();
  }

  getAiLabel(messageId: string): AiLabel | null {
    const type = this.#switches.isOstrelActiveForUser() && this.cache.getLabelType(messageId);
    return type ? aiLabel(type) : null;
  }

  /** One request for all mails; it fails at once without a token. */
  async getEmailLabelsBatch(emails: readonly ServiceMail[], signal?: AbortSignal): Promise<Outcome<LabelData[]>> {
    if (emails.length === 0) return { ok: true, value: [] };
    const epoch = this.#epoch;
    const body = { email_persona: getMyMail().address, emails };
    const outcome = await this.#authorized({ path: `${EMAIL}/labels`, headers: JSON_BODY, body }, { signal });
    if (!outcome.ok) return outcome;
    if (!Array.isArray(outcome.value.results)) return failed('Failed to parse response');
    const results = readLabels(outcome.value.results);
    if (epoch === this.#epoch) this.#storeLabels(emails, results);
    return { ok: true, value: results };
  }

  async getEmailLabelsAll(page = 1, limit = 100): Promise<Outcome<{ results: LabelData[]; pagination: unknown }>> {
    const epoch = this.#epoch;
    const query = { email_persona: getMyMail().address, page: page || 1, limit: limit || 100 };
    const outcome = await this.#authorized({ path: `${EMAIL}/labels`, query });
    if (!outcome.ok) return outcome;
    const results = readLabels(outcome.value.results);
    if (epoch === this.#epoch) this.#storeLabels([], results);
    return { ok: true, value: { results, pagination: outcome.value.pagination } };
  }

  /** Callers for one mail share a request. A failure is a record without `success`, and is cached like an answer. */
  async getEmailMetadata(mail: ServiceMail): Promise<Metadata> {
    const { message_id: id } = mail;
    const requests = this.#metadataRequests;
    const known = this.cache.getCachedMetadata(id) ?? requests.get(id)?.answer;
    if (known) return known;
    const [oldest] = requests.keys();
    if (requests.size >= MAX_METADATA_REQUESTS) this.#endMetadataRequest(oldest);
    const ending = new AbortController();
    const answer = this.#loadMetadata(mail, ending.signal);
    requests.set(id, { answer, ending });
    return answer;
  }

  /** Reports to the service that the user has sent a mail. Reports go out one by one, on a single connection. */
  markEmailSent(mail: ServiceMail): Promise<Outcome<unknown>> {
    const report = this.#lastReport.then(async () => {
      const outcome = await this.#post('mark-sent', mail);
      if (!outcome.ok) return outcome;
      this.#invalidate({});
      this.fire('outdated');
      return outcome;
    });
    this.#lastReport = Promise.allSettled([report]);
    return report;
  }

  /** Succeeds only when the service confirms that it has stored the feedback. */
  async submitDraftFeedback(mail: ServiceMail, type: FeedbackType, text?: string): Promise<Outcome<unknown>> {
    const feedback = { ...mail, feedback_type: type, feedback_text: text };
    const outcome = await this.#post('feedback', feedback, { timeout: FEEDBACK_TIMEOUT });
    if (!outcome.ok || outcome.value.success === true) return outcome;
    return failed(textOf(outcome.value.error) || 'Draft feedback was not saved');
  }

  /** The embedded application has sent a draft or changed a label. */
  refreshLabelsAfterChange(mail: ChangedMail): void {
    this.#invalidate(mail);
    this.after(REFRESH_DELAY, () => {
      this.#invalidate(mail); // what was fetched meanwhile may still be the old state
      this.fire('outdated');
    });
  }

  #followSwitches(): void {
    if (this.#switches.isOstrelActiveForUser()) {
      void this.session.ensureSessionToken();
      return;
    }
    this.session.clear();
    this.cache.clear();
    this.#invalidate({});
  }

  #invalidate(mail: ChangedMail): void {
    this.#epoch++;
    for (const id of this.#metadataRequests.keys()) this.#endMetadataRequest(id);
    if (mail.messageId || mail.fullMessageId) this.cache.drop(mail);
    else this.cache.expire();
    this.fire('mailschange');
  }

  /** The service answers each full message id once, however many mails have asked by it. */
  #storeLabels(asked: readonly ServiceMail[], results: readonly LabelData[]): void {
    const byFullId = new Map(results.map((data) => [data.full_message_id, data]));
    const askedIds = new Set(asked.map((mail) => mail.full_message_id));
    for (const mail of asked) this.cache.cacheLabels(mail.message_id, byFullId.get(mail.full_message_id));
    for (const data of results) if (!askedIds.has(data.full_message_id)) this.cache.cacheLabels(data.message_id, data);
    this.fire('mailschange');
  }

  async #loadMetadata(mail: ServiceMail, signal: AbortSignal): Promise<Metadata> {
    const { full_message_id, message_id, timestamp } = mail;
    const hasToken = (await this.session.waitForSessionToken()) !== null;
    if (signal.aborted) return { success: false };
    const query = { email_persona: getMyMail().address, full_message_id, message_id, lang: language(), timestamp };
    const outcome = await this.#authorized({ path: `${EMAIL}/metadata`, query }, { signal });
    if (signal.aborted) return { success: false };
    this.#metadataRequests.delete(message_id);
    const metadata = outcome.ok ? readMetadata(outcome.value) : { success: false, error: outcome.error.message };
    if (hasToken) {
      this.cache.storeMessageIdMapping(message_id, full_message_id);
      this.cache.cacheMetadata(message_id, metadata);
      this.fire('mailschange');
    }
    return metadata;
  }

  #endMetadataRequest(messageId: string): void {
    this.#metadataRequests.get(messageId)?.ending.abort();
    this.#metadataRequests.delete(messageId);
  }

  async #authorized(request: ServiceRequest, settings?: ForwardSettings): Promise<Outcome<Record<string, unknown>>> {
    const token = this.session.getToken();
    if (!token) return failed('No valid Ostrel token available');
    if (!getMyMail().address) return failed('The user has no address');
    return forward({ ...request, headers: { Authorization: `Bearer ${token}`, ...request.headers } }, settings);
  }

  /** The server adds the user's credentials to these itself. */
  async #post(
    name: string,
    fields: ServiceMail,
    settings?: ForwardSettings,
  ): Promise<Outcome<Record<string, unknown>>> {
    const persona = getMyMail().address;
    if (!persona || !fields.full_message_id || !fields.message_id)
      return failed(`Missing required parameters for ${name}`);
    const body = { email_persona: persona, ...fields };
    return forward({ path: `${EMAIL}/${name}`, headers: JSON_BODY, body }, settings);
  }
}

export const assistant = new OstrelClient(ostrelApi);

/** The language in which the service is to explain itself. */
function language(): string {
  const chosen: unknown = settings.get('webmail.lang') ?? 'default';
  return textOf(chosen === 'default' ? constants.DETECTED_LANGUAGE : chosen) || 'en';
}
