import type { RowDrag } from '../../../../ui/drag/rowDrags.ts';
import type { ListData, ListRecord } from '../../../../ui/lists/ListData.ts';
import { loadMask } from '../../../frame/application/LoadMask.ts';
import { tr } from '../../../locale/translate.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import { ItemDropZone } from './AbstractFolderViewDrop.ts';

/** The list of contacts carries the drop out itself. */
export interface ContactDropStore extends ListData {
  copyContacts(contacts: readonly ListRecord[], folderId: string): Promise<unknown>;
  moveContacts(contacts: readonly ListRecord[], folderId: string): Promise<unknown>;
}

/** Takes contacts on the list of contact folders. */
export class ContactFolderViewDrop extends ItemDropZone {
  protected override t_getFolderType() {
    return 'FContact' as const;
  }

  protected override async handleNodeDrop({ copy, records, view }: RowDrag, { id }: FolderNode): Promise<void> {
    const store = view.store as ContactDropStore; // the zone's group holds only lists of contacts
    if (copy) await loadMask.during(tr('Copying data …', 'module'), store.copyContacts(records, id));
    else {
      const move = () => loadMask.during(tr('Moving data …', 'module'), store.moveContacts(records, id));
      await view.selection.duringRemoval(move);
    }
  }
}
