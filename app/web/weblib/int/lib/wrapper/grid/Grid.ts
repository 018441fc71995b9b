import type { ComponentConfig } from '../../../../../ui/Component.ts';
import type { ColumnConfig } from '../../../../../ui/lists/Column.ts';
import { Grid } from '../../../../../ui/lists/Grid.ts';
import { Pager } from '../../../../../ui/lists/Pager.ts';
import { RowSelectionModel } from '../../../../../ui/lists/RowSelectionModel.ts';
import { html } from '../../../../../ui/render.ts';
import { tr } from '../../../../../webmail/locale/translate.ts';
import { lib } from '../../namespace.ts';
import { type Tree, walk } from '../../values/tree.ts';
import { type BaseConfig, extendTables } from '../BaseComponent.ts';
import { _T_BaseWidget } from '../BaseWidget.ts';
import { Label } from '../Label.ts';
import { CellEditing } from './CellEditing.ts';
import { _T_GridBufferView } from './GridBufferView.ts';
import { type GridRow, GridStore, type RemoteData } from './GridStore.ts';

export interface GridColumnConfig extends BaseConfig {
  t_columnId: string;
  t_caption?: string;
  t_width?: number;
  /** The text of a cell. */
  t_renderer?(value: unknown, record: Tree): unknown;
  /** These order the rows that are equal in this column. */
  t_additionalSortColumns?: readonly string[];
  t_isEditable?: boolean;
}

export interface GridConfig extends BaseConfig {
  /** Names the grid for a screen reader. */
  t_caption?: string;
  t_columns: { t_items: readonly GridColumnConfig[] };
  /** By default several rows can be selected. */
  t_selectionMode?: 't_none' | 't_single' | 't_multi';
  /** Without it the page gives the rows, by `t_setData`. */
  t_remoteData?: RemoteData;
  t_pageSize?: number;
}

/** What the class's tables add to the settings of any component. */
interface GridSettings extends ComponentConfig {
  label?: string;
  selectable?: boolean;
  mode?: 'SINGLE';
  pageSize?: number;
}

const COLUMN_WIDTH = 100;
/** Keys widen a column in steps; one save follows the last of them. Milliseconds. */
const SAVE_DELAY = 200;

/**
 * Rows in columns, whose widths are its settings. Observers get `t_DATA_LOADED`, `t_SELECTION_CHANGED` and, for an
 * edited cell, `t_CHANGED`.
 */
export class T_Grid extends _T_BaseWidget<Grid<GridRow>, GridConfig> {
  /** On the prototype; 1 on tablets and phones. */
  declare _t_clicksToEdit: 1 | 2;
  declare _t_store: GridStore;
  declare _t_editing?: CellEditing;

  t_setData(records: readonly Tree[]): void {
    this._t_store.setData(records);
  }

  /** With what the user has changed. */
  t_getData(): Tree[] {
    return this._t_store.getRange().map((row) => row.values);
  }

  /** Reads the shown page again; sorting and scroll position stay. */
  t_reloadData(): void {
    this._t_store.reload();
  }

  t_completeEditorEdit(): void {
    this._t_editing?.complete();
  }

  override t_getSettings(): { columnWidths: Tree } {
    return { columnWidths: Object.fromEntries(this.t_extWidget.columns.map(({ id, width }) => [id, width])) };
  }

  protected _t_build(settings: GridSettings, config: GridConfig): Grid<GridRow> {
    const { label, mode, pageSize = 0, selectable, ...rest } = settings;
    const { t_columns, t_remoteData } = config;
    const { t_CHANGED, t_DATA_LOADED, t_SELECTION_CHANGED } = lib.t_constants.t_EVENT.t_TYPES;
    const store = new GridStore(t_remoteData, t_remoteData ? pageSize : 0);
    const widths = walk(lib.t_getSettings(this.t_getSettingsId()), ['columnWidths']);
    const grid = new Grid<GridRow>({
      ...rest,
      columns: t_columns.t_items.map((column, n, all) =>
        columnOf(column, walk(widths, [column.t_columnId]), n === all.length - 1),
      ),
      rows: (row) =>
        new _T_GridBufferView({
          row,
          store,
          selectable,
          label: label ?? tr('List', 'wlibGrid'),
          selection: new RowSelectionModel(mode && { mode }),
          emptyText: tr('Nothing to display', 'wlibGrid'),
          deferEmptyText: true,
        }),
    });
    this._t_store = grid.own(store);

    grid.on('changesort', (_, column, direction) => {
      const further = t_columns.t_items.find(({ t_columnId }) => t_columnId === column)?.t_additionalSortColumns;
      store.sort({ columns: [column, ...(further ?? [])], direction });
    });
    store.on('datachanged', () => {
      if (store.hasMoved) grid.getView().clearSavedScroll();
      store.hasMoved = false;
    });
    store.on('load', (_, __, successful) => {
      grid.showSort(store.sorting?.columns[0], store.sorting?.direction);
      if (successful) lib.t_notify(this, t_DATA_LOADED);
    });
    grid.on('selectionchange', () => lib.t_notify(this, t_SELECTION_CHANGED));
    // at once, because a page that is reloaded or closed leaves no screen
    grid.on('columnresize', () => lib.t_saveSettings({ t_widget: this }), { buffer: SAVE_DELAY });

    const columns = t_columns.t_items.filter((column) => column.t_isEditable).map((column) => column.t_columnId);
    if (columns.length > 0) {
      const editsAtOneClick = () => this._t_clicksToEdit === 1;
      const onChange = () => lib.t_notify(this, t_CHANGED);
      this._t_editing = grid.own(new CellEditing({ grid, store, columns, editsAtOneClick, onChange }));
    }
    if (t_remoteData) {
      grid.add(pagerOf(store));
      if (t_remoteData.t_isAutoLoaded ?? true) store.reload();
    }
    return grid;
  }
}

T_Grid.prototype._t_isStateful = true;
T_Grid.prototype._t_clicksToEdit = 2;
extendTables(
  T_Grid,
  {
    t_caption: 'label',
    t_pageSize: 'pageSize',
    t_selectionMode: { selectable: { t_none: false }, mode: { t_single: 'SINGLE' } },
  },
  { cls: 'libraryGrid %+', pageSize: 500 },
);

/** The last column also takes the free room, until the user gives it a width. */
function columnOf(column: GridColumnConfig, savedWidth: unknown, isLast: boolean): ColumnConfig<GridRow> {
  const { t_caption, t_columnId, t_isHidden, t_renderer, t_width = COLUMN_WIDTH } = column;
  const width = typeof savedWidth === 'number' && savedWidth > 0 ? savedWidth : undefined;
  return {
    dataIndex: t_columnId,
    text: t_caption,
    hidden: t_isHidden,
    ...(isLast && !width ? { flex: 1, minWidth: t_width } : { width: width ?? t_width }),
    renderer: (value, row) => {
      const text = String((t_renderer ? t_renderer(value, row.values) : value) ?? '');
      return html`<div class="cellText ${row.changes?.has(t_columnId) ? 'changedCell' : ''}">${text}</div>`;
    },
  };
}

function pagerOf(store: GridStore): Pager {
  const pager = new Pager({ parts: ['first', 'prev', 'next', 'last'], hidesAtOnePage: true });
  const range = pager.add(new Label(), 2);
  pager.on('change', (_, { fromRecord, toRecord, total }) => {
    range.setText(
      tr('%1 – %2 of %3', 'wlibGrid', {
        t_args: [fromRecord, toRecord, total],
        t_comment: 'the first and the last shown row, and the number of all',
      }),
    );
  });
  pager.bindStore(store);
  return pager;
}
