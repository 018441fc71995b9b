import type { makeApi } from '../../../api/api.ts';
import type { CallSettings } from '../../../api/calls/types.ts';

/** What the list of folders needs of the connection to the server. */
export type FolderServer = Pick<ReturnType<typeof makeApi>, 'Folders' | 'Session' | 'changeDistributor' | 'hooks'>;

/** The message boxes that the folder store needs. */
export interface FolderMessages {
  serverError(message: string): void;
  /** Tells the user to log in again; resolves when the box has been closed. */
  mustLogIn(message: string, button: string): Promise<void>;
}

/** Settings of the calls that load the folder list, and so can't wait for it. */
export const BEFORE_FOLDERS = { precedesFolderList: true } as const satisfies CallSettings;
