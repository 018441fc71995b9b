import type { Source, SourceEvents } from '../../../ui/Source.ts';

export interface FolderDirectoryEvents extends SourceEvents {
  allfoldersloaded: [];
}

/** What the frame asks of the list of all folders; the mail module's folder data has it. */
export interface FolderDirectory extends Source {
  readonly events: FolderDirectoryEvents;
  isLoaded(): boolean;
  /** Ends when all folders are there. A list that can't be loaded tells the user, and the promise stays open. */
  load(): Promise<void>;
  /** Whether items may be created and changed in a folder. */
  isFolderWriteableById(folderId: string): boolean;
}
