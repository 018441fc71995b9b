import type { RichTextField } from '../../../ui/fields/richText/RichTextField.ts';
import { msg } from '../../frame/application/Msg.ts';
import { bytesToBestUnits, MEGA } from '../../frame/utils/sizes.ts';
import { asMarkup } from '../../locale/markup.ts';
import { t_htmlEncode, t_tr, tr } from '../../locale/translate.ts';
import { changePictures, MAY_SHOW_PICTURE, picturesOf } from './pastedPictures.ts';
import { smallerPicture } from './smallerPicture.ts';

export interface InlineImage {
  /** Names the picture until it has its final address; never written into the markup. */
  internalId: string;
  src?: string;
  style?: string;
  /** The style of the block around the picture. */
  ctStyle?: string;
}

export interface InsertedImage {
  file: File;
  internalId: string;
}

type Named = Pick<File, 'name'>;

interface Tracked {
  element: HTMLImageElement;
  /** An object address of our own, shown while the file is uploaded. */
  preview?: string;
  finalAddress?: string;
}

export const inlineImgAllowedContentTypes: readonly string[] = ['image/jpeg', 'image/png'];
export const maxAllowedInlineImgSize = 3 * MEGA;
/** Every window for mails on a computer has that much room, and photos that are inserted on a phone use it. */
const MAIL_WIDTH = 600;

let made = 0;

/** The pictures that the user has put into a text, from their preview to their final address. */
export class InlineImages {
  readonly #editor: RichTextField;
  readonly #images = new Map<string, Tracked>();
  readonly #reads = new Set<Promise<boolean>>();

  constructor(editor: RichTextField) {
    this.#editor = editor;
  }

