/*
 * Ties the rating of a drafted reply to the composer that shows the draft. When the composer is
 * filled with a draft to edit, the answered mail is looked up, set as reply source, and its
 * DraftFeedback becomes the current one; any other fill leaves none. Thumbs, typing and the send
 * button act on that object, and its change events come back to decide visibility and render
 * again. Ratings stay in a map, so text and status outlast a switch between drafts.
 */
import { Component } from '../../../ui/Component.ts';
import { child, html, type Markup, nothing } from '../../../ui/render.ts';
import { assistant, type FeedbackType } from '../../common/assistant/OstrelClient.ts';
import { ostrelApi } from '../../frame/application/OstrelApi.ts';
import { tr } from '../../locale/translate.ts';
import type { EmailEditor } from '../composer/EmailEditor.ts';
import type { MailModel } from '../data/MailModel.ts';
import { DraftFeedback } from './DraftFeedback.ts';
import { takeDraftLink } from './draftLink.ts';
import './FeedbackPrompt.css';
import { askedAsItself } from './mailHeaders.ts';

const MAX_COMMENT_LENGTH = 2000;

/**
 * Numbers the textareas, so that two prompts on one page get different ids (the first ends in 1)
 * and each label points to its own field.
 */
let made = 0;

/** Makes the assistant's draft a reply to its mail, and asks below the editor whether it was helpful. */
export class FeedbackPrompt extends Component {
  static override readonly alias: string = 'aidraftfeedback';
  static override readonly cls: string = 'aiDraftFeedback';

