/*
 * Keeps the pictures that a user can put in a signature, one list per account, which the list, add
 * and remove methods all read or change in place. Adding turns an earlier upload of the session
 * into a stored picture with an id and a download URL. Anna starts with one picture, everybody
 * else with none.
 */
import { createHash, randomBytes } from 'node:crypto';
import { ErrorCodeNoSuchEntity } from '../../app/web/webmail/api/catalogue/consts.ts';
import { isAnna } from '../data/people.ts';
import { fileOf } from '../data/pictures.ts';
import { type Account, perAccount } from '../world/account.ts';
import type { Methods } from './call.ts';
import { each, eachOnly, ServerError } from './errors.ts';

interface SignatureImage {
  id: string;
  url: string;
  name: string;
  contentType: string;
  content: Uint8Array;
}

/** The picture in Anna's signature. */
export const SIGNATURE_IMAGE = '5e1f0c7a94d24b8e8d3b6a90c2f71e46';

export const signatureImagesOf = perAccount(({ login }) =>
  isAnna(login) ? [signatureImage(SIGNATURE_IMAGE, 'north.png', fileOf('logo'))] : [],
);

export const signatureImages: Methods = {
  'Session.getSignatureImageList': (call) => ({ list: signatureImageList(call.account) }),

  'Session.addSignatureImage': (call, { ids }) =>
    each(ids, (id) => {
      const upload = call.session.uploads.get(id);
      if (!upload) {
        throw new ServerError(ErrorCodeNoSuchEntity, 'The upload has expired. Please choose the file again.');
      }
      // The id is drawn anew, so adding the same upload twice gives two separate pictures.
      const image = signatureImage(randomBytes(16).toString('hex'), upload.name, upload);
      signatureImagesOf(call.account).push(image);
      return { id: image.id, url: image.url };
    }),

  'Session.removeSignatureImage': (call, { ids }) =>
    eachOnly(ids, (id) => {
      const images = signatureImagesOf(call.account);
      const index = images.findIndex((image) => image.id === id);
      // Without this check the -1 of a missing id would reach `splice`, which would then remove
      // the last picture.
      if (index < 0) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
      images.splice(index, 1);
    }),
};

export function signatureImageList(account: Account) {
  return signatureImagesOf(account).map(({ id, url }) => ({ id, url }));
}

/**
 * A picture of the signature. The signature names it by the last part of its id, put in as plain text, so these digits
 * must not occur in another id or an address.
 */
function signatureImage(
  digits: string,
  name: string,
  { contentType, content }: Pick<SignatureImage, 'contentType' | 'content'>,
): SignatureImage {
  // The URL carries 16 hex digits of a hash instead of the id's own digits, which must not occur
  // in an address; the same digits and name give the same URL again.
  const place = createHash('sha1').update(digits).digest('hex').slice(0, 16);
  const url = `/webmail/api/download/signature/${place}/${encodeURIComponent(name)}`;
  return { id: `signature/${digits}`, url, name, contentType, content };
}
