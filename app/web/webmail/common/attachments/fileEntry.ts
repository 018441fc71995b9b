import { html, type Markup, nothing } from '../../../ui/render.ts';
import { directionOf, shortened, shownText } from '../../frame/utils/texts.ts';
import { attachmentIcon } from './attachmentIcons.ts';
import type { MailAttachment } from './MailAttachment.ts';
import './fileEntry.css';

/** Letters that join, run from right to left or have marks of their own, and halves of characters. */
const INSEPARABLE = /[\u0300-\u036f\u0590-\u1cff\ud800-\udfff\ufb1d-\ufeff]/;
/** What tells the files of a series apart: the last word, or its last letters. */
const LAST_LETTERS = /[\s_-]?[^\s_-]{0,6}$/;

/** The ending shows the file's kind. */
const ENDING = /(?:\.[^.\s]{1,8})?$/;
const LONGEST_STEM = 500;

/** The name for all places that show it. An endless one keeps its ending. */
export function shownFileName({ name }: Pick<MailAttachment, 'name'>): string {
  const whole = shownText(name, Number.POSITIVE_INFINITY);
  const at = whole.search(ENDING);
  return shortened(whole.slice(0, at), LONGEST_STEM, '…') + whole.slice(at);
}

/**
 * A file as lists show it: the icon of its kind, then its name and size. The name is in two pieces, which screen readers
 * would read as two words: the element around them has it whole as its label.
 */
export function fileEntry(file: MailAttachment, size: string): Markup {
  const name = shownFileName(file);
  // without room the name is cut in the middle
  const stem = name.slice(0, name.search(ENDING));
  const cut = INSEPARABLE.test(name) ? stem.length : stem.search(LAST_LETTERS);
  return html`<span class="icon attachment-icon ${attachmentIcon(file) || 'file'}" aria-hidden="true"></span>
    <span class="attachment-text">
      <span class="attachment-text-name" dir=${directionOf(name)}><span>${name.slice(0, cut)}</span>${name.slice(cut)}</span>
      ${size ? html`<span class="attachment-text-size">${size}</span>` : nothing}
    </span>`;
}
