import type { RowDrag } from '../../../../ui/drag/rowDrags.ts';
import type { ListData, ListRecord } from '../../../../ui/lists/ListData.ts';
import { loadMask } from '../../../frame/application/LoadMask.ts';
import { tr } from '../../../locale/translate.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import { ItemDropZone } from './AbstractFolderViewDrop.ts';

/** The list of contacts carries the drop out itself, and reports its end, also after a failure. */
export interface ContactDropStore extends ListData {
  copyContacts(contacts: readonly ListRecord[], folderId: string, done: () => void): void;
  moveContacts(contacts: readonly ListRecord[], folderId: string, done: () => void): void;
}

/** Takes contacts on the list of contact folders. */
export class ContactFolderViewDrop extends ItemDropZone {
  protected override t_getFolderType() {
    return 'FContact' as const;
  }

  protected override async handleNodeDrop({ copy, records, view }: RowDrag, { id }: FolderNode): Promise<void> {
    const store = view.store as ContactDropStore; // the zone's group holds only lists of contacts
    loadMask.show(copy ? tr('Copying data …', 'module') : tr('Moving data …', 'module'));
    const done = () => loadMask.hide();
    if (copy) store.copyContacts(records, id, done);
    else store.moveContacts(records, id, done);
  }
}
