import type * as api from '../../api/api.ts';
import { type Attempt, attempt, Mails, Session } from '../../api/api.ts';
import { isUncertain } from '../../api/calls/attempt.ts';
import type { CallError } from '../../api/calls/types.ts';
import { readItem } from '../../api/readItem.ts';
import { formatAttachmentUrl } from '../../common/attachments/formatAttachmentUrl.ts';
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import { uploadFile } from '../../common/uploads/uploadFile.ts';
import { download } from '../../common/uploads/uploadPicture.ts';
import { encodeComponent } from '../../frame/navigation/hashText.ts';
import { getMyMail } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { isShownIn } from './fillings.ts';
import { findCopies } from './messageIds.ts';

/** A save waits for it. Milliseconds. */
const LONGEST_DOWNLOAD = 10_000;

/** Where the server takes a file from when the mail is written. */
export type Origin =
  | { kind: 'upload'; file: File; targetUser: string }
  /** A file of the draft, or of the mail that is answered, forwarded or copied. By `messageId` it is found elsewhere. */
  | { kind: 'mail'; mailId: string; messageId?: string; isDraft?: boolean }
  /** A whole mail, contact, event, task or note. */
  | { kind: 'item' }
  | { kind: 'signature' };

/** The server's answer doesn't show which files it still has. Without errors the client has aborted the request. */
export class RecoveryFailure extends Error {
  constructor(readonly errors: readonly CallError[]) {
    super('The server could not be asked for the files of the mail');
  }
}

/**
 * Knows where each file and picture of one mail comes from, and gets them back when the server has lost them. The
 * entries belong to the composer: a recovery changes their `id` in place, so that it isn't an edit of the user's.
 */
export class MailFiles {
  /** The owner of the mailbox that takes the uploads. */
  targetUser = getMyMail().address;

  readonly #pictures: MailAttachment[] = [];
  /** By the files' ids, since a host may put copies of the entries into the list. */
  readonly #origins = new Map<string | undefined, Origin>();
  /** Files whose new upload, and message ids whose search, has met a broken connection once. */
  readonly #interrupted = new Set<File | string>();

  /** All that the text has ever shown; a write takes those that it still refers to. */
  get pictures(): readonly MailAttachment[] {
    return this.#pictures;
  }

  /** Gives the entry for the attachment list. */
  track(file: MailAttachment, origin: Origin): MailAttachment {
    this.#origins.set(file.id, origin);
    return { ...file };
  }

  addPicture(picture: MailAttachment, origin: Origin): void {
    const entry = this.track(picture, origin);
    // a quoted mail may hold the picture of the user's signature under the same content id
    while (this.#pictures.some(({ contentId }) => contentId === entry.contentId)) entry.contentId += '-2';
    this.#pictures.push(entry);
  }

  /** Whether the draft has this file as it was given it, not another one of the same name. */
  isCopy(entry: MailAttachment, copy: api.Attachment): boolean {
    return isCopyOf(entry, copy, entry.size === undefined || this.#origins.get(entry.id)?.kind === 'item');
  }

  /**
   * Keeps the pictures that the text no longer shows, if only the draft holds them: a save takes them out of it, and the
   * user may undo their removal.
   */
  async keepRemoved(body: string, draftId: string, signal: AbortSignal): Promise<void> {
    const removed = this.#pictures.filter((picture) => {
      const origin = this.#origins.get(picture.id);
      return origin?.kind === 'mail' && origin.isDraft && !isShownIn(body, picture);
    });
    if (removed.length === 0) return;
    const { targetUser } = this;
    const inTime = AbortSignal.any([signal, AbortSignal.timeout(LONGEST_DOWNLOAD)]);
    const lookup = new Lookup(inTime);
    const draftFiles = await lookup.filesOf(draftId).catch(() => []); // the save itself will tell of a lost connection
    const keep = async (picture: MailAttachment) => {
      const copy = draftFiles?.find((one) => one.id === picture.id || isCopyOf(picture, one, false));
      const file = copy?.url && (await download(copy.url, inTime));
      if (file instanceof File) this.#origins.set(picture.id, { kind: 'upload', file, targetUser });
    };
    await Promise.all(removed.map(keep));
  }

