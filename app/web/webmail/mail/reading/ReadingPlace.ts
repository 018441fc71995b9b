import { Container } from '../../../ui/Container.ts';
import { tr } from '../../locale/translate.ts';
import type { EmailPreview } from './EmailPreview.ts';

/**
 * Where the reading view stands. Its code, with all that cleans and shows the texts of strangers, is fetched when the
 * list is there, which so comes sooner:
 *
 *     const view = place.view ?? (await place.load());
 */
export class ReadingPlace extends Container {
  static override readonly alias: string = 'readingplace';
  static override readonly cls: string = 'previewPanel';
  static override readonly layout = 'fit';

  #view: EmailPreview | undefined;
  #loading: Promise<EmailPreview> | undefined;

  /** Missing until its code has come. */
  get view(): EmailPreview | undefined {
    return this.#view;
  }

  /** Fetches the view. After a failure the next call tries again. */
  load(): Promise<EmailPreview> {
    this.#loading ??= import('./EmailPreview.ts').then(
      ({ EmailPreview }) => (this.#view = this.add(new EmailPreview({ itemId: 'emailPreview' }))),
      (error) => {
        this.#loading = undefined;
        throw error;
      },
    );
    return this.#loading;
  }

  showLoading(): void {
    if (this.#view) this.#view.showLoading();
    else this.mask(tr('Loading…', 'common'));
  }

  /** The mails come by `MailPreview`. */
  setData(): void {}
}

declare global {
  interface ComponentAliases {
    readingplace: ReadingPlace;
  }
}
