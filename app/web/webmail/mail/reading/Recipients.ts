import { Component } from '../../../ui/Component.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { constants } from '../../frame/start/constants.ts';
import { tr, trLater } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { Email } from '../data/mailFields.ts';
import { formatEmail } from '../data/mailMarkup.ts';

type Field = 'to' | 'cc' | 'bcc';

const LABELS: Readonly<Record<Field, () => string>> = {
  to: trLater('To:', 'mail'),
  cc: trLater('Cc:', 'mail'),
  bcc: trLater('Bcc:', 'mail'),
};
const FIELDS = Object.keys(LABELS) as Field[];
/** No line has room for more, and a mail to thousands is drawn as fast as any other. */
const MOST_IN_LINE = 40;
/** So many can be drawn without a wait; each further click brings more. */
const MOST_AT_ONCE = 500;
/** Pixels, for the button with the number of hidden recipients. */
const BUTTON_WIDTH = 90;

/** To whom a mail went: a line for each field, which unfolds when there are more people than fit. */
export class Recipients extends Component {
  static override readonly alias: string = 'mailrecipients';
  static override readonly cls: string = 'recipients';

  #mail: MailModel | undefined;
  #lists: readonly (readonly Email[])[] = FIELDS.map(() => []);
  /** How many people the unfolded lines may show. */
  readonly #expanded = new Map<Field, number>();
  /** How many people the folded lines show; unknown until they have been measured. */
  #fitting: Partial<Record<Field, number>> = {};

  constructor() {
    super();
    this.watchSize();
    this.on('resize', () => this.#fold());
  }

  setMail(mail: MailModel): void {
    const lists = FIELDS.map((field) => mail.get(field));
    if (mail === this.#mail && lists.every((list, at) => list === this.#lists[at])) return;
    if (mail !== this.#mail) this.#expanded.clear();
    this.#mail = mail;
    this.#lists = lists;
    this.#fold();
  }

  protected override afterFirstDraw(): void {
    this.#fold();
  }

  protected override template(): Markup {
    return FIELDS.map((field, at) => this.#line(field, this.#lists[at]));
  }

  #line(field: Field, people: readonly Email[]): Markup {
    if (people.length === 0 && field !== 'to') return nothing;
    const isExpanded = this.#expanded.has(field);
    const shown = Math.min(people.length, this.#expanded.get(field) ?? this.#fitting[field] ?? MOST_IN_LINE);
    const more = people.length - shown;
    const text =
      more === 0 ? tr('Show less', 'mail') : tr('+%1 [more|more]', 'mail', { t_args: [more], t_pluralityBy: more });
    return html`<div class="${field} expandable-detail ${isExpanded ? '' : 'collapsed'}" data-field=${field}>
      <span class="expandable-detail-label">${LABELS[field]()}</span>
      <span class="expandable-detail-content"
        >${people.length === 0 ? constants.noRecipient : people.slice(0, shown).map(person)}</span
      >${
        isExpanded || more > 0
          ? html`<button type="button" class="expandable-detail-btn" aria-expanded=${String(isExpanded)}
              @click=${() => this.#toggle(field)}>${text}</button>`
          : nothing
      }
    </div>`;
  }

  #toggle(field: Field): void {
    const limit = this.#expanded.get(field);
    if (limit === undefined) this.#expanded.set(field, MOST_AT_ONCE);
    else if (limit < this.#lists[FIELDS.indexOf(field)].length) this.#expanded.set(field, 4 * limit);
    else this.#expanded.delete(field);
    this.#fold();
  }

  /** Draws the recipients that might fit, measures them, and removes those that don't. */
  #fold(): void {
    this.#fitting = {};
    this.update();
    if (!this.rendered || !this.live) return;
    const counts = FIELDS.map((field, at) => [field, this.#countFitting(field, this.#lists[at].length)] as const);
    const isFull = counts.every(([field, count], at) => this.#expanded.has(field) || count >= this.#lists[at].length);
    if (isFull) return;
    this.#fitting = Object.fromEntries(counts);
    this.update();
  }

  #countFitting(field: Field, count: number): number {
    const line = this.el.querySelector(`.${field}.collapsed > .expandable-detail-content`);
    if (!line || count < 2) return count;
    const { left, width } = line.getBoundingClientRect();
    const ends = Array.from(line.children, (person) => person.getBoundingClientRect().right - left);
    if (ends.length === count && (ends.at(-1) ?? 0) <= width + 1) return count;
    const room = this.el.getBoundingClientRect().right - left - BUTTON_WIDTH;
    return Math.max(1, ends.filter((end) => end <= room).length);
  }
}

function person(email: Email, at: number): Markup {
  return html`${at > 0 ? ', ' : nothing}${formatEmail(email, true, 'highlighted')}`;
}

declare global {
  interface ComponentAliases {
    mailrecipients: Recipients;
  }
}
