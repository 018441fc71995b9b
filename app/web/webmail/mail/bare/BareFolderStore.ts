/*
 * Loads the folder list from the server and keeps it for lookups by id. Callers of `load` share
 * one promise and so one request. A failed first attempt is repeated once after ten seconds; if
 * that fails too, an error box leads to the logout.
 */
import { Source } from '../../../ui/Source.ts';
import * as api from '../../api/api.ts';
import type { FolderDirectory, FolderDirectoryEvents } from '../../frame/application/FolderDirectory.ts';
import { msg } from '../../frame/application/Msg.ts';
import { tr } from '../../locale/translate.ts';

const RETRY_AFTER = 10_000;
const WRITEABLE = ['FAccessAdmin', 'FAccessReadWrite'];

/** The folders as the server lists them, until the client has its folder trees. */
export class BareFolderStore extends Source implements FolderDirectory {
  declare readonly events: FolderDirectoryEvents;

  list: readonly api.Folder[] = [];
  #loading: Promise<void> | undefined;
  #isLoaded = false;

  isLoaded(): boolean {
    return this.#isLoaded;
  }

  load(): Promise<void> {
    // If both attempts fail the promise stays pending, so code that waits for it doesn't go on.
    this.#loading ??= new Promise((loaded) => this.#try(loaded, true));
    return this.#loading;
  }

  isFolderWriteableById(folderId: string): boolean {
    const folder = this.list.find(({ id }) => id === folderId);
    // An unknown folder, or one without stated access, counts as not writeable; before loading
    // that is every folder.
    return folder?.access !== undefined && WRITEABLE.includes(folder.access);
  }

  #try(loaded: () => void, isFirst: boolean): void {
    api.Folders.get({ failure: (_, { response }) => response.stopErrorProcessing() }).then(
      ({ result }) => {
        // List and flag are set before anybody is told, so those who wait find the folders.
        this.list = result.list;
        this.#isLoaded = true;
        loaded();
        this.fire('allfoldersloaded');
      },
      () => {
        if (isFirst) this.after(RETRY_AFTER, () => this.#try(loaded, false));
        else this.#giveUp();
      },
    );
  }

  #giveUp(): void {
    msg().showServerError({
      msg: tr('Failed to load folders. Try to log in again.', 'common'),
      buttonText: { ok: tr('Go to the login page', 'common') },
      fn: () => void api.Session.logout(),
    });
  }
}
