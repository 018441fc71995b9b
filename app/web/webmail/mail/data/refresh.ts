import { hooks, Mails } from '../../api/api.ts';
import { isRecord, listErrors } from '../../api/calls/CallResponse.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import type * as api from '../../api/catalogue/types.ts';
import { folderIdFromItemId } from '../../api/feed/GuidParser.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { nextOrder } from '../../frame/data/Operation.ts';
import { heldMails } from './heldMails.ts';
import { wholeMail } from './incoming.ts';
import { type MailWrite, mailWrites } from './MailWrites.ts';

/**
 * Brings mails that are shown somewhere up to date, in one request; false when the server couldn't tell of each. Mails
 * that are gone are passed over in silence.
 */
export async function refreshMails(ids: Iterable<string>, isSilent = false): Promise<boolean> {
  const order = nextOrder();
  const { isWhole, mails = [] } = await readMails(new Set(ids), order, isSilent);
  for (const mail of mails) heldMails.get(mail.id ?? '')?.takeOver(wholeMail(mail), order);
  return isWhole;
}

interface Answer {
  /** None when nothing came. */
  mails?: readonly api.Mail[];
  isWhole: boolean;
}

async function readMails(ids: ReadonlySet<string>, order: number, isSilent: boolean): Promise<Answer> {
  if (ids.size === 0) return { mails: [], isWhole: true };
  mailWrites.readBegins(order);
  const answer = await new Promise<Answer>((resolve) => {
    void Mails.getById(
      { ids: [...ids] },
      {
        success: ({ result }) => resolve({ mails: result, isWhole: true }),
        failure: (errors, { response }) => {
          response.stopErrorProcessing();
          const others = listErrors(errors).filter(({ code }) => code !== ErrorCodeNoSuchEntity);
          if (others.length > 0 && !isSilent) hooks.serverErrors(others as api.Error[]); // a part of the same list
          const found = response.decoded?.result;
          const isWhole = others.length === 0;
          resolve({ mails: isRecord(found) ? (found.result as api.Mail[]) : isWhole ? [] : undefined, isWhole });
        },
        abort: () => resolve({ isWhole: false }),
      },
    );
  });
  for (const mail of answer.mails ?? []) mailWrites.applyTo(mail, order);
  mailWrites.readEnds(order);
  return answer;
}

/** After a refusal the client shows again what the server holds, or what it showed before if nobody can tell. */
export async function putBack(writes: ReadonlyMap<string, MailWrite>): Promise<void> {
  const order = nextOrder();
  const { mails: found } = await readMails(new Set(writes.keys()), order, true);
  const former = () => Array.from(writes, ([id, { before }]): api.Mail => ({ ...before, id }));
  for (const mail of found ?? former()) {
    const { id = '' } = mail;
    const record = heldMails.get(id);
    const write = writes.get(id);
    const wasSeen = record ? record.isSeen() : write?.changes.isSeen;
    if (found) record?.takeOver(wholeMail(mail), order);
    else {
      mailWrites.applyTo(mail, order); // the user may have gone on
      record?.takeOver({ ...mail }, order);
    }
    const isSeen = record ? record.isSeen() : mail.isSeen;
    const folderId = mail.folderId ?? record?.folderId ?? folderIdFromItemId(id);
    // the folder's count had followed the user
    const { countedAt } = write ?? {};
    const isOther = isSeen !== undefined && wasSeen !== undefined && isSeen !== wasSeen;
    if (countedAt !== undefined && folderId && isOther) {
      getFolders().takeBackUnreadCount(folderId, isSeen ? 1 : -1, countedAt);
    }
  }
}
