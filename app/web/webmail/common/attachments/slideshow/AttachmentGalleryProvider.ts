import { appInterface } from '../../../frame/start/AppInterface.ts';
import { decodeAttachmentUrl, isPicture, withMode } from '../attachmentAddress.ts';
import type { MailAttachment } from '../MailAttachment.ts';

export interface GalleryImage {
  name: string;
  /** None for an invalid image: one that the server gave no address. */
  url: string | undefined;
}

const PRELOAD_COUNT = 3;

/** The pictures among a mail's files, in their order, with the elements of those that are shown or fetched ahead. */
export class AttachmentGalleryProvider {
  readonly images: readonly GalleryImage[];
  /** The elements themselves are shown: the server may forbid the browser to cache a file. */
  readonly #cache = new Map<GalleryImage, HTMLImageElement>();

  constructor(files: readonly MailAttachment[]) {
    this.images = files.filter(isPicture).map(({ name = '', url }) => ({
      name,
      url: url ? appInterface.setImageUrl(withMode(decodeAttachmentUrl(url), 'view')) : undefined,
    }));
  }

  /** The element of an image, which may still be loading. An image that has failed is requested again. */
  load(image: GalleryImage): HTMLImageElement | undefined {
    if (!image.url) return undefined;
    let picture = this.#cache.get(image);
    if (picture && !(picture.complete && picture.naturalWidth === 0)) return picture;
    picture = new Image();
    picture.className = 't-image-display';
    picture.alt = image.name;
    picture.draggable = false;
    picture.src = image.url;
    this.#cache.set(image, picture);
    return picture;
  }

  /** Loads the next valid images, and drops those far behind: a decoded photograph takes much memory. */
  preload(index: number): void {
    const ahead = this.images.filter(({ url }, at) => at > index && url).slice(0, PRELOAD_COUNT);
    const near = [...this.images.slice(Math.max(index - PRELOAD_COUNT, 0), index + 1), ...ahead];
    for (const image of this.#cache.keys()) if (!near.includes(image)) this.#cache.delete(image);
    for (const image of ahead) {
      // a failure is shown when the image is due
      if (!this.#cache.has(image)) void Promise.allSettled([this.load(image)?.decode()]);
    }
  }
}
