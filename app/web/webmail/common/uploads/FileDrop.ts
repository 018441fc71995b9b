import { type FileTarget, fileDrops } from '../../../ui/drag/fileDrops.ts';
import type { Off } from '../../../ui/Source.ts';
import { takeDrops } from './takeDrops.ts';
import { type UploadedFile, type UploadOptions, upload } from './Upload.ts';

export interface DropListener extends Omit<FileTarget, 'drop'>, Omit<UploadOptions, 'success' | 'targetUser'> {
  /** A dropped file has been uploaded. */
  drop(fileUpload: UploadedFile, file: File): void;
  /** The owner of the mailbox that the files are meant for. */
  getTargetUser?(files: readonly File[]): string | undefined;
  /** False stops the upload, without a message. */
  checkFiles?(files: readonly File[]): boolean;
}

/**
 * Uploads the files that are dragged from the desktop onto an element, or onto the document of a frame. For the files
 * without an upload there is `fileDrops`.
 *
 *     this.own(FileDrop.subscribe('imageUpload', { dom: this.el, checkFiles, drop: (photo) => this.show(photo) }));
 */
export const FileDrop = {
  /** Takes the place of the listener that had this id. The answer unsubscribes this listener, and no later one. */
  subscribe(id: string, listener: DropListener): Off {
    const { checkFiles, dom, drop, getTargetUser, highlighted, ...options } = listener;
    return takeDrops(id, {
      dom,
      highlighted,
      drop: (files) => {
        if (checkFiles && !checkFiles(files)) return;
        void upload.xhrUpload(files, { ...options, success: drop, targetUser: getTargetUser?.(files) });
      },
    });
  },

  unsubscribe: (id: string): void => fileDrops.unsubscribe(id),

  /** A frame keeps its drags to itself: call this for each new document in one. */
  registerIframeBody: (body: HTMLElement): void => fileDrops.registerIframeBody(body),
};
