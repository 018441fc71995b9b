import type * as api from '../api/api.ts';
import { Unlimited } from '../api/catalogue/consts.ts';
import { ItemStore } from '../common/items/ItemStore.ts';
import { type SortDirection, sortProvider } from '../common/sorting/SortProvider.ts';
import type { Operation } from '../frame/data/Operation.ts';
import { getCurrentDate } from '../frame/start/clock.ts';
import { NoteModel } from './NoteModel.ts';

/** What the editor holds of a note. */
export interface NoteValues {
  text: string;
  /** None while no swatch is chosen: the note keeps the colour that it has. */
  color?: api.NoteColor;
}

/** The notes of the open folder, in the server's order. New notes, own or not, come in at the top. */
export class NotesStore extends ItemStore<NoteModel, NoteValues> {
  constructor() {
    super({
      model: NoteModel,
      itemType: 'itNote',
      listenerId: 'notestore',
      searchFields: ['text'],
      pageSize: Unlimited,
      remoteSort: true,
    });
    this.setSorter('createDate', 'Desc');
  }

  /** Orders by a field, and newest first where that leaves notes equal. Loads nothing. */
  setSorter(property: string, direction: SortDirection): void {
    const usual = sortProvider.getDefaultSort(undefined, 'FNote');
    this.sorters = [{ id: 'sortorder', property, direction }, ...(usual.property === property ? [] : [usual])];
  }

  loadSorted(property: string, direction: SortDirection): Promise<Operation<NoteModel>> {
    this.setSorter(property, direction);
    return this.load();
  }

  override createItem(values: NoteValues): NoteModel {
    const note = new NoteModel({ ...values, folderId: this.targetFolderId('FNote'), createDate: getCurrentDate() });
    this.insert(0, note);
    return note;
  }

  override changeItem(note: NoteModel, values: Partial<NoteValues>): void {
    note.set(values);
  }

  setColor(notes: readonly NoteModel[], color: api.NoteColor): Promise<boolean> {
    for (const note of notes) note.set({ color });
    return this.save(notes);
  }

  protected override onMerge(added: readonly NoteModel[]): void {
    this.insert(0, added.toReversed());
  }
}
