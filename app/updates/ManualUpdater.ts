/*
 * Keeps at most one update window and shows in it how a manual check proceeds. It hands itself to
 * the AppUpdater, and the steps given to report go to the dialog. Closing the window clears both
 * fields, so the next call opens a new one.
 */
import type { AppUpdater, Companion } from '../AppUpdater.ts';
import type { UpdateStep } from '../channels.ts';
import type { Dialog, Dialogs } from '../windows/Dialog.ts';

/** The window of "Check for updates…". */
export class ManualUpdater implements Companion {
  readonly #updater: AppUpdater;
  readonly #dialogs: Dialogs;
  #opening: Promise<Dialog> | undefined;
  #dialog: Dialog | undefined;

  constructor(updater: AppUpdater, dialogs: Dialogs) {
    this.#updater = updater;
    this.#dialogs = dialogs;
  }

  async checkForUpdate(): Promise<void> {
    if (this.#opening) return (await this.#opening).window.show();
    // Stored before the await, so a second call during the opening shows this window too.
    this.#opening = this.#dialogs.open({ page: 'update', step: 'checking' });
    const dialog = await this.#opening;
    this.#dialog = dialog;
    dialog.on('answer', (answer) => (answer === 'restart' ? this.#updater.installUpdate() : this.#check()));
    dialog.window.once('closed', () => {
      this.#opening = this.#dialog = undefined;
      this.#updater.manualUpdateClosed();
    });
    this.#check();
  }

  report(step: UpdateStep): void {
    this.#dialog?.setState({ page: 'update', step });
  }

  #check(): void {
    this.report('checking');
    this.#updater.checkForUpdate(this);
  }
}
