/*
 * Shows the folders of one protocol with buttons to tick all, untick all and save. The choices
 * object holds the rows and their state, and its events keep the Save button and the status line
 * up to date. All saving goes through one queue, whether started by the button or from outside
 * with a given set of folders. Such a set waits if no rows are loaded yet, and is applied by the
 * next successful load.
 */
import { Button } from '../../ui/buttons/Button.ts';
import { Component } from '../../ui/Component.ts';
import { child, html } from '../../ui/render.ts';
import { isSelectable, SyncChoices, type SyncTransport } from '../../webmail/common/syncFolders/SyncChoices.ts';
import { SyncFolderList } from '../../webmail/common/syncFolders/SyncFolderList.ts';
import type { SyncProtocol } from '../../webmail/common/syncFolders/syncRows.ts';
import { tr } from '../../webmail/locale/translate.ts';
import { descriptionOf } from './formPage.ts';

/** The folders of one protocol on the integration page, with their own description, buttons and Save. */
export class SyncFolders extends Component {
  static override readonly cls: string = 'syncFolders';

  readonly #choices: SyncChoices;
  readonly #transport: SyncTransport;
  readonly #list: SyncFolderList;
  /**
   * Made before the constructor body assigns the choices; that works because the button reads them
   * only when it is clicked.
   */
  readonly #checkAll = this.#checkButton(tr('Check all', 'settings'), true);
  readonly #uncheckAll = this.#checkButton(tr('Uncheck all', 'settings'), false);
  readonly #saveButton = this.own(new Button({ text: tr('Save', 'common'), isDefault: true, run: () => this.#save() }));
  /** One after the other, so that an older choice is never stored last. */
  #writes = Promise.resolve();
  /**
   * Counts writes that wait as well as the one under way.
   */
  #running = 0;
  #wasSaved = false;
  /** The choice of the dialog, while there are no rows that could take it. */
  #waitingChoice: ReadonlySet<string> | undefined;

  constructor(protocol: SyncProtocol, transport: SyncTransport) {
    super();
    this.#transport = transport;
    this.#choices = this.own(new SyncChoices(protocol, transport));
    this.#list = this.own(new SyncFolderList(this.#choices, { label: descriptionOf(protocol) }));
    this.#saveButton.el.id = `save${protocol}`;
    this.#choices.on('update', () => this.#enableSave());
    this.#choices.on('refresh', () => this.#enableSave());
    // A failed load keeps the waiting choice for a later one. It is cleared before saveOnly runs,
    // since that method may fill the field again.
    this.#choices.on('load', (_choices, _rows, isLoaded) => {
      const waiting = this.#waitingChoice;
      this.#waitingChoice = isLoaded ? undefined : waiting;
      if (isLoaded && waiting) this.saveOnly(waiting);
    });
    this.#enableSave();
    // Started last, when the handlers above are in place to hear the load.
    void this.#choices.reload();
  }

  /** Ticks exactly these folders, and saves. */
  saveOnly(ids: ReadonlySet<string>): void {
    // Folders outside the set are unticked as well. Rows that cannot be selected are left alone.
    const tick = () => {
      for (const row of this.#choices.getRange().filter(isSelectable))
        this.#choices.check(row, ids.has(row.folder?.id ?? ''));
    };
    if (this.#choices.getCount() === 0) {
      this.#waitingChoice = ids;
      // A load already under way will pick up the waiting choice by itself, so a second one is not
      // started.
      if (!this.#choices.isLoading()) void this.#choices.reload();
      return;
    }
    tick();
    // the dialog has shown what the server holds now, which may be more, and other, than these rows
    this.#choices.forgetStored();
    this.#write(async () => {
      const folders = await this.#transport.read();
      if (!folders) return false;
      // Must come before the second tick, which works on the rows that are shown at that moment.
      this.#choices.show(folders);
      tick();
      return this.#choices.save();
    });
  }

  protected override template() {
    // The note of success goes away as soon as the user changes a tick or another write begins.
    const isSaved = this.#wasSaved && this.#running === 0 && !this.#choices.isDirty();
    const status = isSaved ? tr('Sync Folders settings saved', 'settings') : '';
    return html`<p class="description">${descriptionOf(this.#choices.protocol)}</p>
      <div class="syncButtons">${child(this.#checkAll)}${child(this.#uncheckAll)}${child(this.#saveButton)}</div>
      ${child(this.#list)}
      <p class="saveStatus" role="status">${this.#running > 0 ? tr('Saving…', 'common') : status}</p>`;
  }

  #checkButton(text: string, isChecked: boolean): Button {
    return this.own(new Button({ text, isFlat: true, run: () => this.#choices.checkAll(isChecked) }));
  }

  #save(): void {
    this.#write(() => this.#choices.save());
  }

  /**
   * The count rises at once, before the queue gets to this write, so Save is disabled without a
   * gap. If a choice from the dialog arrives during a save, the count goes to 2, falls to 1 after
   * the first, and the saving text stays until the second is done. The given function has to
   * report failure by resolving to false, as the queue and the count rely on it finishing.
   */
  #write(save: () => Promise<boolean>): void {
    this.#running++;
    this.#enableSave();
    this.#writes = this.#writes.then(async () => {
      this.#wasSaved = await save();
      this.#running--;
      this.#enableSave();
    });
  }

  /**
   * Save is open only when nothing is being written and there is a change to store. The update is
   * requested each time, because the status line depends on the same state.
   */
  #enableSave(): void {
    this.#saveButton.setDisabled(this.#running > 0 || !this.#choices.isDirty());
    this.requestUpdate();
  }
}