  readonly #composer: EmailEditor;
  /** By the id of the answered mail; a draft that is opened again finds its rating. */
  readonly #ratings = new Map<string, DraftFeedback>();
  /**
   * Made once and placed by the template, not rendered from it. Its value therefore has to be set
   * by hand when the rating changes, as #link does.
   */
  readonly #comment = Object.assign(document.createElement('textarea'), {
    id: `ai-draft-feedback-text-${++made}`,
    className: 'textbox',
    autocomplete: 'off',
    maxLength: MAX_COMMENT_LENGTH,
    placeholder: tr('Your feedback helps us improve Ostrel.', 'mail'),
  });
  /**
   * Undefined while the composer holds no linked draft; the template is then empty and the prompt
   * hidden.
   */
  #feedback: DraftFeedback | undefined;

  constructor(composer: EmailEditor) {
    super({ itemId: 'aiDraftFeedback', hidden: true });
    this.#composer = composer;
    this.el.role = 'group';
    this.el.ariaLabel = tr('AI draft feedback', 'mail');
    // Fills without a linked draft must reach #link too, or the question about the previous draft
    // would stay.
    this.listen(composer, 'fill', (action, draft) =>
      this.#link(action === 'edit' && draft ? takeDraftLink(draft.id) : undefined),
    );
    this.listen(ostrelApi, 'change', () => this.#refresh());
    // Typing also resets a finished status to idle, so the thanks or the failure message goes away
    // with the first change.
    this.listen(this.#comment, 'input', () => this.#feedback?.setText(this.#comment.value));
    this.listen(this.#comment, 'keydown', (event) => this.#onKeyDown(event));
  }

  protected override template(): Markup {
    const feedback = this.#feedback;
    if (!feedback) return nothing;
    // The status "sent" alone does not bring the thanks: if "A" was sent and "AB" typed meanwhile,
    // isStored is false and the status line stays empty.
    const { isStored, status, type } = feedback;
    const failure = status === 'failed' ? tr('Feedback could not be sent. Please try again.', 'mail') : '';
    const close = tr('Close', 'common');
    return html`<div class="feedbackRow">
        <span class="feedbackQuestion">${tr('Was this AI draft helpful?', 'mail')}</span>
        ${thumb(feedback, 'THUMBS_UP', 'thumbUp', tr('Good draft', 'mail'))}
        ${thumb(feedback, 'THUMBS_DOWN', 'thumbDown', tr('Needs improvement', 'mail'))}
        <span class="feedbackStatus ${status}" role="status">${isStored ? tr('Thanks for your feedback', 'mail') : failure}</span>
        <button type="button" class="button flat iconOnly feedbackClose" title=${close} aria-label=${close} @click=${() => this.#close()}>
          <span class="icon close" aria-hidden="true"></span>
        </button>
      </div>
      <div class="feedbackRow feedbackReason" ?hidden=${!type}>
        <label for=${this.#comment.id}>
          ${type === 'THUMBS_UP' ? tr('What worked well? (optional)', 'mail') : tr('What could be better? (optional)', 'mail')}
        </label>
        ${child(this.#comment)}
        <button type="button" class="button" aria-disabled=${isStored} @click=${() => feedback.sendComment()}>
          ${tr('Send feedback', 'mail')}
        </button>
      </div>`;
  }

  #link(answered: MailModel | undefined): void {
    if (answered) this.#composer.setReplySource(answered);
    this.#feedback = answered && this.#ratingOf(answered);
    // Restores the comment typed for this mail, or empties the field. Setting the value from
    // script fires no input event, so setText isn't called and a status of "sent" survives.
    this.#comment.value = this.#feedback?.text ?? '';
    this.#refresh();
  }

  #ratingOf(mail: MailModel): DraftFeedback {
    const known = this.#ratings.get(mail.id);
    if (known) return known;
    // The function keeps hold of its own mail, so a request that ends after the user has gone to
    // another draft still counts for the right rating.
    const feedback = new DraftFeedback(async (type, text) => {
      const asked = await askedAsItself(mail);
      // With nothing to ask about, no request goes out and the rating ends as failed.
      return asked !== undefined && (await assistant.submitDraftFeedback(asked, type, text)).ok;
    });
    this.own(feedback).on('change', () => this.#refresh());
    this.#ratings.set(mail.id, feedback);
    return feedback;
  }

  #refresh(): void {
    // The comparison with false covers two cases: without a rating the left side is undefined,
    // which hides the prompt just as a dismissed one does. A dismissed rating stays in the map, so
    // its question doesn't come back when the draft is opened again.
    this.setVisible(this.#feedback?.dismissed === false && ostrelApi.isOstrelActiveForUser());
    this.update();
  }

  #close(): void {
    // Has to be read before dismiss(), whose change event hides the prompt and with it the focused
    // button. Focus goes to the composer just when it was in here, so that it isn't lost.
    const hadFocus = this.el.contains(document.activeElement);
    this.#feedback?.dismiss();
    if (hadFocus) this.#composer.focus();
  }

  /** With Ctrl the composer would send the mail. */
  #onKeyDown(event: KeyboardEvent): void {
    // Enter sends with or without modifier keys; preventDefault keeps the line break out of the
    // text.
    if (event.key !== 'Enter') return;
    event.stopPropagation();
    event.preventDefault();
    void this.#feedback?.sendComment();
  }
}

function thumb(feedback: DraftFeedback, type: FeedbackType, icon: string, name: string): Markup {
  // Uses aria-disabled instead of disabled, so the button keeps its focus during a request;
  // choose() itself ignores clicks while one is pending.
  return html`<button type="button" class="button flat iconOnly feedbackThumb" title=${name} aria-label=${name}
    aria-pressed=${feedback.type === type} aria-disabled=${feedback.status === 'pending'}
    @mousedown=${keepCaret} @click=${() => feedback.choose(type)}>
    <span class="icon ${icon}" aria-hidden="true"></span>
  </button>`;
}

/**
 * The default action of mousedown would move the focus to the button and take the caret out of the
 * text. The click still follows.
 */
const keepCaret = (event: Event) => event.preventDefault();

declare global {
  interface ComponentAliases {
    aidraftfeedback: FeedbackPrompt;
  }
}
