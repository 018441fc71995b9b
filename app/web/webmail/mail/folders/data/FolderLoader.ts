import { reportFault } from '../../../../ui/faults.ts';
import type * as api from '../../../api/api.ts';
import { CallFailure } from '../../../api/calls/CallFailure.ts';
import { translateNormalizeServerErrors } from '../../../frame/utils/errors.ts';
import { tr } from '../../../locale/translate.ts';
import type { FolderValues } from './Folder.ts';
import type { SubscribedFoldersLoader } from './SubscribedFoldersLoader.ts';
import { BEFORE_FOLDERS, type FolderMessages, type FolderServer } from './types.ts';

/** Milliseconds after which a failed load is tried once more. */
const RETRY_DELAY = 10_000;

/** Asks the server for everything that the list of folders holds. */
export class FolderLoader {
  #public: readonly api.Folder[] = [];
  #microsoft: readonly FolderValues[] = [];

  constructor(
    private readonly server: Pick<FolderServer, 'Folders'>,
    private readonly messages: Pick<FolderMessages, 'serverError'>,
    private readonly shared: SubscribedFoldersLoader,
    /** The calendars of a linked account elsewhere. */
    private readonly loadCalendars: () => Promise<readonly FolderValues[]>,
  ) {}

  /**
   * All folders in the order of the list, with their levels there. Rejects when the user's own can't be had; of the
   * others those of the last load stand in. `tells` leaves the second failure to the central error display. `ownCame`
   * gets the user's own, while those of others may take their time.
   */
  async load(tells: boolean, ownCame?: (own: FolderValues[]) => void): Promise<FolderValues[]> {
    const own = (await this.#loadOwn(tells)).map(withLevel);
    ownCame?.(own);
    const [shared, common, microsoft] = await Promise.all([
      this.shared.loadSharedFolders(),
      this.#loadPublic(),
      this.#loadMicrosoft(),
    ]);
    return [...own, ...common.map(withLevel), ...microsoft.map(withLevel), ...shared];
  }

  async #loadOwn(tells: boolean): Promise<api.Folder[]> {
    const ask = async (isQuiet: boolean) => {
      const { result } = await this.server.Folders.get({
        ...BEFORE_FOLDERS,
        failure: (_, { response }) => isQuiet && response.stopErrorProcessing(),
      });
      return result.list;
    };
    try {
      return await ask(true);
    } catch (failure) {
      if (failure instanceof CallFailure && failure.aborted) throw failure;
      await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY));
      return ask(!tells);
    }
  }

  async #loadPublic(): Promise<readonly api.Folder[]> {
    try {
      const { result } = await this.server.Folders.getPublic({
        ...BEFORE_FOLDERS,
        failure: (errors, { response }) => {
          response.stopErrorProcessing();
          const reason = translateNormalizeServerErrors(errors).join(' ');
          this.messages.serverError(tr('Failed to load public folders. ', 'folders') + reason);
        },
      });
      this.#public = result.list;
    } catch {
      // the failure has been told
    }
    return this.#public;
  }

  async #loadMicrosoft(): Promise<readonly FolderValues[]> {
    try {
      this.#microsoft = await this.loadCalendars();
    } catch (error) {
      reportFault(error); // the loader tells the user itself
    }
    return this.#microsoft;
  }
}

/** Everything that isn't in the user's own mailbox stands below its root. */
function withLevel(folder: FolderValues): FolderValues {
  const { placeType, nestingLevel = 0 } = folder;
  return placeType === 'FPlaceMailbox' ? folder : { ...folder, nestingLevel: nestingLevel + 1 };
}
