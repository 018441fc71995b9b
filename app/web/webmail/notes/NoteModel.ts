/*
 * Defines a note as a record and ties it to the server. The field table gives defaults and
 * conversions, and the model creates a proxy that maps reading, creating, updating and removing to
 * the Notes methods of the API.
 */
import type * as api from '../api/api.ts';
import type { Fields } from '../frame/data/fields.ts';
import { Model } from '../frame/data/Model.ts';
import type { RpcMethods } from '../frame/data/proxyTypes.ts';
import { ServerProxy } from '../frame/data/ServerProxy.ts';
import { parseDate } from '../locale/parseDate.ts';

export interface NoteFields {
  id: string;
  /** Plain text with line feeds. */
  text: string;
  /** Neither shown nor edited: other clients place their notes by it. */
  position: api.NotePosition;
  folderId?: string;
  /** May be one that the look doesn't offer. */
  color?: api.NoteColor;
  createDate?: Date;
  watermark?: number;
  modifyDate?: string;
}

export class NoteModel extends Model<NoteFields> {
  static override readonly fields: Fields<NoteFields> = {
    id: { defaultValue: '' },
    text: { defaultValue: '' },
    position: { defaultValue: {} },
    folderId: {},
    color: {},
    createDate: {
      persist: false,
      // A string is parsed as an ISO date. A Date, such as the one that the store gives a new
      // note, passes through, and so does undefined.
      convert: (value?: string | Date) => (typeof value === 'string' ? parseDate(value, 'isoSeconds') : value),
    },
    watermark: { persist: false },
    modifyDate: { persist: false },
  };

  protected static override createProxy(): NoteProxy {
    return new NoteProxy(NoteModel);
  }

  get folderId(): string | undefined {
    return this.get('folderId');
  }

  getText(): string {
    return this.get('text');
  }
}

class NoteProxy extends ServerProxy<NoteModel> {
  /**
   * The parameter names differ by method: records travel under 'notes' when created or updated,
   * ids under 'ids' when one note is read or notes are removed.
   */
  protected override readonly rpcMethods: RpcMethods = {
    read: 'Notes.get',
    readOne: { method: 'Notes.getById', list: true, idParamName: 'ids' },
    create: { method: 'Notes.create', list: true, dataParam: 'notes' },
    update: { method: 'Notes.set', dataParam: 'notes' },
    destroy: { method: 'Notes.remove', dataParam: 'ids' },
  };
  /**
   * Matters when folders are opened in quick succession: the answer for the former one is no
   * longer wanted.
   */
  protected override abortPreviousReadRequestOnRead = true;
}
