import type { Quiet } from '../../api/calls/types.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import type { ContactData } from '../../common/people/cache/ContactData.ts';
import { GlobalContactStore } from '../../common/people/cache/GlobalContactStore.ts';

/** A contact with all its fields, as a form needs it; nothing when it couldn't be loaded. */
export async function loadCompleteContact(id: string, quiet?: Quiet): Promise<ContactData | undefined> {
  const { contacts } = await GlobalContactStore.getInstance().loadContacts(id, { fromServerCache: false, quiet });
  return contacts[0];
}

export function isWriteable({ folderId = '' }: { readonly folderId?: string }): boolean {
  return getFolders().isFolderWriteableById(folderId);
}
