import type { Folder } from './Folder.ts';

/** All folders as a flat list in depth-first order. */
export class FolderList {
  #folders: Folder[] = [];
  #byId = new Map<string, Folder>();

  get all(): readonly Folder[] {
    return this.#folders;
  }

  /** The user's own mailbox. */
  get root(): Folder | undefined {
    const first = this.#folders[0];
    return first?.type === 'FRoot' ? first : undefined;
  }

  get(id: string): Folder | undefined {
    return this.#byId.get(id);
  }

  /** Replaces the list. Parents are derived from `nestingLevel`. */
  replace(folders: Folder[]): void {
    this.#folders = folders;
    this.#byId = new Map(folders.map((folder) => [folder.id, folder]));
    const above: (Folder | undefined)[] = [];
    for (const folder of folders) {
      const level = folder.nestingLevel;
      above.length = Math.min(above.length, level);
      // a calendar of a linked account has no parent mailbox
      const hasParent = folder.type !== 'FRoot' && folder.placeType !== 'FPlaceMicrosoft';
      folder.parent = hasParent ? above.findLast(Boolean) : undefined;
      folder.parentFolderId = folder.parent?.id ?? '';
      above[level] = folder;
    }
  }

  /** The folder with everything below it. */
  treeOf(folder: Folder): Folder[] {
    const start = this.#folders.indexOf(folder);
    return start < 0 ? [] : this.#folders.slice(start, this.#endOf(start));
  }

  /** Puts a folder, with what already lies below it, directly behind its new parent. */
  place(folder: Folder, parent: Folder): void {
    const moved = this.#byId.has(folder.id) ? this.#cut(folder) : [folder];
    const shift = parent.nestingLevel + 1 - folder.nestingLevel;
    for (const one of moved) one.nestingLevel += shift;
    folder.parent = parent;
    folder.parentFolderId = parent.id;
    this.#folders.splice(this.#folders.indexOf(parent) + 1, 0, ...moved);
    this.#byId.set(folder.id, folder);
  }

  /** Takes a folder out with everything below it. */
  remove(folder: Folder): void {
    for (const gone of this.#cut(folder)) this.#byId.delete(gone.id);
  }

  #cut(folder: Folder): Folder[] {
    const start = this.#folders.indexOf(folder);
    return start < 0 ? [] : this.#folders.splice(start, this.#endOf(start) - start);
  }

  #endOf(start: number): number {
    const level = this.#folders[start]?.nestingLevel ?? 0;
    let end = start + 1;
    while ((this.#folders[end]?.nestingLevel ?? -1) > level) end++;
    return end;
  }
}
