import { ErrorCodeNoSuchEntity } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { isMail, type StoredFile } from '../world/mail.ts';
import type { Call } from './call.ts';
import { ServerError } from './errors.ts';
import { readableFile } from './mailSecurity.ts';
import { signatureImagesOf } from './signatureImages.ts';

/**
 * The files of a written item, wherever they lie now.
 * @param old the files that the item has already: they keep their numbers
 */
export function readFiles(
  call: Call,
  attachments: ApiRecord<'Attachment'>[],
  old: readonly StoredFile[] = [],
): StoredFile[] {
  let last = Math.max(0, ...old.map((file) => file.part));
  return attachments.map(({ id = '', name, contentId = '' }) => {
    const file = findFile(call, id);
    const isKept = old.includes(file);
    // half a surrogate pair can't be part of an address
    const wellFormed = (name || file.name).replace(/\p{Surrogate}/gu, '\ufffd');
    return { ...file, part: isKept ? file.part : ++last, name: wellFormed, contentId, urlName: undefined };
  });
}

/** An upload, a picture of the signature, a file of another item, or a whole item that is to be attached. */
function findFile(call: Call, id: string): StoredFile {
  const { world, session, account } = call;
  const upload = session.uploads.get(id);
  if (upload) return { ...upload, part: 0, contentId: '' };
  const picture = signatureImagesOf(account).find((image) => image.id === id);
  if (picture) {
    const { name, contentType, content } = picture;
    return { name, contentType, content, part: 0, contentId: '' };
  }
  const attached = readableFile(call, id);
  if (attached) return attached.file;
  if (!id.startsWith('tavrostorage://')) {
    throw new ServerError(ErrorCodeNoSuchEntity, 'The upload has expired. Please choose the file again.');
  }
  const item = world.item(id, account);
  const file = item && world.kindOf(item.folder)?.toFile(item, account, world);
  if (!item || !file) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
  return { ...file, part: 0, contentId: '', mail: isMail(item) ? { ...item } : undefined };
}
