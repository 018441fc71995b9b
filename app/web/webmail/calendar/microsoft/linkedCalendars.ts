/*
 * Asks for the state of the account at each load and keeps one `MicrosoftCalendars` while the
 * account stays linked, so the last calendars and their colours outlive a failed load.
 */
import { getAccountInfo } from '../../api/msGraph/accountInfo.ts';
import type { FolderValues } from '../../common/folders/data/Folder.ts';
import { calendarHooks } from '../data/hooks.ts';
import type { MicrosoftCalendars } from './MicrosoftCalendars.ts';

/** Gives the folder list its `loadCalendars`. Only a linked account loads more code than this. */
export function linkedCalendars(
  showError: (title: string, text: string) => void,
): () => Promise<readonly FolderValues[]> {
  let calendars: MicrosoftCalendars | undefined;
  return async () => {
    const { linked, needsRelink, requestFailed } = await getAccountInfo();
    // An unknown state is no reason to drop calendars that are already shown.
    if (requestFailed) return calendars?.folders ?? [];
    if (!linked || needsRelink) {
      calendars = undefined;
      return [];
    }
    const code = await import('./MicrosoftCalendars.ts');
    calendars ??= new code.MicrosoftCalendars(showError);
    Object.assign(calendarHooks, calendars.hooks);
    return calendars.loadCalendars();
  };
}
