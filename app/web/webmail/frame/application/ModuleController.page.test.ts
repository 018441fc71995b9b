/*
 * Runs a small module built on `ModuleController` against list, toolbar and container components
 * mounted in the document, with spies for the preview, the editor and the application. Presses and
 * keys are DOM events, while the store fills a folder at once with three items. The controller
 * defers work by timers, so the time is faked and the helpers run the timers out before a test
 * looks at the result. Before each test the screen and the controller are made anew, in that
 * order, because the module reads the screen while it is constructed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Button } from '../../../ui/buttons/Button.ts';
import { PreviewToolbar } from '../../../ui/buttons/ModuleToolbar.ts';
import { Component } from '../../../ui/Component.ts';
import { Container } from '../../../ui/Container.ts';
import { DisplayField } from '../../../ui/fields/DisplayField.ts';
import { LazyPart } from '../../../ui/LazyPart.ts';
import { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import { type ListDataEvents, MemoryList } from '../../../ui/lists/ListData.ts';
import { RowView } from '../../../ui/lists/RowView.ts';
import { SelectionModel } from '../../../ui/lists/SelectionModel.ts';
import { ModuleController, type ModuleItem } from './ModuleController.ts';
import type { ApplicationServices } from './ModuleDefinition.ts';
import type { FolderRow, ModuleFolder, ModuleView, QuickSearchEvents } from './ModuleView.ts';
import { msg } from './Msg.ts';

const item = (id: string): ModuleItem => ({ id, folderId: 'f1', value: () => undefined });
const folder = (id: string, isNewFolder = false): FolderRow & { folder: { isNewFolder?: boolean } } => ({
  id,
  name: `Folder ${id}`,
  folder: { id, isNewFolder, isWriteableFolder: () => true },
});

class Preview extends Component {
  setData = vi.fn();
}

class Editor extends Component {
  readonly form = this;
  /**
   * Set by the tests to stand for unsaved work; it decides whether the controller may leave the
   * editor without asking.
   */
  changed = false;
  setData = vi.fn();
  isChanged = () => this.changed;
  reset = vi.fn(() => {
    this.changed = false;
  });
}

class Items extends MemoryList<ModuleItem> {
  /**
   * Declared for its type alone: a real field here would overwrite the events that the base class
   * has set up.
   */
  declare readonly events: ListDataEvents<ModuleItem> & QuickSearchEvents;
  readonly opened: string[] = [];
  readonly reload = vi.fn();
  /**
   * Folder "f1" gets the items "f1a", "f1b" and "f1c". Loading it again makes new objects with the
   * same ids, so whoever keeps a selection across loads can't rely on the old objects.
   */
  setFolder({ id }: ModuleFolder): void {
    this.opened.push(id);
    this.loadRecords(['a', 'b', 'c'].map((name) => item(`${id}${name}`)));
  }
}

/** The regions of a module, as its layout makes them. */
class Screen extends Container implements ModuleView<ModuleItem> {
  readonly store = new Items();
  readonly folders = new MemoryList<FolderRow>();
  readonly folderPanel = new AbstractItemList<FolderRow>({
    view: new RowView({ store: this.folders, selection: new SelectionModel(), row: ({ name }) => name }),
  });
  readonly listPanel = new AbstractItemList({ view: new RowView({ store: this.store, row: ({ id }) => id }) });
  readonly previewToolbar = new PreviewToolbar({ items: [new Button({ itemId: 'btnNewItem', text: 'New' })] });
  readonly previewEditorPart = new Preview();
  readonly editor = new Editor();
  readonly previewPanel = LazyPart.of(this.previewEditorPart);
  readonly editorPanel = LazyPart.of(this.editor);
  readonly folderPanelCt = new Container({ items: [this.folderPanel] });
  readonly selectedMsgField = new DisplayField();
  readonly itemsSelectedMsg = new Container({ items: [this.selectedMsgField] });
  readonly previewCt = new Container({ layout: 'cards', items: [this.previewEditorPart, this.itemsSelectedMsg] });
  /**
   * The editor is a card beside the list, so opening it hides the list; the search test depends on
   * that.
   */
  readonly mainPart = new Container({
    layout: 'cards',
    items: [new Container({ items: [this.previewToolbar, this.listPanel, this.previewCt] }), this.editor],
  });
  constructor() {
    super({ itemId: 'notes' });
    this.add(this.folderPanelCt);
    this.add(this.mainPart);
  }

