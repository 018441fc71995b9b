export const enums = {
  'notes.NoteColor': ['White', 'Yellow', 'Pink', 'Green', 'Blue', 'Turquoise', 'Purple', 'Red', 'Orange'],
} as const;

export const searchFields = ['text', 'color', 'createDate', 'modifyDate'] as const;

export const records = {
  NotePosition: { xOffset: 'number', yOffset: 'number', xSize: 'number', ySize: 'number' },
  Note: {
    id: 'string',
    folderId: 'string',
    watermark: 'int',
    color: 'notes.NoteColor',
    text: 'string',
    position: 'NotePosition',
    createDate: 'date',
    modifyDate: 'date',
  },
} as const;

export const methods = {
  'Notes.get': {
    input: { folderIds: 'string[]', query: 'SearchQuery?' },
    output: { list: 'Note[]', totalItems: 'int' },
  },
  'Notes.getById': { input: { ids: 'string[]' }, output: { errors: 'Error[]?', result: 'Note[]' } },
  'Notes.remove': { input: { ids: 'string[]' }, output: { errors: 'Error[]?' } },
  'Notes.copy': {
    input: { ids: 'string[]', folder: 'string' },
    output: { errors: 'Error[]?', result: 'CreateResult[]' },
  },
  'Notes.create': { input: { notes: 'Note[]' }, output: { errors: 'Error[]?', result: 'CreateResult[]' } },
  /** Another `folderId` moves the note. */
  'Notes.set': { input: { notes: 'Note[]' }, output: { errors: 'Error[]?', result: 'SetResult[]' } },
  'Notes.move': {
    input: { ids: 'string[]', folder: 'string' },
    output: { errors: 'Error[]?', result: 'CreateResult[]' },
  },
} as const;
