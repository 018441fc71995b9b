/*
 * Loads the insights of the mail in an EmailPreview and shows them in two tabs. Turning to a mail
 * first shows what the cache holds and then asks the assistant; both ways end in
 * setAiReasoningData, which passes the insights to the tabs and closes the panel if there are
 * none. Events of the assistant update the label or start a new fetch, and the panel is emptied
 * when the assistant is no longer active for the user.
 */
import { Component } from '../../../ui/Component.ts';
import { child, html, type Markup } from '../../../ui/render.ts';
import { Tabs } from '../../../ui/tabs/Tabs.ts';
import { assistant } from '../../common/assistant/OstrelClient.ts';
import type { Insights, Metadata } from '../../common/assistant/replies.ts';
import { ostrelApi } from '../../frame/application/OstrelApi.ts';
import { tr } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { EmailPreview } from '../reading/EmailPreview.ts';
import './InsightsPanel.css';
import { ReasoningTab, SourcesTab } from './InsightsTabs.ts';
import { askedAsItself } from './mailHeaders.ts';

/** The assistant's analysis above the shown mail. Each mail begins with it closed. */
export class InsightsPanel extends Component {
  static override readonly alias: string = 'aiinsights';
  static override readonly cls: string = 'aiInsights';

  readonly #view: EmailPreview;
  readonly #reasoning = new ReasoningTab({ itemId: 'reasoning' });
  readonly #sources = new SourcesTab({ itemId: 'sources' });
  readonly #tabs = this.own(
    new Tabs({
      label: tr('AI Insights', 'ostrel'),
      tabs: [
        { title: tr('AI Reasoning', 'ostrel'), content: this.#reasoning },
        {
          title: tr('Sources', 'ostrel', { t_comment: 'documents from which the assistant has taken its answer' }),
          content: this.#sources,
        },
      ],
    }),
  );
  #mailId: string | undefined;
  #insights: Insights | undefined;
  /** The request whose answer is awaited; any other one is late. */
  #request: object | undefined;
  #isOpen = false;
  /**
   * The last known answer of #followLabel, kept so that the view is updated just when it flips.
   */
  #hasDraft = false;

  constructor(view: EmailPreview) {
    super();
    this.#view = view;
    this.listen(assistant, 'mailschange', () => this.#followLabel());
    this.listen(assistant, 'outdated', () => this.#fetchAIInsights());
    // Turning to undefined also forgets the mail id, so setMail with the same mail loads it anew
    // later.
    this.listen(ostrelApi, 'change', () => ostrelApi.isOstrelActiveForUser() || this.#turnTo(undefined));
  }

  setMail({ id }: MailModel): void {
    // The same mail given again keeps the panel open and starts no second fetch.
    if (id === this.#mailId) return;
    // Must come before the fetch: it sets the id that the fetch checks, and it clears #request,
    // which would otherwise discard the fetch just begun.
    this.#turnTo(id);
    void this.#fetchAIInsights();
  }

  setAiReasoningData(metadata: Metadata | undefined): void {
    // Whatever sets the data makes a running request late, so an older answer can't overwrite it.
    this.#request = undefined;
    this.#insights = metadata?.ai_insights;
    for (const tab of [this.#reasoning, this.#sources]) tab.setInsights(this.#insights);
    // An open panel stays open when fresh insights arrive and closes when they are missing; a
    // closed one is never opened here.
    this.#setOpen(this.#isOpen && this.#insights !== undefined);
  }

  protected override template(): Markup {
    const isOpen = this.#isOpen;
    // a mail with a label will have insights: their line is kept free, so that the text doesn't jump
    const isExpected = this.#request !== undefined && assistant.getAiLabel(this.#mailId ?? '') !== null;
    const state = !this.#insights ? 'expected' : isOpen ? 'expanded' : '';
    return html`<section class="ai-reasoning-container ${state}" ?hidden=${!this.#insights && !isExpected} aria-label=${tr('AI Insights', 'ostrel')}>
      <button type="button" class="ai-main-header" aria-expanded=${isOpen} @click=${() => this.#setOpen(!isOpen)}>
        <span class="icon ostrel" aria-hidden="true"></span>${tr('AI Insights', 'ostrel')}
        <span class="icon main-chevron expand ${isOpen ? 'rotated' : ''}" aria-hidden="true"></span>
      </button>
      <div class="ai-main-section" ?hidden=${!isOpen}>${child(this.#tabs)}</div>
    </section>`;
  }

  #turnTo(mailId: string | undefined): void {
    this.#mailId = mailId;
    // Reset before setAiReasoningData reads it; otherwise cached insights of the new mail would
    // appear opened if the last mail's were.
    this.#isOpen = false;
    this.#tabs.setActive(this.#reasoning);
    this.#reasoning.openDetails(undefined);
    this.setAiReasoningData(mailId ? assistant.cache.getCachedMetadata(mailId) : undefined);
    this.#followLabel();
  }

  async #fetchAIInsights(): Promise<void> {
    const mail = this.#view.getModel();
    // The view may have no mail, or one that setMail hasn't announced yet; nothing is fetched
    // then.
    if (!mail || mail.id !== this.#mailId) return;
    // A fresh object serves as token, compared by identity. If mail B is set while A is awaited,
    // #request no longer holds A's token and A's answer is dropped. The check follows both awaits,
    // the first one also sparing a useless metadata request.
    const request = {};
    this.#request = request;
    this.update();
    const asked = await askedAsItself(mail);
    if (this.#request !== request) return;
    // If asked is undefined, so is the metadata, and the insights shown so far are removed.
    const metadata = asked && (await assistant.getEmailMetadata(asked));
    if (this.#request === request) this.setAiReasoningData(metadata);
  }

  #setOpen(isOpen: boolean): void {
    this.#isOpen = isOpen;
    // The class on the view has to match #isOpen, so changes of the open state end here, including
    // the reset in #turnTo.
    this.#view.el.classList.toggle('email-scroll-together', isOpen);
    this.update();
  }

  /** The view's button "View AI Draft" comes and goes with the label. */
  #followLabel(): void {
    const hasDraft = assistant.getAiLabel(this.#mailId ?? '')?.type === 'drafted';
    if (hasDraft !== this.#hasDraft) this.#view.requestUpdate();
    this.#hasDraft = hasDraft;
    this.requestUpdate();
  }
}

declare global {
  interface ComponentAliases {
    aiinsights: InsightsPanel;
  }
}
