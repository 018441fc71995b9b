import type * as api from '../../../api/api.ts';
import { getFolders } from '../../folders/data/startFolders.ts';
import type { ContactData } from './ContactData.ts';
import type { WriteSettings } from './ContactWriter.ts';
import { GlobalContactStore } from './GlobalContactStore.ts';

/** "My contacts", where new contacts go unless the user has opened another folder. */
export function defaultFolderId(): string | undefined {
  return getFolders().all.find((folder) => folder.type === 'FContact' && folder.isDefaultMailbox())?.id;
}

/** What a new contact with the same content takes over. */
export function withoutIdentity(source: Partial<ContactData>): api.Contact {
  const {
    id: _id,
    watermark: _mark,
    createDate: _date,
    categories: _categories,
    isGalContact: _gal,
    isFullyLoaded: _all,
    ...values
  } = source;
  return values;
}

/** Makes a contact in "My contacts", also from a complete one of another folder, whose photo it shares. */
export async function createOwnContact(
  source: Partial<ContactData>,
  settings?: WriteSettings,
): Promise<ContactData | undefined> {
  const cache = GlobalContactStore.getInstance();
  // only with a loaded cache can a creation with a lost answer be distinguished from a contact that existed before
  await Promise.all([getFolders().load(), cache.onLoaded()]);
  return (
    await cache.write.create([{ ...withoutIdentity(source), type: 'ctContact', folderId: defaultFolderId() }], settings)
  ).contacts[0];
}
