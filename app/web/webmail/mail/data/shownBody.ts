import type { SafeHtml } from '../../../ui/markup.ts';
import type * as api from '../../api/api.ts';
import type { displayableBody } from '../../common/html/displayableBody.ts';
import { constants } from '../../frame/start/constants.ts';

/** The raw body parts and attachments of a mail. */
export interface ReceivedBody {
  parts?: api.DisplayableMimePart[];
  attachments?: api.Attachment[];
  /** The user's setting for outside pictures at that time. */
  allowsRemote: boolean;
  /** When the mail was received, else sent, as the server wrote it; the assistant's service wants it so. */
  timestamp?: string;
}

/** The sanitized body, with the attachments split into files and inline pictures. */
export interface ShownBody {
  html: SafeHtml;
  css: string;
  externalImages: boolean;
  attachments: api.Attachment[];
  inlineAttachments: api.Attachment[];
}

type BodySource = Parameters<typeof displayableBody>[0];

/** What mail records need of the sanitizer. */
export interface Sanitizer {
  makeBody(source: BodySource, allowsRemote: boolean): ReturnType<typeof displayableBody>;
  /** The same HTML with its blocked external pictures restored. */
  restorePictures(html: string): string;
}

let sanitizer: Sanitizer | undefined;
let stringBody: Sanitizer['makeBody'] | undefined;

/** Few servers switch the browser's parser off, and only their users fetch the sanitizer that does without it. */
export async function loadStringSanitizer(): Promise<void> {
  if (!constants.nativeHtmlSupport) ({ stringBody } = await import('../../common/html/strings/stringBody.ts'));
}

/** The sanitizer is loaded lazily, because the mail list doesn't need it. */
export function setSanitizer(given: Sanitizer): void {
  sanitizer = given;
}

/** Restores blocked external pictures in HTML that is about to be sent. */
export function restorePictures(html: string): string {
  return sanitizer && html.includes('extsrc=') ? sanitizer.restorePictures(html) : html;
}

export function showBody(
  received: ReceivedBody,
  marks: { showExternal: boolean; isJunk: boolean; textLinksStaysUntouched?: boolean; isDraft?: boolean },
): ShownBody | undefined {
  if (!sanitizer) throw new Error('Whoever shows or quotes texts of mails has to call startSanitizer');
  // the sanitizer moves inline pictures from the first list to the second
  const attachments = received.attachments?.map((file) => ({ ...file }));
  const inlineAttachments: api.Attachment[] = [];
  const source = { ...marks, parts: received.parts, attachments, inlineAttachments };
  const body = (stringBody ?? sanitizer.makeBody)(source, received.allowsRemote);
  return { html: NO_HTML, css: '', externalImages: false, ...body, attachments: attachments ?? [], inlineAttachments };
}

const NO_HTML: SafeHtml = { html: '', toString: () => '' };

const ENTITIES = new Map(Object.entries({ amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }));
/** More characters than any row shows. */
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
