import type { Attachment } from '../../api/catalogue/types.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { mediaType } from '../attachments/mediaType.ts';
import { decodeAddress } from './addresses.ts';

/** The part of a mail that this map reads and, in the end, rewrites. */
export interface MailWithAttachments {
  attachments?: Attachment[];
  /** What the body shows itself. */
  inlineAttachments?: Attachment[];
}

/** Parts of the mail's own structure, which aren't files for the user. */
const FILTERED_CONTENT_TYPES = new Set([
  'message/delivery-status',
  'text/rfc822-headers',
  'application/pkcs7-signature',
  'application/x-pkcs7-signature',
]);

/**
 * Separates the pictures in a mail's text from its other files. Create it before the first part of the body is
 * sanitized, and call `flushChanges` once after the last.
 */
export class AttachmentsFilter {
  readonly #attachments: Attachment[] = [];
  /** By the reference that the body uses: "cid:" and the content id. */
  readonly #referable = new Map<string, Attachment>();
  readonly #shown = new Set<Attachment>();
  readonly #mail: MailWithAttachments;

  constructor(mail: MailWithAttachments) {
    this.#mail = mail;
    for (const attachment of mail.attachments ?? []) {
      if (FILTERED_CONTENT_TYPES.has(mediaType(attachment.contentType))) continue;
      // the angle brackets are only the header's notation: references in the body have none
      if (attachment.contentId) attachment.contentId = attachment.contentId.trim().replace(/^<([\s\S]*)>$/, '$1');
      if (!attachment.contentId || isDrawing(attachment)) {
        this.#attachments.push(attachment);
        continue;
      }
      const reference = `cid:${attachment.contentId}`;
      const namesake = this.#referable.get(reference);
      // the body can refer to only one of them, and the other must stay in the list of files
      if (namesake) this.#attachments.push(namesake);
      this.#referable.set(reference, attachment);
    }
  }

  /** The address of the picture to which the body refers, if there is one; it is then no longer listed as a file. */
  getInlineAttchPath(id: string): string | undefined {
    const attachment = this.#referable.get(id) ?? this.#referable.get(decodeAddress(id));
    if (!attachment?.url) return undefined;
    this.#shown.add(attachment);
    // a style would hold it as an escape, and the address wouldn't be found again when the text is sent
    attachment.url = attachment.url.replaceAll("'", '%27');
    return appInterface.getInlineAttachmentPath(attachment.url);
  }

  /** Leaves the mail with the files that the body didn't show; the others go to its `inlineAttachments`. */
  flushChanges(): void {
    const unused = [...this.#referable.values()].filter((attachment) => !this.#shown.has(attachment));
    this.#mail.attachments?.splice(0, Number.POSITIVE_INFINITY, ...this.#attachments, ...unused);
    this.#mail.inlineAttachments ??= [];
    this.#mail.inlineAttachments.push(...this.#shown);
  }
}

/** A stranger's SVG can keep the window busy for ever, so it waits among the files. */
const isDrawing = (attachment: Attachment) => mediaType(attachment.contentType).startsWith('image/svg');
