import {
  ErrorCodeAccessDenied,
  ErrorCodeNoSuchEntity,
  ErrorCodeQuotaReached,
} from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { writeZip } from '../files/zip.ts';
import type { Folder } from '../world/folder.ts';
import type { StoredMail } from '../world/mail.ts';
import { mailId } from '../world/write.ts';
import type { Call, Methods } from './call.ts';
import { each, eachOnly, ServerError } from './errors.ts';
import { listMails } from './mailList.ts';
import { attachedMail, listedMail, wholeMail } from './mailRecord.ts';
import { createMail, setMail } from './mailWrite.ts';
import { pageOf } from './query.ts';

const SPECIAL = { D_DeletedItems: 'FSubDeletedItems', D_JunkEmail: 'FSubJunkEmail' } as const;

export const mails: Methods = {
  'Mails.get': (call, { folderIds, query = {} }) => {
    const found = listMails(call, folderIds, query);
    return { list: listPage(call, pageOf(found, query), query), totalItems: found.length };
  },

  'Mails.getPageWithId': (call, { folderIds, query = {}, id }) => {
    const found = listMails(call, folderIds, query);
    const place = Math.max(
      0,
      found.findIndex((mail) => mailId(mail) === id),
    );
    const { limit = -1 } = query;
    const start = limit > 0 ? place - (place % limit) : 0;
    return { list: listPage(call, pageOf(found, { start, limit }), query), start, totalItems: found.length };
  },

  'Mails.getById': (call, { ids }) =>
    each(ids, (id) => {
      const attached = call.world.file(id);
      if (!attached) return wholeMail(call, call.mail(id));
      const holder = call.mail(mailId(attached.holder));
      const { mail, content } = attached.file;
      if (!mail) throw new ServerError(ErrorCodeNoSuchEntity, "The part doesn't exist.");
      return attachedMail(call, id, holder, content.length, mail);
    }),

  'Mails.create': (call, { mails: given }) => each(given, (mail, inputIndex) => createMail(call, mail, inputIndex)),

  'Mails.set': (call, { mails: given }) => each(given, (mail, inputIndex) => setMail(call, mail, inputIndex)),

  'Mails.remove': (call, { ids }) => eachOnly(ids, (id) => call.write.remove(call.ownMail(id))),

  'Mails.move': (call, { ids, folder }) => {
    const target = call.writeable(folder);
    return each(ids, (id, inputIndex) => written(call, moveMail(call, call.ownMail(id), target), inputIndex));
  },

  'Mails.copy': (call, { ids, folder }) => {
    const target = call.writeable(folder);
    return each(ids, (id, inputIndex) => written(call, copyMail(call, call.mail(id), target), inputIndex));
  },

  'Mails.delegateMove': (call, { ids, targetUserEmail, targetFolderType }) => {
    const target = call.world.account(targetUserEmail)?.mailbox.find(SPECIAL[targetFolderType]);
    if (!target) throw new ServerError(ErrorCodeNoSuchEntity, "The folder doesn't exist.");
    return each(ids, (id, inputIndex) => {
      const mail = call.ownMail(id);
      // who may take a mail out of a mailbox may put it into the same mailbox's bin, though not look into that
      if (mail.folder.mailbox !== target.mailbox) {
        throw new ServerError(ErrorCodeAccessDenied, "You haven't appropriate rights.");
      }
      return written(call, call.write.move(mail, target), inputIndex);
    });
  },

  'Mails.setAllSeen': (call, { folderId }) => {
    for (const mail of call.writeable(folderId).mails.values()) {
      if (mail.isSeen) continue;
      mail.isSeen = true;
      call.write.changed(mail, 'chtReadFlagChanged');
    }
    return {};
  },

  'Mails.exportAttachments': (call, { attachmentIds }) => {
    const files = attachmentIds.map((id) => {
      const found = call.world.file(id);
      if (!found) throw new ServerError(ErrorCodeNoSuchEntity, "The part doesn't exist.");
      call.mail(mailId(found.holder));
      return found.file;
    });
    const name = 'attachments.zip';
    const { id, content } = call.session.keep({ name, contentType: 'application/zip', content: writeZip(files) });
    return { fileDownload: { url: `/webmail/api/download/tmp/${id}/${name}`, name, length: content.length } };
  },
};

export function moveMail(call: Call, mail: StoredMail, target: Folder): StoredMail {
  if (mail.folder === target) return mail;
  if (mail.folder.mailbox !== target.mailbox) needRoom(call, target, mail.size);
  return call.write.move(mail, target);
}

export function copyMail(call: Call, mail: StoredMail, target: Folder): StoredMail {
  needRoom(call, target, mail.size);
  return call.write.add(target, { ...mail, files: [...mail.files] }, mail);
}

function needRoom(call: Call, target: Folder, bytes: number): void {
  const owner = call.world.accounts.get(target.mailbox.user);
  if (owner && !owner.hasRoomFor(bytes)) {
    throw new ServerError(ErrorCodeQuotaReached, 'The mailbox quota has been reached.');
  }
}

function written(call: Call, mail: StoredMail, inputIndex: number): Required<ApiRecord<'CreateResult'>> {
  return { inputIndex, id: mailId(mail), watermark: call.write.watermark };
}

function listPage(call: Call, page: StoredMail[], { fields, plainPreviewLimit }: ApiRecord<'SearchQuery'>) {
  return page.map((mail) => listedMail(call, mail, fields, plainPreviewLimit));
}
