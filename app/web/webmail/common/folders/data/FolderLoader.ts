import { reportFault } from '../../../../ui/faults.ts';
import type * as api from '../../../api/api.ts';
import { CallFailure } from '../../../api/calls/CallFailure.ts';
import { translateNormalizeServerErrors } from '../../../frame/utils/errors.ts';
import { tr } from '../../../locale/translate.ts';
import type { FolderValues } from './Folder.ts';
import { BEFORE_FOLDERS, type FolderMessages, type FolderServer } from './folderTypes.ts';
import type { SubscribedFoldersLoader } from './SubscribedFoldersLoader.ts';

/** Milliseconds after which a failed load is tried once more. */
const RETRY_DELAY = 10_000;

/** Asks the server for everything that the list of folders holds. */
export class FolderLoader {
  #public: readonly api.Folder[] = [];
  #microsoft: readonly FolderValues[] = [];
  readonly #server: Pick<FolderServer, 'Folders'>;
  readonly #messages: Pick<FolderMessages, 'serverError'>;
  readonly #shared: SubscribedFoldersLoader;
  /** The calendars of a linked account elsewhere. */
  readonly #loadCalendars: () => Promise<readonly FolderValues[]>;

  constructor(
    server: Pick<FolderServer, 'Folders'>,
    messages: Pick<FolderMessages, 'serverError'>,
    shared: SubscribedFoldersLoader,
    loadCalendars: () => Promise<readonly FolderValues[]>,
  ) {
    this.#server = server;
    this.#messages = messages;
    this.#shared = shared;
    this.#loadCalendars = loadCalendars;
  }

  /**
   * All folders in the order of the list, with their levels there. Rejects when the user's own can't be had; of the
   * others those of the last load stand in. `tells` leaves the second failure to the central error display. `ownCame`
   * gets the user's own, while those of others may take their time.
   */
  async load(tells: boolean, ownCame?: (own: FolderValues[]) => void): Promise<FolderValues[]> {
    try {
      return await this.#ask(true, ownCame);
    } catch (failure) {
      if (failure instanceof CallFailure && failure.aborted) throw failure;
      await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY));
      return this.#ask(!tells, ownCame);
    }
  }

  /** Everything side by side, so that nothing comes later than it must. */
  async #ask(isQuiet: boolean, ownCame?: (own: FolderValues[]) => void): Promise<FolderValues[]> {
    // told when the user's own folders are there: without these everything is asked for again
    const faults: string[] = [];
    const tell = (fault: string) => void faults.push(fault);
    const ownList = this.#loadOwn(isQuiet);
    const others = Promise.all([this.#shared.loadSharedFolders(tell), this.#loadPublic(tell)]);
    const own = (await ownList).map(withLevel);
    ownCame?.(own);
    const [microsoft, [shared, common]] = await Promise.all([this.#loadMicrosoft(), others]);
    for (const fault of faults) this.#messages.serverError(fault);
    return [...own, ...common.map(withLevel), ...microsoft.map(withLevel), ...shared];
  }

  async #loadOwn(isQuiet: boolean): Promise<api.Folder[]> {
    const { result } = await this.#server.Folders.get({
      ...BEFORE_FOLDERS,
      failure: (_, { response }) => isQuiet && response.stopErrorProcessing(),
    });
    return result.list;
  }

  async #loadPublic(tell: (fault: string) => void): Promise<readonly api.Folder[]> {
    try {
      const { result } = await this.#server.Folders.getPublic({
        ...BEFORE_FOLDERS,
        failure: (errors, { response }) => {
          response.stopErrorProcessing();
          const reason = translateNormalizeServerErrors(errors).join(' ');
          tell(tr('Failed to load public folders. ', 'folders') + reason);
        },
      });
      this.#public = result.list;
    } catch {
      // the failure is told
    }
    return this.#public;
  }

  async #loadMicrosoft(): Promise<readonly FolderValues[]> {
    try {
      this.#microsoft = await this.#loadCalendars();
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
