/*
 * Connects the spam page with the stored settings. Loading fills the form and the whitelist and
 * keeps a copy of the list; saving sends everything together with that copy and the addresses in
 * doubt. The copy moves on only when a save succeeds, so a failed one leaves a record of what may
 * or may not have arrived.
 */
import { SpamWhitelistHelper } from '../../common/rules/SpamWhitelistHelper.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { Spam } from './Spam.ts';

/** Edits the spam settings, which are read at every visit and written whole. */
export class SpamController extends AbstractSettingsController<Spam> {
  /** The whitelist as it was last loaded or saved. */
  #unchanged: readonly string[] = [];
  /** What failed saves have added or removed: the server may hold these addresses or not. */
  #uncertain: readonly string[] = [];

  constructor() {
    super(new Spam());
  }

  override onBeforeSave(): boolean {
    // A row that was opened but left blank is dropped here, so it can't keep the page in editing
    // and hold up the save.
    this.viewport.whitelist.dropEmptyRow();
    return true;
  }

  override isDirty(): boolean {
    const { whitelist } = this.viewport;
    const addresses = whitelist.getAddresses();
    // The order counts: with [a, b] stored, removing a and adding it again gives [b, a], which is
    // a change.
    const isSame =
      addresses.length === this.#unchanged.length && addresses.every((one, at) => one === this.#unchanged[at]);
    return super.isDirty() || whitelist.isEditing || !isSame || this.#uncertain.length > 0;
  }

  /** Also takes the address that is being typed into the list. */
  override isValid(): boolean {
    // The list comes first, as a wrong address there ends the check before the form is looked at.
    return this.viewport.whitelist.completeEdit() && super.isValid();
  }

  override resetForm(): void {
    super.resetForm();
    this.#uncertain = [];
    this.viewport.whitelist.setAddresses(this.#unchanged);
  }

  protected override async load(signal: AbortSignal): Promise<boolean> {
    const settings = await SpamWhitelistHelper.loadSettings();
    // The visit may have ended during the request. Nothing is written then, so a late answer can't
    // overwrite the page.
    if (!settings || signal.aborted) return false;
    const { autoupdateWhiteList, isEnabled, whiteList = [], whiteListContacts } = settings;
    this.viewport.form.load({ isEnabled, whiteListContacts, autoupdateWhiteList });
    this.#unchanged = whiteList.toSorted();
    this.#uncertain = [];
    this.viewport.whitelist.setAddresses(this.#unchanged);
    return true;
  }

  protected override async save(): Promise<SaveResult> {
    if (!this.isDirty()) return 'unchanged';
    const { autoupdateWhiteList, isEnabled, whiteListContacts } = this.viewport.form.allValues;
    const whiteList = this.viewport.whitelist.getAddresses();
    const settings = { isEnabled, whiteListContacts, autoupdateWhiteList, whiteList };
    // Both are taken before the wait, so the calculation after a failure rests on the state this
    // save started from.
    const [unchanged, uncertain] = [this.#unchanged, this.#uncertain];
    if (!(await SpamWhitelistHelper.saveSettings(settings, unchanged, uncertain))) {
      // True for an address in just one of the lists: with [a] stored and [a, b] sent, b is in
      // doubt and a is not.
      const isOneSided = (one: string) => unchanged.includes(one) !== whiteList.includes(one);
      this.#uncertain = [...uncertain, ...[...unchanged, ...whiteList].filter(isOneSided)];
      return 'failed';
    }
    // The list as it was sent, not as it looks now, so addresses added meanwhile remain a change.
    this.#unchanged = whiteList;
    this.#uncertain = [];
    return 'saved';
  }

  protected override showSaveNotification(): void {
    statusNotifier.notify(tr('Spam settings saved', 'settings'));
  }

  protected override showInvalidFieldWarning(): void {
    if (this.viewport.whitelist.isEditing) this.viewport.whitelist.showAddressWarning();
    else super.showInvalidFieldWarning();
  }
}
