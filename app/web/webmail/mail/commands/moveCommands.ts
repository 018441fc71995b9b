import { getMailFolders } from '../../common/folders/data/startFolders.ts';
import type { MailCommands } from './mailCommands.ts';

export const moveCommands: MailCommands = {
  async btnMove(mails, by, host) {
    if (mails.length === 0) return;
    getMailFolders(); // a message window makes the tree only now, and it fills while the code comes
    const { MoveMenu } = await import('../controller/MoveMenu.ts');
    const menu = new MoveMenu();
    menu.on('movemailto', (moved, folderId) => host.move(moved, folderId));
    menu.on('hide', () =>
      // when the click or key that has closed it is over
      menu.after(1, () => {
        menu.destroy();
        host.focus();
      }),
    );
    menu.offer(mails).showBy(host.anchorOf(mails, by));
  },
};
