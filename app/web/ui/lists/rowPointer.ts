import { textBeside } from '../typing.ts';
import { rowsSeenAt } from '../unasked.ts';
import { runClick } from './clickTable.ts';
import type { ListRecord } from './ListData.ts';
import type { RowView } from './RowView.ts';

/** Turns what the pointer does in a list into events of its rows, and passes it to the selection. */
export function watchPointer<R extends ListRecord>(view: RowView<R>): void {
  const { el } = view;
  /** Of the press that a click or release belongs to. */
  let pressTime = 0;
  const rowAt = (event: MouseEvent, time = pressTime) => {
    for (const row of rowsSeenAt(event, time)) {
      const seen = view.lineOf(row);
      const record = seen?.line.record && view.store?.getById(seen.line.record.id);
      const index = record ? (view.store?.indexOf(record) ?? -1) : -1;
      if (seen) return record && index >= 0 ? { record, element: seen.element, index } : undefined; // it may be gone
    }
    const found = view.lineOf(event.target as Node);
    const record = found?.line.record;
    return found && record && { record, element: found.element, index: found.line.index };
  };
  const titleAt = (event: Event) => {
    const found = view.lineOf(event.target as Node);
    return found?.line.group && { element: found.element, name: found.line.group.name };
  };

  view.listen(el, 'mousedown', (event) => {
    if (event.detail !== 2) pressTime = event.timeStamp; // a double click means one row
    const row = rowAt(event);
    view.pressed = undefined;
    if (!row) return;
    if (!view.ask('beforeitemmousedown', view, row.record, row.element, row.index, event)) return;
    view.fire('itemmousedown', view, row.record, row.element, row.index, event);
    if (event.button === 0) view.pressed = row.record;
    const isMeantElsewhere = view.isForPart(row.element, event);
    // so the menu gives the focus back to it
    if (event.button === 2 && !isMeantElsewhere && textBeside(el)) event.preventDefault();
    if (view.isSelectable && !isMeantElsewhere) view.selection.press(row.record, event);
  });

  view.listen(el, 'mouseup', (event) => {
    if (event.button === 0) view.selection.release(event);
    const row = rowAt(event);
    if (row) view.fire('itemmouseup', view, row.record, row.element, row.index, event);
  });

  view.listen(el, 'click', (event) => {
    const row = rowAt(event);
    const title = row ? undefined : titleAt(event);
    if (title && view.foldsGroups) view.toggleGroup(title.name);
    if (!row || runClick(view.clicks, event, row.element, row.record)) return;
    if (!view.ask('beforeitemclick', view, row.record, row.element, row.index, event)) return;
    view.fire('itemclick', view, row.record, row.element, row.index, event);
  });

  view.listen(el, 'dblclick', (event) => {
    const row = rowAt(event);
    if (row) view.fire('itemdblclick', view, row.record, row.element, row.index, event);
  });

  view.listen(el, 'contextmenu', (event) => {
    const focused = view.selection.getLastFocused();
    const node = focused && view.getNode(focused);
    if (node && isByKey(event, view.list)) {
      // the context menu key is for the row that the keys have reached
      const { left, top } = node.getBoundingClientRect();
      const place = { clientX: left + 40, clientY: top + node.offsetHeight / 2 };
      const request = new MouseEvent('contextmenu', { ...place, bubbles: true, button: 2, cancelable: true });
      event.stopPropagation();
      if (!node.dispatchEvent(request)) event.preventDefault();
      return;
    }
    // a long press has no press before it, and the menu key's row is where it is
    const row = rowAt(event, event.isTrusted ? event.timeStamp : Infinity);
    const title = row ? undefined : titleAt(event);
    if (title) view.fire('groupcontextmenu', view, title.element, title.name, event);
    else if (!row) view.fire('containercontextmenu', view, event);
    else if (view.ask('beforeitemcontextmenu', view, row.record, row.element, row.index, event)) {
      view.fire('itemcontextmenu', view, row.record, row.element, row.index, event);
    }
  });

  let entered: HTMLElement | undefined;
  view.listen(el, 'mouseover', (event) => {
    const row = rowAt(event, Infinity);
    if (row?.element === entered) return;
    entered = row?.element;
    if (row) view.fire('itemmouseenter', view, row.record, row.element, row.index, event);
  });
  view.listen(el, 'mouseleave', () => {
    entered = undefined;
  });
}

/** The menu was asked for by its key, not by a press on the ground. */
function isByKey(event: MouseEvent, list: HTMLElement): boolean {
  return event.target === list && event.button <= 0 && !event.ctrlKey;
}
