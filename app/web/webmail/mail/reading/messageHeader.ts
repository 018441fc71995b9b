/*
 * Builds the head of a shown mail as markup, in two layouts that share the helpers for photo,
 * sender, date and security labels. The functions keep no state: whatever they show is read from
 * the mail at each call, so a change of the mail appears only when the caller draws again. Subject
 * and recipients are components of the caller, which are merely placed here, and a click on the
 * flag goes back to the caller through `run`.
 */
import type { Component } from '../../../ui/Component.ts';
import { child, html, type Markup, nothing } from '../../../ui/render.ts';
import { contactRenderer } from '../../frame/shell/people/ContactRenderer.ts';
import { translateError } from '../../frame/utils/errors.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { Email } from '../data/mailFields.ts';
import { formatEmail } from '../data/mailMarkup.ts';
import { formatColorClass } from '../data/mailTexts.ts';
import type { MessageCommand } from './MessageTools.ts';
import { fillPlaces, PLACES } from './markupText.ts';
import { senderOf } from './sender.ts';

export interface HeaderParts {
  mail: MailModel;
  subject: Component;
  /** To, Cc and Bcc. */
  recipients: Component;
  run(command: MessageCommand): void;
}

export function olderHeader({ mail, recipients, subject }: HeaderParts): Markup {
  const isUrgent = mail.get('priority') === 'High';
  return html`<div class="header selectable">
    ${child(subject)}
    <div class="header-detail">
      ${photo(mail)}
      <div class="header-detail-fields">
        <div class="header-detail-fields-main">
          <div class="from">${from(mail)}</div>
          <div class="labels">
            ${securityLabels(mail)}${isUrgent ? html`<span class="priorityLabel">${tr('High priority', 'mail')}</span>` : nothing}
          </div>
        </div>
        ${child(recipients)}
      </div>
      <time class="datetime">${date(mail)}</time>
    </div>
  </div>`;
}

export function newerHeader({ mail, recipients, run, subject }: HeaderParts): Markup {
  const isFlagged = mail.isFlagged();
  const isReadOnly = mail.isReadOnly();
  // Read-only goes first: such a mail gets no flag colour here even if it is flagged, and its
  // button is disabled. The icon and `aria-pressed` still follow the flag.
  const state = isReadOnly ? 'isReadOnly' : isFlagged ? `isFlagged ${formatColorClass(mail.get('flagColor'))}` : '';
  const title = tr('Categorize', 'mail', { t_comment: 'a verb: give the mail a colour' });
  return html`<div class="header header-user-menu selectable">
    <div class="subjectRow">
      ${child(subject)}
      <div class="detailsRow">
        <div class="details">
          ${mail.hasAttachment() ? html`<span class="icon mailHasAttachment" title=${tr('Attachment', 'mail')}></span>` : nothing}
        </div>
        <time class="datetime">${date(mail)}</time>
        <button type="button" class="markAsFlag ${state}" title=${title} aria-label=${title} aria-pressed=${String(isFlagged)}
          ?disabled=${isReadOnly} @click=${() => run('flagColor')}>
          <span class="icon ${isFlagged ? 'mailHasFlag' : 'mailFlag'}" aria-hidden="true"></span>
        </button>
      </div>
    </div>
    <div class="header-detail">
      ${photo(mail)}
      <div class="header-detail-fields">
        <div class="header-detail-fields-main">
          <div class="textual"><div class="from">${from(mail)}</div></div>
          <div class="labels">${securityLabels(mail)}</div>
        </div>
        ${child(recipients)}
        <time class="datetimeBottom">${date(mail)}</time>
      </div>
    </div>
  </div>`;
}

function photo(mail: MailModel): Markup {
  const sender = mail.get('from');
  // Either can be missing in a sender; the data attributes then get an empty text instead of
  // "undefined".
  const { address = '', name = '' } = sender;
  return html`<div class="header-detail-photo">
    <div class="photo clickable" data-contactname=${name} data-mailaddress=${address}>
      ${contactRenderer.getPhotoTpl(senderOf(sender))}
    </div>
  </div>`;
}

/** The author, and the sender if another user has sent the mail for them. */
function from(mail: MailModel): Markup {
  const author = mail.get('from');
  const sender = mail.get('sender');
  // A sender without an address, or equal to the author, adds nothing, so the author stands alone.
  // With the same address but another name, both are shown.
  if (!sender.address || isSame(sender, author)) return detail(author);
  return fillPlaces(
    tr('%1 on behalf of %2', 'mail', { t_args: PLACES, t_comment: 'two people: who has sent the mail, and for whom' }),
    detail(sender),
    detail(author),
  );
}

const detail = (email: Email) => formatEmail(email, true, 'highlighted');

function isSame(one: Email, other: Email): boolean {
  // Case doesn't count, and a missing value equals an empty one: "Ann" matches "ANN", and
  // undefined matches "".
  const same = (first = '', second = '') => first.toLowerCase() === second.toLowerCase();
  return same(one.address, other.address) && same(one.name, other.name);
}

/** The moment that matters to the reader: when it was sent, last changed, or came. */
function date(mail: MailModel): string {
  // Tested before the draft state, so a draft that is opened as an attachment shows `sendDate`,
  // not `modifiedDate`.
  const isSent = mail.isSentItems() || mail.isAttachment();
  const field = isSent ? 'sendDate' : mail.isDraft() ? 'modifiedDate' : 'receiveDate';
  return formatDate(mail.get(field), 'dateAndTime');
}

function securityLabels(mail: MailModel): Markup {
  // May be missing, hence the optional steps below. A signed mail without it is labelled
  // `invalid`, with no title.
  const info = mail.get('signInfo');
  const isCertified = info?.cert?.validity?.isValid;
  // Three outcomes: a valid signature needs no class; a failed one is `semivalid` if its
  // certificate is valid by itself, else `invalid`. With `info.isValid` false and
  // `validity.isValid` true, the label gets `semivalid` and the icon `signedDoubtful`.
  const state = info?.isValid ? '' : isCertified ? 'semivalid' : 'invalid';
  const title = info?.isValid
    ? tr('The message is signed.', 'mail')
    : info?.error?.message
      ? translateError(info.error)
      : nothing;
  // Follows the same order of cases as `state`; change both together, or class and icon contradict
  // each other.
  const icon = info?.isValid ? 'signed' : isCertified ? 'signedDoubtful' : 'signedInvalid';
  const label = html`<span class="icon ${icon}" aria-hidden="true"></span>${tr('Signed', 'mail')}`;
  return html`${
    mail.isEncrypted()
      ? html`<span class="encryptedLabel"><span class="icon encMailIcon" aria-hidden="true"></span>${tr('Encrypted', 'mail')}</span>`
      : nothing
  }${
    mail.isSigned()
      ? html`<button type="button" class="signedLabel ${state}" aria-haspopup="dialog" title=${title}>${label}</button>`
      : nothing
  }`;
}
