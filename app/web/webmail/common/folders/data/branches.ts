import type * as api from '../../../api/api.ts';
import { Folder, type PlaceType } from './Folder.ts';

/** What a tree is to show: a folder or header, and what lies below it. The order is the tree's affair. */
export interface Branch {
  folder: Folder;
  /** Missing: the stored name. */
  name?: string;
  below: Branch[];
}

/** What others share with the user, subscribed or not; then a tree has a place for it. */
export interface Offers {
  hasSharedFolders?: boolean;
  hasResources?: boolean;
}

/** What a tree is made of. */
export interface Ground {
  /** The user's own mailbox. */
  root: Folder;
  /** All folders, each directly before what lies below it. */
  folders: readonly Folder[];
  headers: Headers;
  offers: Offers;
}

export interface HeaderValues {
  name: string;
  type: api.FolderType;
  placeType: PlaceType | undefined;
  access?: api.FolderAccess;
  /** An entry that isn't the head of a group. */
  subType?: api.FolderSubType;
  /** Where its new folders go. */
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

  /** Stands in the place of the root of a mailbox. */
  ofRoot(id: string, name: string, root: Folder, below: Branch[]): Branch {
    const { type, placeType, access } = root;
    return this.branch(id, { name, type, placeType, access, standsFor: root }, below);
  }
}
