import { layer } from '../../../../ui/floating/layer.ts';
import { Source } from '../../../../ui/Source.ts';
import { tr } from '../../../locale/translate.ts';
import type { MailAttachment } from '../MailAttachment.ts';
import { AttachmentGallery, type GalleryCommand, type Slide } from './AttachmentGallery.ts';
import { AttachmentGalleryProvider } from './AttachmentGalleryProvider.ts';

/** How long each picture stays after it has loaded. */
const SLIDESHOW_DELAY = 3000;

let shown: AttachmentGalleryController | undefined;

/** Opens the pictures among a mail's files at the first one. */
export function showSlideshow(files: readonly MailAttachment[]): void {
  const provider = new AttachmentGalleryProvider(files);
  if (provider.images.length === 0) return;
  shown?.view.close(); // the link was clicked twice while this code loaded
  shown = new AttachmentGalleryController(provider);
}

/** Steps through the pictures by command and by the clock. It ends with its view. */
class AttachmentGalleryController extends Source {
  readonly view = new AttachmentGallery();
  readonly #provider: AttachmentGalleryProvider;
  readonly #timer = this.timer(() => this.#advance());
  #index = 0;
  /** Set while the current picture loads; aborting it drops that load's outcome. */
  #loading: AbortController | undefined;

  constructor(provider: AttachmentGalleryProvider) {
    super();
    this.#provider = provider;
    const { view } = this;
    view.own(this);
    view.on('command', (command) => this.#run(command));
    view.on('close', () => {
      shown = undefined;
      this.#loading?.abort();
    });
    this.#setImage(0);
    view.show();
    this.own(
      layer.onChange(() => {
        // a dialog has opened above, such as the one for a new login, and full screen would hide it
        if (!view.el.inert) return;
        this.#pause();
        void this.#leaveFullScreen();
      }),
    );
  }

  get #last(): number {
    return this.#provider.images.length - 1;
  }

  #run(command: GalleryCommand): void {
    if (command === 'close') void this.#close();
    else if (command === 'fullscreen') this.#toggleFullScreen();
    else if (command === 'slideshow' && !this.view.isSlideshow) this.#play();
    else {
      this.#pause();
      const at = this.#index;
      const wanted = { previous: at - 1, next: at + 1, first: 0, last: this.#last, slideshow: at }[command];
      if (wanted !== at && wanted >= 0 && wanted <= this.#last) this.#setImage(wanted);
    }
  }

  #play(): void {
    if (this.#last === 0) return;
    if (this.#index === this.#last) this.#setImage(0);
    this.view.setSlideshow(true);
    if (!this.#loading) this.#schedule();
  }

  #pause(): void {
    this.view.setSlideshow(false);
    this.#timer.cancel();
  }

  #schedule(): void {
    if (this.view.isSlideshow) this.#timer.restart(SLIDESHOW_DELAY);
  }

  /** The clock runs on while a picture loads, so one that never comes is passed over. */
  #advance(): void {
    this.#setImage(this.#index + 1);
    if (this.#index < this.#last) this.#schedule();
    else this.#pause();
  }

  #setImage(index: number): void {
    this.#index = index;
    const { images } = this.#provider;
    const slide = { name: images[index].name, index, count: images.length };
    const finish = (outcome: Pick<Slide, 'picture' | 'error'>) => {
      this.#loading?.abort();
      this.#loading = undefined;
      this.view.setSlide({ ...slide, ...outcome });
      this.#schedule();
    };
    const picture = this.#provider.load(images[index]);
    if (!picture) finish({ error: tr('Image is invalid', 'ImageGallery') });
    else if (picture.complete && picture.naturalWidth > 0) finish({ picture });
    else {
      this.#loading?.abort();
      this.#loading = new AbortController();
      const { signal } = this.#loading;
      const fail = () => finish({ error: tr('Image failed to load', 'ImageGallery') });
      picture.addEventListener('load', () => finish({ picture }), { signal });
      picture.addEventListener('error', fail, { signal });
      this.view.setSlide(slide);
    }
    this.#provider.preload(index);
  }

  #toggleFullScreen(): void {
    if (this.view.isFullScreen) void this.#leaveFullScreen();
    // where the browser refuses, the pictures stay in the window
    else void Promise.allSettled([this.view.el.requestFullscreen()]);
  }

  /** Full screen ends first: until then the page behind can't take the focus back. */
  async #close(): Promise<void> {
    this.#pause();
    await this.#leaveFullScreen();
    this.view.close();
  }

  async #leaveFullScreen(): Promise<void> {
    if (this.view.isFullScreen) await Promise.allSettled([document.exitFullscreen()]);
  }
}
