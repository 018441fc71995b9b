/*
 * Shows a contact's photo and uploads a replacement as soon as it is chosen or dropped. Both ways
 * in meet in #take, which checks the file, and go on to #start, which replaces a running upload,
 * and #send, which keeps the result. `#upload` is set only while an upload runs, and `#uploaded`
 * holds the last one that succeeded until another contact is set. The form reads getValue for the
 * save and waits on whenUploaded before it.
 */
import { Component, type ComponentConfig, type ComponentEvents } from '../../../ui/Component.ts';
import { environment } from '../../../ui/environment.ts';
import { FileChooser } from '../../../ui/fields/FileChooser.ts';
import { child, html, nothing } from '../../../ui/render.ts';
import type * as api from '../../api/api.ts';
import { formatAttachmentUrl } from '../../common/attachments/formatAttachmentUrl.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { takeDrops } from '../../common/uploads/takeDrops.ts';
import { uploadFile } from '../../common/uploads/uploadFile.ts';
import { msg } from '../../frame/application/Msg.ts';
import { contactRenderer } from '../../frame/shell/people/ContactRenderer.ts';
import { PlainPerson } from '../../frame/shell/people/Person.ts';
import { getPhotoUrl, getTargetUserFromFolder } from '../../frame/utils/ownerAddresses.ts';
import { tr } from '../../locale/translate.ts';
import './ImageUploadField.css';

export interface ImageUploadFieldEvents extends ComponentEvents {
  /** An upload has begun or ended. */
  change: [];
}

const PHOTO_SIZE = 128;
const LARGEST_FILE = 250_000;

/**
 * Counts the instances, so that each registers for drops under an id of its own.
 */
let made = 0;

/** The photo of a contact form. A chosen or dropped file is uploaded at once, and becomes the contact's with the save. */
export class ImageUploadField extends Component {
  static override readonly alias: string = 'imageuploadfield';
  static override readonly cls: string = 'imageUploadField';
  declare readonly events: ImageUploadFieldEvents;

  readonly #chooser = this.own(
    new FileChooser({
      buttonText: tr('Change photo', 'contacts'),
      buttonConfig: { isSlim: true },
      allowedMimeTypes: ['image/jpeg'],
    }),
  );
  #contact: api.Contact = {};
  /**
   * The file is kept beside the server's answer so that uploadAgain can send it once more.
   */
  #uploaded: { file: File; photo: api.PhotoAttachment } | undefined;
  /**
   * `done` gives false both for a failed upload and for one that was aborted.
   */
  #upload: { abort: AbortController; done: Promise<boolean> } | undefined;

  constructor(config: ComponentConfig = {}) {
    super({ itemId: 'photo', ...config });
    this.#chooser.on('change', (_, [file]) => {
      // Without the reset, choosing the same file a second time would cause no change event in the
      // browser. The file has already been taken from the arguments.
      this.#chooser.resetInputValue();
      this.#take(file);
    });
    this.own(takeDrops(`imageUpload-${++made}`, { dom: this.el, drop: (files) => this.#onDrop(files) }));
    // Ends a running upload together with the field.
    this.own(() => this.#upload?.abort.abort());
  }

  get isUploading(): boolean {
    return this.#upload !== undefined;
  }

  /** Shows a contact's stored photo, and drops what was chosen for the one before. */
  setContact(contact: api.Contact): void {
    // The aborted #send returns without touching any state, so its late result can't land on the
    // new contact.
    this.#upload?.abort.abort();
    this.#upload = this.#uploaded = undefined;
    this.#contact = contact;
    this.requestUpdate();
  }

  /** The photo that was uploaded since the last fill. */
  getValue(): api.PhotoAttachment | undefined {
    return this.#uploaded?.photo;
  }

  setReadOnly(isReadOnly: boolean): void {
    this.#chooser.setVisible(!isReadOnly);
  }

  /** The server forgets uploads when a session ends, which may be why a save has failed. */
  uploadAgain(): void {
    // Does nothing while an upload is running: that one is already fresh, and whenUploaded waits
    // for it.
    if (this.#uploaded && !this.#upload) this.#start(this.#uploaded.file);
  }

  /** False when the running upload fails. */
  async whenUploaded(): Promise<boolean> {
    // With no upload running the answer is true, also when there is no new photo at all. If
    // another file replaces the one being waited for, the answer is false.
    return this.#upload?.done ?? true;
  }

  protected override template() {
    const { id, photo } = this.#contact;
    // An upload without an address has '' as its url, which `??` keeps, so the old photo doesn't
    // reappear in its place.
    const url = this.#uploaded?.photo.url ?? getPhotoUrl(id ?? '', photo?.url ?? '');
    // The blank image stands in when there is no url, except for a stored contact in the older
    // look.
    const person = new PlainPerson({ icon: url || (id && environment.look === 'older') ? undefined : 'blankImage' });
    return html`<div class="photoArea" aria-busy=${this.isUploading}>
        ${contactRenderer.getPhotoTpl(person, PHOTO_SIZE, url)}
        ${this.isUploading ? html`<span class="uploading"><span class="icon loading-icon"></span></span>` : nothing}
      </div>
      ${child(this.#chooser)}`;
  }

  #onDrop(files: readonly File[]): void {
    // The chooser is hidden while the field is read-only, and this keeps drops out as well.
    if (this.#chooser.hidden) return;
    if (files.length === 1) this.#take(files[0]);
    else msg().alert(tr('Drag one photo only', 'contacts'), tr('Drag one photo only', 'contacts'));
  }

  #take(file: File): void {
    // Dropped files don't pass through the chooser and its list of types, so the name is tested
    // here for both ways: "a.JPG" and "a.jpeg" pass, "a.png" doesn't.
    if (!/\.jpe?g$/i.test(file.name)) {
      msg().alert(tr('Wrong photo format', 'contacts'), tr('The photo must be in JPG', 'contacts'));
    } else if (file.size > LARGEST_FILE) {
      const title = tr('Unable to set the contact photo', 'contacts');
      msg().alert(title, tr('The photo exceeds the 256 kB limit', 'contacts'));
    } else this.#start(file);
  }

  #start(file: File): void {
    // One upload runs at a time, and the latest file wins.
    this.#upload?.abort.abort();
    const abort = new AbortController();
    // #send runs up to its first await before this assignment, and clears `#upload` only after
    // that await, so it can't clear the field too early.
    this.#upload = { abort, done: this.#send(file, abort.signal) };
    this.#changed();
  }

  async #send(file: File, signal: AbortSignal): Promise<boolean> {
    const targetUser = getTargetUserFromFolder(getFolders().getById(this.#contact.folderId ?? ''));
    const outcome = await uploadFile(file, { imagesOnly: true, targetUser, signal });
    // By now `#upload` may belong to a later file or have been cleared by setContact, so an
    // aborted run must leave everything as it is.
    if (signal.aborted) return false;
    this.#upload = undefined;
    // After a failure `#uploaded` is left alone: a photo uploaded earlier stays chosen.
    if (outcome.status === 'uploaded') {
      const { fileUpload } = outcome;
      this.#uploaded = { file, photo: { id: fileUpload.id, url: formatAttachmentUrl(fileUpload, targetUser) ?? '' } };
    }
    this.#changed();
    return outcome.status === 'uploaded';
  }

  #changed(): void {
    this.requestUpdate();
    this.fire('change');
  }
}

declare global {
  interface ComponentAliases {
    imageuploadfield: ImageUploadField;
  }
}
