import { reportFault } from '../../../ui/faults.ts';
import { MessageBox } from '../../../ui/floating/MessageBox.ts';
import type { CallError } from '../../api/calls/types.ts';
import {
  ErrorCodeCommunicationFailure,
  ErrorCodeInternalError,
  ErrorCodeTimedout,
} from '../../api/catalogue/consts.ts';
import { msg } from '../../frame/application/Msg.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { constants } from '../../frame/start/constants.ts';
import { tr } from '../../locale/translate.ts';
import { type QueuedOptions, type RunProgress, UploadQueue } from './UploadQueue.ts';
import type { UploadedFile, UploadOutcome } from './uploadFile.ts';

export type { UploadedFile, UploadOutcome };

/** Exactly one of `success`, `failure` and `abort` runs for each file, and then `callback`. */
export interface UploadOptions extends QueuedOptions {
  success?(fileUpload: UploadedFile, file: File): void;
  /**
   * The user has seen the error, unless the call is `quiet`. A call that was refused for a file's size has no errors.
   */
  failure?(errors: readonly CallError[], file: File): void;
  /** The run was cancelled before this file had arrived. */
  abort?(file: File): void;
  callback?(outcome: UploadOutcome): void;
}

const DEFAULT_LIMIT_MB = 20;
const BYTES_PER_MB = 1_000_000;

/**
 * Sends the user's files to the server, behind one progress box that can cancel them. The server keeps an upload until
 * the session ends; later calls name it by its id.
 *
 *     const [outcome] = await upload.xhrUpload([file], { imagesOnly: true, targetUser });
 *     if (outcome.status === 'uploaded') showPhoto(outcome.fileUpload);
 */
export class Upload {
  readonly #queue = new UploadQueue();
  /** A box of its own, so that errors needn't wait behind it. */
  #box: MessageBox | undefined;

  constructor() {
    this.#queue.on('progress', (progress) => this.#showProgress(progress));
    this.#queue.on('idle', () => this.#box?.hide());
  }

  get MAXIMUM_FILE_SIZE_MB(): number {
    return constants.POST_MAX_SIZE_MB || DEFAULT_LIMIT_MB;
  }

  /**
   * Sends files, last to first; during a run they join it. When one is too big, none is sent. Never rejects: it gives the
   * outcomes in the order of `files`, once all have ended.
   */
  async xhrUpload(files: Iterable<File>, options: UploadOptions = {}): Promise<UploadOutcome[]> {
    const list = [...files];
    const outcomes: UploadOutcome[] = [];
    await new Promise<void>((allEnded) => {
      const ended = (outcome: UploadOutcome) => {
        outcomes.push(outcome);
        runHandlers(options, outcome);
        if (outcomes.length === list.length) allEnded();
      };
      const { imagesOnly, quiet, signal, targetUser } = options;
      if (list.length === 0) allEnded();
      else if (list.some(({ size }) => size > this.MAXIMUM_FILE_SIZE_MB * BYTES_PER_MB)) this.#refuse(list, ended);
      else this.#queue.add(list, { imagesOnly, quiet, signal, targetUser }, ended);
    });
    return outcomes.sort((one, other) => list.indexOf(one.file) - list.indexOf(other.file));
  }

  /** The same with fewer options, and with texts of its own for a transfer that fails. */
  add(
    files: Iterable<File>,
    callback: UploadOptions['success'] | Pick<UploadOptions, 'success' | 'failure'>,
  ): Promise<UploadOutcome[]> {
    const handlers = typeof callback === 'function' ? { success: callback } : callback;
    return this.xhrUpload(files, { ...handlers, quiet: true, callback: showTransferError });
  }

  #refuse(files: readonly File[], ended: (outcome: UploadOutcome) => void): void {
    const limit = { t_args: [this.MAXIMUM_FILE_SIZE_MB] };
    const [title, text] =
      files.length === 1
        ? [
            tr('The file is too big', 'fileUpload'),
            tr('The file is bigger than the allowed maximum %1MB.', 'fileUpload', limit),
          ]
        : [
            tr('Files too big', 'fileUpload'),
            tr('Some files are bigger than the allowed maximum %1MB.', 'fileUpload', limit),
          ];
    msg().cantBeDone(title, text, () => {
      for (const file of files) ended({ file, status: 'failed', errors: [] });
    });
  }

  #showProgress({ fileCount, fileIdx, share }: RunProgress): void {
    this.#box ??= new MessageBox();
    if (!this.#box.isVisible()) {
      this.#box.show({
        title: tr('Uploading', 'fileUpload'),
        cls: 'uploadProgress',
        minWidth: 320,
        progress: true,
        buttons: 'CANCEL',
        buttonText: { cancel: tr('Cancel upload', 'file') },
        alwaysOnTop: false, // errors and the dialog for a new login are shown above it
        fn: () => {
          if (this.#queue.cancel()) statusNotifier.notify(tr('Upload cancelled', 'fileUpload'));
        },
      });
    }
    this.#box.updateProgress(
      share,
      tr('%1 of %2', 'fileUpload', {
        t_args: [fileIdx, fileCount],
        t_comment: 'how much has been uploaded, such as "2 MB of 5 MB"',
      }),
    );
  }
}

/** The window's upload service. */
export const upload = new Upload();

/** A handler that throws is reported, and stops neither the others nor the queue. */
function runHandlers(options: UploadOptions, outcome: UploadOutcome): void {
  const { file } = outcome;
  const byStatus = () => {
    if (outcome.status === 'uploaded') options.success?.(outcome.fileUpload, file);
    else if (outcome.status === 'failed') options.failure?.(outcome.errors, file);
    else options.abort?.(file);
  };
  for (const run of [byStatus, () => options.callback?.(outcome)]) {
    try {
      run();
    } catch (error) {
      reportFault(error);
    }
  }
}

function showTransferError(outcome: UploadOutcome): void {
  const error = outcome.status === 'failed' ? outcome.errors[0] : undefined;
  if (!error) return;
  if (error.code === ErrorCodeTimedout) {
    msg().alert(tr('Timeout expired', 'fileUpload'), tr('The file could not be uploaded to the server.', 'fileUpload'));
  } else if (error.code === ErrorCodeCommunicationFailure) {
    msg().alert(tr('File Upload', 'fileUpload'), tr('It was not possible to upload file.', 'fileUpload'));
  } else if (error.code === ErrorCodeInternalError) {
    msg().showServerError(tr('Error while uploading file.', 'fileUpload'));
  } else msg().serverErrors(error);
}
