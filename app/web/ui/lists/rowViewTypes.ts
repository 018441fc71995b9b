import type { ComponentConfig, ComponentEvents } from '../Component.ts';
import type { Markup } from '../render.ts';
import type { Question } from '../Source.ts';
import type { ClickTable } from './clickTable.ts';
import type { ListData, ListRecord } from './ListData.ts';
import type { RowView } from './RowView.ts';
import type { SelectionModel } from './SelectionModel.ts';
import type { SelectionEvents } from './selectionTypes.ts';

type RowArgs<R extends ListRecord> = [view: RowView<R>, record: R, item: HTMLElement, index: number, event: MouseEvent];

/** What happens in a list. The events of its selection are raised here too, with the arguments that those have. */
export interface RowViewEvents<R extends ListRecord = ListRecord>
  extends ComponentEvents,
    Omit<SelectionEvents<R>, 'destroy'> {
  /** The first rows have been drawn. */
  viewready: [view: RowView<R>];
  /** All rows were drawn anew. */
  refresh: [view: RowView<R>];
  /** A load takes so long that its mask has appeared. */
  slowload: [view: RowView<R>];
  /** The load mask, seen or not, has gone: the load was answered, failed, or was given up. */
  loadend: [view: RowView<R>];
  /** Refused: the press neither selects nor drags. */
  beforeitemmousedown: Question<RowArgs<R>>;
  itemmousedown: RowArgs<R>;
  itemmouseup: RowArgs<R>;
  itemmouseenter: RowArgs<R>;
  beforeitemclick: Question<RowArgs<R>>;
  itemclick: RowArgs<R>;
  itemdblclick: RowArgs<R>;
  beforeitemcontextmenu: Question<RowArgs<R>>;
  itemcontextmenu: RowArgs<R>;
  /** On the ground beside the rows. */
  containercontextmenu: [view: RowView<R>, event: MouseEvent];
  /** The user has folded or opened a group, by click or key. */
  grouptoggle: [view: RowView<R>, name: string, isFolded: boolean];
  groupcontextmenu: [view: RowView<R>, title: HTMLElement, name: string, event: MouseEvent];
  /** The user, not code, has scrolled a virtual list: the first and the last record in view. */
  userscroll: [view: RowView<R>, first: number, last: number, isAtEnd: boolean];
}

export interface RowViewConfig<R extends ListRecord = ListRecord> extends ComponentConfig {
  store?: ListData<R>;
  /** The markup of one row. */
  row?(record: R, index: number): Markup;
  /** Style classes of one row, beside those of all rows. */
  rowCls?(record: R, index: number): string;
  /** Without one it is a `RowSelectionModel` for several rows. */
  selection?: SelectionModel<R>;
  /** False: a list to look at, without a selection and outside the tab order. */
  selectable?: boolean;
  /** False: rows are chosen by keys or code; a press is a click and nothing more. */
  selectsOnPress?: boolean;
  /** False: the list ignores keys; another component may pass them to `handleKey`. */
  keys?: boolean;
  /** The list's accessible name. */
  label?: string;
  emptyText?: Markup;
  /** The empty text waits for the first load. */
  deferEmptyText?: boolean;
  /** After how many milliseconds a load shows the mask; false: the list has none. */
  loadMask?: number | false;
  /** The title of a group; nothing, or an empty text, shows its records without one. */
  groupTitle?(name: string, first: R): Markup;
  /** Groups fold when their title is clicked. */
  foldsGroups?: boolean;
  /** Draws only what is near the view: for thousands of rows. */
  isVirtual?: boolean;
  /** In a virtual list: rows of one kind are equally high. */
  rowKind?(record: R): string;
  /** What clicks on small things in a row do; they are no row clicks then. */
  clicks?: ClickTable<[record: R]>;
  /** The list is as high as its first rows, so many at most. */
  maxVisibleRows?: number;
}
