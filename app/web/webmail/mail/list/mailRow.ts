/*
 * Renders one mail as the markup of its list row, in one of two looks that the environment
 * selects. Both looks begin with the marks in words for screen readers and then combine the same
 * small builders, whose icons are hidden with `aria-hidden`. The builders keep no state and attach
 * no listeners: they read the mail when called, so a change shows once the row is rendered again.
 * The older look puts answered and forwarded into the bead; the newer one gives them an icon of
 * their own and adds an avatar.
 */
import { environment } from '../../../ui/environment.ts';
import { html, type Markup, nothing, type TemplateResult } from '../../../ui/render.ts';
import { colorOf, initialsOf } from '../../frame/shell/people/initials.ts';
import { constants } from '../../frame/start/constants.ts';
import { formatSize } from '../../frame/utils/sizes.ts';
import { shownName, shownText } from '../../frame/utils/texts.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { Email } from '../data/mailFields.ts';
import { formatEmail } from '../data/mailMarkup.ts';
import type { MailDateField } from '../data/mailOrder.ts';
import { formatColorClass, formatSubject, subjectDirection } from '../data/mailTexts.ts';

/** What the rows of a folder show. */
export interface RowFields {
  /**
   * Names the field that `date` reads from the mail, so the folder decides which of a mail's dates
   * its rows show.
   */
  date: MailDateField;
  /**
   * With 'to', a mail to several people shows the first recipient only.
   */
  correspondent: 'from' | 'to';
  /** The first words of the mail are shown below its subject. */
  hasText: boolean;
  /** A chip at the end of the row's last line, in the newer look. */
  label?(mail: MailModel): Markup;
}

/** The markup of one mail in the list. Its small things act when they are clicked: see `MailListView`. */
export function mailRow(mail: MailModel, fields: RowFields): TemplateResult {
  return environment.look === 'newer' ? newerRow(mail, fields) : olderRow(mail, fields);
}

/** Icons and type of a mail in words, for screen readers; the small icons themselves are hidden from them. */
export function spokenMarks(mail: MailModel): Markup {
  // Each entry is a word or false, and the filter drops the false ones. An unread mail with a flag
  // gives "Unread, Flag," in English.
  const marks = [
    mail.isUnread() && tr('Unread', 'mail', { t_comment: "the mail hasn't been read" }),
    mail.get('priority') === 'High' && tr('High Priority', 'mail'),
    mail.hasAttachment() && tr('Attachment', 'mail'),
    mail.isFlagged() && tr('Flag', 'common'),
    mail.isAnswered() && tr('Answered', 'search'),
    mail.isForwarded() && tr('Forwarded', 'mail', { t_comment: 'the mail has been forwarded' }),
  ].filter(Boolean);
  // The closing comma separates the marks from the correspondent, the next thing in the row that
  // isn't hidden from screen readers.
  return marks.length > 0 ? html`<span class="aloud">${`${marks.join(', ')},`}</span>` : nothing;
}

function newerRow(mail: MailModel, fields: RowFields): TemplateResult {
  const subject = formatSubject(mail.get('subject'));
  // Built once and placed in one of two spots: behind the preview if the folder shows text,
  // otherwise in the subject's line.
  const label = fields.label?.(mail);
  return html`${spokenMarks(mail)}${bead(mail)}${avatar(correspondentOf(mail, fields))}
    <div class="info-col">
      <div class="row">
        <div class="from" dir="auto">${correspondent(mail, fields)}</div>
        ${attachment(mail)}${date(mail, fields)}
      </div>
      <div class="row">
        ${priority(mail, formatColorClass(mail.get('exclamationColor')))}${answer(mail)}
        <div class="subject" dir=${subjectDirection(subject)} title=${subject}>${subject}</div>
        ${fields.hasText ? nothing : label}${removeItem()}${flag(mail, formatColorClass(mail.get('flagColor')))}
      </div>
      ${fields.hasText ? html`<div class="lastLine"><div class="message-text" dir="auto">${mail.get('preview')}</div>${label}</div>` : nothing}
    </div>`;
}

/**
 * `hasText` and `label` have no effect in this look. Flag and priority are called without a
 * colour, and the mail's size is shown instead of a preview.
 */
function olderRow(mail: MailModel, fields: RowFields): TemplateResult {
  const subject = formatSubject(mail.get('subject'));
  return html`${spokenMarks(mail)}<div class="row">
      ${bead(mail, answerOf(mail))}
      <div class="from" dir="auto">${correspondent(mail, fields)}</div>${date(mail, fields)}
    </div>
    <div class="row">
      ${removeItem()}
      <div class="subject" dir=${subjectDirection(subject)} title=${subject}>${subject}</div>
      <div class="details">
        ${flag(mail)}${priority(mail)}${attachment(mail)}<span class="mailSize">${formatSize(mail.get('size'))}</span>
      </div>
    </div>`;
}

