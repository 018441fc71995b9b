import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { tr } from '../../locale/translate.ts';
import { SortByFieldMenu, SortItem } from './SortByFieldMenu.ts';

/** The orders of the list of notes. */
export function createNotesSortMenu(): SortByFieldMenu {
  return new SortByFieldMenu({
    items: [
      new SortItem({
        text: tr('Created', 'notes', { t_comment: 'sort by the date of creation' }),
        value: 'createDate',
      }),
      new SortItem({
        text: tr('Modified', 'notes', { t_comment: 'sort by the date of the last change' }),
        value: 'modifyDate',
      }),
      new SortItem({ text: tr('Content', 'notes', { t_comment: 'sort by the text' }), value: 'text' }),
    ],
  });
}

/** The orders of the list of contacts: names from A on, newest contacts first. */
export function createContactsSortMenu(): SortByFieldMenu {
  return new SortByFieldMenu({
    items: [
      new SortItem({ text: tr('Name', 'contacts'), value: 'surName', direction: 'Asc', defaultDirection: 'Asc' }),
      new SortItem({
        text: tr('Date added', 'contacts'),
        value: 'createDate',
        direction: 'Desc',
        defaultDirection: 'Desc',
      }),
    ],
  });
}

/** The kinds of tasks that the newer look's list can show. The list marks the present one and listens to the clicks. */
export function createTaskKinds(): MenuItem[] {
  return [
    new MenuItem({ itemId: 'currentTasks', cls: 'currentItem', text: tr('Current Tasks', 'tasks') }),
    new MenuItem({ itemId: 'completedTasks', cls: 'completedItem', text: tr('Completed Tasks', 'tasks') }),
  ];
}
