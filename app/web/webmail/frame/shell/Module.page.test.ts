/*
 * Runs `Module` in a real browser page and measures what its layout does: column widths, dragged
 * edges, the places of the editor, the focus, and the change between wide and narrow windows. Each
 * test calls `start`, which sets the viewport and the look before it builds and mounts a module,
 * and then works on the regions of that module. The module and the map of view state are shared by
 * the helpers, so a test that starts several modules has to destroy the earlier ones itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../styles/client.css';
import { Button } from '../../../ui/buttons/Button.ts';
import { PreviewToolbar } from '../../../ui/buttons/ModuleToolbar.ts';
import { Toolbar } from '../../../ui/buttons/Toolbar.ts';
import { Component } from '../../../ui/Component.ts';
import { setEnvironment } from '../../../ui/environment.ts';
import { TextField } from '../../../ui/fields/TextField.ts';
import { EditorDialog } from '../../../ui/floating/EditorDialog.ts';
import { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import { type ListRecord, MemoryList } from '../../../ui/lists/ListData.ts';
import { RowView } from '../../../ui/lists/RowView.ts';
import { EditorPanel } from '../../../ui/panel/EditorPanel.ts';
import type { FolderRow } from '../application/ModuleView.ts';
import type { Look } from '../start/constants.ts';
import { Module, type ModuleConfig } from './Module.ts';
import { PreviewPanel } from './PreviewPanel.ts';

/**
 * Serves as the view state of every module started here, so a size dragged in one module is found
 * by the next within the same test.
 */
const kept = new Map<string, unknown>();
/**
 * The module started last, the only one that `afterEach` destroys.
 */
let module: Module;

async function start(look: Look, config: Partial<ModuleConfig<ListRecord>> = {}, width = 1280): Promise<Module> {
  await page.viewport(width, 800);
  // The look is set twice, on the root element and in the environment, and both come before the
  // constructor, which may already depend on them.
  document.documentElement.dataset.look = look;
  setEnvironment({ look, viewState: kept });
  module = new Module({
    moduleId: 'notes',
    folderPanel: new AbstractItemList({ view: new RowView<FolderRow>() }),
    listPanel: new AbstractItemList({ view: new RowView() }),
    previewToolbar: new Toolbar(),
    previewPanel: new PreviewPanel(),
    editorPanel: new EditorPanel({ toolbar: new Toolbar(), form: new Component() }),
    ...config,
  });
  module.el.style.height = '700px';
  return module.mount(document.body);
}

/** Drags the edge of a region by so many pixels. */
function drag(region: Component, x: number, y = 0): void {
  // Only a direct child counts, so the edge of a region nested deeper is not dragged by mistake.
  const edge = region.el.querySelector(':scope > .resizableEdge') ?? region.el;
  const pointer = (type: string, clientX: number, clientY: number) =>
    edge.dispatchEvent(new PointerEvent(type, { clientX, clientY, pointerId: 1, bubbles: true }));
  // The press is at 0,0, so the coordinates of the move are the distance itself.
  pointer('pointerdown', 0, 0);
  pointer('pointermove', x, y);
  pointer('pointerup', x, y);
}

beforeEach(() => kept.clear());
afterEach(() => {
  module.destroy();
  delete document.documentElement.dataset.look;
});

test.each<[Look, number, number]>([
  ['older', 230, 352],
  ['newer', 250, 400],
])('%s: the columns keep within their limits', async (look, folders, list) => {
  const { folderPanelCt, listPanel } = await start(look);
  expect([folderPanelCt.el.offsetWidth, listPanel.el.offsetWidth]).toEqual([folders, list]);
  // The starting widths are also the smallest: dragging by -100 changes nothing. To the right the
  // folders stop at 500, though 230 + 900 would be 1130.
  drag(folderPanelCt, -100);
  drag(listPanel, -100);
  expect([folderPanelCt.el.offsetWidth, listPanel.el.offsetWidth]).toEqual([folders, list]);
  drag(folderPanelCt, 900);
  expect(folderPanelCt.el.offsetWidth).toBe(500);
});

test('in the older look the button that hides the folders stays where it was pressed', async () => {
  const previewToolbar = new PreviewToolbar({ items: [new Button({ text: 'Delete' })] });
  const { folderPanelCt } = await start('older', { previewToolbar });
  const place = () => previewToolbar.collapseButton?.el.getBoundingClientRect().left;
  const before = place();
  folderPanelCt.hide();
  expect(place()).toBe(before);
});

// In the newer look the columns start at 250 and 400, so the drags give 290 and 460. The second
// module puts the preview at the bottom, where the list has a height instead: 30 more makes 350.
// The third is back at the right and finds 460 again, because the position is part of the key.
test('sizes are found again, and each place of the preview has its own', async () => {
  const first = await start('newer');
  drag(first.folderPanelCt, 40);
  drag(first.listPanel, 60);
  first.destroy();
  const second = await start('newer', { previewPanelPosition: 'bottom' });
  expect(second.folderPanelCt.el.offsetWidth).toBe(290);
  drag(second.listPanel, 0, 30);
  expect(second.listPanel.el.offsetHeight).toBe(350);
  second.destroy();
  expect((await start('newer')).listPanel.el.offsetWidth).toBe(460);
  expect([...kept.keys()]).toEqual(['notesFolderPanel', 'notesItemList-right', 'notesItemList-bottom']);
});

