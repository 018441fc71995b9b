import type { SetOptions } from '../../../ui/fields/Field.ts';
import { formatAttachmentUrl } from '../../common/attachments/formatAttachmentUrl.ts';
import { Editor } from '../../common/richtext/Editor.ts';
import type { InsertedImage } from '../../common/richtext/InlineImages.ts';
import { upload } from '../../common/uploads/Upload.ts';
import { isData, needsUpload, uploadPicture } from '../../common/uploads/uploadPicture.ts';
import { msg } from '../../frame/application/Msg.ts';
import { getMyMail } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import type { SignatureImage } from '../../frame/start/signatureImages.ts';
import { tr } from '../../locale/translate.ts';

const MAX_LENGTH = 4095;
/** The server stores an embedded picture as a file, whose name is so long. */
const PICTURE_NAME = 'x'.repeat(40);

/** The length of a signature by the server's rules. */
export function countedLength(signature: string): number {
  return signature.replace(/data:image\/[^"']*/g, (data) => (data.includes(';base64') ? PICTURE_NAME : data)).length;
}

/** The editor of the signature. It uploads the pictures that the user inserts or pastes. */
export class SignatureEditor extends Editor {
  /** Uploaded here. The server stores those that the signature shows when it is saved. */
  readonly uploadedImages: SignatureImage[] = [];
  /** The page's other fields follow the editor, and the keyboard must get to them. */
  protected override readonly indentsByTab = false;
  readonly #uploads = new Set<Promise<unknown>>();
  /** The addresses of pasted pictures that have been uploaded, or are on their way. */
  readonly #pasted = new Set<string>();

  constructor() {
    super({ height: 200, bodyPadding: 12, tooltip: tr('Signature', 'common') });
    this.setTooltip(''); // the name is for screen readers
    this.on('inlineimginserted', (_, images) => this.#upload(images));
    this.on('inserted', () => this.#uploadPasted());
  }

  /** Missing when no upload runs. */
  get pendingUploads(): Promise<unknown> | undefined {
    return this.#uploads.size > 0 ? Promise.all(this.#uploads) : undefined;
  }

  /** Without pictures that never reached the server: undo can bring those back. */
  get storableValue(): string {
    return this.getValue().replace(/<img\b[^>]*\ssrc="blob:[^>]*>/g, '');
  }

  /** After a save the text has the stored pictures, and the server no longer keeps the uploads. */
  override setValue(value: string | null | undefined, options?: SetOptions): void {
    super.setValue(value, options);
    this.uploadedImages.length = 0;
    this.#pasted.clear();
  }

  /** An unchanged signature is valid whatever its length, so that the other options can be saved. */
  override getErrors(value = this.getValue()): string[] {
    const length = countedLength(value);
    if (length <= MAX_LENGTH || !this.isDirty()) return [];
    return [
      tr(
        'The signature is too long %1. Max length of the signature is %2 including formatting of characters',
        'common',
        {
          t_args: [length, MAX_LENGTH],
          t_comment: 'two numbers of characters',
        },
      ),
    ];
  }

  protected override initEditor(body: HTMLElement): void {
    super.initEditor(body);
    // pictures come by the toolbar only, which checks and uploads them
    this.frame.listenIn(body.ownerDocument, 'drop', (event) => {
      if (event.dataTransfer?.files.length) event.preventDefault();
    });
  }

  #upload(images: readonly InsertedImage[]): void {
    const targetUser = getMyMail().address;
    const files = images.map(({ file }) => file);
    const run = upload.xhrUpload(files, { imagesOnly: true, targetUser }).then((outcomes) => {
      for (const [n, outcome] of outcomes.entries()) {
        const uploaded = outcome.status === 'uploaded' ? outcome.fileUpload : undefined;
        const url = uploaded && formatAttachmentUrl(uploaded, targetUser);
        if (uploaded?.id && url) {
          this.uploadedImages.push({ id: uploaded.id, url, isNew: true });
          this.updateInlineImgUrl(images[n].internalId, url);
        } else this.removeInlineImg(images[n].internalId);
      }
    });
    this.#track(run);
  }

  /** A picture out of a mail would vanish with that mail. It keeps its address until the signature is saved. */
  #uploadPasted(): void {
    const reading = this.picturesRead;
    if (reading) this.#track(reading);
    const stored = settings.get('mailSignatureImages')?.filter(({ isNew }) => !isNew) ?? [];
    const known = [...stored, ...this.uploadedImages].map(({ url }) => url);
    for (const address of this.getPictures()) {
      if (!needsUpload(address) || known.includes(address) || this.#pasted.has(address)) continue;
      this.#pasted.add(address);
      this.#track(this.#uploadPicture(address));
    }
  }

  async #uploadPicture(address: string): Promise<void> {
    const picture = await uploadPicture(address, { targetUser: getMyMail().address });
    const id = picture.state === 'uploaded' ? picture.fileUpload.id : undefined;
    if (id) {
      this.uploadedImages.push({ id, url: address.replaceAll('&', '&amp;'), isNew: true });
      return;
    }
    this.#pasted.delete(address);
    if (isData(address)) return; // the server takes the signature with it as well
    this.removePictures([address]);
    msg().showServerError(tr('Error while uploading file.', 'fileUpload'));
  }

  #track(run: Promise<unknown>): void {
    const running = run.finally(() => this.#uploads.delete(running));
    this.#uploads.add(running);
  }
}
