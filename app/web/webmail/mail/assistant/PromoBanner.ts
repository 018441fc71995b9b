/*
 * Shows a banner that requests access to the assistant, and opens the introduction window by
 * itself the first time it is drawn. Banner and window share one request method, guarded by two
 * flags, so a request is sent once however it was started. Success switches the banner to a
 * confirmation that fades out after a while; a failure leaves it as it was and only notifies the
 * user. Closing and the end of the confirmation share the same fade.
 */
import { Component } from '../../../ui/Component.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { attempt, Server } from '../../api/api.ts';
import { momentOf, persistWebmailPrefSilently, shouldShowPromoBanner } from '../../common/assistant/promotion.ts';
import { ostrelApi } from '../../frame/application/OstrelApi.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { tr } from '../../locale/translate.ts';
import { LearnMoreWindow } from './LearnMoreWindow.ts';
import './PromoBanner.css';

// in milliseconds
const CONFIRMATION_TIME = 5000;
const FADE_TIME = 200;

/** Offers the assistant, above the mail list, to a user who doesn't have it. */
export class PromoBanner extends Component {
  static override readonly alias: string = 'ostrelpromobanner';
  static override readonly cls: string = 'ostrelPromoBanner';

  readonly #passFocusOn: () => void;
  #learnMore: LearnMoreWindow | undefined;
  #isRequesting = false;
  #isConfirmed = false;

  /** `passFocusOn`: moves the focus when the banner disappears. */
  constructor(passFocusOn: () => void) {
    super({ itemId: 'ostrelPromoBanner', hidden: !shouldShowPromoBanner() });
    this.#passFocusOn = passFocusOn;
    this.listen(ostrelApi, 'switchsave', () => this.hide());
  }

  /**
   * The preference is stored before the window opens, so the introduction counts as shown even if
   * the user closes it at once. The zero delay lets the first drawing finish first.
   */
  protected override afterFirstDraw(): void {
    if (momentOf('ostrelIntroShownAt')) return;
    persistWebmailPrefSilently('ostrelIntroShownAt');
    this.after(0, () => this.#showLearnMore());
  }

  protected override template(): Markup {
    const isConfirmed = this.#isConfirmed;
    const close = tr('Close', 'common');
    const text = isConfirmed
      ? tr('Request submitted. Your request to access Ostrel AI has been sent to your admin.', 'mail')
      : tr(
          'This column could be shorter. Let Ostrel AI respond to the common ones, using your rules and approved knowledge. Request access.',
          'mail',
        );
    // After confirmation the button stays in place but leaves the tab order; `aria-disabled`
    // doesn't block clicks, which `#requestAccess` then ignores.
    return html`<button type="button" class="ostrelPromoBanner-action" tabindex=${isConfirmed ? -1 : nothing}
        aria-label=${tr('Request Ostrel AI access for your account', 'mail')} aria-describedby="ostrelPromoText"
        aria-disabled=${isConfirmed} @click=${() => this.#requestAccess()}></button>
      <span class="icon ${isConfirmed ? 'success' : 'ostrel'}" aria-hidden="true"></span>
      <p id="ostrelPromoText" class="ostrelPromoBanner-text">${text}</p>
      <div class="ostrelPromoBanner-overlay" ?hidden=${isConfirmed}>
        <span class="button default" aria-hidden="true">${tr('Request Access', 'mail')}</span>
        <button type="button" class="button flat ostrelPromoBanner-learnMore"
          aria-label=${tr('Learn more about Ostrel AI in Quorvel', 'mail')} @click=${() => this.#showLearnMore()}>
          ${tr('Learn more', 'mail')}
        </button>
      </div>
      <button type="button" class="button flat iconOnly ostrelPromoBanner-close" title=${close} aria-label=${close} @click=${() => this.#dismiss()}>
        <span class="icon close" aria-hidden="true"></span>
      </button>`;
  }

  #showLearnMore(): void {
    // An open window is reused; after it was closed a new one is made, owned by the banner.
    if (!this.#learnMore?.isOpen) this.#learnMore = this.own(new LearnMoreWindow(() => this.#requestAccess()));
    this.#learnMore.show();
  }

  async #requestAccess(): Promise<void> {
    // A second click during the request, or one after success, does nothing. After a failure both
    // flags are false, so the user can try again.
    if (this.#isRequesting || this.#isConfirmed) return;
    this.#isRequesting = true;
    const { aborted, ok } = await attempt(Server.requestOstrelAccess());
    this.#isRequesting = false;
    if (ok) this.#confirm();
    else if (!aborted)
      statusNotifier.notify(tr('Could not send your request right now. Please try again later.', 'settings'));
  }

  /**
   * A request made from the window usually finds the focus outside the banner and then leaves it
   * there.
   */
  #confirm(): void {
    // "Learn more" is about to vanish
    if (this.el.contains(document.activeElement))
      this.el.querySelector<HTMLElement>('.ostrelPromoBanner-close')?.focus();
    this.#isConfirmed = true;
    this.el.classList.add('ostrelPromoBanner-confirmed');
    this.requestUpdate();
    this.after(CONFIRMATION_TIME, () => this.#fadeOut());
    statusNotifier.notify(tr('Your request has been sent to your admin.', 'settings'));
  }

  #dismiss(): void {
    // Closing the confirmation is no refusal of the offer, so no dismissal is stored then.
    if (!this.#isConfirmed) persistWebmailPrefSilently('ostrelPromoBannerDismissedAt');
    this.#fadeOut();
  }

  #fadeOut(): void {
    // The focus has to move on before `inert` is set, because an inert element can't keep it and
    // the check would come too late.
    if (this.el.contains(document.activeElement)) this.#passFocusOn();
    this.el.inert = true;
    this.after(FADE_TIME, () => this.hide());
  }
}

declare global {
  interface ComponentAliases {
    ostrelpromobanner: PromoBanner;
  }
}
