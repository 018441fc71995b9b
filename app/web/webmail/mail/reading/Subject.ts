/*
 * Draws a subject as a heading, with a button beside it when the folded heading cuts the text off.
 * Whether it does shows only in the page, so the text is drawn first and measured next, and a
 * changed result is drawn once more.
 */
import { Component } from '../../../ui/Component.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import { formatSubject, subjectDirection } from '../data/mailTexts.ts';

/** The subject of a shown mail. A long one is folded, so that it leaves room for the text. */
export class Subject extends Component {
  static override readonly alias: string = 'mailsubject';
  static override readonly cls: string = 'mailSubject';

  #mail: MailModel | undefined;
  #isLong = false;
  #isExpanded = false;

  constructor() {
    super();
    this.watchSize();
    this.on('resize', () => this.#measure());
  }

  setMail(mail: MailModel): void {
    // Comes before the drawing, since `#measure` skips an unfolded heading. The same mail set
    // again stays unfolded.
    if (mail !== this.#mail) this.#isExpanded = false;
    this.#mail = mail;
    this.update();
    this.#measure();
  }

  protected override template(): Markup {
    const text = formatSubject(this.#mail?.get('subject'));
    const title = this.#isExpanded ? tr('Show less', 'mail') : tr('More', 'common');
    return html`<h2 class="header-subject ${this.#isExpanded ? '' : 'folded'}" dir=${subjectDirection(text)} title=${text}>${text}</h2>${
      this.#isLong || this.#isExpanded
        ? html`<button type="button" class="unfoldSubject" title=${title} aria-label=${title}
            aria-expanded=${String(this.#isExpanded)} @click=${() => this.#toggle()}>
            <span class="icon menuArrow" aria-hidden="true"></span>
          </button>`
        : nothing
    }`;
  }

  #toggle(): void {
    this.#isExpanded = !this.#isExpanded;
    this.update();
    this.#measure();
  }

  #measure(): void {
    const heading = this.el.querySelector('h2');
    // Unfolded, the heading has nothing to cut off, so `#isLong` keeps what was measured while it
    // was folded.
    if (!heading || this.#isExpanded) return;
    // One pixel of difference doesn't count: with a `clientHeight` of 24, a `scrollHeight` of 25
    // is not long, but 48 is.
    const isLong = heading.scrollHeight > heading.clientHeight + 1;
    if (isLong === this.#isLong) return;
    this.#isLong = isLong;
    this.update();
  }
}

declare global {
  interface ComponentAliases {
    mailsubject: Subject;
  }
}
