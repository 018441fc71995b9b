/** What the frame asks of the list of all folders, which the mail module has. */
export interface FolderDirectory {
  /** Resolves when all folders are loaded. After a failure the user is told, and the promise stays pending. */
  load(): Promise<unknown>;
  /** The same for the user's own folders, with which one can begin. */
  loadOwn(): Promise<void>;
  /** Whether items may be created and changed in a folder. */
  isFolderWriteableById(folderId: string): boolean;
  /** The user's own; known once the folders are there. */
  getInboxId(): string | undefined;
  /** The folders from the mailbox down to this one. */
  getFolderPath(folderId: string): readonly { readonly id: string }[];
  getUnreadCount(folderId: string): number | undefined;
}
