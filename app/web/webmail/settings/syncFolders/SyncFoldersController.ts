/*
 * Connects the two folder lists to the server and to the settings pages' common controller. Each
 * protocol has one `SyncChoices` that is shared: the page shows and changes it, while this
 * controller reloads, clears and saves it. `load` starts both reads, `save` writes the dirty lists
 * and gives one joint result, and leaving clears the lists unless something is still unsaved.
 */
import { attempt, Integration } from '../../api/api.ts';
import { SYNC_METHODS, SyncChoices } from '../../common/syncFolders/SyncChoices.ts';
import type { SyncProtocol } from '../../common/syncFolders/syncRows.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { constants } from '../../frame/start/constants.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { SyncFolders } from './SyncFolders.ts';

function choicesFor(protocol: SyncProtocol): SyncChoices {
  const { read, write } = SYNC_METHODS[protocol];
  return new SyncChoices(
    protocol,
    {
      // A call without a result reads as `undefined`, which stays distinct from the empty list of
      // an account without folders.
      read: async () => (await attempt(Integration[read]())).result?.list,
      write: (folders) => attempt(Integration[write]({ folders })),
    },
    constants.userDetails?.loginName ?? '',
  );
}

/** Reads both lists at every visit, and writes those that were changed. */
export class SyncFoldersController extends AbstractSettingsController<SyncFolders> {
  readonly #lists: readonly SyncChoices[];

  constructor() {
    // The page needs the lists as arguments of `super`, and `this` can't be used before that
    // returns. So they wait in a local and are owned afterwards.
    const lists = [choicesFor('CalDAV'), choicesFor('ActiveSync')] as const;
    super(new SyncFolders(...lists));
    this.#lists = lists.map((list) => this.own(list));
  }

  override deactivate(): void {
    super.deactivate();
    if (!this.isDirty()) this.resetForm(); // otherwise a save is under way, and may fail
  }

  override isDirty(): boolean {
    return this.#lists.some((list) => list.isDirty());
  }

  override resetForm(): void {
    if (this.isShown) this.load();
    else for (const list of this.#lists) list.clear();
  }

  protected override announce(): void {}

  /** Each list shows its own mask and its own failure; one that has no rows can't be changed. */
  protected override load(): boolean {
    this.viewport.tabs?.setActive(0);
    // The reads aren't awaited: both run side by side, and `load` returns true before either has
    // arrived.
    for (const list of this.#lists) void list.reload();
    return true;
  }

  protected override async save(): Promise<SaveResult> {
    // The writes run side by side. If one of two gives false, the result is 'failed' although the
    // other list may have been written; with no dirty list, `every` on an empty array gives
    // 'saved'.
    const outcomes = await Promise.all(this.#lists.filter((list) => list.isDirty()).map((list) => list.save()));
    return outcomes.every(Boolean) ? 'saved' : 'failed';
  }

  protected override showSaveNotification(): void {
    statusNotifier.notify(tr('Sync Folders settings saved', 'settings'));
  }
}
