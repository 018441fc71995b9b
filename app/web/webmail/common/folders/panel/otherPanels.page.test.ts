/*
 * Checks two things on the simulated server of `TestPanel`: how the menu of a calendar list shows
 * and changes a colour, and which dropped items are announced as moved or copied. Two small
 * subclasses supply the list and the drop zone, and each test has its own screen, started before
 * it and ended after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { RowDrag } from '../../../../ui/drag/rowDrags.ts';
import * as api from '../../../api/api.ts';
import { CalendarFolderContextMenu } from '../../../calendar/folders/CalendarFolderContextMenu.ts';
import { CalendarFolders } from '../../../calendar/folders/CalendarFolders.ts';
import { ColorProvider } from '../../../frame/utils/ColorProvider.ts';
import { mails, OWN, TestPanel } from '../../../mail/folders/testPanel.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import { folder } from '../data/fakeFolders.ts';
import { AbstractFolderViewDrop, type MovedItem } from './AbstractFolderViewDrop.ts';
import { FlatFolderTree } from './FlatFolderTree.ts';

class Calendars extends FlatFolderTree {
  override readonly folderType = 'FCalendar';
  protected override readonly newFolderName = 'New calendar';
  protected override createContextMenu() {
    return new CalendarFolderContextMenu({ folderPanel: this, colorProvider: new ColorProvider() });
  }
}

/**
 * Takes mail folders as targets though its requests go to Tasks, so the folders of the test panel
 * will do. `drop` accepts a drag with just the fields that a test needs.
 */
class TaskDrop extends AbstractFolderViewDrop {
  protected t_getFolderType = () => 'FMail' as const;
  protected t_createCopyRequest = (ids: string[], target: string) => api.Tasks.copy({ ids, folder: target });
  protected t_createMoveRequest = (tasks: MovedItem[]) => api.Tasks.set({ tasks });
  drop = (drag: Partial<RowDrag>, target: FolderNode) => this.handleNodeDrop(drag as RowDrag, target);
}

let screen: TestPanel;
beforeEach(async () => {
  screen = await TestPanel.start();
});
afterEach(() => screen.end());

test('a calendar of any colour shows its colour, and gets another one', async () => {
  const type = 'FCalendar';
  screen.own = [...OWN(), folder('Site', 1, { type, color: '#123ABC' })];
  await screen.folders.reload();
  const calendars = new Calendars({ store: new CalendarFolders(screen.folders) }).mount(document.body);
  await screen.pass(0);
  const menu = calendars.getContextMenu() as CalendarFolderContextMenu;
  const chosen = vi.fn();
  menu.on('changecolor', chosen);
  const site = calendars.store.getNodeById('Site');
  if (!site) throw new Error('There is no calendar.');
  menu.showAtModel([100, 100], site);
  const swatches = [...menu.el.querySelectorAll<HTMLElement>('[data-color]')];
  // The calendar's own colour comes last among the swatches and is the checked one, kept there
  // without its number sign.
  expect(menu.el.querySelector('[aria-checked="true"]')).toBe(swatches.at(-1));
  expect(swatches.at(-1)?.dataset.color).toBe('123ABC');
  swatches[0].click();
  // The event brings the sign back: a click reports '#' and the swatch's colour once, and closes
  // the menu.
  expect([chosen.mock.calls, menu.isOpen]).toEqual([[[`#${swatches[0].dataset.color}`]], false]);
  calendars.destroy();
});

test('only items that the server has taken are announced', async () => {
  const moved = vi.spyOn(api.changeDistributor, 'fireChangeItemsMoved');
  const copied = vi.spyOn(api.changeDistributor, 'fireChangeItemsCopied');
  const zone = new TaskDrop(screen.panel, 'TaskListDragGroup');
  // The index counts from 0, so this refuses the second of the three tasks, m1.
  const error = { code: 1, message: 'No.', inputIndex: 1 };
  screen.server.on('Tasks.set', () => ({ errors: [error], result: [] }));
  await zone.drop({ copy: false, records: mails('Apples', 'Apples', 'Apples') }, screen.node('Pears'));
  expect(screen.sent.at(-1)).toEqual([
    'Tasks.set',
    { tasks: ['m0', 'm1', 'm2'].map((id) => ({ id, folderId: 'Pears' })) },
  ]);
  // All three were sent, but only the two that went through are announced.
  expect(moved.mock.calls).toEqual([[['m0', 'm2'], 'Pears']]);
  // Not awaited yet: the call must be pending before it can be made to fail.
  const copying = zone.drop({ copy: true, records: mails('Apples') }, screen.node('Pears'));
  await screen.pass(0);
  screen.server.last.fail(1234);
  await copying;
  expect(copied).not.toHaveBeenCalled();
});
