import type * as api from '../../../api/api.ts';
import { Folder, type PlaceType } from './Folder.ts';

/** A folder or group header with its children, not yet sorted. */
export interface Branch {
  folder: Folder;
  /** Missing: the stored name. */
  name?: string;
  below: Branch[];
}

/** Whether others share folders with the user, subscribed or not. The tree then shows a header for them. */
export interface SharingInfo {
  hasSharedFolders?: boolean;
  hasResources?: boolean;
}

/** The input from which a tree is arranged. */
export interface TreeInput {
  /** The user's own mailbox. */
  root: Folder;
  /** All folders, each directly before what lies below it. */
  folders: readonly Folder[];
  headers: Headers;
  sharing: SharingInfo;
}

export interface HeaderValues {
  name: string;
  type: api.FolderType;
  placeType: PlaceType | undefined;
  access?: api.FolderAccess;
  /** Given for a client-made entry that is selectable, unlike a header. */
  subType?: api.FolderSubType;
  /** The real folder in which new folders under this header are created. */
  standsFor?: Folder;
}

/** The group headers of one tree. Each stays the same object, so that it stays open or closed. */
export class Headers {
  readonly #headers = new Map<string, Folder>();

  branch(id: string, { standsFor, ...values }: HeaderValues, below: Branch[]): Branch {
    let folder = this.#headers.get(id);
    if (!folder) this.#headers.set(id, (folder = new Folder({ id, subType: 'FakeSubType' })));
    folder.take({ access: 'FAccessAdmin', ...values });
    folder.standsFor = standsFor;
    return { folder, below };
  }

  /** A header in place of the root of a mailbox. */
  ofRoot(id: string, name: string, root: Folder, below: Branch[]): Branch {
    const { type, placeType, access } = root;
    return this.branch(id, { name, type, placeType, access, standsFor: root }, below);
  }
}
