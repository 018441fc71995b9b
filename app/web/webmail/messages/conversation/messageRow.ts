/*
 * Builds the markup and the classes for one row of the message list, and the words for a day.
 * Nothing is kept here: each result follows from the message, the store and the clock at the time
 * of drawing. The dividers and the grouping depend on `previous` and on the unread marker, both
 * maintained by the store, so a row must be drawn again when either changes. The store names such
 * messages in `datachanged`.
 */
import { addDays, areSameDays } from '../../../ui/dates/days.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { contactRenderer } from '../../frame/shell/people/ContactRenderer.ts';
import { PlainPerson } from '../../frame/shell/people/Person.ts';
import { people } from '../../frame/shell/people/people.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import { looksOf } from '../personMarkup.ts';
import type { MessageModel } from './MessageModel.ts';
import type { MessageStore } from './MessageStore.ts';
import { messageText } from './messageText.ts';

const LIST_PHOTO_SIZE = 38;
const GROUP_PAUSE = 60_000;
/**
 * Looked up by `status`, so a status added to the type without an entry here fails to compile.
 */
const STATUS_CLASSES = { sent: 'sent', sending: 'sending', failed: 'sentFailed' } as const;

export function messageRowCls(message: MessageModel, store: MessageStore): string {
  return `message ${isGrouped(message, store) ? 'grouped' : 'notGrouped'} ${STATUS_CLASSES[message.status]}`;
}

export function messageRow(message: MessageModel, store: MessageStore): Markup {
  const { previous, status, text, time } = message;
  // The topmost message has no `previous` and so gets a date in any case. When a row has both
  // dividers, the date stands above "New messages".
  const isNewDay = !previous || !areSameDays(previous.time, time);
  const isFirstUnread = message === store.getUnreadMarker();
  return html`${isNewDay ? delimiter(dayText(time)) : nothing}${
    isFirstUnread ? delimiter(tr('New messages', 'messages'), 'newMessages') : nothing
  }<div class="messageBody ${store.isOwn(message) ? 'outgoing' : 'incoming'}">${
    isGrouped(message, store) ? nothing : sender(message)
  }${messageText(text)}${status === 'sent' ? nothing : sendState(message)}</div>`;
}

/**
 * Relative to the current date: on the 10th, a message of the 10th gives "Today", one of the 9th
 * "Yesterday", and one of the 8th its formatted date. The words are fixed when drawn and don't
 * change by themselves at midnight.
 */
export function dayText(day: Date): string {
  const today = getCurrentDate();
  if (areSameDays(day, today)) return tr('Today', 'messaging');
  return areSameDays(day, addDays(today, -1)) ? tr('Yesterday', 'messaging') : formatDate(day, 'date');
}

function isGrouped(message: MessageModel, store: MessageStore): boolean {
  const { from, previous, time } = message;
  // Also covers the topmost message, whose missing `previous` never equals a sender, so the next
  // line can rely on there being one. The first unread message shows its sender again because a
  // divider separates it from the one above.
  if (previous?.from !== from || message === store.getUnreadMarker()) return false;
  // Measured from the message directly above, not from the start of the group: messages at 0, 50
  // and 100 seconds form one group, while a gap of exactly 60 seconds begins a new one.
  return time.getTime() - previous.time.getTime() < GROUP_PAUSE;
}

function delimiter(text: string, cls = ''): Markup {
  return html`<div class="dateDelimiter ${cls}"><span class="dateContent">${text}</span></div>`;
}

/** Without the presence, which the header shows: a change of it then redraws no message. */
function sender({ from, time }: MessageModel): Markup {
  const known = people.getByEmail(from);
  // Somebody who isn't found among the known people appears under the plain id from the message.
  const person = new PlainPerson(known ? looksOf(known) : { displayName: from });
  return html`${contactRenderer.getPhotoTpl(person, LIST_PHOTO_SIZE)}<div class="messageHeader"><bdi>${person.get('displayName')}</bdi> <time>${formatDate(time, 'time')}</time></div>`;
}

/**
 * Called only for messages that aren't `sent`, so whatever isn't `sending` has failed and gets the
 * button.
 */
function sendState({ status }: MessageModel): Markup {
  if (status === 'sending') {
    return html`<span class="sendSpinner"><span class="icon loading-icon" role="img" aria-label=${tr('Sending…', 'messaging')}></span></span>`;
  }
  const label = tr('Send again', 'messaging');
  return html`<button type="button" class="resend" title=${label} aria-label=${label}><span class="icon resendIcon"></span></button>
    <div class="failedNote">${tr('Failed', 'messaging', { t_comment: 'the message could not be sent' })}</div>`;
}