  /** Inserts all files as one undo step, or shows why it can't and inserts none. */
  insertFiles(files: readonly File[]): InsertedImage[] {
    if (!checkFiles(files)) return [];
    const inserted: InsertedImage[] = [];
    this.#editor.edit(() => {
      for (const file of files) {
        const internalId = `img-${Date.now()}-${++made}`;
        const preview = URL.createObjectURL(file);
        this.insert({ internalId, src: preview, ctStyle: 'margin: 5px;' }, preview);
        inserted.push({ file, internalId });
      }
    });
    return inserted;
  }

  /** Puts a picture at the caret, in a block of its own, and the caret behind it. */
  insert({ ctStyle, internalId, src, style }: InlineImage, preview?: string): void {
    this.#editor.edit((range, body) => {
      const block = document.createElement('div');
      const element = block.appendChild(document.createElement('img'));
      if (ctStyle) block.setAttribute('style', ctStyle);
      if (src) element.setAttribute('src', src);
      if (style) element.setAttribute('style', style);
      element.addEventListener('load', () => this.#keepShownWidth(element), { once: true });
      this.#images.set(internalId, { element, preview });
      const caret = range.cloneRange();
      caret.insertNode(block);
      // or the next letters would be beside the picture
      caret.setStartAfter(block);
      caret.setEnd(block.parentNode ?? body, block.parentNode?.childNodes.length ?? 0);
      if (!caret.toString().trim() && !block.nextElementSibling) block.after(document.createElement('br'));
      this.#editor.frame.selection?.collapse(caret.startContainer, caret.startOffset);
    });
  }

  /** Whether the address is one that shows a picture for the time of its upload. */
  isPreview(address: string): boolean {
    return [...this.#images.values()].some(({ preview }) => preview === address);
  }

  /** A pasted picture shows its file at once, and holds it as data as soon as that is read. */
  showPixels(element: HTMLImageElement, file: Blob): void {
    const preview = URL.createObjectURL(file);
    element.setAttribute('src', preview);
    this.#images.set(preview, { element, preview });
    const reading: Promise<boolean> = this.#readPixels(preview, file).then((isTaken) => {
      this.#reads.delete(reading);
      this.#editor.fire('inserted', this.#editor);
      return isTaken;
    });
    this.#reads.add(reading);
  }

  get read(): Promise<boolean> | undefined {
    return this.#reads.size > 0 ? Promise.all(this.#reads).then((all) => !all.includes(false)) : undefined;
  }

  /** Also reaches a picture whose insertion is undone at the moment. */
  setFinalAddress(internalId: string, address: string): void {
    const image = this.#images.get(internalId);
    if (!image || image.finalAddress !== undefined) return;
    image.finalAddress = address;
    this.#editor.amend(() => image.element.setAttribute('src', address));
    this.replacePreviews();
  }

  remove(internalId: string): void {
    const element = this.#images.get(internalId)?.element;
    const block = element?.parentElement;
    if (!element?.isConnected || !block) return;
    const isAlone = block.childNodes.length === 1 && block !== this.#editor.getEditorBody();
    this.#editor.edit(() => (isAlone ? block : element).remove(), [block]);
  }

  /** What may show a picture, in itself or behind its content, whoever has put it into the text. */
  get elements(): Element[] {
    const elements = [...(this.#editor.getEditorBody()?.querySelectorAll(MAY_SHOW_PICTURE) ?? [])];
    // the data of a picture that is held back is only its placeholder
    return elements.filter((element) => !element.matches('img[extsrc]'));
  }

  removeAll(addresses: readonly (string | undefined)[]): void {
    const editor = this.#editor;
    const isRemoved = (address: string) => addresses.includes(address);
    const elements = this.elements.filter((element) => picturesOf(element).some(isRemoved));
    if (elements.length === 0) return;
    const { readOnly } = editor;
    editor.setReadOnly(false);
    editor.edit(() => {
      // undo must not bring a dead address back
      editor.amend(() => {
        for (const element of elements)
          changePictures(element, (address) => (isRemoved(address) ? undefined : address));
      });
      for (const element of elements) if (element.matches('img:not([src])')) element.remove();
    }, elements);
    editor.setReadOnly(readOnly);
  }

  /** The browser copies a picture when it joins lines or pastes, and undo brings such copies back, previews and all. */
  replacePreviews(): void {
    for (const { finalAddress, preview } of this.#images.values()) {
      if (!preview || finalAddress === undefined) continue;
      for (const copy of this.#editor.getEditorBody()?.querySelectorAll(`img[src="${preview}"]`) ?? []) {
        this.#editor.amend(() => copy.setAttribute('src', finalAddress));
      }
    }
  }

  /** The text is gone: its previews are released, and late uploads find nothing. */
  clear(): void {
    for (const { preview } of this.#images.values()) if (preview) URL.revokeObjectURL(preview);
    this.#images.clear();
  }

  destroy(): void {
    this.clear();
  }

  /** The editor fits a picture to its window; many mail programs would show it whole. */
  #keepShownWidth(element: HTMLImageElement): void {
    const width = Math.max(element.width, MAIL_WIDTH);
    if (width < element.naturalWidth) this.#editor.amend(() => element.setAttribute('width', String(width)));
  }

  /** False when the picture was too large, and is gone from the text. */
  async #readPixels(preview: string, file: Blob): Promise<boolean> {
    const sent = file.size > maxAllowedInlineImgSize ? await smallerPicture(file) : file;
    if (sent.size <= maxAllowedInlineImgSize) {
      this.setFinalAddress(preview, await readAsData(sent));
      return true;
    }
    if (!this.#images.has(preview)) return true;
    this.removeAll([preview]);
    this.setFinalAddress(preview, ''); // undo may bring the picture back
    tellTooLarge([file instanceof File ? file : { name: 'image.png' }]);
    return false;
  }
}

function readAsData(file: Blob): Promise<string> {
  return new Promise((resolve) => {
    const reader = new FileReader();
    reader.onloadend = () => resolve(typeof reader.result === 'string' ? reader.result : '');
    reader.readAsDataURL(file);
  });
}

function checkFiles(files: readonly File[]): boolean {
  const unsupported = files.filter(({ type }) => !inlineImgAllowedContentTypes.includes(type));
  const tooLarge = files.filter(({ size }) => size > maxAllowedInlineImgSize);
  if (unsupported.length > 0) {
    const text = t_tr('The type of the [file|files] %1 is not supported. Use JPG or PNG files only.', 'htmlEditor', {
      t_args: [fileList(unsupported)],
      t_pluralityBy: unsupported.length,
      t_isSecure: true,
    });
    msg().alert(tr('Unsupported file type', 'htmlEditor'), asMarkup(text));
  } else if (tooLarge.length > 0) tellTooLarge(tooLarge);
  return unsupported.length + tooLarge.length === 0;
}

function tellTooLarge(files: readonly Named[]): void {
  const text = t_tr('[File|Files] %1 exceeded max allowed file size of %2.', 'htmlEditor', {
    t_args: [fileList(files), t_htmlEncode(bytesToBestUnits(maxAllowedInlineImgSize))],
    t_pluralityBy: files.length,
    t_isSecure: true,
  });
  msg().alert(tr('File size exceeded', 'htmlEditor'), asMarkup(text));
}

function fileList(files: readonly Named[]): string {
  return `<div class="refusedFiles">${files.map(({ name }) => `<div>${t_htmlEncode(name)}</div>`).join('')}</div>`;
}
