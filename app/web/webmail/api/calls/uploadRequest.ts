import type { Endpoints } from './endpoints.ts';
import type { UploadProgress } from './http.ts';
import { LIMITS } from './limits.ts';
import type { RequestOptions } from './RequestInFlight.ts';
import type { CallHandlers, CallOptions } from './types.ts';

/** A file that the server keeps until something refers to it by its id. */
export interface UploadedFile {
  id: string;
  name: string;
  contentType: string;
  /** Bytes. */
  length: number;
}

export interface UploadSettings extends CallHandlers<{ fileUpload: UploadedFile }, UploadInfo> {
  /** The owner of the mailbox that the file is meant for. */
  targetUser?: string;
  onProgress?(progress: UploadProgress): void;
}

export type UploadInfo = Pick<CallOptions, 'response'> & { settings: UploadSettings };

/** The request that sends one file as it is, without any wrapping. */
export function uploadRequest(
  file: File,
  settings: UploadSettings,
  endpoints: Endpoints,
  imagesOnly = false,
): RequestOptions {
  return {
    url: imagesOnly ? endpoints.IMAGE_UPLOAD_PATH : endpoints.ATTACHMENT_UPLOAD_PATH,
    timeout: LIMITS.FILE_UPLOAD_REQUEST_TIMEOUT,
    headers: {
      Accept: 'application/json-rpc',
      'Content-Type': file.type || 'application/octet-stream',
      'Content-Description': encodeFileName(file.name),
    },
    rawData: file,
    onProgress: settings.onProgress,
    settings,
  };
}

/** Headers carry ASCII only; other names travel as an encoded word. */
export function encodeFileName(name: string): string {
  // half a character, which some systems allow in names, can't be encoded
  const encoded = encodeURIComponent(name.replace(/\p{Surrogate}/gu, '\uFFFD')).replaceAll('_', '=5f');
  return encoded === name ? name : `=?UTF-8?Q?${encoded.replaceAll('%', '=')}?=`;
}
