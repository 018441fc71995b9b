/** What the frame asks of the list of all folders, which the mail module has. */
export interface FolderDirectory {
  /** Ends when all folders are there. A list that can't be loaded tells the user, and the promise stays open. */
  load(): Promise<unknown>;
  /** Whether items may be created and changed in a folder. */
  isFolderWriteableById(folderId: string): boolean;
}
