import { attempt, Mails } from '../../api/api.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import type { MailModel } from '../data/MailModel.ts';
import { headersOfMail, readHeaders } from './mailHeaders.ts';

/** No query finds a mail by its headers, so each of these is read. */
const SEARCHED_MAILS = 200;

/** The reply to a mail: its draft, else the one that has been sent. */
export async function findReply(mail: MailModel): Promise<{ id: string; isDraft: boolean } | undefined> {
  const { inReplyTo, messageId } = (await headersOfMail(mail)) ?? {};
  const candidates = [messageId, inReplyTo].filter((id) => id !== undefined);
  if (candidates.length === 0) return undefined;
  const draftId = await searchForReplyInFolder(getFolders().getDraftsId(), candidates);
  if (draftId) return { id: draftId, isDraft: true };
  const sentId = await searchForReplyInFolder(getFolders().getSentItemsId(), candidates);
  return sentId ? { id: sentId, isDraft: false } : undefined;
}

/** `candidates`: what the reply may name as the mail that it answers, best first. */
async function searchForReplyInFolder(
  folderId: string | undefined,
  candidates: readonly string[],
): Promise<string | undefined> {
  if (!folderId) return undefined;
  const query = { fields: ['id'], start: 0, limit: SEARCHED_MAILS };
  const { result } = await attempt(Mails.get({ folderIds: [folderId], query }));
  const ids = result?.list?.flatMap(({ id }) => id ?? []) ?? [];
  const mails = await readHeaders(ids, { quiet: [ErrorCodeNoSuchEntity] });
  return candidates.flatMap((candidate) => mails.filter(({ inReplyTo }) => inReplyTo === candidate))[0]?.id;
}