  showList(): void {}
  showPreview(): void {}
}

class Notes extends ModuleController<ModuleItem> {
  /**
   * The same array as the store's, so it also shows loads that the controller asked for later.
   */
  readonly opened = screen.store.opened;
  readonly removed: string[] = [];
  readonly saved = vi.fn();
  /**
   * The base constructor calls this before the fields of this class exist, so `this` is used only
   * inside the command, when it runs.
   */
  protected override createCommands() {
    return { btnNewItem: () => this.newItem() };
  }
  protected override getCtxMenuItems(): readonly string[] {
    return ['btnNewItem'];
  }
  override removeItems(items: readonly ModuleItem[]): void {
    this.removed.push(...items.map(({ id }) => id));
  }
  /**
   * Saves nothing and leaves the editor open, as if the server hadn't answered yet.
   */
  override saveItem(...args: unknown[]): void {
    this.saved(...args);
  }
}

let screen: Screen;
let notes: Notes;
const application = { folders: { isFolderWriteableById: () => true }, setSearchTarget: vi.fn(), searchFocus: vi.fn() };

beforeEach(() => {
  // Before the launch, which starts the first selection timer.
  vi.useFakeTimers();
  vi.clearAllMocks();
  screen = new Screen().mount(document.body);
  screen.folders.loadRecords([folder('f1'), folder('f2')]);
  notes = new Notes({ store: screen.store });
  // The launch binds its listeners to the viewport, so it must be set by then.
  notes.viewport = screen;
  // An inactive module doesn't pass the folder's name to the quick search.
  notes.isActive = true;
  notes.onLaunch(application as unknown as ApplicationServices);
  vi.runAllTimers();
});
afterEach(() => {
  // A question left open by a test must go, and its timers must run, while the time is still
  // faked.
  msg().hide();
  vi.runAllTimers();
  notes.destroy();
  screen.destroy();
  vi.useRealTimers();
});

const press = (list: RowView<ModuleItem> | RowView<FolderRow>, at: number, type = 'mousedown', init = {}) => {
  const row = list.getNodes()[at];
  row.dispatchEvent(new MouseEvent(type, { bubbles: true, ...init }));
  // A press ends with the button going up; a context menu event needs no such end.
  if (type === 'mousedown') row.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
  vi.runAllTimers();
};
const openFolder = (at: number) => press(screen.folderPanel.getView(), at);
/**
 * Selects through the model, without mouse or key, so the controller doesn't take it for the user
 * turning to the list. Running the timers passes the 50 ms for which the preview waits.
 */
const select = (...at: number[]) => {
  screen.listPanel.getSelectionModel().select(at.map((n) => screen.store.getAt(n) as ModuleItem));
  vi.runAllTimers();
};
const selected = () => screen.listPanel.getSelection().map(({ id }) => id);
const answer = (id: string) => {
  const button = [...msg().footer.items].find((one) => one.itemId === id);
  (button as Button).click();
  vi.runAllTimers();
};

test('the preview shows one item, or how many are selected', () => {
  openFolder(0);
  expect([screen.previewCt.active, screen.selectedMsgField.getValue()]).toEqual([
    screen.itemsSelectedMsg,
    'No items selected',
  ]);
  select(0, 1, 2);
  expect(screen.selectedMsgField.getValue()).toBe('3 items selected');
  // The preview has one call in the end: neither the empty selection nor the three items reached
  // it.
  select(1);
  expect([screen.previewCt.active, screen.previewEditorPart.setData.mock.calls]).toEqual([
    screen.previewEditorPart,
    [[expect.objectContaining({ id: 'f1b' })]],
  ]);
});

