import { hooks, Mails } from '../../api/api.ts';
import { isRecord, listErrors } from '../../api/calls/CallResponse.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import type * as api from '../../api/catalogue/types.ts';
import { nextOrder } from '../../frame/data/Operation.ts';
import { getFolders } from '../folders/data/start.ts';
import { heldMails } from './heldMails.ts';
import { wholeMail } from './incoming.ts';
import { type MailWrite, mailWrites } from './MailWrites.ts';

/**
 * Reads mails again that are shown somewhere, in one request. Gives what came by id; nothing when the server couldn't
 * tell. Mails that are gone are left out in silence.
 */
export async function refreshMails(
  ids: Iterable<string>,
  isSilent = false,
): Promise<ReadonlyMap<string, api.Mail> | undefined> {
  const wanted = [...new Set(ids)];
  if (wanted.length === 0) return new Map();
  const order = nextOrder();
  mailWrites.readBegins(order);
  const mails = await new Promise<readonly api.Mail[] | undefined>((resolve) => {
    void Mails.getById(
      { ids: wanted },
      {
        success: ({ result }) => resolve(result),
        failure: (errors, { response }) => {
          response.stopErrorProcessing();
          const others = listErrors(errors).filter(({ code }) => code !== ErrorCodeNoSuchEntity);
          if (others.length > 0 && !isSilent) hooks.serverErrors(others as api.Error[]); // a part of the same list
          const found = response.decoded?.result;
          resolve(isRecord(found) ? (found.result as api.Mail[]) : others.length > 0 ? undefined : []);
        },
        abort: () => resolve(undefined),
      },
    );
  });
  for (const mail of mails ?? []) {
    mailWrites.applyTo(mail, order);
    heldMails.get(mail.id ?? '')?.takeOver(wholeMail(mail), order);
  }
  mailWrites.readEnds(order);
  return mails && new Map(mails.map((mail) => [mail.id ?? '', mail]));
}

/** After a refusal the client shows again what the server holds, or what it showed before if nobody can tell. */
async function putBack(writes: ReadonlyMap<string, MailWrite>): Promise<void> {
  const found = await refreshMails(writes.keys(), true);
  for (const [id, { before, changes, isCounted }] of writes) {
    const mail = found?.get(id) ?? (found ? undefined : before);
    if (!mail) continue; // gone: the change feed tells of it
    if (!found) heldMails.get(id)?.takeOver({ ...before }, nextOrder());
    const folderId = found?.get(id)?.folderId ?? heldMails.get(id)?.folderId;
    if (isCounted && folderId && mail.isSeen !== undefined && mail.isSeen !== changes.isSeen) {
      getFolders().changeUnreadCount(folderId, mail.isSeen ? -1 : 1);
    }
  }
}

mailWrites.on('refused', (writes) => void putBack(writes));
