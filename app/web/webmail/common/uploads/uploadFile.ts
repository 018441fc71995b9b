import { ajax, endpoints, hooks } from '../../api/api.ts';
import { listErrors } from '../../api/calls/CallResponse.ts';
import type { CallError } from '../../api/calls/types.ts';
import { type UploadedFile, type UploadSettings, uploadRequest } from '../../api/calls/uploadRequest.ts';
import {
  ErrorCodeCommunicationFailure,
  ErrorCodeInternalError,
  ErrorCodeOperationFailed,
} from '../../api/catalogue/consts.ts';
import { tr } from '../../locale/translate.ts';

export type { UploadedFile };

/** How the upload of one file ended. `aborted`: by a cancel, a signal or a logout; the user needs no message. */
export type UploadOutcome = { readonly file: File } & (
  | { readonly status: 'uploaded'; readonly fileUpload: UploadedFile }
  | { readonly status: 'failed'; readonly errors: readonly CallError[] }
  | { readonly status: 'aborted' }
);

export interface UploadFileOptions extends Pick<UploadSettings, 'targetUser' | 'quiet' | 'onProgress'> {
  /** The server takes nothing but pictures. */
  imagesOnly?: boolean;
  signal?: AbortSignal;
}

/**
 * Sends one file at once, without a size test or a progress box. Errors are shown centrally unless it is `quiet`; a file
 * that meets the end of the session goes out again after the login.
 */
export function uploadFile(
  file: File,
  { imagesOnly, signal, ...settings }: UploadFileOptions = {},
): Promise<UploadOutcome> {
  if (signal?.aborted) return Promise.resolve({ file, status: 'aborted' });
  return new Promise((resolve) => {
    const abort = () => ajax.abort(request);
    let isOver = false;
    const end = (outcome: UploadOutcome) => {
      isOver = true;
      signal?.removeEventListener('abort', abort);
      resolve(outcome);
    };
    const fail = (error: CallError) => {
      end({ file, status: 'failed', errors: [error] });
      if (settings.quiet !== true) hooks.serverErrors(error);
    };
    // a file that was moved or deleted since it was chosen fails as if the connection were lost, or never ends
    const checkFile = async (lost?: CallError) => {
      const isReadable = await file
        .slice(0, 1)
        .arrayBuffer()
        .then(Boolean, () => false);
      if (isOver || (isReadable && !lost)) return;
      fail(isReadable && lost ? lost : unreadable(file));
      abort();
    };
    const handlers: UploadSettings = {
      ...settings,
      success: (result: { fileUpload?: UploadedFile } | null) => {
        const fileUpload = result?.fileUpload;
        if (fileUpload?.id) end({ file, status: 'uploaded', fileUpload });
        else fail({ code: ErrorCodeInternalError, message: tr('Error while uploading file.', 'fileUpload') });
      },
      failure: (errors, { response }) => {
        const failed = listErrors(errors);
        const lost = failed.find(({ code }) => code === ErrorCodeCommunicationFailure);
        if (lost) {
          response?.stopErrorProcessing();
          // perhaps not by the line: a gateway may cut it when a file is too big
          void checkFile({ ...lost, message: tr('It was not possible to upload file.', 'fileUpload') });
        } else end({ file, status: 'failed', errors: failed });
      },
      abort: () => end({ file, status: 'aborted' }),
    };
    signal?.addEventListener('abort', abort);
    const request = ajax.request(uploadRequest(file, handlers, endpoints, imagesOnly));
    void checkFile();
  });
}

const unreadable = ({ name }: File): CallError => ({
  code: ErrorCodeOperationFailed,
  message: tr('%1 could not be read. Please choose the file again.', 'fileUpload', { t_args: [name] }),
});
