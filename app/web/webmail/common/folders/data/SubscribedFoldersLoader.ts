import type * as api from '../../../api/api.ts';
import { attempt } from '../../../api/calls/attempt.ts';
import { tr } from '../../../locale/translate.ts';
import { askOtherServer } from './askOtherServer.ts';
import type { SharingInfo } from './branches.ts';
import type { FolderValues } from './Folder.ts';
import { BEFORE_FOLDERS, type FolderMessages, type FolderServer } from './folderTypes.ts';

/** Another user's mailbox that is shared with the user. */
export interface SharedMailboxFolders extends Omit<api.SharedMailbox, 'folders'> {
  folders: FolderValues[];
  subscribedFolderIds: string[];
}

/** Shows an error text to the user. */
type ShowError = (fault: string) => void;

/** Loads the folders of other people's mailboxes. When a reload fails, the cached ones stay. */
export class SubscribedFoldersLoader {
  /** The folders of the mailboxes in which the user has subscribed to something. */
  #subscribed: readonly SharedMailboxFolders[] = [];
  #all: readonly SharedMailboxFolders[] | undefined;
  readonly #showError: ShowError;
  readonly #server: Pick<FolderServer, 'Folders' | 'Session'>;

  constructor(server: Pick<FolderServer, 'Folders' | 'Session'>, messages: Pick<FolderMessages, 'serverError'>) {
    this.#server = server;
    this.#showError = (fault) => messages.serverError(fault);
  }

  /** The subscribed mailboxes' folders for the global list. Never rejects: failures go to `showError`. */
  async loadSharedFolders(showError: ShowError): Promise<FolderValues[]> {
    const answer = await attempt(this.#server.Folders.getSubscribed({ ...BEFORE_FOLDERS, quiet: true }));
    if (answer.ok) this.#subscribed = await this.#complete(answer.result.list ?? [], this.#subscribed, showError);
    else report(answer, showError);
    return this.#subscribed.flatMap(({ folders }) => folders);
  }

  /**
   * Every mailbox that is shared with the user, each with the folders that the user may see and the ids of those that
   * are subscribed. Nothing when the list couldn't be loaded: it must not be taken for an empty one.
   */
  async loadSharedMailboxes({ forceLoad = false } = {}): Promise<SharedMailboxFolders[] | undefined> {
    if (forceLoad) this.#all = undefined;
    if (!this.#all) {
      const answer = await attempt(this.#server.Folders.getSharedMailboxList({ ...BEFORE_FOLDERS }));
      if (!answer.ok) {
        report(answer, this.#showError);
        return undefined;
      }
      this.#all = await this.#complete(answer.result.mailboxes ?? [], [], this.#showError);
    }
    return structuredClone([...this.#all]); // the caller may change it
  }

  /**
   * Whether others share folders of this type with the user, subscribed or not; for calendars also whether there are any
   * of rooms and things. `known` are the folders that needn't be asked for.
   */
  async detectFolders(type: api.FolderType, known: readonly FolderValues[]): Promise<SharingInfo> {
    const found = findSharingInfo(type, known);
    if (found.hasSharedFolders && found.hasResources !== false) return found;
    const mailboxes = await this.loadSharedMailboxes();
    return mailboxes
      ? findSharingInfo(
          type,
          mailboxes.flatMap(({ folders }) => folders),
        )
      : found;
  }

  /** Drops the cache of shared mailboxes. */
  forget(): void {
    this.#all = undefined;
  }

  /** Loads, in parallel, the folders of the mailboxes that the list names without their folders. */
  async #complete(
    mailboxes: readonly api.SharedMailbox[],
    known: readonly SharedMailboxFolders[],
    showError: ShowError,
  ): Promise<SharedMailboxFolders[]> {
    let hasFailed = false;
    // a shared mailbox is nested below the user's root
    const deeper = (folders: readonly api.Folder[] = []) =>
      folders.map((folder) => ({ ...folder, nestingLevel: (folder.nestingLevel ?? 0) + 1 }));
    const foldersOf = async (mailbox: api.SharedMailbox): Promise<readonly FolderValues[] | undefined> => {
      if (mailbox.isLoaded) return deeper(mailbox.folders);
      const params = { mailboxId: mailbox.mailboxId ?? '' };
      const ask = () => this.#server.Folders.getShared(params, { ...BEFORE_FOLDERS, quiet: true });
      const answer = await askOtherServer(this.#server, ask);
      if (answer.ok) return deeper(answer.result.list);
      if (!hasFailed) report(answer, showError);
      hasFailed = true;
      return undefined;
    };
    return Promise.all(
      mailboxes.map(async (mailbox) => {
        const subscribedFolderIds = mailbox.subscribedFolderIds ?? [];
        const subscribed = new Set(subscribedFolderIds);
        const loaded = await foldersOf(mailbox);
        const present = loaded ?? known.find(({ mailboxId }) => mailboxId === mailbox.mailboxId)?.folders ?? [];
        const folders = present.map((folder) => ({
          ...folder,
          isSubscribed: subscribed.has(folder.id ?? ''),
        }));
        return { ...mailbox, isLoaded: loaded !== undefined, folders, subscribedFolderIds };
      }),
    );
  }
}

function report({ aborted }: { aborted: boolean }, showError: ShowError): void {
  if (!aborted) showError(tr('Failed to load shared folders', 'folders'));
}

function findSharingInfo(type: api.FolderType, folders: readonly FolderValues[]): SharingInfo {
  const isShared = (folder: FolderValues) =>
    folder.type === type && folder.placeType === 'FPlacePeople' && folder.access !== 'FAccessListingOnly';
  const isResource = ({ placeType }: FolderValues) =>
    placeType === 'FPlaceResources' || placeType === 'FPlaceLocations';
  const hasSharedFolders = folders.some(isShared);
  return type === 'FCalendar' ? { hasSharedFolders, hasResources: folders.some(isResource) } : { hasSharedFolders };
}