test('a folder keeps its selection while others are open, and a click on the open one loads it again', () => {
  openFolder(0);
  select(0, 2);
  openFolder(1);
  expect(selected()).toEqual([]);
  openFolder(0);
  expect(selected()).toEqual(['f1a', 'f1c']);
  openFolder(0);
  // The right button doesn't load the open folder again, so "f1" ends the list twice and not three
  // times.
  press(screen.folderPanel.getView(), 0, 'mousedown', { button: 2 });
  expect(notes.opened).toEqual(['f1', 'f2', 'f1', 'f1']);
  expect(application.setSearchTarget).toHaveBeenLastCalledWith('Folder f1');
});

// The columns are the button, the folders loaded so far, the open folder and whether the editor is
// still open. "Yes" leaves all as it was because `saveItem` is a spy; the folder waits until the
// editor closes.
test.each([
  ['cancel', ['f1'], 'f1', true],
  ['no', ['f1', 'f2'], 'f2', false],
  ['yes', ['f1'], 'f1', true],
])('another folder waits for unsaved work: "%s"', (button, opened, open, isEditing) => {
  openFolder(0);
  notes.editItem(item('f1a'));
  screen.editor.changed = true;
  openFolder(1);
  // The selection was refused before it happened, so nothing has loaded yet.
  expect([notes.opened, notes.isEditPanelActive()]).toEqual([['f1'], true]);
  answer(button);
  expect([notes.opened, notes.openedFolder?.id, notes.isEditPanelActive()]).toEqual([opened, open, isEditing]);
  expect(notes.saved.mock.calls).toEqual(button === 'yes' ? [[undefined, true]] : []);

  // the folder refused before is forgotten after "Cancel", and opened once the work is saved
  screen.editor.changed = false;
  // Stands for the editor closing after a save. Closing selects the wanted folder if it isn't the
  // selected one: that is still "f2" after "Yes", but "Cancel" has put "f1" back in its place.
  notes.switchToPreview();
  vi.runAllTimers();
  expect(notes.openedFolder?.id).toBe(button === 'cancel' ? 'f1' : 'f2');
});

test('a search shows its list in place of an editor, after the question about unsaved work', () => {
  const search = document.body.appendChild(document.createElement('input'));
  const run = () => {
    // Closing the editor moves the focus to the viewport, so the controller has to note the search
    // box first and give the focus back.
    search.focus();
    screen.store.fire('quicksearchcompleted', screen.store);
  };
  openFolder(0);
  notes.editItem(item('f1a'));
  screen.editor.changed = true;
  run();
  expect(notes.isEditPanelActive()).toBe(true);
  // The question comes up because the editor has changes; "Cancel" keeps it open although the
  // search is over.
  answer('cancel');
  expect(notes.isEditPanelActive()).toBe(true);
  screen.editor.changed = false;
  run();
  expect([notes.isEditPanelActive(), document.activeElement]).toEqual([false, search]);
  search.remove();
});

test('a list that failed to load tries again when the user comes back to the module', () => {
  notes.activate();
  screen.store.loadRecords([]);
  // The last argument says that the load failed. The failure alone must not cause a reload; coming
  // back does.
  screen.store.fire('load', screen.store, [], false);
  expect(screen.store.reload).not.toHaveBeenCalled();
  notes.activate();
  expect(screen.store.reload).toHaveBeenCalledOnce();
});

test('a folder that the server does not know yet opens when it does, unless the user has gone on', () => {
  const added = folder('f3', true);
  screen.folders.add(added);
  screen.folderPanel.getView().update();
  const folders = screen.folderPanel.getSelectionModel();
  folders.select(added);
  // The controller looks every 100 ms whether the folder is still new and starts its timer again,
  // so running all timers here would not end.
  vi.advanceTimersByTime(1000);
  expect(notes.opened).toEqual([]);
  added.folder.isNewFolder = false;
  vi.advanceTimersByTime(100);
  expect(notes.opened).toEqual(['f3']);

  const refused = folder('f4', true);
  screen.folders.add(refused);
  folders.select(refused);
  // The row is no longer the selected one, which is what stops the asking.
  screen.folders.remove(refused);
  vi.runAllTimers(); // would never end if it went on asking
  expect(notes.opened).toEqual(['f3']);
});

