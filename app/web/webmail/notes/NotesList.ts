/*
 * Lays out the list of notes and, below it, a toolbar with the sort button. The view takes its
 * records from the store passed in and draws each through noteRow, while a drag zone lets rows be
 * dragged to the folders. The sort button only offers the orders; NotesController listens to it
 * and has the store load.
 */
import { Filler } from '../../ui/buttons/Separator.ts';
import { Toolbar } from '../../ui/buttons/Toolbar.ts';
import { ListDragZone } from '../../ui/drag/rowDrags.ts';
import { environment } from '../../ui/environment.ts';
import { AbstractItemList } from '../../ui/lists/AbstractItemList.ts';
import { RowView } from '../../ui/lists/RowView.ts';
import { html } from '../../ui/render.ts';
import { ItemSelection } from '../common/items/ItemSelection.ts';
import { SortByField } from '../common/sorting/SortByField.ts';
import { SortByFieldMenu, SortItem } from '../common/sorting/SortByFieldMenu.ts';
import { formatDate } from '../locale/formatDate.ts';
import { tr } from '../locale/translate.ts';
import type { NoteModel } from './NoteModel.ts';
import './NotesList.css';
import type { NotesStore } from './NotesStore.ts';
import { colorStyle } from './noteColors.ts';
import { dragText, firstLines } from './noteTexts.ts';

/**
 * The folder list in Notes.ts uses the same group. Both have to name it alike for notes to be
 * dropped on folders.
 */
export const NOTE_DRAG_GROUP = 'NoteFolderViewDragGroup';

/** The notes of the open folder, with the choice of their order below. */
export class NotesList extends AbstractItemList<NoteModel> {
  static override readonly alias: string = 'noteslist';
  static override readonly cls: string = 'itemList notesList';

  /**
   * Public because the controller shows a folder's saved order on it. The initialiser runs once
   * super() has returned, so the toolbar below can already use it.
   */
  readonly sortByField = new SortByField({
    itemId: 'sortByField',
    iconCls: 'sort',
    menu: createNotesSortMenu(),
    sortByText: tr('Sort by:', 'common'),
  });

  constructor(store: NotesStore) {
    // Built as a local first: super() needs the view, and `this` can't be used before that call.
    const view = new RowView<NoteModel>({
      itemId: 'noteListView',
      store,
      label: tr('Notes', 'common'),
      emptyText: tr('No notes', 'notes'),
      deferEmptyText: true,
      selection: new ItemSelection(),
      isVirtual: true,
      row: noteRow,
    });
    super({ view });
    this.add(new Toolbar({ itemId: 'notesBottomToolbar', items: [new Filler(), this.sortByField] }));
    new ListDragZone(view, {
      group: NOTE_DRAG_GROUP,
      // The label of a single note comes from its first line that isn't blank; several notes are
      // only counted, so three give '3 notes'.
      getDragText: ({ records }) => dragText(records.map((note) => note.getText())),
    });
  }
}

/** All rows are equally high, so that a long list is laid out without a look at its texts. */
function noteRow(note: NoteModel) {
  // Blank lines are skipped: in the newer look 'a\n\nb' gives 'a' as the first line and 'b' as the
  // only other one. The older look asks for one line, so `others` stays empty there.
  const [first, ...others] = firstLines(note.getText(), environment.look === 'older' ? 1 : 3);
  return html`<div class="noteRow">
    <span class="colorBar" style=${colorStyle(note.get('color'))}></span>
    <span class="firstLine" dir="auto">${first}</span>
    <span class="date">${formatDate(note.get('createDate'), 'niceDateOrTime')}</span>
    ${others.map((line) => html`<span class="line" dir="auto">${line}</span>`)}
  </div>`;
}

/** The orders of the list of notes. */
function createNotesSortMenu(): SortByFieldMenu {
  // Each value is a field name of NoteModel that the store sends to the server as columnName, so
  // renaming one here alone would break the sorting.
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

declare global {
  interface ComponentAliases {
    noteslist: NotesList;
  }
}
