/*
 * Opens the About window on the first `show` and brings the same one forward on later calls, until
 * it is closed and the next call opens a new one.
 */
import type { Services } from '../Services.ts';
import type { Dialog, Dialogs } from './Dialog.ts';

/** The About window; there is one at most. */
export class AboutDialog {
  readonly #services: Services;
  readonly #dialogs: Dialogs;
  /**
   * Holds the promise and not the dialog, so that a second call while the window is still opening
   * waits for that window.
   */
  #dialog: Promise<Dialog> | undefined;

  constructor(services: Services, dialogs: Dialogs) {
    this.#services = services;
    this.#dialogs = dialogs;
  }

  async show(): Promise<void> {
    const { accounts, platform } = this.#services;
    if (this.#dialog) return (await this.#dialog).window.show();
    // Set without an `await` since the check above; otherwise two quick calls could both open a
    // window.
    this.#dialog = this.#dialogs.open({
      page: 'about',
      serverVersion: accounts.getServerVersion(),
      components: platform.versions,
    });
    // Forgetting the closed window lets the next `show` open a fresh one with the current
    // versions.
    (await this.#dialog).window.once('closed', () => (this.#dialog = undefined));
  }
}
