import { type RowDrag, TreeDropZone } from '../../../../ui/drag/rowDrags.ts';
import type { ListRecord } from '../../../../ui/lists/ListData.ts';
import { changeDistributor } from '../../../api/api.ts';
import { attempt } from '../../../api/calls/attempt.ts';
import type * as api from '../../../api/catalogue/types.ts';
import { loadMask } from '../../../frame/application/LoadMask.ts';
import { tr } from '../../../locale/translate.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import type { GlobalFolderStore } from '../data/GlobalFolderStore.ts';
import type { FolderTree } from './FolderTree.ts';

/** An item with the folder that it goes into. */
export interface MovedItem {
  id: string;
  folderId: string;
}

/** Takes items of a module on its folder list. */
export abstract class ItemDropZone<R extends ListRecord = ListRecord> extends TreeDropZone<FolderNode, RowDrag<R>> {
  constructor(panel: FolderTree, group: string) {
    super(panel.getView(), {
      group,
      isValidDropPoint: (node, drag) => canTakeItems(node, drag, this.t_getFolderType(), panel.store.folders),
      drop: (node, drag) => void this.handleNodeDrop(drag, node),
    });
  }

  /** Whose items these are. */
  protected abstract t_getFolderType(): api.FolderType;

  /** Ends when the items are there, or when the user has seen why not. */
  protected abstract handleNodeDrop(drag: RowDrag<R>, target: FolderNode): Promise<void>;
}

/** Moves or copies the items itself, and reports which of them the server has accepted. */
export abstract class AbstractFolderViewDrop<R extends ListRecord = ListRecord> extends ItemDropZone<R> {
  /** Copies items on the server; fails as calls do. */
  protected abstract t_createCopyRequest(ids: string[], targetFolderId: string): Promise<{ result: unknown }>;

  protected abstract t_createMoveRequest(items: MovedItem[]): Promise<{ result: unknown }>;

  /** Ends when no change of the items is on its way: it names them by ids that a move changes. */
  protected async whenWritten(_drag: RowDrag<R>): Promise<void> {}

  protected async handleNodeDrop(drag: RowDrag<R>, { id: folderId }: FolderNode): Promise<void> {
    const { copy } = drag;
    const text = copy ? tr('Copying data …', 'module') : tr('Moving data …', 'module');
    const done = await loadMask.during(text, this.#send(drag, folderId));
    if (done.length === 0) return;
    if (copy) changeDistributor.fireChangeItemsCopied(done, folderId);
    else changeDistributor.fireChangeItemsMoved(done, folderId);
  }

  /** Gives the ids that the server has accepted. */
  async #send(drag: RowDrag<R>, folderId: string): Promise<string[]> {
    await this.whenWritten(drag);
    const ids = drag.records.map(({ id }) => id);
    const { refused } = await attempt(
      drag.copy
        ? this.t_createCopyRequest(ids, folderId)
        : this.t_createMoveRequest(ids.map((id) => ({ id, folderId }))),
    );
    return ids.filter((_, index) => !refused.has(index));
  }
}

/** Whether items of a module may go into a folder. Out of a folder that the user can't change they can be copied. */
export function canTakeItems(
  { folder }: FolderNode,
  { copy, records }: Pick<RowDrag<ListRecord>, 'copy' | 'records'>,
  type: api.FolderType,
  folders: Pick<GlobalFolderStore, 'isFolderWriteableById'>,
): boolean {
  if (records.length === 0 || folder.type !== type || folder.isFoldersRoot()) return false;
  if (folder.phantom || !folder.isWriteableFolder()) return false;
  return records.every(
    ({ folderId = '' }) => folderId !== folder.id && (copy || folders.isFolderWriteableById(folderId)),
  );
}
