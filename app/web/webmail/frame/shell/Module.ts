import { LinkButton } from '../../../ui/buttons/LinkButton.ts';
import type { Toolbar } from '../../../ui/buttons/Toolbar.ts';
import { Component } from '../../../ui/Component.ts';
import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { DisplayField } from '../../../ui/fields/DisplayField.ts';
import { Floating } from '../../../ui/floating/Floating.ts';
import type { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import type { ListRecord } from '../../../ui/lists/ListData.ts';
import type { Editor } from '../../../ui/panel/EditorPanel.ts';
import { Panel } from '../../../ui/panel/Panel.ts';
import { resizableEdge } from '../../../ui/panel/resizableEdge.ts';
import { tr } from '../../locale/translate.ts';
import type { FolderPanel, ModuleView } from '../application/ModuleView.ts';
import { type ColumnSize, folderColumnSize, listSize, type PreviewPosition } from './columnSizes.ts';
import './Module.css';

export interface ModuleConfig<R extends ListRecord> {
  /** As in the addresses: `mail`, `tasks`. */
  moduleId: string;
  folderPanel: FolderPanel;
  listPanel: AbstractItemList<R>;
  previewPanel: Component & { setData(record: R): void };
  /** A panel takes the place of list and preview; a dialog opens above them. */
  editorPanel: Component & Editor<R>;
  previewToolbar?: Toolbar;
  previewPanelPosition?: PreviewPosition;
  /** Makes a new item, above the folders: `btnNewItem`. Only the newer look has it there. */
  addButton?: Component;
  /** Stands below the folders. */
  mailboxStats?: Component;
}

/**
 * The screen of a module with folders: their column, and beside it the list with its preview, or the editor. A module
 * derives from it and gives it the parts:
 *
 *     export class Notes extends Module<Note> {
 *       constructor() {
 *         super({ moduleId: 'notes', folderPanel: new NotesFolderList(), listPanel: new NotesList(), … });
 *       }
 *     }
 *
 * `ModuleController` fills and steers the regions.
 */
export class Module<R extends ListRecord = ListRecord> extends Container implements ModuleView<R> {
  static override readonly alias: string = 'module';
  static override readonly cls: string = 'module';
  static override readonly layout = 'row';

  readonly moduleId: string;
  readonly folderPanel: FolderPanel;
  readonly listPanel: AbstractItemList<R>;
  readonly previewPanel: Component & { setData(record: R): void };
  readonly editorPanel: Component & Editor<R>;
  readonly previewToolbar: Toolbar | undefined;
  readonly mailboxStats: Component | undefined;
  readonly previewPanelPosition: PreviewPosition;

  readonly folderPanelCt: Container;
  /** Two cards: list with preview, and the editor. */
  readonly mainPart: Container;
  /** Toolbar, list and preview. */
  readonly mainPanelItems: Panel;
  /** Two cards: the preview, and a message in place of it. */
  readonly previewCt: Container;
  readonly itemsSelectedMsg: Container;
  readonly selectedMsgField = new DisplayField({ cls: 'selectedMsgField' });
  readonly selectFirstLink: LinkButton;
  /** Two cards: nothing, and the editor while a mail is answered beside the list. */
  readonly editorPart: Container | undefined;
  /** Holds `editorPart` above the preview. */
  readonly previewEditorPart: Container | undefined;

  constructor(config: ModuleConfig<R>) {
    const { moduleId } = config;
    super({ itemId: moduleId });
    this.moduleId = moduleId;
    this.folderPanel = named(config.folderPanel, `${moduleId}FolderPanel`);
    this.listPanel = named(config.listPanel, `${moduleId}ListPanel`);
    this.previewPanel = named(config.previewPanel, `${moduleId}PreviewPanel`);
    this.editorPanel = named(config.editorPanel, `${moduleId}EditorPanel`);
    this.previewToolbar = config.previewToolbar && named(config.previewToolbar, `${moduleId}PreviewToolbar`);
    this.mailboxStats = config.mailboxStats;
    this.previewPanelPosition = config.previewPanelPosition ?? 'right';

    this.folderPanelCt = this.add(this.#createFolderColumn(config));

    const isNewer = environment.look === 'newer';
    if (isNewer && moduleId === 'mail') {
      this.editorPart = new Container({
        itemId: `${moduleId}EditorPart`,
        cls: 'emailEditorContainer',
        layout: 'cards',
        items: [new Component()],
      });
      this.previewEditorPart = new Container({
        itemId: `${moduleId}PreviewEditorPart`,
        layout: 'column',
        items: [this.editorPart, this.previewPanel],
      });
    }
    this.selectedMsgField.itemId = `${moduleId}SelectedMsgField`;
    this.selectFirstLink = new LinkButton({
      itemId: `${moduleId}SelectFirstLink`,
      text: tr('Always display message preview', 'common'),
      hidden: true,
    });
    this.itemsSelectedMsg = new Container({
      itemId: `${moduleId}ItemsSelectedMsg`,
      cls: 'itemsSelectedMsg',
      layout: 'column',
      items: [new Component({ cls: `icon ${moduleId}` }), this.selectedMsgField, this.selectFirstLink],
    });
    this.previewCt = new Container({
      itemId: `${moduleId}PreviewCt`,
      cls: `previewCt ${moduleId}PreviewCt`,
      layout: 'cards',
      items: [this.previewEditorPart ?? this.previewPanel, this.itemsSelectedMsg],
    });
    this.mainPanelItems = this.#createPreviewPart();
    this.mainPart = this.add(
      new Container({
        itemId: `${moduleId}MainPart`,
        cls: 'moduleMainPart fills',
        layout: 'cards',
        items: [this.mainPanelItems],
      }),
    );
    if (this.editorPanel instanceof Floating) this.own(this.editorPanel);
    else this.mainPart.add(this.editorPanel);
  }

  openEditor(): void {
    this.mainPart.setActive(this.editorPanel);
  }

  closeEditor(): void {
    this.mainPart.setActive(0);
  }

  #createFolderColumn({ addButton, mailboxStats }: ModuleConfig<R>): Container {
    const column = new Container({
      itemId: `${this.moduleId}FolderPanelCt`,
      cls: 'folderColumn',
      layout: 'column',
      items: [addButton, this.folderPanel, mailboxStats].filter((part) => part !== undefined),
    });
    column.el.setAttribute('role', 'region');
    column.el.setAttribute('aria-label', tr('Folders', 'common'));
    this.folderPanel.el.classList.add('fills');
    resizable(column, folderColumnSize(), `${this.moduleId}FolderPanel`, tr('Width of the folders', 'common'));
    return column;
  }

  #createPreviewPart(): Panel {
    const { listPanel, moduleId, previewCt, previewPanelPosition: position, previewToolbar } = this;
    const size = listSize(position);
    const stateId = `${moduleId}ItemList-${position}`; // each position has a size of its own
    if (size) resizable(listPanel, size, stateId, tr('Size of the list', 'common'));
    else previewCt.hide(); // until the module shows an item in place of the list
    return new Panel({
      itemId: `${moduleId}mainPanelItems`,
      cls: `previewPart ${position}`,
      layout: position === 'hidden' ? 'fit' : position === 'bottom' ? 'column' : 'row',
      top: previewToolbar && [previewToolbar],
      items: [listPanel, previewCt],
    });
  }
}

/** Item ids are looked up across the window, so each part has one that names its module. */
function named<T extends Component>(part: T, itemId: string): T {
  part.itemId ??= itemId;
  return part;
}

function resizable(component: Component, { size, ...edge }: ColumnSize, stateId: string, label: string): void {
  component.el.style[edge.edge === 'south' ? 'height' : 'width'] = `${size}px`;
  resizableEdge(component, { ...edge, stateId, label });
}

declare global {
  interface ComponentAliases {
    module: Module;
  }
}
