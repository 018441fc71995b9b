import { AbstractItemList } from '../../../../ui/lists/AbstractItemList.ts';
import { TypeAhead } from '../../../../ui/lists/TypeAhead.ts';
import { tr } from '../../../locale/translate.ts';
import type { Folder } from '../data/Folder.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import type { MoveCopyAllStore } from '../data/MoveCopyAllStore.ts';
import { FolderTreeView } from './FolderTreeView.ts';
import { folderMarks, mailNameCell } from './folderRow.ts';

/** Mail folders to choose one of. Nothing can be done with them here, so it is no `FolderTree`. */
export class MoveCopyFolderTree extends AbstractItemList<FolderNode> {
  static override readonly alias: string = 'movecopyfoldertree';
  static override readonly cls: string = 'itemList folderTree';

  readonly #store: MoveCopyAllStore;
  readonly #view: FolderTreeView;
  readonly #typeAhead = new TypeAhead(this.timer(), nameOf);
  /** No folder has the typed name: Enter mustn't move everything to the one that its first letters have led to. */
  #isUnknown = false;

  constructor(store: MoveCopyAllStore) {
    const label = tr('Folders', 'common');
    const view = new FolderTreeView({ store, label, node: (node) => [mailNameCell(node), folderMarks(node.folder)] });
    super({ view });
    this.#store = store;
    this.#view = view;
    // before the rows, which would open or close one with the blank of a name
    this.listen(this.el, 'keydown', (event) => this.#onKey(event), { capture: true });
    this.#selectFirst();
    this.listen(store, 'load', () => this.#selectFirst());
    // the selected folder has gone, and so have the rows around it by now
    this.on('selectionchange', (_, nodes) => {
      if (nodes.length === 0) queueMicrotask(() => this.#selectFirst());
      else this.#isUnknown = false;
    });
  }

  getSelectionFolder(): Folder | undefined {
    return this.getSelection()[0]?.folder;
  }

  /** Also in closed folders: Enter would move everything to the one that is selected now. */
  #onKey(event: KeyboardEvent): void {
    if (this.#isUnknown && event.key === 'Enter') return; // it does nothing then, and the word can still be mended
    if (!this.#typeAhead.takes(event, this.getSelection()[0])) return;
    event.preventDefault();
    event.stopPropagation();
    const targets: FolderNode[] = [];
    this.#store.find((node) => {
      if (node.isSelectable()) targets.push(node);
      return false;
    });
    const found = this.#typeAhead.find(targets);
    this.#isUnknown = !found;
    const { selection } = this.#view;
    if (found) {
      selection.selectByIdOrAuto(found.id);
      return;
    }
    selection.deselectAll();
    selection.setLastFocused(undefined); // Enter selects the focused row
  }

  /** The target of the last time, or the first folder that can be one. */
  #selectFirst(): void {
    const selection = this.getSelectionModel();
    if (selection.hasSelection() || this.#isUnknown) return;
    const node = this.#store.getInitialNode() ?? this.#store.getRange().find((one) => one.isSelectable());
    if (node) selection.select(node);
  }
}

/** What lies deeper is written as in a path, so that one's own Inbox goes before a colleague's. */
function nameOf({ folder, name }: FolderNode): string {
  return folder.isPlaceMailbox() && folder.parent?.type === 'FRoot' ? name : `/${name}`;
}

declare global {
  interface ComponentAliases {
    movecopyfoldertree: MoveCopyFolderTree;
  }
}
