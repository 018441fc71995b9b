import { RowSelectionModel } from '../../../ui/lists/RowSelectionModel.ts';
import type { FolderItem } from './ItemStore.ts';

/** The selection of a list that is filtered locally. An item that a filter hides leaves it, or Delete would hit it unseen. */
export class ItemSelection<R extends FolderItem> extends RowSelectionModel<R> {
  constructor() {
    super({ autoselect: true });
  }

  protected override findInStoreData(item: R): R | undefined {
    const found = super.findInStoreData(item);
    return found && this.store && this.store.indexOf(found) >= 0 ? found : undefined;
  }
}
