import { Source } from '../../../ui/Source.ts';
import { changeDistributor } from '../../api/api.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { tr } from '../../locale/translate.ts';
import type { MailStore } from '../data/MailStore.ts';
import type { Mail } from '../Mail.ts';

const SETTING = 'webmail.selectFirstEmail';

/** Lets a folder open with its first mail selected, if the user wants that; a link in the empty preview switches it on. */
export class FirstMail extends Source {
  readonly #view: Mail;
  readonly #mails: MailStore;

  constructor(view: Mail, mails: MailStore) {
    super();
    this.#view = view;
    this.#mails = mails;
    this.#apply();
    this.listen(view.selectFirstLink, 'click', () => void this.#switchOn());
    this.own(
      changeDistributor.setStateListener({
        id: 'showFirstMail',
        changeTypes: ['showFirstMail'],
        onChange: () => this.#apply(),
      }),
    );
  }

  /**
   * Call it before the list loads a folder. A selected mail is soon marked as read, and spam should never open by
   * itself.
   */
  setFolder(folder: Folder | undefined): void {
    this.#selection.setShowFirst(this.#isWanted && !folder?.isSpamFolder());
  }

  updateLink(hasSelection: boolean): void {
    this.#view.selectFirstLink.setVisible(!hasSelection && !this.#isWanted);
  }

  get #isWanted(): boolean {
    return settings.get(SETTING) === true;
  }

  get #selection() {
    return this.#view.listPanel.getSelectionModel();
  }

  #apply(): void {
    this.setFolder(this.#mails.folder);
    this.updateLink(this.#selection.hasSelection());
  }

  async #switchOn(): Promise<void> {
    const { saveSettings } = await import('../../frame/start/saveSettings.ts');
    const isSaved = await saveSettings({ [SETTING]: true });
    this.#apply(); // after a lost answer the server may hold it all the same
    if (this.#isWanted && this.#mails.getCount() > 0) this.#selection.select(0);
    if (!isSaved) return;
    const { statusNotifier } = await import('../../frame/notices/status/StatusNotifier.ts');
    statusNotifier.notify(tr('Email preview settings saved', 'mail'));
  }
}