test.each([1280, 900])(
  'a list drawn too wide leaves the preview and its own edge in sight, at %i px',
  async (width) => {
    const { listPanel, previewCt } = await start('newer', {}, width);
    drag(listPanel, 2000);
    expect(previewCt.el.offsetWidth).toBeGreaterThanOrEqual(300);
    // At 1280 the list has to end before 981, at 900 before 601, which leaves at least about 300
    // pixels for the preview.
    expect(listPanel.el.getBoundingClientRect().right).toBeLessThan(width - 299);
  },
);

test('without a preview the list takes the whole part, and has no edge', async () => {
  const { listPanel, mainPart, previewCt } = await start('older', { previewPanelPosition: 'hidden' });
  expect(listPanel.el.offsetWidth).toBe(mainPart.el.clientWidth);
  expect(listPanel.el.querySelector('.resizableEdge')).toBeNull();
  expect(previewCt.hidden).toBe(true);
});

test('the editor takes the place of list and preview; a dialog opens above them', async () => {
  const editorPanel = new EditorPanel({ toolbar: new Toolbar(), form: new Component() });
  // Given as a function, the editor is made on first use, so opening it has to be waited for;
  // closing it takes effect at once.
  const { listPanel } = await start('older', { editorPanel: async () => editorPanel });
  expect([editorPanel.live, listPanel.live]).toEqual([false, true]);
  module.openEditor();
  await vi.waitFor(() => expect([editorPanel.live, listPanel.live]).toEqual([true, false]));
  module.closeEditor();
  expect([editorPanel.live, listPanel.live]).toEqual([false, true]);
  module.destroy();
  const dialog = new EditorDialog({ form: new Component() });
  await start('newer', { editorPanel: dialog });
  dialog.show();
  expect([dialog.live, module.listPanel.live]).toEqual([true, true]);
  module.destroy();
  // A dialog isn't added to a region but is owned by the module, and so goes with it. `afterEach`
  // destroys this module a second time.
  expect(dialog.destroyed).toBe(true);
});

test('an editor above the preview moves to the whole part and back', async () => {
  const editorPanel = new EditorPanel({ toolbar: new Toolbar(), form: new Component() });
  const previewPanel = new PreviewPanel();
  const { listPanel, previewCt } = await start('newer', { editorPanel, previewPanel, hasInlineEditor: true });
  expect(previewPanel.el.offsetHeight).toBe(previewCt.el.offsetHeight);
  // `true` asks for the place above the preview, which gives up part of its height but stays
  // readable; without it the same editor moves to the card that replaces list and preview.
  module.openEditor(true);
  expect(editorPanel.el.getBoundingClientRect().bottom).toBeLessThanOrEqual(
    previewPanel.el.getBoundingClientRect().top,
  );
  expect(previewPanel.el.offsetHeight).toBeGreaterThan(150);
  module.openEditor();
  expect([editorPanel.live, listPanel.live]).toEqual([true, false]);
  module.openEditor(true);
  expect([editorPanel.live, listPanel.live]).toEqual([true, true]);
  module.closeEditor();
  expect([editorPanel.live, previewPanel.el.offsetHeight]).toEqual([false, previewCt.el.offsetHeight]);
});

test('a press beside the text leaves the keys to the list; what takes its place has them, but no field in it', async () => {
  const previewPanel = new PreviewPanel();
  previewPanel.add(new TextField({ value: '' }));
  const { listPanel, previewCt } = await start('newer', { previewPanel });
  listPanel.focus();
  const list = document.activeElement;
  // The press first focuses the preview's container, and the release of the mouse gives the focus
  // back to the list.
  await userEvent.click(previewCt.el, { position: { x: 200, y: 300 } });
  expect([list?.className, document.activeElement === list]).toEqual([expect.stringContaining('rowView'), true]);
  // Now the list is hidden while it has the focus, so the container takes over. The text field in
  // the preview is passed over, as it would bring up a screen keyboard.
  module.setNarrow(true);
  module.showPreview();
  expect(document.activeElement?.className).toBe(previewCt.el.className);
  // Without a tabindex the content couldn't take the focus that the first key press hands on to
  // it.
  previewPanel.contentEl.tabIndex = 0;
  await userEvent.keyboard('{PageDown}');
  expect(document.activeElement === previewPanel.contentEl).toBe(true);
});

test('of what a wide window shows, a narrow one shows the item that the user has chosen, else the list', async () => {
  const store = new MemoryList<ListRecord>();
  store.loadRecords([{ id: 'a' }, { id: 'b' }]);
  const listPanel = new AbstractItemList({ view: new RowView({ store, row: ({ id }) => id }) });
  const { previewCt } = await start('newer', { listPanel });
  // Goes narrow and back, and returns what was visible in between. Being wide again doesn't forget
  // whether the item or the list had the place.
  const turn = () => {
    module.setNarrow(true);
    const shown = [listPanel, previewCt].filter(({ hidden }) => !hidden);
    module.setNarrow(false);
    return shown;
  };
  // Selected by code, without a click or key, so it doesn't count as the user's choice.
  listPanel.getSelectionModel().select(0);
  expect(turn()).toEqual([listPanel]);
  await userEvent.click(listPanel.getView().getNodes()[1]);
  expect(turn()).toEqual([previewCt]);
  module.showList();
  expect(turn()).toEqual([listPanel]);

  // opened there is not marked
  module.setNarrow(true);
  // In a narrow window a plain click opens the item and takes away its mark as chosen by the user.
  // The Ctrl+click afterwards therefore starts a new selection with the first row alone, instead
  // of adding it to the second.
  await userEvent.click(listPanel.getView().getNodes()[1]);
  module.showList();
  await userEvent.click(listPanel.getView().getNodes()[0], { modifiers: ['Control'] });
  expect(listPanel.getSelection()).toEqual([store.getAt(0)]);
});
