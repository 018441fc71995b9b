import type * as api from '../../../api/api.ts';
import { CallFailure } from '../../../api/calls/CallFailure.ts';
import { tr } from '../../../locale/translate.ts';
import type { Offers } from './branches.ts';
import type { FolderValues } from './Folder.ts';
import { BEFORE_FOLDERS, type FolderMessages, type FolderServer } from './folderTypes.ts';

/** A mailbox that somebody shares with the user. */
export interface SharedMailboxFolders extends Omit<api.SharedMailbox, 'folders'> {
  folders: FolderValues[];
  subscribedFolderIds: string[];
}

/** Gets a text for the user. */
type Tell = (fault: string) => void;

/** Fetches the folders of other people's mailboxes. What can't be fetched again stays as it was. */
export class SubscribedFoldersLoader {
  /** The folders of the mailboxes in which the user has subscribed to something. */
  #subscribed: readonly SharedMailboxFolders[] = [];
  #all: readonly SharedMailboxFolders[] | undefined;
  readonly #tell: Tell;
  readonly #server: Pick<FolderServer, 'Folders'>;

  constructor(server: Pick<FolderServer, 'Folders'>, messages: Pick<FolderMessages, 'serverError'>) {
    this.#server = server;
    this.#tell = (fault) => messages.serverError(fault);
  }

  /** For the list of all folders; never fails. `tell` gets the words for what couldn't be had. */
  async loadSharedFolders(tell: Tell): Promise<FolderValues[]> {
    try {
      const { result } = await this.#server.Folders.getSubscribed({
        ...BEFORE_FOLDERS,
        failure: (_, { response }) => response.stopErrorProcessing(),
      });
      this.#subscribed = await this.#complete(result.list ?? [], this.#subscribed, tell);
    } catch (failure) {
      report(failure, tell);
    }
    return this.#subscribed.flatMap(({ folders }) => folders);
  }

  /**
   * Every mailbox that is shared with the user, each with the folders that the user may see and the ids of those that
   * are subscribed. Nothing when the list couldn't be loaded: it must not be taken for an empty one.
   */
  async loadSharedMailboxes({ forceLoad = false } = {}): Promise<SharedMailboxFolders[] | undefined> {
    if (forceLoad) this.#all = undefined;
    if (!this.#all) {
      try {
        const { result } = await this.#server.Folders.getSharedMailboxList({ ...BEFORE_FOLDERS });
        this.#all = await this.#complete(result.mailboxes ?? [], [], this.#tell);
      } catch (failure) {
        report(failure, this.#tell);
        return undefined;
      }
    }
    return structuredClone([...this.#all]); // the one who asked may change it
  }

  /**
   * Whether others share folders of this type with the user, subscribed or not; for calendars also whether there are any
   * of rooms and things. `known` are the folders that needn't be asked for.
   */
  async detectFolders(type: api.FolderType, known: readonly FolderValues[]): Promise<Offers> {
    const found = findOffers(type, known);
    if (found.hasSharedFolders && found.hasResources !== false) return found;
    const mailboxes = await this.loadSharedMailboxes();
    return mailboxes
      ? findOffers(
          type,
          mailboxes.flatMap(({ folders }) => folders),
        )
      : found;
  }

  /** The next one who asks for the mailboxes gets them from the server. */
  forget(): void {
    this.#all = undefined;
  }

  /** Fetches what didn't come with the list, side by side. */
  async #complete(
    mailboxes: readonly api.SharedMailbox[],
    known: readonly SharedMailboxFolders[],
    tell: Tell,
  ): Promise<SharedMailboxFolders[]> {
    let hasFailed = false;
    // the mailbox's own root stands below the user's
    const deeper = (folders: readonly api.Folder[] = []) =>
      folders.map((folder) => ({ ...folder, nestingLevel: (folder.nestingLevel ?? 0) + 1 }));
    const foldersOf = async (mailbox: api.SharedMailbox): Promise<readonly FolderValues[]> => {
      if (mailbox.isLoaded) return deeper(mailbox.folders);
      try {
        const { result } = await this.#server.Folders.getShared(
          { mailboxId: mailbox.mailboxId ?? '' },
          { ...BEFORE_FOLDERS, failure: (_, { response }) => response.stopErrorProcessing() },
        );
        return deeper(result.list);
      } catch (failure) {
        if (!hasFailed) report(failure, tell);
        hasFailed = true;
        return known.find(({ mailboxId }) => mailboxId === mailbox.mailboxId)?.folders ?? [];
      }
    };
    return Promise.all(
      mailboxes.map(async (mailbox) => {
        const subscribedFolderIds = mailbox.subscribedFolderIds ?? [];
        const subscribed = new Set(subscribedFolderIds);
        const folders = (await foldersOf(mailbox)).map((folder) => ({
          ...folder,
          isSubscribed: subscribed.has(folder.id ?? ''),
        }));
        return { ...mailbox, folders, subscribedFolderIds };
      }),
    );
  }
}

function report(failure: unknown, tell: Tell): void {
  if (failure instanceof CallFailure && failure.aborted) return;
  tell(tr('Failed to load shared folders', 'folders'));
}

function findOffers(type: api.FolderType, folders: readonly FolderValues[]): Offers {
  const isOffered = (folder: FolderValues) =>
    folder.type === type && folder.placeType === 'FPlacePeople' && folder.access !== 'FAccessListingOnly';
  const isResource = ({ placeType }: FolderValues) =>
    placeType === 'FPlaceResources' || placeType === 'FPlaceLocations';
  const hasSharedFolders = folders.some(isOffered);
  return type === 'FCalendar' ? { hasSharedFolders, hasResources: folders.some(isResource) } : { hasSharedFolders };
}
