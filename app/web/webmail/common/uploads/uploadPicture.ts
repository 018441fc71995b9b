import type { CallError } from '../../api/calls/types.ts';
import { ErrorCodeInternalError } from '../../api/catalogue/consts.ts';
import { constants } from '../../frame/start/constants.ts';
import { b64toBlob } from '../../frame/utils/encodedNames.ts';
import { tr } from '../../locale/translate.ts';
import { DOWNLOADS, decodeAddress } from '../html/addresses.ts';
import { type UploadedFile, type UploadFileOptions, uploadFile } from './uploadFile.ts';

export type PictureUpload =
  | { state: 'uploaded'; file: File; fileUpload: UploadedFile }
  /** The server no longer has it. */
  | { state: 'gone' }
  | { state: 'failed'; errors: readonly CallError[] };

export const isData = (address: string) => constants.BASE64_IMAGE_REGEXP.test(address);

/** Whether a pasted picture has to be uploaded: its text holds it as data, or only this user can load it. */
export const needsUpload = (address: string) => isData(address) || address.startsWith(DOWNLOADS);

export const fileNameIn = (address: string) => decodeAddress(address.replace(/\?.*/, '').replace(/.*\//, ''));

/** Uploads a pasted picture again, without a progress box, which would take the focus from the text. */
export async function uploadPicture(address: string, options: UploadFileOptions): Promise<PictureUpload> {
  const file = isData(address) ? fileOf(address) : await download(address, options.signal);
  if (file === 'gone') return { state: 'gone' };
  const outcome = file && (await uploadFile(file, { ...options, quiet: true }));
  if (outcome?.status === 'uploaded') return { ...outcome, state: 'uploaded' };
  const error = { code: ErrorCodeInternalError, message: tr('Error while uploading file.', 'fileUpload') };
  return { state: 'failed', errors: outcome?.status === 'failed' ? outcome.errors : [error] };
}

/** A picture that only this user can load; nothing when the server didn't say whether it has it. */
export async function download(address: string, signal?: AbortSignal): Promise<File | 'gone' | undefined> {
  try {
    const response = await fetch(address, { signal });
    if (response.status === 403 || response.status === 404) return 'gone';
    const blob = response.ok ? await response.blob() : undefined;
    // whatever its type, since some pictures come without one, and others no browser can show; a gateway in between may
    // answer with its sign-in page
    if (!blob || blob.type.startsWith('text/html')) return undefined;
    return new File([blob], fileNameIn(address), { type: blob.type });
  } catch {
    return undefined;
  }
}

function fileOf(address: string): File | undefined {
  const type = address.slice('data:'.length, address.indexOf(';'));
  const blob = b64toBlob(address.slice(address.indexOf(',') + 1), type);
  const name = `image-${1 + Math.floor(Math.random() * 10_000)}.${type.slice('image/'.length)}`;
  return blob && new File([blob], name, { type });
}
