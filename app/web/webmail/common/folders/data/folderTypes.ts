import type { makeApi } from '../../../api/api.ts';
import type { CallSettings } from '../../../api/calls/types.ts';

/** What the list of folders needs of the connection to the server. */
export type FolderServer = Pick<ReturnType<typeof makeApi>, 'Folders' | 'Session' | 'changeDistributor' | 'hooks'>;

/** How the list speaks to the user. */
export interface FolderMessages {
  /** A box that tells of a fault on the server. */
  serverError(message: string): void;
  /** Says that nothing goes on without a new login; ends when the box has been closed. */
  mustLogIn(message: string, button: string): Promise<void>;
}

/** For the calls that must go out before the list of folders is there, because it is made of their answers. */
export const BEFORE_FOLDERS = { precedesFolderList: true } as const satisfies CallSettings;
