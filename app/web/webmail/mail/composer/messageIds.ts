import { attempt, Mails } from '../../api/api.ts';
import type { CallError } from '../../api/calls/types.ts';
import { Unlimited } from '../../api/catalogue/consts.ts';
import { SearchQuery } from '../../api/catalogue/SearchQuery.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { MailModel } from '../data/MailModel.ts';

/** The composer is locked meanwhile. Milliseconds. */
const LONGEST_SEARCH = 20_000;

/** An id for the header of a mail, by which it is found if its first save or its sending gets no answer. */
export function newMessageId(author = ''): string {
  const [domain = 'localhost'] = /[\w.-]+$/.exec(author) ?? [];
  // also on plain http, where `randomUUID` is missing
  const parts = [...crypto.getRandomValues(new Uint32Array(4))].map((part) => part.toString(36));
  return `<${parts.join('.')}@${domain}>`;
}

/** Without an id there is no such mail, unless errors say that the server couldn't tell. */
interface Found {
  id?: string;
  errors: readonly CallError[];
  /** The server didn't answer. */
  uncertain: boolean;
}

export const findDraft = (messageId: string) => findIn(getFolders().getDraftsId(), messageId);

export const findSent = (messageId: string) => findIn(getFolders().getSentItemsId(), messageId);

/** Marks the mail with this message id as answered, and its copies, in the user's own mailbox. */
export async function markAnswered(messageId: string): Promise<void> {
  const { ok, result } = await find(messageId, []);
  for (const { folderId = '', id = '', isReadOnly } of ok ? result.list : []) {
    const isOwn = getFolders().getById(folderId)?.isPlaceMailbox();
    if (isOwn && !isReadOnly) MailModel.byId(id).setAsAnswered();
  }
}

async function findIn(folderId: string | undefined, messageId: string): Promise<Found> {
  if (!folderId) return { errors: [], uncertain: false };
  const { errors, ok, result, uncertain } = await find(messageId, [folderId]);
  return { id: ok ? result.list[0]?.id : undefined, errors, uncertain };
}

/** Without folders it looks in all. */
function find(messageId: string, folderIds: readonly string[]) {
  const query = new SearchQuery({ fields: ['id', 'folderId', 'isReadOnly'], start: 0, limit: Unlimited }).eq(
    'messageId',
    messageId,
  );
  return attempt(Mails.get({ folderIds: [...folderIds], query }, { quiet: true, timeout: LONGEST_SEARCH }));
}
