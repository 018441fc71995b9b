import { attempt, Mails } from '../../api/api.ts';
import type { CallError } from '../../api/calls/types.ts';
import { SearchQuery } from '../../api/catalogue/SearchQuery.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';

/** An id for the header of a new draft, by which it is found if its creation gets no answer. */
export function newMessageId(author = ''): string {
  const [domain = 'localhost'] = /[\w.-]+$/.exec(author) ?? [];
  // also on plain http, where `randomUUID` is missing
  const parts = [...crypto.getRandomValues(new Uint32Array(4))].map((part) => part.toString(36));
  return `<${parts.join('.')}@${domain}>`;
}

/** No id: there is no such draft, unless errors say that the server couldn't tell. */
export async function findDraft(messageId: string): Promise<{ id?: string; errors: readonly CallError[] }> {
  const folderId = getFolders().getDraftsId();
  if (!folderId) return { errors: [] };
  const query = new SearchQuery({ fields: ['id'], start: 0, limit: 1 }).eq('messageId', messageId);
  const { errors, ok, result } = await attempt(Mails.get({ folderIds: [folderId], query }, { quiet: true }));
  return { id: ok ? result.list[0]?.id : undefined, errors };
}
