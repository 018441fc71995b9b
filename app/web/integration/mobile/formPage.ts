import type { SyncProtocol } from '../../webmail/common/syncFolders/syncRows.ts';
import { tr } from '../../webmail/locale/translate.ts';

// What the three pages of sync folders share.

export const SET_FOLDERS = 'setActiveSyncFolders';
export const FOLDER_IDS = 't_folderIdList';

/** What the dialog asks of the page that has opened it. */
export interface ParentPage {
  t_getDataFromServer?(action: string, pairs: readonly { name: string; value: string }[]): void;
}

export const descriptionOf = (protocol: SyncProtocol): string =>
  protocol === 'CalDAV'
    ? tr('Select folders to synchronize with your iCal and CalDAV/CardDAV client:', 'settings')
    : tr('Select folders to synchronize with your Exchange ActiveSync client:', 'settings');

/** @param texts by the ids of the elements that show them */
export function writeTexts(texts: Readonly<Record<string, string>>): void {
  for (const [id, text] of Object.entries(texts)) document.getElementById(id)?.replaceChildren(text);
}

export function onClick(id: string, run: () => void): void {
  document.getElementById(id)?.addEventListener('click', run);
}

/** The boxes that the server has written; the value of each is the id of its folder. */
export const folderBoxes = (): HTMLInputElement[] => [
  ...document.querySelectorAll<HTMLInputElement>('form input[type=checkbox]'),
];

export function t_checkUncheckAll(isChecked: boolean): void {
  for (const box of folderBoxes()) if (!box.disabled && box.checked !== isChecked) box.click();
}
