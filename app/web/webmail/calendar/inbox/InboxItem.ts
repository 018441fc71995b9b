import { styleMap } from 'lit-html/directives/style-map.js';
import { Button, type ButtonConfig } from '../../../ui/buttons/Button.ts';
import { Component, type ComponentEvents } from '../../../ui/Component.ts';
import { child, html, type Markup, nothing } from '../../../ui/render.ts';
import type * as api from '../../api/api.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { tr } from '../../locale/translate.ts';
import { findCalendar } from '../data/calendarFolders.ts';
import { ownCalendarName } from '../folders/CalendarNode.ts';
import { MeetingReplyField } from '../MeetingReplyField.ts';
import type { InboxEntry } from './InboxEntry.ts';
import { commentText, isChanged, proposedTimeText, senderText, startText, summaryText } from './inboxTexts.ts';
import type { AnsweredAttendee } from './mergeUpdates.ts';

export interface InboxItemEvents extends ComponentEvents {
  answer: [entry: InboxEntry, status: api.PartStatus];
  ok: [entry: InboxEntry];
  delete: [entry: InboxEntry];
  open: [entry: InboxEntry];
  showcomment: [marker: HTMLElement, comment: string];
}

type Offer = 'answers' | 'ok' | 'delete' | 'nothing';

let made = 0;

/** The card of one entry. It exists as long as the entry is listed, so a redraw keeps focus and caret. */
export class InboxItem extends Component {
  static override readonly alias: string = 'calendarinboxitem';
  static override readonly cls: string = 'inboxItem';
  declare readonly events: InboxItemEvents;

  /** Shows for whose mailbox the entry is. */
  namesRecipient = false;

  readonly #entry: InboxEntry;
  readonly #id = `inboxItem-${++made}`;
  readonly #buttons = new Map<Offer, Button[]>();
  #reply: MeetingReplyField | undefined;

