/** What connects the mailbox to the outside: synchronised devices, the Microsoft account, the telephone. */
export const enums = {
  FonvelCallStatus: ['OcsUnknown', 'OcsPickUp', 'OcsRinging', 'OcsConnected'],
} as const;

export const records = {
  SyncFolder: {
    id: 'string',
    parentId: 'string',
    name: 'string',
    type: 'folders.FolderType',
    subType: 'folders.FolderSubType',
    placeType: 'folders.FolderPlaceType',
    nestingLevel: 'int',
    ownerName: 'string',
    emailAddress: 'string',
    isSelectable: 'boolean',
    synchronize: 'boolean',
  },
  MicrosoftAppSettings: {
    clientId: 'string',
    redirectUri: 'string',
    authority: 'string',
    webmailUrl: 'string',
    webmailUrlSignature: 'string',
  },
  FonvelExtension: { extensionId: 'string', telNum: 'string', description: 'string', isRegistered: 'boolean' },
} as const;

export const plainObjects = {
  /** The user enters `userCode` at `verificationUri`; `pollInterval` in seconds. */
  MicrosoftDeviceLink: { linkId: 'string', userCode: 'string', verificationUri: 'string', pollInterval: 'number' },
  MicrosoftAccount: { linked: 'boolean', needsRelink: 'boolean', userName: 'string' },
  MicrosoftToken: { linked: 'boolean', accessToken: 'string', userName: 'string', needsRelink: 'boolean' },
} as const;

export const methods = {
  'Integration.getASyncFolderList': { input: {}, output: { list: 'SyncFolder[]' } },
  'Integration.setASyncFolderList': { input: { folders: 'SyncFolder[]' }, output: { errors: 'Error[]?' } },
  'Integration.getIPhoneSyncFolderList': { input: {}, output: { list: 'SyncFolder[]' } },
  'Integration.setIPhoneSyncFolderList': { input: { folders: 'SyncFolder[]' }, output: { errors: 'Error[]?' } },
  'Integration.getMicrosoftAppSettings': { input: {}, output: { settings: 'MicrosoftAppSettings' } },
  'Integration.beginMicrosoftDeviceLink': { input: {}, output: { link: 'MicrosoftDeviceLink' } },
  'Integration.finishMicrosoftDeviceLink': { input: { linkId: 'string' }, output: { result: 'MicrosoftAccount' } },
  'Integration.getMicrosoftAccessToken': { input: {}, output: { token: 'MicrosoftToken' } },
  /** No `info`: no account is linked. */
  'Integration.getMicrosoftAccountInfo': { input: {}, output: { info: 'MicrosoftAccount?' } },
  'Integration.removeMicrosoftAccount': { input: {}, output: { info: 'MicrosoftAccount?' } },

  'CallManager.getExtensions': { input: {}, output: { extensions: 'FonvelExtension[]' } },
  'CallManager.dial': { input: { extensionId: 'string', phoneNumber: 'string' }, output: { callId: 'string' } },
  'CallManager.login': { input: { userName: 'string', password: 'string' }, output: {} },
  'CallManager.hangup': { input: { callId: 'string' }, output: {} },
  /** Answers when the call's status differs from `lastStatus`. */
  'CallManager.getCallStatus': {
    input: { lastStatus: 'FonvelCallStatus', callId: 'string' },
    output: { status: 'FonvelCallStatus' },
  },
} as const;