  /**
   * Finds out which of these entries the server has lost, and mends them. Gives those that can't be had any more, which
   * are marked now. Throws `RecoveryFailure`.
   */
  async recover(
    entries: readonly MailAttachment[],
    draftId: string | undefined,
    signal: AbortSignal,
  ): Promise<MailAttachment[]> {
    const lookup = new Lookup(signal);
    const draftFiles = draftId === undefined ? [] : await lookup.filesOf(draftId);
    const missing: MailAttachment[] = [];
    for (const entry of entries) if (!(await this.#restore(entry, lookup, signal))) missing.push(entry);

    // an earlier save has left copies in the draft
    const copies = new Set(draftFiles?.filter((copy) => !entries.some(({ id }) => id === copy.id)));
    const lost: MailAttachment[] = [];
    for (const entry of missing) {
      const isItem = this.#origins.get(entry.id)?.kind === 'item';
      const copy = [...copies].find((candidate) => isCopyOf(entry, candidate, isItem));
      if (copy && draftId) {
        copies.delete(copy);
        this.#repoint(entry, copy, { kind: 'mail', mailId: draftId, isDraft: true });
      } else if (!this.#takeFromSignature(entry) && !(await this.#takeFromMoved(entry, lookup))) {
        entry.isLost = true;
        lost.push(entry);
      }
    }
    return lost;
  }

  /** True when the server has the file: still, or again. */
  async #restore(entry: MailAttachment, lookup: Lookup, signal: AbortSignal): Promise<boolean> {
    const origin = this.#origins.get(entry.id);
    const isListed = (files: readonly { id?: string }[] | undefined) =>
      files?.some(({ id }) => id === entry.id) ?? false;
    switch (origin?.kind) {
      case undefined:
        return true;
      case 'mail':
        return isListed(await lookup.filesOf(origin.mailId));
      case 'item':
        return lookup.hasItem(entry.id ?? '');
      case 'signature':
        return isListed(await lookup.signatureImages());
      case 'upload': {
        // without the progress box, which would take the focus from a user who is typing
        const { file, targetUser } = origin;
        const outcome = await uploadFile(file, { targetUser, signal, quiet: true });
        if (outcome.status === 'aborted') throw new RecoveryFailure([]);
        if (outcome.status === 'failed') {
          // the next write tries again; a file that never gets through mustn't keep the words from being saved
          if (!outcome.errors.some(isUncertain) || this.#interrupted.has(file)) return false;
          this.#interrupted.add(file);
          throw new RecoveryFailure(outcome.errors);
        }
        const { fileUpload } = outcome;
        this.#repoint(entry, { id: fileUpload.id, url: formatAttachmentUrl(fileUpload, targetUser) }, origin);
        return true;
      }
    }
  }

  /** A continued draft has the signature's pictures as its own files, and loses them when it is deleted. */
  #takeFromSignature(entry: MailAttachment): boolean {
    const origin = this.#origins.get(entry.id);
    const isOfDraft = origin?.kind === 'mail' && origin.isDraft;
    const images = isOfDraft && entry.contentId ? settings.get('mailSignatureImages') : undefined;
    const image = images?.find(({ contentId }) => contentId === entry.contentId);
    if (image) this.#repoint(entry, image, { kind: 'signature' });
    return image !== undefined;
  }

  /** A mail that was filed or deleted meanwhile has a new id, and its files too. */
  async #takeFromMoved(entry: MailAttachment, lookup: Lookup): Promise<boolean> {
    const origin = this.#origins.get(entry.id);
    const messageId = origin?.kind === 'mail' ? origin.messageId : messageIdOf(entry);
    if (!origin || !messageId) return false;
    const copies = await lookup.copiesOf(messageId).catch((failure: unknown) => {
      // the next write tries again; a search that never ends mustn't keep the mail back
      if (!this.#interrupted.has(messageId)) {
        this.#interrupted.add(messageId);
        throw failure;
      }
      return [];
    });
    for (const { files, mailId } of copies) {
      if (origin.kind !== 'mail') {
        const url = entry.url?.replace(encodeComponent(entry.id ?? ''), encodeComponent(mailId));
        this.#repoint(entry, { id: mailId, url }, origin);
        return true;
      }
      const copy = files.find((candidate) => isCopyOf(entry, candidate, false));
      if (!copy) continue;
      files.splice(files.indexOf(copy), 1);
      this.#repoint(entry, copy, { ...origin, mailId });
      return true;
    }
    return false;
  }