// The last column is the effect, empty where a modifier key makes the press something other than a
// command of the list.
test.each<[string, KeyboardEventInit & { keyCode?: number }, string]>([
  ['Enter', {}, 'edit'],
  ['r', { keyCode: 82 }, 'search'],
  ['r', { keyCode: 82, metaKey: true }, ''],
  ['d', { keyCode: 68, altKey: true }, ''],
  ['Delete', { keyCode: 46 }, 'remove'],
  ['Delete', { keyCode: 46, ctrlKey: true }, ''],
  ['ArrowLeft', {}, 'search'],
])('%s with %j in the list: %s', (key, init, effect) => {
  // The first folder opens by itself as far as the controller is concerned, so it doesn't hold
  // Delete back; a second one would.
  openFolder(0);
  select(1);
  const send = (type: string) =>
    screen.listPanel
      .getView()
      .el.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true, cancelable: true, ...init }));
  const seen = () =>
    [
      notes.isEditPanelActive() && 'edit',
      application.searchFocus.mock.calls.length > 0 && 'search',
      notes.removed.length > 0 && 'remove',
    ].filter(Boolean);
  send('keyup'); // it went down in a menu that has closed
  expect(seen()).toEqual([]);
  send('keydown');
  // Removal waits for the key to go up, while the other effects may come on either event.
  if (effect === 'remove') expect(seen()).toEqual([]);
  send('keyup');
  expect(seen()).toEqual(effect ? [effect] : []);
});

test('after a press on a folder, Delete waits until the user has turned to the list', () => {
  const { el } = screen.listPanel.getView();
  const send = (key: string, keyCode: number) => {
    for (const type of ['keydown', 'keyup']) el.dispatchEvent(new KeyboardEvent(type, { key, keyCode, bubbles: true }));
  };
  openFolder(0);
  // The second folder makes Delete wait.
  openFolder(1);
  select(0); // as the list does
  // Shift and Delete don't count as turning to the list, so even a second Delete removes nothing.
  send('Shift', 16);
  send('Delete', 46);
  send('Delete', 46);
  expect(notes.removed).toEqual([]);
  // An arrow key does count. It also moves the selection from "f2a" to "f2b", which is then
  // removed; the spy leaves the list as it is.
  send('ArrowDown', 40);
  send('Delete', 46);
  // Loading the open folder again holds Delete once more, until the press on the third row
  // releases it for "f2c".
  openFolder(1);
  press(screen.listPanel.getView(), 2);
  send('Delete', 46);
  expect(notes.removed).toEqual(['f2b', 'f2c']);
});

test('a button is one command, wherever in the module it stands', () => {
  const command = vi.spyOn(notes, 'onItemClick');
  // The toolbar lies several containers below the viewport, so a click handled at more than one
  // level would be counted more than once.
  (screen.previewToolbar.buttons.btnNewItem as Button).click();
  expect([command.mock.calls.length, notes.isEditPanelActive()]).toEqual([1, true]);
});

// Rows 0 and 1 are selected. A menu on row 2 concerns that row alone, but a menu on row 1 concerns
// both, since the row is part of the selection.
test.each([
  ['row', 2, [2]],
  ['selection', 1, [0, 1]],
])('a menu that is open while the list is loaded anew concerns the new records of its %s', async (_, at, places) => {
  openFolder(0);
  select(0, 1);
  press(screen.listPanel.getView(), at, 'contextmenu');
  // The menu is imported on first use, so it appears only after some promises have settled.
  await vi.waitFor(() => expect(document.querySelector('[role="menu"]')).not.toBeNull());
  // Goes straight to the store, as a reload from elsewhere would, and replaces the records under
  // the open menu.
  screen.store.setFolder(folder('f1').folder);
  expect(notes.getItemListSelection().map((one) => screen.store.indexOf(one))).toEqual(places);
});
