export const enums = {
  'folders.FolderSubType': [
    'FSubNone',
    'FSubInbox',
    'FSubDrafts',
    'FSubSentItems',
    'FSubDeletedItems',
    'FSubJunkEmail',
    'FSubDefault',
    'FSubGalResources',
    'FSubGalContacts',
    'FakeSubType',
  ],
  'folders.FolderType': ['FRoot', 'FMail', 'FContact', 'FCalendar', 'FTask', 'FNote'],
  'folders.FolderPlaceType': [
    'FPlaceMailbox',
    'FPlaceResources',
    'FPlaceLocations',
    'FPlacePeople',
    'FPlacePublic',
    'FPlaceArchive',
    'FPlaceMicrosoft',
  ],
  'folders.FolderAccess': ['FAccessListingOnly', 'FAccessReadOnly', 'FAccessReadWrite', 'FAccessAdmin'],
} as const;

export const records = {
  Folder: {
    id: 'string',
    /** Empty for a folder at the top of its tree. */
    parentId: 'string',
    name: 'string',
    ownerName: 'string',
    emailAddress: 'string',
    type: 'folders.FolderType',
    subType: 'folders.FolderSubType',
    placeType: 'folders.FolderPlaceType',
    access: 'folders.FolderAccess',
    isShared: 'boolean',
    isDelegated: 'boolean',
    nestingLevel: 'int',
    messageCount: 'int',
    messageUnread: 'int',
    messageSize: 'int',
    /** A calendar: it is shown. A mail folder: its subfolders are expanded. */
    checked: 'boolean',
    /** "#" and six hexadecimal digits, or empty. */
    color: 'string',
    published: 'boolean',
  },
  FolderPermission: {
    access: 'folders.FolderAccess',
    principal: 'Principal',
    inherited: 'boolean',
    isDelegatee: 'boolean',
  },
  SharedMailbox: {
    principal: 'Principal',
    mailboxId: 'string',
    /** False: `folders` must be asked for with "Folders.getShared". */
    isLoaded: 'boolean',
    folders: 'Folder[]',
    subscribedFolderIds: 'string[]',
  },
} as const;

export const methods = {
  /** Deletes every message of a folder; `itemId` is the folder. */
  'Folders.clearToItemId': { input: { itemId: 'string' }, output: {} },
  'Folders.create': { input: { folders: 'Folder[]' }, output: { errors: 'Error[]?', result: 'CreateResult[]' } },
  'Folders.get': { input: {}, output: { list: 'Folder[]' } },
  'Folders.getShared': { input: { mailboxId: 'string' }, output: { list: 'Folder[]' } },
  'Folders.getPublic': { input: {}, output: { list: 'Folder[]' } },
  'Folders.getSubscribed': { input: {}, output: { list: 'SharedMailbox[]' } },
  'Folders.getAutoCompleteContactsFolderId': { input: {}, output: { folderId: 'string' } },
  'Folders.getSharedMailboxList': { input: {}, output: { mailboxes: 'SharedMailbox[]' } },
  'Folders.moveByType': { input: { targetId: 'string', ids: 'string[]' }, output: { errors: 'Error[]?' } },
  'Folders.set': { input: { folders: 'Folder[]' }, output: { errors: 'Error[]?' } },
  'Folders.remove': { input: { ids: 'string[]', recursive: 'boolean' }, output: { errors: 'Error[]?' } },
  'Folders.removeByType': { input: { ids: 'string[]' }, output: { errors: 'Error[]?' } },
  'Folders.getPermissions': { input: { folderId: 'string' }, output: { permissions: 'FolderPermission[]' } },
  'Folders.setPermissions': {
    input: { permissions: 'FolderPermission[]', folderId: 'string', recursive: 'boolean' },
    output: {},
  },
  'Folders.getSubscriptionList': { input: {}, output: { folderIds: 'string[]' } },
  'Folders.setSubscriptionList': { input: { folderIds: 'string[]' }, output: {} },
  'Folders.copyAllMessages': { input: { sourceId: 'string', destId: 'string', doMove: 'boolean' }, output: {} },
} as const;