/**
 * Undefined when recipients are wanted and the mail has none, such as a draft without an address;
 * `correspondent` and `avatar` each handle that case.
 */
function correspondentOf(mail: MailModel, { correspondent }: Pick<RowFields, 'correspondent'>): Email | undefined {
  return correspondent === 'to' ? mail.get('to')[0] : mail.get('from');
}

export function correspondent(mail: MailModel, fields: Pick<RowFields, 'correspondent'>): Markup {
  const person = correspondentOf(mail, fields);
  return person ? formatEmail(person) : constants.noRecipient;
}

/**
 * The empty default stands in for a missing recipient. Without a name or an address the column is
 * still rendered, but empty and without a colour.
 */
function avatar(person: Email = {}): Markup {
  const name = shownName(person) || shownText(person.address);
  if (!name) return html`<div class="avatar-col"></div>`;
  // Colour and initials come from the same string, the address if there is no name. It is hidden
  // from screen readers because the row also has the correspondent as text.
  return html`<div class="avatar-col named initials" style="--person:${colorOf(name, 'full')}" aria-hidden="true">
    ${initialsOf(name)}
  </div>`;
}

/**
 * Inside this function `date` is the name of the mail's field, not the function itself.
 */
function date(mail: MailModel, { date }: RowFields): Markup {
  const value = mail.get(date);
  return html`<div class="date" title=${formatDate(value, 'dateAndTime')}>${formatDate(value, 'niceDate')}</div>`;
}

// --- small things; the icons in them leave the pointer to what is around them

const icon = (cls: string) => html`<span class="icon ${cls}"></span>`;

/**
 * The dot that shows whether a mail is read, and changes it. In the older look it also shows whether a read mail was
 * answered or forwarded.
 */
export function bead(mail: MailModel, mark = ''): Markup {
  // The title tells what a click will do, not the present state: a read mail offers "Mark as
  // Unread".
  const title = mail.isSeen() ? tr('Mark as Unread', 'mail') : tr('Mark as Read', 'mail');
  // An unread mail that was answered gets the class of the mark but not its icon, so the dot keeps
  // showing that it is unread.
  return html`<div class="bead ${mark}" title=${title} aria-hidden="true">
    <div class="beadContent">${mark && mail.isSeen() ? icon(mark) : nothing}</div>
  </div>`;
}

export function removeItem(): Markup {
  return html`<div class="removeItem" title=${tr('Delete', 'common')} aria-hidden="true">${icon('delete')}</div>`;
}

/**
 * Also rendered for a mail without a flag, unlike priority and attachment, so that there is
 * something to click for setting one. The colour applies only while the flag is set.
 */
export function flag(mail: MailModel, color = ''): Markup {
  const isFlagged = mail.isFlagged();
  const title = isFlagged ? tr('Remove flag', 'mail') : tr('Flag', 'mail');
  return html`<div class="mailFlag ${isFlagged ? `mailHasFlag ${color}` : ''}" title=${title} aria-hidden="true">
    ${icon(isFlagged ? 'mailHasFlag' : 'mailFlag')}
  </div>`;
}

export function priority(mail: MailModel, color = ''): Markup {
  if (mail.get('priority') !== 'High') return nothing;
  return html`<div class="mailHighPriority ${color}" title=${tr('High Priority', 'mail')} aria-hidden="true">
    ${icon('mailHighPriority')}
  </div>`;
}

export function attachment(mail: MailModel): Markup {
  if (!mail.hasAttachment()) return nothing;
  return html`<div class="mailHasAttachment" title=${tr('Attachment', 'mail')} aria-hidden="true">
    ${icon('mailHasAttachment')}
  </div>`;
}

/**
 * Answered wins: a mail that was both answered and forwarded gives 'isAnswered'. The result serves
 * as CSS class and as icon name, and the empty string means no mark.
 */
export function answerOf(mail: MailModel): string {
  if (mail.isAnswered()) return 'isAnswered';
  return mail.isForwarded() ? 'isForwarded' : '';
}

/**
 * Doesn't depend on whether the mail is read, unlike the icon in the bead.
 */
function answer(mail: MailModel): Markup {
  const mark = answerOf(mail);
  return mark ? html`<div class=${mark}>${icon(mark)}</div>` : nothing;
}
