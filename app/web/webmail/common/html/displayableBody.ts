import { SafeHtml } from '../../../ui/markup.ts';
import type { DisplayableMimePart } from '../../api/catalogue/types.ts';
import { RIGHT_TO_LEFT } from '../../frame/utils/texts.ts';
import { t_htmlEncode } from '../../locale/translate.ts';
import { AttachmentsFilter, type MailWithAttachments } from './AttachmentsFilter.ts';
import { escapeText } from './escape.ts';
import type { HTMLFilter } from './HTMLFilter.ts';
import { documentModeOf } from './parseMessage.ts';

/** What the server sends of a mail's text. */
export interface BodySource extends MailWithAttachments {
  parts?: DisplayableMimePart[];
  /** The user has allowed this mail's outside pictures. */
  showExternal?: boolean;
  isJunk?: boolean;
  /** For the string sanitizer, which makes the links of addresses in the text itself. */
  textLinksStaysUntouched?: boolean;
  /** The text goes back into the composer: what the composer has written stays as it is, however often it is opened. */
  isDraft?: boolean;
}

/** A mail as it can be shown. */
export interface SanitizedBody {
  html: SafeHtml;
  /** The rules of its HTML parts, for one style sheet of the page. */
  css: string;
  /** Whether pictures are held back. */
  externalImages: boolean;
}

export const SEPARATOR = '<br /><br />';

/** How the composer's documents begin (`mail/data/outgoing.ts`): with the bound rules of a quoted mail, or with none. */
const COMPOSED = /^<html><head>(?:<style type=text\/css><!--\s+\.(?:email-body|mcnt)[\s,]|<\/head>)/;

/** Whether a part is a text of the composer that goes back there. */
export function isReopened({ isDraft }: BodySource, content: string): boolean {
  return isDraft === true && COMPOSED.test(content);
}

/**
 * Joins the parts of a mail. `allowsRemote` is the user's setting for pictures of mails that aren't junk. Nothing comes
 * of a mail without parts.
 */
export function displayableBody(
  source: BodySource,
  filter: HTMLFilter,
  allowsRemote: boolean,
): SanitizedBody | undefined {
  const { parts, attachments, showExternal, isJunk } = source;
  if (!parts) return undefined;
  const map = attachments ? new AttachmentsFilter(source) : false;
  filter.showExternalImg(Boolean(showExternal || (!isJunk && allowsRemote)));

  const hasHtml = parts.some((part) => part.contentType === 'ctTextHtml');
  const pieces: string[] = [];
  const styles: string[] = [];
  let externalImages = false;
  for (const part of parts) {
    const content = part.content ?? '';
    if (part.contentType === 'ctTextHtml') {
      const wasFiltered = isReopened(source, content);
      const { html } = filter.filterHtml(content, map, wasFiltered);
      const css = filter.getStyles();
      if (css) styles.push(css);
      const mode = !wasFiltered && /<(?:table|center)/.test(html) ? documentModeOf(content) : 'standards';
      // the reading view gives an old layout the rules for which it was made
      const classes = mode === 'standards' ? [] : [mode, filter.hasOwnBody() && 'ownBody'];
      const cls = [!wasFiltered && css && 'email-body', ...classes].filter(Boolean).join(' ');
      pieces.push(cls ? `<div class="${cls}">${html}</div>` : html);
      externalImages ||= filter.hasExternalImages();
    } else if (part.contentType === 'ctTextPlain' && !(hasHtml && part.converted)) {
      pieces.push(plainTextHtml(content));
    }
  }
  if (map) map.flushChanges();
  return { html: new SafeHtml(pieces.join(SEPARATOR)), css: styles.join('\n'), externalImages };
}

/** Plain text as markup that keeps its lines and the blanks that senders align with. */
export function plainTextHtml(text: string): string {
  const html = escapeText(text.replace(/\r\n?/g, '\n'), (piece) =>
    t_htmlEncode(piece).replaceAll('\t', '     ').replaceAll('  ', ' &nbsp;').replaceAll('\n', '<br />'),
  );
  return RIGHT_TO_LEFT.test(text) ? `<div dir="auto">${html}</div>` : html;
}
