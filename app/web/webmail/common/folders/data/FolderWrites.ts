import { changeUnasked, finishRemoval } from '../../../../ui/unasked.ts';
import type * as api from '../../../api/api.ts';
import { attempt } from '../../../api/calls/attempt.ts';
import type { CallError } from '../../../api/calls/types.ts';
import type { Change } from '../../../api/feed/Change.ts';
import { TemporaryStorage } from '../../../frame/data/TemporaryStorage.ts';
import { constants } from '../../../frame/start/constants.ts';
import { tr } from '../../../locale/translate.ts';
import { Folder, type FolderValues } from './Folder.ts';
import type { FolderList } from './FolderList.ts';
import type { FolderMessages, FolderServer } from './folderTypes.ts';
import { type ChangeableValues, isSamePlace, movePatch, type Patch, valuePatch } from './patches.ts';

/** The server may go on reporting a removed folder for a while. */
const REMOVED_LIFETIME = 120_000;
/** How long the change notice of an own write is expected. */
const OWN_LIFETIME = 60_000;
/** Milliseconds; a big folder is deleted mail by mail. */
const LONG_TIMEOUT = 999_999;

export interface WriteOptions {
  /** Keeps errors from the central display, because the caller shows them. */
  quiet?: boolean;
}

/** The outcome of a write. By then the list and all trees are updated or reverted. */
export interface WriteEnd {
  successful: boolean;
  /** Why it failed, wholly or for some of the folders. */
  errors?: CallError[];
  /** No answer came: the list is being loaded anew. */
  uncertain?: boolean;
}

interface ListOwner {
  messages: Pick<FolderMessages, 'serverError'>;
  changed(): void;
  reload(): Promise<unknown>;
}

/** Makes the call of a write. */
type Send = (options: WriteOptions) => Promise<{ result: unknown }>;

/** All writes of folders, mostly as optimistic updates. The promises never reject. */
export class FolderWrites {
  /** The number of finished writes: a list requested before one of them may be outdated. */
  count = 0;

  readonly #running = new Set<Patch>();
  readonly #removed = new TemporaryStorage<true>(REMOVED_LIFETIME);
  /** How many change notices of own writes are still expected, by folder id. */
  readonly #own = new TemporaryStorage<number>(OWN_LIFETIME);
  readonly #server: Pick<FolderServer, 'Folders'>;
  readonly #list: FolderList;
  readonly #owner: ListOwner;

  constructor(server: Pick<FolderServer, 'Folders'>, list: FolderList, owner: ListOwner) {
    this.#server = server;
    this.#list = list;
    this.#owner = owner;
  }

  /** A folder to be created below another one, or below a group header. It is in no list until `create` has succeeded. */
  newFolder(parent: Folder, values: FolderValues & { name: string }): Folder {
    const real = parent.standsFor ?? parent;
    const { placeType, isShared, isSubscribed } = real;
    const folder = new Folder({
      type: parent.type === 'FRoot' ? 'FMail' : parent.type,
      placeType,
      access: parent.access,
      isShared,
      isSubscribed,
      ...values,
    });
    folder.parent = real;
    folder.parentFolderId = real.id;
    folder.nestingLevel = real.nestingLevel + 1;
    folder.emailAddress ||= mailboxOf(real);
    return folder;
  }

