import type * as api from '../../api/api.ts';
import { attempt, Mails } from '../../api/api.ts';
import type { CallError } from '../../api/calls/types.ts';
import { SearchQuery } from '../../api/catalogue/SearchQuery.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { parseDate } from '../../locale/parseDate.ts';
import type { MailModel } from '../data/MailModel.ts';
import { outgoingMail } from '../data/outgoing.ts';

/** The lost draft is among the newest. */
const SEARCHED_DRAFTS = 20;
/** How far this machine's clock may be ahead of the server's. Milliseconds. */
const CLOCK_DIFFERENCE = 5 * 60_000;

/**
 * A new mail on its way to its first draft. If no answer comes, the draft is looked for before the next write: another
 * creation would leave one more.
 */
export class LostDraft {
  readonly #likeness: string;
  readonly #createdAfter = getCurrentDate().getTime() - CLOCK_DIFFERENCE;

  constructor(mail: MailModel) {
    this.#likeness = likenessOf(outgoingMail(mail));
  }

  /** No id: there is no such draft, unless errors say that the server couldn't tell. */
  async find(): Promise<{ id?: string; errors: readonly CallError[] }> {
    const folderId = getFolders().getDraftsId();
    if (!folderId) return { errors: [] };
    const query = new SearchQuery({ fields: ['id', 'modifiedDate'], start: 0, limit: SEARCHED_DRAFTS });
    const newest = await attempt(
      Mails.get({ folderIds: [folderId], query: query.desc('modifiedDate') }, { quiet: true }),
    );
    if (!newest.ok) return { errors: newest.errors };
    const isRecent = ({ modifiedDate }: api.Mail) =>
      (parseDate(modifiedDate, 'iso')?.getTime() ?? 0) >= this.#createdAfter;
    const ids = newest.result.list.filter(isRecent).flatMap(({ id }) => id ?? []);
    if (ids.length === 0) return { errors: [] };
    const { errors, ok, result } = await attempt(Mails.getById({ ids }, { quiet: true }));
    if (!ok) return { errors };
    return { id: result.result.find((draft) => likenessOf(draft) === this.#likeness)?.id, errors: [] };
  }
}

/** What two copies of a draft have in common, though the server may write its markup in another way. */
function likenessOf({ bcc, cc, displayableParts = [], subject = '', to }: api.Mail): string {
  const people = [to, cc, bcc].map((list = []) => list.map(({ address = '' }) => address.toLowerCase()));
  const text = displayableParts.map(({ content = '' }) =>
    content.replace(/<style.*?<\/style>|<[^>]*>|&nbsp;|\s/gis, ''),
  );
  return JSON.stringify([subject.trim(), people, text.join('')]);
}
