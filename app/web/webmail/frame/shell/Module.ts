import { LinkButton } from '../../../ui/buttons/LinkButton.ts';
import type { Toolbar } from '../../../ui/buttons/Toolbar.ts';
import { Component } from '../../../ui/Component.ts';
import { Container } from '../../../ui/Container.ts';
import { Floating } from '../../../ui/floating/Floating.ts';
import { LazyPart } from '../../../ui/LazyPart.ts';
import type { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import type { ListRecord } from '../../../ui/lists/ListData.ts';
import { keepMarked } from '../../../ui/markedWords.ts';
import { Panel } from '../../../ui/panel/Panel.ts';
import { tr } from '../../locale/translate.ts';
import { EditorPlace } from '../application/EditorPlace.ts';
import type { FolderPanel, ItemEditor, ItemPreview, ModuleView } from '../application/ModuleView.ts';
import { listSize, type PreviewPosition } from './columnSizes.ts';
import { ModuleFrame, type ModuleFrameConfig, named, resizable } from './ModuleFrame.ts';
import { narrow, type Screen } from './narrow/narrow.ts';
import { SelectionMessage } from './SelectionMessage.ts';

/** A part itself, or a function that loads its code and makes it on first use. */
export type PartOrMaker<T extends Component> = T | (() => Promise<T>);

export interface ModuleConfig<R extends ListRecord> extends ModuleFrameConfig {
  folderPanel: FolderPanel;
  listPanel: AbstractItemList<R>;
  previewPanel: PartOrMaker<ItemPreview<R>>;
  /** A panel takes the place of list and preview; a dialog opens above them. */
  editorPanel: PartOrMaker<ItemEditor<R>>;
  previewToolbar?: Toolbar;
  previewPanelPosition?: PreviewPosition;
  /** The editor can also open above the preview, with the list still visible. */
  hasInlineEditor?: boolean;
  /** What the bar of a narrow window shows above an editor panel; missing: nothing, the editor has its own buttons. */
  editorScreen?: Screen;
}

/**
 * The screen of a module with folders: their column, and beside it the list with its preview, or the editor. A module
 * derives from it and gives it the parts:
 *
 *     export class Notes extends Module<Note> {
 *       declare readonly editorPanel: LazyPart<NoteEditor>;
 *       constructor() {
 *         super({
 *           moduleId: 'notes', folderPanel: new NotesFolderList(), listPanel: new NotesList(), previewPanel: new NotePreview(),
 *           editorPanel: async () => new (await import('./NoteEditor.ts')).NoteEditor(),
 *         });
 *       }
 *     }
 *
 * `ModuleController` fills and steers the regions.
 */
export class Module<R extends ListRecord = ListRecord> extends ModuleFrame implements ModuleView<R> {
  declare readonly folderPanel: FolderPanel;

  readonly listPanel: AbstractItemList<R>;
  readonly previewPanel: LazyPart<ItemPreview<R>>;
  readonly editorPanel: LazyPart<ItemEditor<R>>;
  readonly previewToolbar: Toolbar | undefined;
  readonly previewPanelPosition: PreviewPosition;

  /** Toolbar, list and preview: the first card of `mainPart`. The editor is the second. */
  readonly mainPanelItems: Panel;
  /** Two cards: `previewEditorPart`, and a message in place of it. */
  readonly previewCt: Container;
  readonly itemsSelectedMsg: Container;
  readonly selectedMsgField = new SelectionMessage();
  readonly selectFirstLink: LinkButton;
  /** Holds the preview once that is there. */
  readonly previewPlace = new Container({ cls: 'previewPlace', layout: 'fit' });
  /** Two cards: nothing, and the editor while it is above the preview. */
  readonly editorPart: Container | undefined;
  /** Holds `editorPart`, if there is one, above `previewPlace`. */
  readonly previewEditorPart: Container;

  readonly #editorScreen: Screen;
  #isNarrow = false;
  /** The item has the place of the list. Kept while the window is wide: a phone that is turned back shows it again. */
  #showsItem = false;

  constructor(config: ModuleConfig<R>) {
    super(config);
    const { moduleId } = config;
    this.listPanel = named(config.listPanel, `${moduleId}ListPanel`);
    this.previewToolbar = config.previewToolbar && named(config.previewToolbar, `${moduleId}PreviewToolbar`);
    this.previewPanelPosition = config.previewPanelPosition ?? 'right';
    if (config.hasInlineEditor) {
      this.editorPart = new Container({
        itemId: `${moduleId}EditorPart`,
        cls: 'emailEditorContainer',
        layout: 'cards',
        items: [new Component()],
      });
    }
    this.previewEditorPart = new Container({
      itemId: `${moduleId}PreviewEditorPart`,
      layout: 'column',
      items: this.editorPart ? [this.editorPart, this.previewPlace] : [this.previewPlace],
    });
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
      items: [this.previewEditorPart, this.itemsSelectedMsg],
    });
    this.mainPanelItems = this.mainPart.add(this.#createPreviewPart());
    this.previewPanel = this.#lazy(config.previewPanel, `${moduleId}PreviewPanel`, this.previewPlace);
    this.editorPanel = this.#lazy(config.editorPanel, `${moduleId}EditorPanel`, this.mainPart);
    this.#editorScreen = config.editorScreen ?? { kind: 'item' };
    this.listen(this.listPanel, 'itemclick', (view, record, item, _index, event) => {
      const isSelecting = event.ctrlKey || event.metaKey || event.shiftKey;
      if (this.#isNarrow && !isSelecting && !view.isForPart(item, event)) this.onItemTap(record);
    });
    for (const name of ['itemclick', 'keyup'] as const) this.listen(this.listPanel, name, () => this.#noteChosen());
    // the neighbour of what others have removed was never opened
    this.listen(this.listPanel, 'selectionchange', (selection) => selection.getMeant().length > 0 || this.showList());
    for (const name of ['activate', 'deactivate'] as const) this.mainPanelItems.on(name, () => this.#arrange());
    narrow.follow(this, (isOn) => this.setNarrow(isOn));
  }

  openEditor(isInline = false): void {
    new EditorPlace(this).open(isInline);
  }

  closeEditor(): void {
    new EditorPlace(this).close();
  }

  get isNarrow(): boolean {
    return this.#isNarrow;
  }

  /** In a narrow window there is room for one thing at a time: the list, or the item that was clicked there. */
  setNarrow(isNarrow: boolean): void {
    // a preview in which the user is typing stays visible
    if (isNarrow && this.previewCt.el.contains(document.activeElement)) this.#showsItem = true;
    this.#isNarrow = isNarrow;
    this.el.classList.toggle('narrow', isNarrow);
    // the preview may be about to be hidden, and an editor above it must not be
    if (isNarrow && new EditorPlace(this).isInline) this.openEditor();
    this.#arrange();
  }

  override showList(): void {
    this.#showsItem = false;
    this.#arrange();
  }

  /** The keys go on in the list, or in what stands in its place. */
  override focus(): void {
    (this.listPanel.hidden ? this.previewCt.el : this.listPanel).focus();
  }

  /** In place of the list, where the window is narrow. */
  showPreview(): void {
    this.#showsItem = this.#isNarrow;
    this.#arrange();
  }

  /** A click on a row of a narrow window. */
  protected onItemTap(_record: R): void {
    this.showPreview();
  }

  /** What the user has chosen in a wide window stays in sight when that gets narrow. */
  #noteChosen(): void {
    if (!this.#isNarrow) this.#showsItem = !this.previewCt.hidden && this.listPanel.getSelection().length === 1;
  }

  #arrange(): void {
    const { listPanel, previewCt } = this;
    const isItemAlone = this.#isNarrow && this.#showsItem;
    // who opens an item in place of the list hasn't marked it there
    if (isItemAlone) listPanel.getSelectionModel().isByUser = false;
    const [shown, other] = isItemAlone ? [previewCt, listPanel] : [listPanel, previewCt];
    const { activeElement } = document;
    const hadFocus = other.el.contains(activeElement);
    other.setVisible(!this.#isNarrow && this.previewPanelPosition !== 'hidden');
    shown.show();
    // no field of the item, which would bring the keyboard on the screen
    if (hadFocus && (other.hidden || activeElement === previewCt.el)) this.focus();
    const isEditing = this.mainPart.active !== this.mainPanelItems;
    narrow.show(this.moduleId, isEditing ? this.#editorScreen : { kind: isItemAlone ? 'item' : 'list' });
  }

  #lazy<T extends Component>(part: PartOrMaker<T>, itemId: string, place: Container): LazyPart<T> {
    const put = (made: T) => (named(made, itemId) instanceof Floating ? this.own(made) : place.add(made));
    if (typeof part !== 'function') return this.own(LazyPart.of(put(part)));
    return this.own(new LazyPart(async () => put(await part()), { mask: place }));
  }

  #createPreviewPart(): Panel {
    const { listPanel, moduleId, previewCt, previewPanelPosition: position, previewToolbar } = this;
    const size = listSize(position);
    const stateId = `${moduleId}ItemList-${position}`; // each position has a size of its own
    if (size) resizable(listPanel, size, stateId, tr('Size of the list', 'common'));
    previewCt.el.tabIndex = -1; // takes the focus of the list that it replaces
    this.listen(previewCt.el, 'focus', ({ relatedTarget }) => {
      if (!listPanel.el.contains(relatedTarget as Node | null)) return;
      // a press beside the text leaves the keys to the list, but only now: words may be marked with it
      const end = () => document.activeElement === previewCt.el && keepMarked(() => listPanel.focus());
      this.listen(window, 'mouseup', end, { once: true });
    });
    // only now the item is sure to be there, whose text the keys scroll
    this.listen(previewCt.el, 'keydown', ({ key, target }) => {
      const text = this.previewPlace.el.querySelector<HTMLElement>('.scrolls, [role="article"]');
      if (target === previewCt.el && key !== 'Tab')
        keepMarked(() => text?.focus({ preventScroll: true, focusVisible: false }));
    });
    return new Panel({
      itemId: `${moduleId}mainPanelItems`,
      cls: `previewPart ${position}`,
      layout: position === 'hidden' ? 'fit' : position === 'bottom' ? 'column' : 'row',
      top: previewToolbar && [previewToolbar],
      items: [listPanel, previewCt],
    });
  }
}
