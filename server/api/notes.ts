/*
 * Describes notes to the shared item code and publishes the handlers built from that description.
 * noteKind says how a note is sorted, shown, created, changed and exported, and itemMethods turns
 * it into handlers. Create and set are wrapped only to hand over the list under its own parameter
 * name.
 */
import type { ApiEnum, ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { seedNotes } from '../data/notes.ts';
import type { Item } from '../world/item.ts';
import { writeWallStamp } from '../world/zone.ts';
import type { Methods } from './call.ts';
import { fieldsGiven, itemMethods, type RecordKind } from './items.ts';

export interface StoredNote extends Item {
  text: string;
  color: ApiEnum<'notes.NoteColor'>;
  position: ApiRecord<'NotePosition'>;
  createdAt: number;
  modifiedAt: number;
}

export const noteKind: RecordKind<StoredNote, ApiRecord<'Note'>> = {
  folderType: 'FNote',
  seed: seedNotes,

  columns: {
    // The date columns give the stored numbers, not the stamps of toRecord, so sorting doesn't
    // depend on a time zone.
    text: (note) => note.text,
    color: (note) => note.color,
    createDate: (note) => note.createdAt,
    modifyDate: (note) => note.modifiedAt,
  },
  dateColumns: ['createDate', 'modifyDate'],

  toRecord: ({ text, color, position, createdAt, modifiedAt }, { account }) => ({
    color,
    text,
    position,
    createDate: writeWallStamp(createdAt, account.timeZone),
    modifyDate: writeWallStamp(modifiedAt, account.timeZone),
  }),

  defaults({ world }) {
    // The clock is read once, so a new note has equal creation and modification times.
    const now = world.clock.now();
    return { text: '', color: 'Yellow', position: {}, createdAt: now, modifiedAt: now };
  },

  readChanges(given, { world }) {
    // A change of position counts as a modification like text and colour do; values aren't
    // compared with the old ones.
    const changes = fieldsGiven(given, ['text', 'color', 'position']);
    // a move alone is no modification
    return Object.keys(changes).length > 0 ? { ...changes, modifiedAt: world.clock.now() } : {};
  },

  toFile({ text }) {
    // The file is named after the first line of the trimmed text, at most 50 characters. Spreading
    // splits by code point, so the cut can't halve an emoji. Blank text gives an empty title and
    // thus "note.txt".
    const title = [...text.trim().split('\n')[0].trim()].slice(0, 50).join('');
    return { name: `${title || 'note'}.txt`, contentType: 'text/plain', content: Buffer.from(text) };
  },
};

const { get, getById, create, set, remove, copy } = itemMethods(noteKind);

export const notes: Methods = {
  'Notes.get': get,
  'Notes.getById': getById,
  'Notes.create': (call, params) => create(call, params.notes),
  'Notes.set': (call, params) => set(call, params.notes),
  'Notes.remove': remove,
  'Notes.copy': copy,
};
