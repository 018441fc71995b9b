/*
 * Connects the delegation page with its two stores. Clicks change the records at once, but nothing
 * reaches the server before `save`, which first lets the picker finish its row and then sends the
 * lists that have changed. Leaving the page or resetting it cancels the picker, so that no
 * half-made row stays behind.
 */
import { changeDistributor } from '../../api/api.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { DelegatePicker } from './DelegatePicker.ts';
import type { Delegate } from './Delegates.ts';
import { Delegation } from './Delegation.ts';

/** Edits the user's delegates and the delegations to the user. Both lists are read at every visit. */
export class DelegationController extends AbstractSettingsController<Delegation> {
  /** Made with the first new row, since it reads all users of the server. */
  #picker: DelegatePicker | undefined;

  constructor() {
    super(new Delegation());
    const { viewport } = this;
    // Kept for later rows, and owned by the page.
    this.listen(viewport.addButton, 'click', () =>
      (this.#picker ??= viewport.own(new DelegatePicker(viewport))).addRow(),
    );
    this.listen(viewport.delegatesList, 'toggleinbox', (_, row) => row.set('isInboxRW', !row.get('isInboxRW')));
    this.listen(viewport.delegatesList, 'removedelegate', (_, row) => this.#remove(row));
    this.listen(viewport.inboundList, 'itemclick', (_, row) => row.set('accepted', !row.get('accepted')));
  }

  override deactivate(): void {
    this.#picker?.cancel();
    super.deactivate();
  }

  override isDirty(): boolean {
    return this.viewport.delegates.isChanged() || this.viewport.inbound.isChanged();
  }

  override resetForm(): void {
    // The picker goes first, while its empty row is still in the list; after the reset the row
    // would be gone beneath the open editor.
    this.#picker?.cancel();
    this.viewport.delegates.reset();
    this.viewport.inbound.reset();
  }

  protected override async load(): Promise<boolean> {
    // Both loads run side by side, and the page counts as loaded only if both succeed.
    const outcomes = await Promise.all([this.viewport.delegates.load(), this.viewport.inbound.load()]);
    return outcomes.every(Boolean);
  }

  protected override async save(): Promise<SaveResult> {
    // This has to come before the check for changes, because an empty row would count as one.
    // Without a picker the result is undefined, which isn't false, and the save goes on.
    if ((await this.#picker?.settle()) === false) return 'failed';
    if (!this.isDirty()) return 'unchanged';
    const { contentEl } = this.viewport;
    // the lists are sent whole, and their state at the answer becomes the unchanged one, so they can't be edited
    // meanwhile
    contentEl.inert = true;
    try {
      // Each list is settled by itself. If the delegates are saved and the inbound list fails, the
      // result is 'failed', but the delegates count as unchanged by then and a second try sends
      // only the inbound list.
      const outcomes = await Promise.all([this.#saveDelegates(), this.#saveInbound()]);
      return outcomes.every(Boolean) ? 'saved' : 'failed';
    } finally {
      // Also reached when a request throws; otherwise the page would stay locked.
      contentEl.inert = false;
    }
  }

  protected override showSaveNotification(): void {
    statusNotifier.notify(tr('Delegation settings saved', 'settings'));
  }

  async #saveDelegates(): Promise<boolean> {
    const { delegates } = this.viewport;
    if (!delegates.isChanged()) return true;
    if (!(await delegates.save())) return false;
    // Makes the list just sent the one to compare with. Without it the page would stay dirty after
    // a successful save.
    delegates.resetInitData();
    return true;
  }

  async #saveInbound(): Promise<boolean> {
    const { inbound, inboundList } = this.viewport;
    if (!inbound.isChanged()) return true;
    // Read before the request, so the event below reports the value as it was sent.
    const sent = inboundList.getValue();
    if (!(await inbound.save())) return false;
    inbound.resetInitData();
    // Raised only after the server has accepted the list.
    changeDistributor.fireDelegationCreatedOrDeleted('chtCreated', sent);
    return true;
  }

  #remove(row: Delegate): void {
    const { addButton, delegates, delegatesList } = this.viewport;
    // Must be asked before the row is removed, since the focus is lost together with its button.
    const hadFocus = delegatesList.el.contains(document.activeElement);
    // The row under the picker is removed by cancelling, which also closes the editor; removing it
    // directly would leave the editor open without its row.
    if (row === this.#picker?.row) this.#picker.cancel();
    else delegates.remove(row);
    if (hadFocus) addButton.focus(); // the button that had the focus goes with its row
  }
}
