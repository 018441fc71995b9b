import { html, type Markup, nothing } from '../../../ui/render.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { attachmentIcon } from './attachmentIcons.ts';
import type { MailAttachment } from './MailAttachment.ts';
import './fileEntry.css';

/** A file as lists show it: the icon of its kind, then its name and size. */
export function fileEntry(file: MailAttachment, size: string): Markup {
  const name = shownText(file.name, Number.POSITIVE_INFINITY);
  // the ending shows the file's kind, so a name without room is cut in the middle
  const end = /\.[^.\s]{1,8}$/.exec(name)?.[0] ?? '';
  return html`<span class="icon attachment-icon ${attachmentIcon(file) || 'file'}" aria-hidden="true"></span>
    <span class="attachment-text">
      <span class="attachment-text-name"><span>${name.slice(0, name.length - end.length)}</span>${end}</span>
      ${size ? html`<span class="attachment-text-size">${size}</span>` : nothing}
    </span>`;
}
