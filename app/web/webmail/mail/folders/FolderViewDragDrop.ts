import { type RowDrag, TreeDragZone, TreeDropZone } from '../../../ui/drag/rowDrags.ts';
import type { ListRecord } from '../../../ui/lists/ListData.ts';
import type { FolderNode } from '../../common/folders/data/FolderNode.ts';
import { AbstractFolderViewDragDrop } from '../../common/folders/panel/AbstractFolderViewDragDrop.ts';
import type { FolderTreeView } from '../../common/folders/panel/FolderTreeView.ts';
import { tr } from '../../locale/translate.ts';
import { canTakeFolder, canTakeMails } from './mailDrops.ts';

/** Accepts drags from the mail list and of folders. */
export const FOLDER_VIEW_DRAG_GROUP = 'FolderViewDragGroup';

/** Drag and drop of mail folders, and of mails onto folders. Drops only raise events; a controller carries them out. */
export class FolderViewDragDrop extends AbstractFolderViewDragDrop {
  protected override readonly dragZone;
  protected override readonly dropZone;

  constructor(view: FolderTreeView) {
    super();
    const isFolderDrag = (drag: RowDrag<ListRecord>): drag is RowDrag<FolderNode> => (drag.view as unknown) === view;
    this.dragZone = new TreeDragZone<FolderNode>(view, {
      group: FOLDER_VIEW_DRAG_GROUP,
      getDragText: () => tr(' selected folder', 'mail'),
    });
    this.dropZone = new TreeDropZone<FolderNode, RowDrag<ListRecord>>(view, {
      group: FOLDER_VIEW_DRAG_GROUP,
      isValidDropPoint: (node, drag) => {
        if (!isFolderDrag(drag)) return canTakeMails(node, drag.records, drag.copy);
        drag.copy = false; // whatever key is held
        return drag.records.length === 1 && canTakeFolder(node, drag.records[0]);
      },
      drop: (node, drag) => {
        if (isFolderDrag(drag)) view.fire('folderDrop', drag, node);
        else view.fire('mailDrop', drag, node.id);
      },
    });
  }
}