  #repoint(entry: MailAttachment, { id, url }: MailAttachment, origin: Origin): void {
    this.#origins.set(id, origin);
    entry.id = id;
    // the text refers to a picture by its old address
    if (!this.#pictures.includes(entry)) entry.url = url;
  }
}

/** The server gives an attached item the size of its export. */
function isCopyOf(entry: MailAttachment, copy: MailAttachment, isItem: boolean): boolean {
  const [contentId, ofCopy] = [entry, copy].map((file) => file.contentId?.replace(/^<|>$/g, ''));
  if (contentId) return contentId === ofCopy;
  return entry.name === copy.name && (isItem || entry.size === copy.size);
}

function messageIdOf({ mail }: MailAttachment): string | undefined {
  const headers = mail?.value('headers') as api.Mail['headers']; // as the server has sent them
  return headers?.find(({ type }) => type === 'mhMessageID')?.value;
}

interface MailCopy {
  mailId: string;
  /** Those that no entry has taken yet. */
  files: api.Attachment[];
}

/** The questions of one recovery; each mail is read once. */
class Lookup {
  readonly #mails = new Map<string, Promise<Attempt<{ result: api.Mail[] }>>>();
  readonly #copies = new Map<string, Promise<MailCopy[]>>();
  readonly #settings: { quiet: true; signal: AbortSignal };

  constructor(signal: AbortSignal) {
    this.#settings = { quiet: true, signal };
  }

  /** Nothing when the mail can't be read. */
  async filesOf(mailId: string): Promise<api.Attachment[] | undefined> {
    const [mail] = answered(await this.#read(mailId))?.result ?? [];
    return mail && (mail.attachments ?? []);
  }

  /** The mails with this message id, in whatever folder. */
  copiesOf(messageId: string): Promise<MailCopy[]> {
    const finding = this.#copies.get(messageId) ?? this.#findCopies(messageId);
    this.#copies.set(messageId, finding);
    return finding;
  }

  async hasItem(id: string): Promise<boolean> {
    return answered(await attempt(readItem(id, this.#settings))) !== undefined;
  }

  async signatureImages(): Promise<api.Image[] | undefined> {
    return answered(await attempt(Session.getSignatureImageList(this.#settings)))?.list;
  }

  async #findCopies(messageId: string): Promise<MailCopy[]> {
    const copies: MailCopy[] = [];
    for (const { id = '' } of answered(await findCopies(messageId))?.list ?? []) {
      copies.push({ mailId: id, files: (await this.filesOf(id)) ?? [] });
    }
    return copies;
  }

  #read(mailId: string): Promise<Attempt<{ result: api.Mail[] }>> {
    const reading = this.#mails.get(mailId) ?? attempt(Mails.getById({ ids: [mailId] }, this.#settings));
    this.#mails.set(mailId, reading);
    return reading;
  }
}

/** The result, or nothing after a refusal. A server that hasn't answered has lost nothing for sure. */
function answered<R>(outcome: Attempt<R>): R | undefined {
  if (outcome.aborted || outcome.uncertain) throw new RecoveryFailure(outcome.errors);
  return outcome.ok ? outcome.result : undefined;
}
