export const enums = {
  'changes.ChangeType': [
    'chtCreated',
    'chtCopied',
    'chtDeleted',
    'chtModified',
    'chtMoved',
    'chtNewMail',
    'chtStatus',
    'chtReadFlagChanged',
    'chtModifiedMetadata',
    'chtModifiedContent',
  ],
  'changes.ItemType': ['itMail', 'itCalendar', 'itContact', 'itTask', 'itNote', 'itCalendarInbox', 'itDelegation'],
} as const;

export const records = {
  AccountSyncKey: { guid: 'json', watermark: 'json' },
  /** Opaque to the client: it goes back exactly as it came. */
  SyncKey: { id: 'json', version: 'json', watermark: 'json', publicFolder: 'json', accountSyncKey: 'AccountSyncKey' },
  Change: {
    isFolder: 'boolean',
    type: 'changes.ChangeType',
    itemType: 'changes.ItemType',
    itemId: 'string',
    parentId: 'string',
    origId: 'string',
    /** The folder that a moved item left. */
    origParentId: 'string',
    watermark: 'int',
    /** On a change of a mail folder: its unread count afterwards. */
    messageUnread: 'int',
  },
} as const;

export const methods = {
  /** `timeout`: how many seconds the server may hold the request back until something changes. */
  'Changes.get': {
    input: { lastSyncKey: 'SyncKey', timeout: 'int' },
    output: { list: 'Change[]', syncKey: 'SyncKey' },
  },
  'Changes.getAccount': {
    input: { lastAsyncKey: 'AccountSyncKey', folderIds: 'string[]' },
    output: { list: 'Change[]', asyncKey: 'AccountSyncKey' },
  },
  /** Ends the "Changes.get" that waits with this key. */
  'Changes.killRequest': { input: { lastSyncKey: 'SyncKey' }, output: {} },
  'Changes.getFolder': {
    input: { folderId: 'string', lastSyncKey: 'json' },
    output: { list: 'Change[]', syncKey: 'json' },
  },
  'Changes.getSyncKey': { input: {}, output: { syncKey: 'SyncKey' } },
  'Changes.getAccountSyncKey': { input: { mailboxId: 'string' }, output: { asyncKey: 'AccountSyncKey' } },
  'Changes.getFolderSyncKey': { input: { folderId: 'string' }, output: { syncKey: 'json' } },
} as const;
