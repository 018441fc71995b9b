import { html, type Markup, nothing } from '../../../ui/render.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { decodeAttachmentUrl, isPicture, withMode } from './attachmentAddress.ts';
import { attachmentIcon } from './attachmentIcons.ts';
import type { MailAttachment } from './MailAttachment.ts';
import './fileEntry.css';

/** Bigger pictures aren't fetched for a view of a few pixels. */
const LARGEST_PREVIEW = 3 * 1024 * 1024;

/** A file as lists show it: its kind or, of a picture, a small view, then its name and size. */
export function fileEntry(file: MailAttachment, size: string): Markup {
  const name = shownText(file.name, Number.POSITIVE_INFINITY);
  // the end says what it is, so the middle gives way when there is no room
  const end = /\.[^.\s]{1,8}$/.exec(name)?.[0] ?? '';
  return html`${preview(file)}
    <span class="attachment-text">
      <span class="attachment-text-name"><span>${name.slice(0, name.length - end.length)}</span>${end}</span>
      ${size ? html`<span class="attachment-text-size">${size}</span>` : nothing}
    </span>`;
}

function preview(file: MailAttachment): Markup {
  if (!file.url || !isPicture(file) || !file.size || file.size > LARGEST_PREVIEW) {
    return html`<span class="icon attachment-icon ${attachmentIcon(file) || 'file'}" aria-hidden="true"></span>`;
  }
  const address = withMode(decodeAttachmentUrl(file.url), 'view');
  return html`<img class="attachment-icon" src=${address} alt="" loading="lazy" decoding="async" draggable="false" />`;
}
