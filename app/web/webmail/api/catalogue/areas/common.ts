/** What every other area uses: queries, errors, results of writes, the product version. */
export const enums = {
  SortDirection: ['Asc', 'Desc'],
  CompareOperator: ['Eq', 'NotEq', 'LessThan', 'GreaterThan', 'LessEq', 'GreaterEq', 'Like'],
  LogicalOperator: ['Or', 'And'],
  RestrictionKind: [
    'Regex',
    'ByteLength',
    'ForbiddenNameList',
    'ForbiddenPrefixList',
    'ForbiddenSuffixList',
    'ForbiddenCharacterList',
  ],
  ItemName: ['Name', 'Description', 'Email', 'FullName', 'TimeItem', 'DateItem', 'DomainName'],
  ByteUnits: ['Bytes', 'KiloBytes', 'MegaBytes', 'GigaBytes', 'TeraBytes', 'PetaBytes'],
  StoreStatus: ['StoreStatusClean', 'StoreStatusModified', 'StoreStatusNew'],
  BuildType: ['Alpha', 'Beta', 'Rc', 'Final', 'Patch'],
  PriorityType: ['Normal', 'Low', 'High'],
  /** Changes have their own list, `changes.ItemType`, which knows delegations too. */
  ItemType: ['itMail', 'itCalendar', 'itContact', 'itTask', 'itNote', 'itCalendarInbox'],
  'jsonapi.TwoFARecoveryRequestStatus': [
    'TFARSuccess',
    'TFARNoPrimaryEmailError',
    'TFARErrorPrimaryEmailQueueError',
    'TFARNoSetupError',
  ],
  'jsonapi.TwoFAPerformStatus': [
    'TFAPPerformed',
    'TFAPUnknown',
    'TFAPInitiated',
    'TFAPRecoveryInitiated',
    'TFAPCleared',
    'TFAPExpired',
    'TFAPLocked',
  ],
  'jsonapi.TwoFAAuthenticationStatus': [
    'TFAASuccess',
    'TFAAInvalidTokenError',
    'TFAANoSetupError',
    'TFAAAccountLockedError',
    'TFAAMustWaitError',
  ],
} as const;

export const records = {
  SubCondition: { fieldName: 'string', comparator: 'CompareOperator', value: 'json' },
  SortOrder: { columnName: 'string', direction: 'SortDirection', caseSensitive: 'boolean' },
  SearchQuery: {
    fields: 'string[]',
    conditions: 'SubCondition[]',
    combining: 'LogicalOperator',
    start: 'int',
    limit: 'int',
    plainPreviewLimit: 'int',
    orderBy: 'SortOrder[]',
  },
  LocalizableMessageParameters: { positionalParameters: 'string[]', plurality: 'int' },
  Error: { inputIndex: 'int', code: 'int', message: 'string', messageParameters: 'LocalizableMessageParameters' },
  LocalizableMessage: { message: 'string', positionalParameters: 'string[]', plurality: 'int' },
  NamedValue: { name: 'string', value: 'json' },
  NamedMultiValue: { name: 'string', value: 'json' },
  ManipulationError: { id: 'string', errorMessage: 'LocalizableMessage' },
  ByteValueWithUnits: { value: 'number', units: 'ByteUnits' },
  SizeLimit: { isActive: 'boolean', limit: 'ByteValueWithUnits' },
  AddResult: { id: 'string', success: 'boolean', errorMessage: 'LocalizableMessage' },
  Time: { hour: 'int', min: 'int' },
  Date: { year: 'int', month: 'int', day: 'int' },
  OptionalString: { enabled: 'boolean', value: 'string' },
  OptionalLong: { enabled: 'boolean', value: 'int' },
  OptionalEntity: { enabled: 'boolean', id: 'string', name: 'string' },
  /** A file that the server holds ready at `url`; `length` in bytes. */
  Download: { url: 'string', name: 'string', length: 'int' },
  /** `inputIndex` is the place of the input that this entry answers; `watermark` stamps the write, 0 means none. */
  CreateResult: { inputIndex: 'int', id: 'string', watermark: 'int' },
  /** As `CreateResult`; `id` is the item's identifier after the write, which may be a new one. */
  SetResult: { inputIndex: 'int', id: 'string', watermark: 'int' },
  ApiApplication: { name: 'string', vendor: 'string', version: 'string' },
  Credentials: { userName: 'string', password: 'string' },
  IdEntity: { id: 'string', name: 'string' },
  LangDescription: { name: 'string', code: 'string', shortCode: 'string' },
  ProductVersion: {
    productName: 'string',
    major: 'int',
    minor: 'int',
    revision: 'int',
    build: 'int',
    order: 'json',
    releaseType: 'BuildType',
    displayNumber: 'string',
  },
} as const;

export const methods = {
  'Version.getProductVersion': { input: {}, output: { productVersion: 'ProductVersion' } },
  'Version.getApiVersion': { input: {}, output: { apiVersion: 'json' } },

  'Uploads.remove': { input: { id: 'string' }, output: {} },
  'Uploads.removeList': { input: { ids: 'string[]' }, output: { errors: 'Error[]?' } },

  'Downloads.remove': { input: { url: 'string' }, output: {} },
} as const;
