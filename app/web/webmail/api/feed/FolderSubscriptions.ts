/** Which folders are shown, and by whom: a folder counts as shown as long as one group holds it. */
export class FolderSubscriptions {
  readonly #groups = new Map<string, Set<string>>();

  has(folderId: string | undefined): boolean {
    return folderId !== undefined && this.#groups.has(folderId);
  }

  add(folderId: string, group: string): void {
    const holders = this.#groups.get(folderId) ?? new Set();
    this.#groups.set(folderId, holders.add(group));
  }

  remove(folderId: string, group: string): void {
    const holders = this.#groups.get(folderId);
    holders?.delete(group);
    if (holders?.size === 0) this.#groups.delete(folderId);
  }

  removeGroup(group: string): void {
    for (const folderId of [...this.#groups.keys()]) this.remove(folderId, group);
  }
}
