import type { DragZone } from '../../../../ui/drag/DragZone.ts';
import type { DropZone } from '../../../../ui/drag/DropZone.ts';

/** The drop zones of a folder tree, switched on and off together. */
export abstract class AbstractFolderViewDragDrop {
  protected abstract readonly dragZone: Pick<DragZone, 'lock' | 'unlock'> | undefined;
  protected abstract readonly dropZone: Pick<DropZone, 'lock' | 'unlock'> | undefined;

  enable(): void {
    this.dragZone?.unlock();
    this.dropZone?.unlock();
  }

  disable(): void {
    this.dragZone?.lock();
    this.dropZone?.lock();
  }
}
