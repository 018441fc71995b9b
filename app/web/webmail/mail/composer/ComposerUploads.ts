import { Source } from '../../../ui/Source.ts';
import { formatAttachmentUrl } from '../../common/attachments/formatAttachmentUrl.ts';
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import type { Editor } from '../../common/richtext/Editor.ts';
import type { InsertedImage } from '../../common/richtext/InlineImages.ts';
import { type UploadedFile, type UploadOptions, upload } from '../../common/uploads/Upload.ts';
import {
  fileNameIn,
  isData,
  needsUpload,
  type PictureUpload,
  uploadPicture,
} from '../../common/uploads/uploadPicture.ts';
import { msg } from '../../frame/application/Msg.ts';
import { t_htmlEncode } from '../../locale/translate.ts';
import type { AttachmentsEditor } from './AttachmentsEditor.ts';
import type { MailFiles } from './MailFiles.ts';
import { showLostFiles } from './writeMessages.ts';

/** Uploads the files and pictures of one mail. When it ends, the uploads that are still running end with it. */
export class ComposerUploads extends Source {
  readonly #files: MailFiles;
  readonly #list: AttachmentsEditor;
  readonly #editor: Editor;
  #ending = new AbortController();
  /** Each resolves with false when a file or picture that the user has chosen didn't arrive. */
  readonly #running = new Set<Promise<boolean>>();
  /** By their addresses in the text. */
  readonly #pasted = new Map<string, PictureUpload | { state: 'uploading' }>();

  constructor(files: MailFiles, list: AttachmentsEditor, editor: Editor) {
    super();
    this.#files = files;
    this.#list = list;
    this.#editor = editor;
    this.own(() => this.#ending.abort());
  }

  /** Ends those that are running; later ones go ahead. */
  cancel(): void {
    this.#ending.abort();
    this.#ending = new AbortController();
  }

  get isUploading(): boolean {
    return this.#running.size > 0;
  }

  /** Resolves when no upload is running; false when a chosen file or picture didn't arrive. */
  async whenUploaded(): Promise<boolean> {
    let isComplete = true;
    while (this.isUploading) if ((await Promise.all(this.#running)).includes(false)) isComplete = false;
    return isComplete;
  }

  /**
   * The same for a mail that is about to leave. Pasted pictures that haven't arrived are tried again. If that fails, data
   * leaves as it is, though not every mail program shows it; of pictures that only this user can load the user is told.
   */
  async whenSendable(): Promise<boolean> {
    if (!(await this.whenUploaded())) return false;
    this.#uploadAll(this.#foreignPictures().filter((address) => !isData(address) || this.#pasted.has(address)));
    await this.whenUploaded();
    const missing = this.#foreignPictures().filter((address) => !isData(address));
    const gone = missing.filter((address) => this.#pasted.get(address)?.state === 'gone');
    const [failed] = missing.flatMap((address) => {
      const picture = this.#pasted.get(address);
      return picture?.state === 'failed' ? [{ errors: picture.errors, name: fileNameIn(address) }] : [];
    });
    this.#editor.removePictures(gone);
    if (gone.length > 0) showLostFiles(gone.map((address) => ({ name: fileNameIn(address) })));
    else if (failed) msg().serverErrors([...failed.errors], undefined, undefined, failed.name);
    return gone.length === 0 && !failed;
  }

  attach(files: readonly File[]): void {
    const { targetUser } = this.#files;
    this.#upload(files, {
      success: (uploaded, file) => {
        const entry = { ...entryOf(uploaded, targetUser), fileName: t_htmlEncode(uploaded.name ?? '') };
        this.#list.addAttachment(this.#files.track(entry, { kind: 'upload', file, targetUser }));
      },
    });
  }

  /** Pictures that the user has chosen: the text shows their previews, and loses those that don't arrive. */
  addInserted(images: readonly InsertedImage[]): void {
    const idOf = (file: File) => images.find((image) => image.file === file)?.internalId ?? '';
    const remove = (file: File) => {
      const address = `about:invalid#${idOf(file)}`;
      this.#editor.updateInlineImgUrl(idOf(file), address);
      this.#editor.removePictures([address]);
    };
    this.#upload(
      images.map(({ file }) => file),
      {
        success: (uploaded, file) => this.#editor.updateInlineImgUrl(idOf(file), this.#addPicture(uploaded, file)),
        failure: (_errors, file) => remove(file),
        abort: remove,
      },
    );
  }

  /**
   * Uploads the pictures that were pasted as data or out of another mail, while the user goes on typing. They keep their
   * addresses, so nothing changes in the text.
   */
  addPasted(): void {
    const reading = this.#editor.picturesRead;
    if (reading) this.#track(reading);
    this.#uploadAll(this.#foreignPictures());
  }

  /** The addresses of pictures in the text that the mail doesn't hold itself. */
  #foreignPictures(): string[] {
    const own = new Set(this.#files.pictures.map(({ url }) => url));
    return this.#editor.getPictures().filter((address) => !own.has(address) && needsUpload(address));
  }

  #uploadAll(addresses: readonly string[]): void {
    for (const address of addresses) {
      const state = this.#pasted.get(address)?.state;
      if (state === 'uploading' || state === 'uploaded') continue;
      this.#pasted.set(address, { state: 'uploading' });
      const run = this.#uploadPasted(address).then((picture) => this.#pasted.set(address, picture));
      this.#track(run.then(() => true));
    }
  }

  /** Gives the address by which the text shows the picture. */
  #addPicture(uploaded: UploadedFile, file: File, ownAddress?: string): string {
    const { targetUser } = this.#files;
    const entry = entryOf(uploaded, targetUser);
    const url = ownAddress ?? entry.url ?? '';
    this.#files.addPicture({ ...entry, url, contentId: uploaded.id }, { kind: 'upload', file, targetUser });
    return url;
  }

  async #uploadPasted(address: string): Promise<PictureUpload> {
    const { targetUser } = this.#files;
    const picture = await uploadPicture(address, { targetUser, signal: this.#ending.signal });
    if (picture.state === 'uploaded') this.#addPicture(picture.fileUpload, picture.file, address);
    return picture;
  }

  #upload(files: readonly File[], handlers: UploadOptions): void {
    if (files.length === 0) return;
    const { targetUser } = this.#files;
    const run = upload.xhrUpload(files, { ...handlers, targetUser, signal: this.#ending.signal });
    this.#track(run.then((outcomes) => outcomes.every(({ status }) => status === 'uploaded')));
  }

  #track(run: Promise<boolean>): void {
    const running = run.finally(() => this.#running.delete(running));
    this.#running.add(running);
  }
}

function entryOf(uploaded: UploadedFile, targetUser: string): MailAttachment {
  const { contentType, id, length, name } = uploaded;
  return { id, name, contentType, size: length, url: formatAttachmentUrl(uploaded, targetUser) };
}
