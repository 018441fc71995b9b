import type { GlobalFolderStore } from '../../common/folders/data/GlobalFolderStore.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { CalendarFolders } from '../folders/CalendarFolders.ts';
import { CalendarNode } from '../folders/CalendarNode.ts';

const trees = new WeakMap<GlobalFolderStore, CalendarFolders>();

/** The window's tree of calendars, made at the first request. Its nodes are there when it raises `load`. */
export function getCalendarFolders(): CalendarFolders {
  const folders = getFolders();
  let tree = trees.get(folders);
  if (!tree) trees.set(folders, (tree = new CalendarFolders(folders)));
  return tree;
}

export function findCalendar(id: string | undefined): CalendarNode | undefined {
  const node = id === undefined ? undefined : getCalendarFolders().getNodeById(id);
  return node instanceof CalendarNode ? node : undefined;
}
