import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type { FeedbackType } from '../../common/assistant/OstrelClient.ts';

/** True when the service has stored it. `text` is missing for a thumb alone. */
export type SubmitFeedback = (type: FeedbackType, text: string | undefined) => Promise<boolean>;

export interface DraftFeedbackEvents extends SourceEvents {
  change: [];
}

/** The user's rating of one draft, and how far the service has it. One request runs at a time. */
export class DraftFeedback extends Source {
  declare readonly events: DraftFeedbackEvents;

  type: FeedbackType | undefined;
  text = '';
  status: 'idle' | 'pending' | 'sent' | 'failed' = 'idle';
  dismissed = false;

  readonly #submit: SubmitFeedback;
  #sentText = '';
  #isSendQueued = false;

  constructor(submit: SubmitFeedback) {
    super();
    this.#submit = submit;
  }

  get isStored(): boolean {
    return this.status === 'sent' && this.text === this.#sentText;
  }

  /** Sends the thumb alone, whatever the comment field holds. */
  async choose(type: FeedbackType): Promise<void> {
    if (this.status === 'pending' || (this.status === 'sent' && this.type === type)) return;
    this.type = type;
    await this.#request(type, undefined);
  }

  setText(text: string): void {
    this.text = text;
    if (this.status !== 'pending') this.status = 'idle';
    this.fire('change');
  }

  async sendComment(): Promise<void> {
    if (!this.type || this.isStored) return;
    if (this.status === 'pending') this.#isSendQueued = true;
    else await this.#request(this.type, this.text);
  }

  dismiss(): void {
    this.dismissed = true;
    this.fire('change');
  }

  async #request(type: FeedbackType, text: string | undefined): Promise<void> {
    this.status = 'pending';
    this.fire('change');
    const isStored = await this.#submit(type, text);
    if (isStored && text !== undefined) this.#sentText = text;
    if (this.#isSendQueued) {
      this.#isSendQueued = false;
      return this.#request(type, this.text);
    }
    this.status = isStored ? 'sent' : 'failed';
    this.fire('change');
  }
}