  constructor(entry: InboxEntry) {
    super();
    this.#entry = entry;
    this.el.role = 'listitem';
    this.listen(this.el, 'click', ({ detail, target }) => {
      const isOwn = target instanceof Element && target.closest('.addCommentWrap, .itemButtons, .cross, .marker');
      // the second click of two may be meant for the card that was here before
      if (!isOwn && detail < 2 && this.#leadsToEvent) this.fire('open', entry);
    });
  }

  override focus(): void {
    this.el.querySelector<HTMLElement>('button.summary, .cross')?.focus();
  }

  protected override template() {
    const entry = this.#entry;
    const offer = offerFor(entry);
    const summary = html`${shownText(summaryText(entry))} ${stateMarkup(entry)}`;
    const close = tr('Close', 'common');
    const buttons = this.#buttonsFor(offer);
    this.el.classList.toggle('clickable', this.#leadsToEvent);
    return html`<div class="itemHead">
        ${
          this.#leadsToEvent
            ? html`<button type="button" class="summary" aria-describedby=${this.#id}>${summary}</button>`
            : html`<div class="summary" id="${this.#id}-summary">${summary}</div>`
        }
        ${markersOf(entry, (text) => this.#shows(text))}
        <button type="button" class="cross" aria-label=${close} data-tip=${close}
          aria-describedby=${this.#leadsToEvent ? nothing : `${this.#id}-summary ${this.#id}`}
          @click=${() => this.fire('ok', entry)}><span class="icon close"></span></button>
      </div>
      <div class="itemDetails" id=${this.#id}>
        ${this.namesRecipient ? recipientRow(entry) : nothing}
        ${row('start', startText(entry))}${row('proposed', proposedTimeText(entry))}
        ${row('place', shownText(entry.update.location))}
        ${row('cancelled', entry.isCancel() ? tr('Cancelled', 'calendar', { t_comment: 'the event was cancelled' }) : '')}
        ${row('organizer', entry.isRequest() ? `${tr('From:', 'calendar', { t_comment: 'who has sent the invitation' })} ${shownText(senderText(entry))}` : '')}
        ${entry.isRequest() ? nothing : entry.update.attendees.map((attendee) => this.#attendeeRow(attendee))}
      </div>
      ${offer === 'answers' ? html`<div class="addCommentWrap">${child(this.#replyField)}</div>` : nothing}
      <div class="itemButtons">${buttons.map((button) => child(button))}</div>`;
  }

  get #leadsToEvent(): boolean {
    return !this.#entry.isCorrupted && this.#entry.event !== undefined;
  }

  get #replyField(): MeetingReplyField {
    if (this.#reply) return this.#reply;
    const field = this.own(new MeetingReplyField({ value: this.#entry.replyComment }));
    this.listen(field.input, 'input', () => (this.#entry.replyComment = field.getValue()));
    return (this.#reply = field);
  }

  /** A click handler that opens the text beside what was clicked. */
  #shows(text: string): EventListener {
    return ({ currentTarget }) => currentTarget instanceof HTMLElement && this.fire('showcomment', currentTarget, text);
  }

  #attendeeRow(attendee: AnsweredAttendee): Markup {
    const { displayName, emailAddress, partStatus = 'PartNotResponded' } = attendee;
    const comment = commentText(this.#entry, attendee);
    const marker = html`<button type="button" class="marker comment" aria-label=${shownText(comment)} @click=${this.#shows(comment)}>
      <span class="icon sendMessage"></span>
    </button>`;
    return html`<div class="attendee">
      <span class="icon ${partStatus}" role="img" aria-label=${replyName(partStatus)}></span>
      <span class="ellipsis">${shownText(displayName || emailAddress)}</span>${comment ? marker : nothing}
    </div>`;
  }

  #buttonsFor(offer: Offer): Button[] {
    const buttons = this.#buttons.get(offer) ?? this.#makeButtons(offer).map((button) => this.own(button));
    this.#buttons.set(offer, buttons);
    return buttons;
  }

  #makeButtons(offer: Offer): Button[] {
    const [item, entry] = [this as InboxItem, this.#entry];
    const button = (itemId: string, text: string, run: ButtonConfig['run']) =>
      new Button({ itemId, text, run, isSlim: true, isDefault: itemId === 'accept' });
    // after an answer the next invitation moves up, and a double click would answer that one too
    const answer = (status: api.PartStatus) => (_: Button, event?: Event) =>
      (event instanceof MouseEvent && event.detail > 1) || item.fire('answer', entry, status);
    switch (offer) {
      case 'answers':
        return [
          button('accept', tr('Accept', 'calendar'), answer('PartAccepted')),
          button(
            'maybe',
            tr('Maybe', 'calendar', { t_comment: 'a button and a choice: answer to an invitation' }),
            answer('PartTentative'),
          ),
          button('decline', tr('Decline', 'calendar'), answer('PartDeclined')),
        ];
      case 'ok':
        return [button('ok', tr('OK', 'common'), () => item.fire('ok', entry))];
      case 'delete':
        return [button('delete', tr('Delete', 'common'), () => item.fire('delete', entry))];
      case 'nothing':
        return [];
    }
  }
}

/** A reply never offers "Delete", which would cancel the user's own meeting. */
export function offerFor(entry: InboxEntry): Offer {
  if (entry.isReply()) return 'ok';
  if (entry.isCorrupted || entry.isCancel()) return 'delete';
  if (!entry.isRequest()) return 'nothing';
  return entry.isResponded ? 'ok' : 'answers';
}

function row(cls: string, text: string): Markup {
  return text ? html`<div class="itemRow ${cls}">${text}</div>` : nothing;
}

function stateMarkup(entry: InboxEntry): Markup {
  if (entry.isCorrupted)
    return html`<span class="corrupted">${tr('(corrupted)', 'calendar', { t_comment: "follows the title of an invitation that can't be read" })}</span>`;
  return isChanged(entry)
    ? html`<span class="changed">${tr('(changed)', 'calendar', { t_comment: 'follows the title of an event that was changed' })}</span>`
    : nothing;
}

function markersOf(entry: InboxEntry, shows: (text: string) => EventListener): Markup {
  // a finger raises no tip
  const marker = (icon: string, tip: string) =>
    html`<span class="marker" tabindex="0" role="img" aria-label=${tip} data-tip=${tip}
      @click=${shows(tip)}><span class="icon ${icon}"></span></span>`;
  const description = entry.isReply() ? '' : (entry.update.description?.trim() ?? '');
  const corrupted = tr(
    'The invitation cannot be displayed properly as its data format is corrupted. Contact the organizer to find out more about the event.',
    'calendar',
  );
  return [
    shownText(description) ? marker('about', description) : nothing,
    entry.isCorrupted ? marker('error', corrupted) : nothing,
  ];
}

function recipientRow({ folder }: InboxEntry): Markup {
  const color = findCalendar(folder?.id)?.color;
  const swatch = color ? html`<span class="swatch" style=${styleMap({ '--calendar': color })}></span>` : nothing;
  const name = folder?.isPlaceMailbox() ? ownCalendarName() : folder?.ownerName;
  return html`<div class="itemRow recipient">${tr('To:', 'calendar', { t_comment: 'whom the invitation is for' })} ${swatch}${name}</div>`;
}

function replyName(status: api.PartStatus): string {
  if (status === 'PartAccepted')
    return tr('Accepted', 'calendarAttendeeView', { t_comment: 'the attendee has said yes' });
  if (status === 'PartDeclined') return tr('Declined', 'calendarAttendeeView');
  return status === 'PartTentative'
    ? tr('Tentatively accepted', 'calendarAttendeeView')
    : tr('Unknown', 'mail', { t_comment: "in place of a missing name; also an attendee whose answer isn't known" });
}

declare global {
  interface ComponentAliases {
    calendarinboxitem: InboxItem;
  }
}
