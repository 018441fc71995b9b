import type { ListRecord } from '../../../ui/lists/ListData.ts';
import { RowSelectionModel } from '../../../ui/lists/RowSelectionModel.ts';
import type { SelectionModel } from '../../../ui/lists/SelectionModel.ts';

/** Remembers what was selected in each folder, to select it again when the user comes back. */
export class SelectionMemory<R extends ListRecord> {
  /** By folder id; modules add entries of their own, as for a task that an address names. */
  readonly entries = new Map<string, { records: readonly R[]; isByUser?: boolean }>();

  readonly #selection: SelectionModel<R>;

  constructor(selection: SelectionModel<R>) {
    this.#selection = selection;
  }

  save(folderId: string): void {
    const records = this.#selection.getSelection();
    if (records.length > 0) this.entries.set(folderId, { records, isByUser: this.#selection.isByUser });
    else this.entries.delete(folderId);
  }

  /** The list finds the records again by their ids once it has loaded. */
  restore(folderId: string): void {
    const entry = this.entries.get(folderId);
    if (entry && this.#selection instanceof RowSelectionModel)
      this.#selection.setSelection(entry.records, entry.isByUser);
  }
}
