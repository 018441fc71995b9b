import type { Toolbar } from '../../../ui/buttons/Toolbar.ts';
import type { Component, ComponentEvents } from '../../../ui/Component.ts';
import type { Container } from '../../../ui/Container.ts';
import type { LazyPart } from '../../../ui/LazyPart.ts';
import type { AbstractItemList, ItemListEvents } from '../../../ui/lists/AbstractItemList.ts';
import type { ListData, ListDataEvents, ListRecord } from '../../../ui/lists/ListData.ts';
import type { SelectionModel } from '../../../ui/lists/SelectionModel.ts';
import type { Editor } from '../../../ui/panel/EditorPanel.ts';
import type { Markup } from '../../../ui/render.ts';

/** A folder as far as modules need it. */
export interface ModuleFolder {
  readonly id: string;
  /** The server doesn't know it yet. */
  readonly isNewFolder?: boolean;
  isWriteableFolder(): boolean;
}

/** A folder's place in a folder panel. */
export interface FolderRow extends ListRecord {
  readonly folder: ModuleFolder;
  /** As the user reads it. */
  readonly name: string;
}

/** The column of folders. It raises what its rows and their selection raise. */
export interface FolderPanel extends Component {
  readonly events: ComponentEvents & Pick<ItemListEvents<FolderRow>, 'beforeitemmousedown' | 'beforeselect' | 'select'>;
  getSelectionModel(): SelectionModel<FolderRow>;
}

/** What a store with a quick search raises, beside the events of its base. */
export interface QuickSearchEvents {
  quicksearchcompleted: [store: unknown];
  quicksearchreseted: [store: unknown];
}

/**
 * What `ModuleController` needs of a module's store:
 *
 *     class NotesStore extends Store<Note> implements ModuleStore<Note> {
 *       declare readonly events: StoreEvents<Note> & QuickSearchEvents;
 *       setFolder(folder: Folder) { … }
 *     }
 */
export interface ModuleStore<R extends ListRecord> extends ListData<R> {
  readonly events: ListDataEvents<R> & QuickSearchEvents;
  /** Shows the items of this folder from now on. */
  setFolder(folder: ModuleFolder): unknown;
}

export type ItemPreview<R> = Component & { setData(record: R): void };
export type ItemEditor<R> = Component & Editor<R>;

/** The two columns of a module. */
export interface ModuleFrameView extends Component {
  readonly folderPanelCt: Component;
  readonly mainPart: Container;
}

/** The screen of a module with folders: the layout makes its regions, the controller fills and steers them. */
export interface ModuleView<R extends ListRecord> extends ModuleFrameView {
  readonly folderPanel: FolderPanel;
  readonly listPanel: AbstractItemList<R>;
  readonly previewToolbar?: Toolbar;
  readonly previewPanel: LazyPart<ItemPreview<R>>;
  readonly editorPanel: LazyPart<ItemEditor<R>>;
  /** Two cards: `previewEditorPart`, and a message in place of it. */
  readonly previewCt: Container;
  readonly itemsSelectedMsg: Component;
  readonly selectedMsgField: Component & { setValue(text: Markup): void };
  /** Two cards: nothing, and an editor that leaves the list in sight. */
  readonly editorPart?: Container;
  /** Holds `editorPart` and the preview. */
  readonly previewEditorPart: Component;
  /** A narrow window has room for only one of the two. */
  showList(): void;
  showPreview(): void;
}
