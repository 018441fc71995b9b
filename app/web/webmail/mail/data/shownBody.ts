import type { SafeHtml } from '../../../ui/markup.ts';
import type * as api from '../../api/api.ts';
import type { displayableBody } from '../../common/html/displayableBody.ts';

/** The text and files of a mail as they came from the server. */
export interface ReceivedBody {
  parts?: api.DisplayableMimePart[];
  attachments?: api.Attachment[];
  /** The user's setting for outside pictures at that time. */
  allowsRemote: boolean;
}

/** The same as the user sees it. */
export interface ShownBody {
  html: SafeHtml;
  css: string;
  externalImages: boolean;
  attachments: api.Attachment[];
  inlineAttachments: api.Attachment[];
}

type BodySource = Parameters<typeof displayableBody>[0];

/** The sanitizer as records need it. */
export interface Sanitizer {
  makeBody(source: BodySource, allowsRemote: boolean): ReturnType<typeof displayableBody>;
  /** The same HTML with the pictures that were held back. */
  restorePictures(html: string): string;
}

let sanitizer: Sanitizer | undefined;

/** `sanitizer.ts` gives it to the records: the list does without it, which so comes sooner. */
export function setSanitizer(given: Sanitizer): void {
  sanitizer = given;
}

/** HTML as it may leave: what this client has held back is there for others. */
export function restorePictures(html: string): string {
  return sanitizer && html.includes('extsrc=') ? sanitizer.restorePictures(html) : html;
}

export function showBody(
  received: ReceivedBody,
  marks: { showExternal: boolean; isJunk: boolean },
): ShownBody | undefined {
  if (!sanitizer) throw new Error('Whoever shows or quotes texts of mails has to call startSanitizer');
  // the sanitizer sorts the files in these lists
  const attachments = received.attachments?.map((file) => ({ ...file }));
  const inlineAttachments: api.Attachment[] = [];
  const source = { ...marks, parts: received.parts, attachments, inlineAttachments };
  const body = sanitizer.makeBody(source, received.allowsRemote);
  return { html: NO_HTML, css: '', externalImages: false, ...body, attachments: attachments ?? [], inlineAttachments };
}

const NO_HTML: SafeHtml = { html: '', toString: () => '' };

const ENTITIES = new Map(Object.entries({ amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }));
/** As much as a row could ever show. */
const PREVIEW_LENGTH = 300;

/** The first words of a mail as plain text. */
export function previewText(parts: readonly api.DisplayableMimePart[] | undefined): string {
  const part = parts?.find(({ contentType }) => contentType === 'ctTextPlain') ?? parts?.[0];
  const content = part?.content ?? '';
  const text = part?.contentType === 'ctTextHtml' ? textOfHtml(content.slice(0, 20 * PREVIEW_LENGTH)) : content;
  return text.slice(0, PREVIEW_LENGTH).replace(/\s+/g, ' ').trim();
}

/** The server cuts previews anywhere, so any element may lack its end. */
function textOfHtml(html: string): string {
  return html
    .replace(/<(style|script|title)\b[\s\S]*?(?:<\/\1|$)/gi, '<')
    .replace(/<!--[\s\S]*?(?:-->|$)/g, ' ')
    .replace(/<[^>]*(?:>|$)/g, ' ')
    .replace(/&(\w+);/g, (entity, name) => ENTITIES.get(name) ?? entity)
    .replace(/&#(\d{1,7});/g, (_, code) => String.fromCodePoint(Math.min(Number(code), 0x10ffff)));
}
