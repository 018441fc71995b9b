import { reportFault } from '../../../../ui/faults.ts';
import type * as api from '../../../api/api.ts';
import { CallFailure } from '../../../api/calls/CallFailure.ts';
import { translateNormalizeServerErrors } from '../../../frame/utils/errors.ts';
import { tr } from '../../../locale/translate.ts';
import { askOtherServer } from './askOtherServer.ts';
import type { FolderValues } from './Folder.ts';
import { BEFORE_FOLDERS, type FolderMessages, type FolderServer } from './folderTypes.ts';
import type { SubscribedFoldersLoader } from './SubscribedFoldersLoader.ts';

/** Milliseconds after which a failed load is tried once more. */
const RETRY_DELAY = 10_000;

/** Loads own, public, shared and linked folders from the server. */
export class FolderLoader {
  #public: readonly api.Folder[] = [];
  #microsoft: readonly FolderValues[] = [];
  readonly #server: Pick<FolderServer, 'Folders' | 'Session'>;
  readonly #messages: Pick<FolderMessages, 'serverError'>;
  readonly #shared: SubscribedFoldersLoader;
  /** The calendars of a linked account elsewhere. */
  readonly #loadCalendars: () => Promise<readonly FolderValues[]>;

  constructor(
    server: Pick<FolderServer, 'Folders' | 'Session'>,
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
   * All folders in list order, with their nesting levels. Retries once, and rejects when the user's own folders still
   * fail; for the others the last loaded ones are kept. `showsError` has the second failure shown. `onOwnFolders` gets
   * the user's own folders early, since the others may be slow.
   */
  async load(showsError: boolean, onOwnFolders?: (own: FolderValues[]) => void): Promise<FolderValues[]> {
    try {
      return await this.#ask(true, onOwnFolders);
    } catch (failure) {
      if (!(failure instanceof CallFailure) || failure.aborted) throw failure;
      await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY));
      return this.#ask(!showsError, onOwnFolders);
    }
  }

  /** Sends all requests in parallel. */
  async #ask(isQuiet: boolean, onOwnFolders?: (own: FolderValues[]) => void): Promise<FolderValues[]> {
    // shown only once the own folders have come: without them the whole load is retried
    const faults: string[] = [];
    const showError = (fault: string) => void faults.push(fault);
    const ownList = this.#loadOwn(isQuiet);
    const others = Promise.all([this.#shared.loadSharedFolders(showError), this.#loadPublic(showError)]);
    const own = (await ownList).map(withLevel);
    onOwnFolders?.(own);
    const [microsoft, [shared, common]] = await Promise.all([this.#loadMicrosoft(), others]);
    for (const fault of faults) this.#messages.serverError(fault);
    return [...own, ...common.map(withLevel), ...microsoft.map(withLevel), ...shared];
  }

  async #loadOwn(isQuiet: boolean): Promise<api.Folder[]> {
    const { result } = await this.#server.Folders.get({ ...BEFORE_FOLDERS, quiet: isQuiet });
    return result.list;
  }

  async #loadPublic(showError: (fault: string) => void): Promise<readonly api.Folder[]> {
    const ask = () => this.#server.Folders.getPublic({ ...BEFORE_FOLDERS, quiet: true });
    const answer = await askOtherServer(this.#server, ask);
    if (answer.ok) this.#public = answer.result.list;
    else if (!answer.aborted) {
      showError(
        tr('Failed to load public folders. ', 'folders') + translateNormalizeServerErrors(answer.errors).join(' '),
      );
    }
    return this.#public;
  }

  async #loadMicrosoft(): Promise<readonly FolderValues[]> {
    try {
      this.#microsoft = await this.#loadCalendars();
    } catch (error) {
      reportFault(error); // `loadCalendars` shows its server errors itself
    }
    return this.#microsoft;
  }
}

/** Folders of other mailboxes are nested one level below the user's root. */
function withLevel(folder: FolderValues): FolderValues {
  const { placeType, nestingLevel = 0 } = folder;
  return placeType === 'FPlaceMailbox' ? folder : { ...folder, nestingLevel: nestingLevel + 1 };
}
