import type * as api from '../../api/api.ts';
import { attempt, Mails } from '../../api/api.ts';
import type { CallError } from '../../api/calls/types.ts';
import { ErrorCodeNoSuchEntity, Unlimited } from '../../api/catalogue/consts.ts';
import { SearchQuery } from '../../api/catalogue/SearchQuery.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { MailModel } from '../data/MailModel.ts';
import { mailWrites } from '../data/MailWrites.ts';

/** Writes wait for it, and a send locks the composer. Milliseconds. */
const LONGEST_SEARCH = 10_000;

/** An id for the header of a mail, by which it is found if its first save or its sending gets no answer. */
export function newMessageId(author = ''): string {
  const [domain = 'localhost'] = /[\w.-]+$/.exec(author) ?? [];
  // also on plain http, where `randomUUID` is missing
  const parts = [...crypto.getRandomValues(new Uint32Array(4))].map((part) => part.toString(36));
  return `<${parts.join('.')}@${domain}>`;
}

/** Without an id there is no such mail, unless errors say that the server couldn't tell. */
export interface Found {
  id?: string;
  errors: readonly CallError[];
  /** The server didn't answer. */
  uncertain: boolean;
  /** The stamp of its last change. */
  watermark?: number;
}

export const findDraft = (messageId: string) => findIn(getFolders().getDraftsId(), messageId);

export const findSent = (messageId: string) => findIn(getFolders().getSentItemsId(), messageId);

/** The mail with this message id and its copies, in all folders. */
export const findCopies = (messageId: string) => find(messageId, []);

/** Where the server has a draft now. One in the trash has no id here, but wasn't sent. */
export interface DraftState extends Found {
  isInTrash?: boolean;
  /** As the server has it, unless it was moved. */
  mail?: api.Mail;
}

/**
 * A draft that was moved has a new id, and is found by its message id. Its copies have the same one, but only the moved
 * draft is newer than the last known change of `watermark`.
 */
export async function locateDraft(
  id: string,
  messageId: string | undefined,
  watermark = Infinity,
): Promise<DraftState> {
  const { errors, ok, result, uncertain } = await attempt(
    Mails.getById({ ids: [id] }, { quiet: true, timeout: LONGEST_SEARCH }),
  );
  const isGone = errors.some(({ code }) => code === ErrorCodeNoSuchEntity);
  const [mail] = ok ? result.result : [];
  if (!isGone) return { id, errors, uncertain, watermark: mail?.watermark, mail };
  // a search that fails leaves the draft gone: the user is asked then, and nothing waits for the server
  const copies = messageId ? await findCopies(messageId) : undefined;
  const all = copies?.ok ? copies.result.list : [];
  const moved = all.filter((mail) => mail.isDraft && (mail.watermark ?? 0) > watermark);
  const trashId = getFolders().getDeletedItemsId();
  const kept = moved.find(({ folderId }) => folderId !== trashId);
  return { id: kept?.id, isInTrash: !kept && moved.length > 0, errors: [], uncertain: false };
}

export type SourceMark = 'isAnswered' | 'isForwarded';

/** Marks a mail that was answered or forwarded. One that was moved meanwhile has a new id, and is looked for. */
export async function markSource(mail: MailModel, mark: SourceMark): Promise<void> {
  if (mail.isReadOnly() || mail.get(mark)) return;
  const { id } = mail;
  const mailbox = mailboxOf(mail.folderId);
  let isGone = false;
  const stop = mailWrites.on('gone', (writes) => {
    isGone ||= writes.has(id);
  });
  const marking = mail.write({ [mark]: true });
  mailWrites.enforceSend(); // a message window waits for the answer before it closes
  await marking;
  stop();
  const messageId = mail.getMimeHeader('mhMessageID');
  if (isGone && messageId) await markCopies(messageId, mark, mailbox);
}

/** Marks the mail with this message id, and its copies, in the user's own mailbox or another one. */
export async function markCopies(messageId: string, mark: SourceMark, mailbox = mailboxOf()): Promise<void> {
  const { ok, result } = await findCopies(messageId);
  for (const { folderId, id = '', isReadOnly } of ok ? result.list : []) {
    if (mailbox !== undefined && mailboxOf(folderId) === mailbox && !isReadOnly)
      void MailModel.byId(id).write({ [mark]: true });
  }
}

const mailboxOf = (folderId = getFolders().getInboxId() ?? '') => getFolders().getById(folderId)?.emailAddress;

async function findIn(folderId: string | undefined, messageId: string): Promise<Found> {
  if (!folderId) return { errors: [], uncertain: false };
  const { errors, ok, result, uncertain } = await find(messageId, [folderId]);
  return { id: ok ? result.list[0]?.id : undefined, errors, uncertain };
}

/** Without folders it looks in all. */
function find(messageId: string, folderIds: readonly string[]) {
  const query = new SearchQuery({
    fields: ['id', 'folderId', 'isDraft', 'isReadOnly', 'watermark'],
    start: 0,
    limit: Unlimited,
  }).eq('messageId', messageId);
  return attempt(Mails.get({ folderIds: [...folderIds], query }, { quiet: true, timeout: LONGEST_SEARCH }));
}
