import { environment } from '../../../ui/environment.ts';
import { holdBack } from '../../../ui/unasked.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { locations } from '../../frame/application/Locations.ts';
import { appUnloadHandler, locator } from '../../frame/navigation/navigation.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { MailStore } from '../data/MailStore.ts';
import { mailCache } from '../data/mailCache.ts';
import { refreshMails } from '../data/refresh.ts';
import type { Mail } from '../Mail.ts';
import { ComposerController, type Writing } from './ComposerController.ts';
import type { ComposerAction } from './composerPlaces.ts';
import { moveToWindow } from './composerWindow.ts';
import type { MailPreview } from './MailPreview.ts';

/** What the composer needs of the mail module's controller. */
export interface ComposingModule {
  readonly viewport: Mail;
  readonly mailStore: MailStore;
  readonly preview: MailPreview;
  readonly isEditorInline: boolean;
  switchToEditor(action?: ComposerAction): void;
  /** The composer has closed. */
  hideEditor(): void;
  /** What the user has typed since the composer was asked for. */
  takeTyped(): string;
}

/** The composer of the main window: keeps the list in step with its writes, and guards logging out and closing. */
export class ModuleComposer extends ComposerController {
  readonly #module: ComposingModule;
  /** The id of a draft whose row in the list is older than its last save. */
  #outdated: string | undefined;
  /** Selected when the mail was sent; forgotten at a click on a row, which may be the same one. */
  #selectedBefore: MailModel | undefined;

  constructor(module: ComposingModule) {
    const { editorPanel, listPanel, mainPart } = module.viewport;
    super({
      composer: editorPanel,
      area: mainPart,
      show: ({ action }) => {
        module.switchToEditor(action);
        const source = this.writing?.source;
        // what is read below an answer is what it answers, whichever mail is selected
        if (source && module.isEditorInline) void module.preview.show(source);
      },
      takeTyped: () => module.takeTyped(),
      hide: () => {
        module.hideEditor();
        // returning to the last place, as after a failed logout, mustn't open the mail again
        if (locator.get('/mail/').length > 0) locator.go({ module: module.viewport.moduleId });
        this.#refreshDrafts();
      },
    });
    this.#module = module;
    this.on('command', (itemId, writing) => void this.#run(itemId, writing));
    this.on('saved', (draft, { isAutosave }, _writing) => {
      this.#outdated = draft.id;
      // the newer look has the list in sight, where a row that jumps every minute would distract
      if (!isAutosave || environment.look === 'older') this.#refreshDrafts();
    });
    this.on('sending', () => {
      this.#selectedBefore = listPanel.getSelection()[0];
    });
    this.listen(listPanel, 'itemclick', (_view, _mail, _item, _index, event) => {
      if (!listPanel.getView().getItemCommand(event)) this.#selectedBefore = undefined;
    });
    this.on('sent', (_, { source }) => {
      // a second press on "Send" would hit what has been below it; who has gone on to another mail aims at that
      if (source && (this.#next ?? source) === source) holdBack(module.viewport.previewPlace.el);
      this.#reloadIfOpen(getFolders().getDraftsId(), getFolders().getSentItemsId());
    });
    this.on('discarded', () => this.#reloadIfOpen(getFolders().getDraftsId()));
    this.own(
      appUnloadHandler.addListener({
        onLogout: () => this.#holdBack(() => locations.logout()),
        onClose: () =>
          this.#holdBack(
            () => window.close(),
            () => appInterface.closeCanceled(),
          ),
      }),
    );
  }

  /**
   * The mail that a command in the reading pane is for. The pane shows what is being answered until that has left, but who
   * has selected the next mail since answers that one.
   */
  meantInPane(command: string, shown: MailModel): MailModel {
    const isLeaving = this.writing?.composer.isSending && /Reply|Forward/.test(command);
    return (isLeaving && this.#next) || shown;
  }

  /** The one mail that has been selected since the mail was sent. */
  get #next(): MailModel | undefined {
    const [selected, ...others] = this.#module.viewport.listPanel.getSelection();
    return others.length === 0 && selected !== this.#selectedBefore ? selected : undefined;
  }

  async #run(itemId: string, writing: Writing): Promise<void> {
    const module = this.#module;
    switch (itemId) {
      case 'btnCancel':
        await this.leave();
        return;
      case 'btnOpenInWindow':
        if ((await moveToWindow(writing)) && this.writing === writing) this.close();
        return;
      case 'btnMailFullscreen':
        // the action only chooses the place: the composer moves with all that it holds
        module.switchToEditor(module.isEditorInline ? 'compose' : 'reply');
    }
  }

  /**
   * If there is unsaved work, shows the mail, asks, and returns false; `goOn` runs when the user has decided to leave.
   */
  #holdBack(goOn: () => void, stay?: () => void): boolean {
    if (!this.hasUnsavedWork) return true;
    this.after(0, async () => {
      if (!this.#module.viewport.live) locator.go({ module: this.#module.viewport.moduleId });
      if (await this.leave()) goOn();
      else stay?.();
    });
    return false;
  }

  #refreshDrafts(): void {
    const id = this.#outdated;
    if (id === undefined) return;
    this.#outdated = undefined;
    this.#reloadIfOpen(getFolders().getDraftsId(), mailCache.get(id)?.folderId);
    // the list's answer has no texts
    if (mailCache.get(id)) void refreshMails([id], true);
  }

  #reloadIfOpen(...folderIds: (string | undefined)[]): void {
    const { mailStore } = this.#module;
    if (mailStore.folder && folderIds.includes(mailStore.folder.id)) void mailStore.reload(true);
  }
}
