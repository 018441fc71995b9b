import { CalendarFolders } from '../../common/folders/data/CalendarFolders.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';

let tree: CalendarFolders | undefined;

/** The window's tree of calendars, made at the first request. Its rows follow a microtask later. */
export function getCalendarFolders(): CalendarFolders {
  if (tree?.folders !== getFolders()) tree = new CalendarFolders(getFolders());
  return tree;
}
