import { RowView, type RowViewConfig } from '../../../../../ui/lists/RowView.ts';
import type { GridRow } from './GridStore.ts';

/** The rows of a grid. Only those near the visible ones are drawn, so a long list costs no more than a short one. */
export class _T_GridBufferView extends RowView<GridRow> {
  constructor(config: RowViewConfig<GridRow>) {
    super({ ...config, isVirtual: true });
    this.el.tabIndex = 0; // keys scroll also a grid without selection
  }

  getCalculatedRowHeight(): number {
    return this.getNodes()[0]?.offsetHeight ?? 0;
  }

  /** How many rows fit, a part of one included; none in a hidden grid. */
  getVisibleRowCount(): number {
    const pitch = this.getCalculatedRowHeight();
    return pitch > 0 ? Math.ceil(this.el.clientHeight / pitch) : 0;
  }

  getVisibleRows(): { first: number; last: number } {
    return this.getVisibleRange();
  }

  isRowRendered(index: number): boolean {
    return this.getNode(index) !== undefined;
  }

  protected override rowCls(row: GridRow): string {
    return row.isChanged ? 'changedRow' : '';
  }
}
