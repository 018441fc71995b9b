import type { ListRecord } from '../../../ui/lists/ListData.ts';
import type { SelectionModel } from '../../../ui/lists/SelectionModel.ts';
import { latinKey } from '../../../ui/shortcuts.ts';
import { isRemoveBtn } from '../utils/input.ts';

/** What the keys of an item list do. */
export interface ListKeyActions<R> {
  open(record: R): void;
  remove(): void;
  showSource(record: R): void;
  /** A letter begins a search. */
  search(): void;
  resetSearch(): void;
}

type KeySelection<R extends ListRecord> = Pick<SelectionModel<R>, 'getSelection' | 'selectAll'>;

/** In which list a key went down. One that closes a menu or a dialog goes up in the list that has the focus again. */
const downIn = new Map<number, unknown>();

// digits and letters, the keys of the number pad, punctuation
const WRITES = (code: number) => (code >= 48 && code <= 90) || (code >= 94 && code <= 111) || code >= 185;

export function onListKeyDown<R extends ListRecord>(
  event: KeyboardEvent,
  code: number,
  selection: KeySelection<R>,
  actions: ListKeyActions<R>,
): void {
  downIn.set(code, selection);
  // combinations with these are shortcuts of the browser or the system
  if (event.altKey || event.metaKey) return;
  const [only, ...others] = selection.getSelection();
  const record = others.length === 0 ? only : undefined;
  if (event.ctrlKey) {
    const letter = latinKey(event);
    if (letter === 'a') selection.selectAll();
    else if (letter !== 'u') return;
    else if (record) actions.showSource(record);
  } else if (event.key === 'Enter') {
    if (record) actions.open(record);
  } else {
    // the search box has the focus before the letter is written, which so becomes the first of the search
    if (WRITES(code)) actions.search();
    return;
  }
  event.preventDefault();
  event.stopPropagation();
}

export function onListKeyUp<R extends ListRecord>(
  event: KeyboardEvent,
  code: number,
  selection: KeySelection<R>,
  actions: ListKeyActions<R>,
): void {
  const isOwn = downIn.get(code) === selection;
  downIn.delete(code);
  if (!isOwn || event.altKey || event.ctrlKey || event.metaKey) return;
  if (isRemoveBtn(code)) {
    event.preventDefault();
    event.stopPropagation();
    actions.remove();
  } else if (event.key === 'ArrowLeft' || event.key === 'ArrowRight') actions.search();
  else if (event.key === 'Escape') actions.resetSearch();
}
