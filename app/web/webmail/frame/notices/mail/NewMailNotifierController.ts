import { LazyPart } from '../../../../ui/LazyPart.ts';
import { Source } from '../../../../ui/Source.ts';
import { changeDistributor } from '../../../api/api.ts';
import type { FolderDirectory } from '../../application/FolderDirectory.ts';
import { loadLater } from '../../application/lateControllers.ts';
import type { ApplicationServices, LaunchedController } from '../../application/ModuleDefinition.ts';
import { settings } from '../../start/SettingsManager.ts';
import type { MailNotices } from './MailNotices.ts';

/**
 * Listens from the start on for new mails in the Inbox and below it. The code of the notices loads with the first one.
 */
export class NewMailNotifierController extends Source implements LaunchedController {
  readonly notices: LazyPart<MailNotices> = this.own(
    new LazyPart(async () => new (await import('./MailNotices.ts')).MailNotices((id) => this.isInInboxAdmin(id))),
  );
  #folders: FolderDirectory | undefined;

  onLaunch({ folders }: Pick<ApplicationServices, 'folders'>): void {
    this.#folders = folders;
    this.own(
      changeDistributor.setListener({
        id: 'newmailnotifier',
        isFolder: false,
        itemTypes: ['itMail'],
        changeTypes: ['chtNewMail', 'chtDeleted', 'chtMoved', 'chtReadFlagChanged'],
        onBlockChanges: (changes) => {
          if (!isWanted()) return;
          loadLater(
            () => this.notices.load(),
            (notices) => notices.follow(changes),
          );
        },
      }),
    );
  }

  /** The folder is the user's own Inbox, or lies in it. */
  isInInboxAdmin(folderId: string | undefined): boolean {
    const inbox = this.#folders?.getInboxId();
    return Boolean(inbox && folderId && this.#folders?.getFolderPath(folderId).some(({ id }) => id === inbox));
  }
}

/** The settings page may have changed it. */
export const isWanted = () => settings.get('webmail.showMailNotifications') === true;
