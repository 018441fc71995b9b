import { Source } from '../../../../ui/Source.ts';
import { changeDistributor } from '../../../api/api.ts';
import { clientEvents } from '../../application/clientEvents.ts';
import type { ApplicationServices, LaunchedController } from '../../application/ModuleDefinition.ts';
import { titleManager } from '../../navigation/navigation.ts';
import { constants } from '../../start/constants.ts';
import { showPageIcon } from './pageIcon.ts';

/** Keeps the number of unread mails in the Inbox in the window's title, in the page's icon and on the mail button. */
export class UnreadCountController extends Source implements LaunchedController {
  onLaunch(application: Pick<ApplicationServices, 'folders' | 'updateCount'>): void {
    const { folders } = application;
    this.own(
      changeDistributor.setListener({
        id: 'unreadcountnotifier',
        isFolder: true,
        onBlockChanges: (changes) => {
          const inbox = folders.getInboxId();
          // other changes of a folder, such as a new name, have no count
          const isCount = ({ itemId, messageUnread }: (typeof changes)[number]) =>
            itemId === inbox && messageUnread !== undefined;
          const count = inbox && changes.findLast(isCount)?.messageUnread;
          if (typeof count !== 'number') return;
          titleManager.setMailsUnread(count);
          showPageIcon(count);
          application.updateCount(constants.MAIL, count);
          clientEvents.fire('unreadcount', count);
        },
      }),
    );
    void folders.load().then(() => {
      const inbox = folders.getInboxId();
      const count = inbox && folders.getUnreadCount(inbox);
      // announced like every later count, so that there is one way for all
      if (inbox && typeof count === 'number') changeDistributor.fireUnreadCountChanged(inbox, count);
    });
  }
}
