/*
 * Answers the calls on mails: listing, reading, writing, moving, marking as seen and packing
 * attachments. The list calls run the query through listItems, cut one page out with pageOf and
 * build records for that page alone, while the total counts the whole result. Remove, move and
 * copy come ready-made from transferMethods with mailKind, and delegateMove uses call.write itself
 * because its target may lie in another user's mailbox. An id in getById may name a stored mail or
 * a mail inside another one, so the parts are tried first.
 */
import { ErrorCodeAccessDenied, ErrorCodeNoSuchEntity } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { writeZip } from '../files/zip.ts';
import { idOf } from '../world/item.ts';
import type { StoredMail } from '../world/mail.ts';
import type { Call, Methods } from './call.ts';
import { each, ServerError } from './errors.ts';
import { listItems } from './itemList.ts';
import { transferMethods, written } from './items.ts';
import { mailKind } from './mailKind.ts';
import { attachedMail, listedMail, wholeMail } from './mailRecord.ts';
import { readableBy, readableFile } from './mailSecurity.ts';
import { createMail, setMail } from './mailWrite.ts';
import { pageOf } from './query.ts';

const SPECIAL = { D_DeletedItems: 'FSubDeletedItems', D_JunkEmail: 'FSubJunkEmail' } as const;

const { remove, move, copy } = transferMethods(mailKind);

export const mails: Methods = {
  'Mails.get': (call, { folderIds, query = {} }) => {
    const found = listItems(call, mailKind, folderIds, query);
    return { list: listPage(call, pageOf(found, query), query), totalItems: found.length };
  },

  'Mails.getPageWithId': (call, { folderIds, query = {}, id }) => {
    const found = listItems(call, mailKind, folderIds, query);
    // findIndex gives -1 for a mail that isn't in the result, and the lower bound of 0 turns that
    // into the first page.
    const place = Math.max(
      0,
      found.findIndex((mail) => idOf(mail) === id),
    );
    const { limit = -1 } = query;
    // Rounds down to the start of the page that holds the mail: place 47 with a limit of 20 gives
    // 47 - 7 = 40. A limit of 0 or less has no pages to count, and a remainder by 0 would be NaN,
    // so the start is then 0.
    const start = limit > 0 ? place - (place % limit) : 0;
    return { list: listPage(call, pageOf(found, { start, limit }), query), start, totalItems: found.length };
  },

  'Mails.getById': (call, { ids }) =>
    each(ids, (id) => {
      // No result here means that the id names no part, so it is read as the id of a stored mail.
      const attached = readableFile(call, id);
      if (!attached) return wholeMail(call, call.item(mailKind, id));
      const { mail, content } = attached.file;
      // A part can be a plain file; only one that holds a mail can be shown as a mail.
      if (!mail) throw new ServerError(ErrorCodeNoSuchEntity, "The part doesn't exist.");
      return attachedMail(call, id, attached.holder, content.length, readableBy(call, mail));
    }),

  'Mails.create': (call, { mails: given }) => each(given, (mail, inputIndex) => createMail(call, mail, inputIndex)),

  'Mails.set': (call, { mails: given }) => each(given, (mail, inputIndex) => setMail(call, mail, inputIndex)),

  'Mails.remove': remove,
  'Mails.move': move,
  'Mails.copy': copy,

  'Mails.delegateMove': (call, { ids, targetUserEmail, targetFolderType }) => {
    // Looked up once, before any mail is touched. An unknown user and a missing folder both end
    // the call with the same error.
    const target = call.world.account(targetUserEmail)?.mailbox.find(SPECIAL[targetFolderType]);
    if (!target) throw new ServerError(ErrorCodeNoSuchEntity, "The folder doesn't exist.");
    return each(ids, (id, inputIndex) => {
      // The caller needs write access to the mail itself; its mailbox is then compared with the
      // target's, so a mail can't end up in the bin of somebody else.
      const mail = call.writeableItem(mailKind, id);
      // a user who may remove a mail from a mailbox may put it into that mailbox's bin, even without the right to read
      // the bin
      if (mail.folder.mailbox !== target.mailbox) {
        throw new ServerError(ErrorCodeAccessDenied, "You haven't appropriate rights.");
      }
      return written(call, call.write.move(mail, target), inputIndex);
    });
  },

  'Mails.setAllSeen': (call, { folderId }) => {
    for (const mail of call.writeable(folderId).mails.values()) {
      // Mails already seen are passed over, so they cause no change notice.
      if (mail.isSeen) continue;
      mail.isSeen = true;
      call.write.changed(mail, 'chtReadFlagChanged');
    }
    return {};
  },

  'Mails.exportAttachments': (call, { attachmentIds }) => {
    // One id without a readable part ends the whole call before an archive is written.
    const files = attachmentIds.map((id) => {
      const found = readableFile(call, id);
      if (!found) throw new ServerError(ErrorCodeNoSuchEntity, "The part doesn't exist.");
      return found.file;
    });
    const name = 'attachments.zip';
    // The session keeps the archive, and the id it hands back becomes part of the download path.
    const { id, content } = call.session.keep({ name, contentType: 'application/zip', content: writeZip(files) });
    return { fileDownload: { url: `/webmail/api/download/tmp/${id}/${name}`, name, length: content.length } };
  },
};

function listPage(call: Call, page: StoredMail[], { fields, plainPreviewLimit }: ApiRecord<'SearchQuery'>) {
  return page.map((mail) => listedMail(call, mail, fields, plainPreviewLimit));
}
