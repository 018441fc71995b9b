import { Source } from '../../../ui/Source.ts';
import { PictureBudget, picturesInStyles } from '../../common/html/PictureBudget.ts';
import { replaceMissingPictures } from './missingPictures.ts';

/** The text waits no longer for its backgrounds, in milliseconds. Files that unpack to too much are small. */
const LONGEST_WAIT = 1000;

/**
 * A file of 30 kB can hold a picture that takes a gigabyte and seconds to unpack, and the window waits for it. Browsers
 * unpack a picture only to paint it, so none of a letter is painted before its size is known.
 */
export class PictureGuard extends Source {
  readonly #letter: HTMLElement;
  #budget = new PictureBudget();

  /** `dropStyles`: the pictures in the letter's styles are too large. */
  constructor(letter: HTMLElement, css: string, dropStyles: () => void) {
    super();
    this.#letter = letter;
    for (const name of ['load', 'error'] as const) {
      this.listen(letter, name, ({ target }) => target instanceof HTMLImageElement && this.#check(target), {
        capture: true,
      });
    }
    // those that the browser has in its cache
    for (const picture of letter.querySelectorAll<HTMLImageElement>('img[src]')) {
      if (picture.complete && picture.naturalWidth > 0) this.#check(picture);
    }
    this.#checkStyles(picturesInStyles(letter, css), dropStyles);
  }

  /** The same pictures are about to load again, from other addresses. */
  recount(): void {
    this.#budget = new PictureBudget();
  }

  #check(picture: HTMLImageElement): void {
    if (this.#budget.admits(picture)) {
      picture.classList.add('sizeChecked');
      return;
    }
    picture.removeAttribute('src');
    replaceMissingPictures(this.#letter, [picture]);
  }

  /** A background can't be held back alone, so the whole text waits; but not for other servers. */
  #checkStyles(addresses: ReadonlySet<string>, dropStyles: () => void): void {
    const awaited = new Set([...addresses].filter((address) => !/^https?:/i.test(address)));
    const show = () => this.#letter.classList.remove('awaitsPictures');
    if (awaited.size > 0) {
      this.#letter.classList.add('awaitsPictures');
      this.after(LONGEST_WAIT, show);
    }
    for (const address of addresses) {
      const probe = new Image();
      const measured = () => {
        if (!this.#budget.admits(probe)) dropStyles();
        awaited.delete(address);
        if (awaited.size === 0) show();
      };
      for (const name of ['load', 'error'] as const) this.listen(probe, name, measured);
      probe.src = address;
    }
  }
}
