import type { Question, SourceEvents } from '../Source.ts';
import type { ListRecord } from './ListData.ts';
import type { SelectionModel } from './SelectionModel.ts';

export interface SelectionEvents<R extends ListRecord = ListRecord> extends SourceEvents {
  beforeselect: Question<[model: SelectionModel<R>, record: R, index: number]>;
  select: [model: SelectionModel<R>, record: R, index: number];
  deselect: [model: SelectionModel<R>, record: R, index: number];
  /** Once for each change, however many records it concerns. */
  selectionchange: [model: SelectionModel<R>, records: readonly R[]];
}

/** `SINGLE`: one record. `SIMPLE`: every press adds or takes away one. `MULTI`: Ctrl adds, Shift extends. */
export type SelectionMode = 'SINGLE' | 'SIMPLE' | 'MULTI';

export interface SelectionConfig {
  mode?: SelectionMode;
  /** In `SINGLE` mode a press on the selected row deselects it. */
  allowDeselect?: boolean;
  /** The arrows go on from the last row to the first, and back. */
  wraps?: boolean;
}

/** What the selection needs of the view that shows it; without a view it works all the same. */
export interface SelectionView<R extends ListRecord = ListRecord> {
  onRowSelect(record: R): void;
  onRowDeselect(record: R): void;
  /** `brings`: the row is scrolled into view. */
  onRowFocus(record: R, hasFocus: boolean, brings: boolean): void;
  /** How many rows fit into the view; 0 while nothing is drawn. */
  getRowsVisible(): number;
  /** Where the row lies in the content, in lists whose rows differ in height. */
  getRowEdges?(index: number): { top: number; bottom: number } | undefined;
  getVisibleHeight?(): number;
}

export type Direction = 'up' | 'down';

/** A record or its position in the list. */
export type RowRef<R> = R | number;