  async create(folder: Folder, options?: WriteOptions): Promise<WriteEnd> {
    const { name, type, access, color, parent } = folder;
    if (!parent) throw new Error('A new folder needs a parent.');
    const wire: api.Folder = {
      id: '',
      name,
      type,
      placeType: serverPlace(folder),
      access,
      ownerName: '',
      subType: 'FSubNone',
      parentId: wireId(parent),
      color,
      checked: folder.checked ?? false,
    };
    this.#owner.changed(); // the row shows the name that was given
    let id: string | undefined;
    const end = await this.#run(options, async (settings) => {
      const answer = await this.#server.Folders.create({ folders: [wire] }, settings);
      id = answer.result.result.find(({ inputIndex }) => !inputIndex)?.id;
      return answer;
    });
    if (!end.successful || !id) return { ...end, successful: false };
    const early = this.#list.get(id); // a reload has brought the new folder before this answer
    if (early) this.#list.remove(early);
    folder.id = id;
    folder.phantom = false;
    if (this.#list.get(parent.id) !== parent) {
      await this.#owner.reload(); // the parent has gone meanwhile, perhaps with the new folder
      return end;
    }
    this.#list.place(folder, parent);
    changeUnasked(() => this.#owner.changed());
    return end;
  }

  rename(folder: Folder, name: string, options?: WriteOptions): Promise<WriteEnd> {
    return this.#setValues(folder, { name }, options);
  }

  /** Colour, and for a calendar whether it is shown. */
  setValues(folder: Folder, values: Pick<api.Folder, 'checked' | 'color'>, options?: WriteOptions): Promise<WriteEnd> {
    return this.#setValues(folder, values, options);
  }

  /** Stores whether a mail folder is expanded. Each tree keeps its own state, so no event is raised. */
  async setOpen(folder: Folder, checked: boolean): Promise<WriteEnd> {
    const patch = valuePatch(folder, { checked });
    patch.apply();
    this.#running.add(patch);
    const end = await this.#run(
      undefined,
      (settings) => this.#server.Folders.set({ folders: [{ id: folder.id, checked }] }, settings),
      [folder],
    );
    this.#running.delete(patch);
    if (!end.successful) patch.revert();
    return end;
  }

  /** Moves a folder, with all below it, into another one or below a group header. */
  async move(folder: Folder, target: Folder, options?: WriteOptions): Promise<WriteEnd> {
    const parent = target.standsFor ?? target;
    const end = await this.#set(folder, { parentId: wireId(parent) }, movePatch(this.#list, folder, parent), options);
    // a move to another mailbox gives the folder a new id, which the answer lacks
    if (end.successful && !isSamePlace(folder, parent)) await this.#owner.reload();
    return end;
  }

  async moveToTrash(folder: Folder, options?: WriteOptions): Promise<WriteEnd> {
    const trash = this.#list.all.find((one) => one.subType === 'FSubDeletedItems' && one.isPlaceMailbox());
    if (!trash) {
      this.#owner.messages.serverError(tr('There is no trash folder.', 'folders'));
      return { successful: false };
    }
    const end = await this.#run(
      options,
      (settings) => this.#server.Folders.moveByType({ ids: [folder.id], targetId: trash.id }, settings),
      [folder],
      movePatch(this.#list, folder, trash),
    );
    // the server renames the folder if the trash already has one of that name
    if (end.successful) await this.#owner.reload();
    return end;
  }

  /** Deletes a folder, with all below it, for good. */
  removeForGood(folder: Folder, options?: WriteOptions): Promise<WriteEnd> {
    return this.#remove([folder], options, (ids, settings) =>
      this.#server.Folders.removeByType({ ids }, { ...settings, timeout: LONG_TIMEOUT }),
    );
  }

  /** Deletes what lies below a folder for good; its own items stay. */
  async removeAllSubfolders(folder: Folder, options?: WriteOptions): Promise<WriteEnd> {
    const children = this.#list.treeOf(folder).filter(({ parent }) => parent === folder);
    if (children.length === 0) return { successful: true };
    return this.#remove(children, options, (ids, settings) =>
      this.#server.Folders.remove({ ids, recursive: true }, settings),
    );
  }

  // --- used by GlobalFolderStore

  /** Applies the optimistic updates in flight to a freshly loaded list. */
  reapply(): void {
    for (const patch of this.#running) patch.apply();
  }

  isRemoved(id: string): boolean {
    return this.#removed.get(id) ?? false;
  }

  /** Whether a change notice, received `times` times, reports more than this window's own writes. */
  isNews({ type, itemId = '' }: Change, times: number): boolean {
    if (type === 'chtCreated') return !this.#list.get(itemId);
    if (type === 'chtDeleted') return this.#list.get(itemId) !== undefined;
    const own = this.#own.get(itemId) ?? 0;
    this.#expectNotice(itemId, -times);
    return times > own;
  }

  // --- private

  #setValues(folder: Folder, values: ChangeableValues, options?: WriteOptions): Promise<WriteEnd> {
    return this.#set(folder, values, valuePatch(folder, values), options);
  }

  #set(folder: Folder, values: api.Folder, patch: Patch, options?: WriteOptions): Promise<WriteEnd> {
    // the server doesn't store calendars of a linked account; the calendar module keeps their colour
    const isElsewhere = folder.placeType === 'FPlaceMicrosoft';
    const send = async (settings: WriteOptions) =>
      isElsewhere ? { result: {} } : this.#server.Folders.set({ folders: [{ id: folder.id, ...values }] }, settings);
    return this.#run(options, send, [folder], patch);
  }

  async #remove(
    folders: readonly Folder[],
    options: WriteOptions | undefined,
    send: (ids: string[], settings: WriteOptions) => ReturnType<Send>,
  ): Promise<WriteEnd> {
    const end = await this.#run(options, (settings) =>
      send(
        folders.map(({ id }) => id),
        settings,
      ),
    );
    if (!end.successful) {
      // some folders may be gone; after an uncertain outcome `#run` has started the reload already
      if (!end.uncertain) await this.#owner.reload();
      return end;
    }
    for (const folder of folders) {
      this.#removed.put(folder.id, true);
      this.#list.remove(folder);
    }
    finishRemoval(() => this.#owner.changed());
    return end;
  }

  /** Sends a write. `changed`: the folders for which the server will send a change notice. */
  async #run(
    { quiet }: WriteOptions = {},
    send: Send,
    changed: readonly Folder[] = [],
    patch?: Patch,
  ): Promise<WriteEnd> {
    for (const { id } of changed) this.#expectNotice(id, 1);
    if (patch) {
      patch.apply();
      this.#running.add(patch);
      this.#owner.changed();
    }
    const { ok, errors, uncertain, aborted } = await attempt(send({ quiet }));
    this.count++;
    if (patch) this.#running.delete(patch);
    if (ok) return { successful: true };
    for (const { id } of changed) this.#expectNotice(id, -1);
    if (patch) {
      patch.revert();
      this.#owner.changed();
    }
    if (uncertain && !aborted) void this.#owner.reload();
    return { successful: false, errors, uncertain };
  }

  #expectNotice(id: string, more: number): void {
    const count = (this.#own.get(id) ?? 0) + more;
    if (count > 0) this.#own.put(id, count);
    else this.#own.remove(id);
  }
}

/** The server finds the user's own mailbox by an empty id. */
function wireId(parent: Folder): string {
  return parent.type === 'FRoot' && parent.isPlaceMailbox() ? '' : parent.id;
}

function serverPlace({ placeType }: Folder): api.FolderPlaceType {
  return placeType === undefined || placeType === 'FakeIcal' || placeType === 'FakeDelegation'
    ? 'FPlaceMailbox'
    : placeType;
}

/** The address of a folder's mailbox. For public folders it comes from the start record. */
function mailboxOf(folder: Folder): string {
  const address = [...folder.path()].at(-1)?.emailAddress ?? '';
  const { publicTarget = '' } = constants;
  const name = (whole: string) => whole.split('@')[0];
  return address && name(address) === name(publicTarget) ? publicTarget : address;
}
