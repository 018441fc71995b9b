/**
 * The records and enumerations by name. Import them under a name of their own, because some are called like the
 * platform's types: `import type * as api from '…/catalogue/types.ts'`, then `api.Mail`, `api.Error`.
 */
import type { ApiEnum, ApiRecord } from './shape.ts';

export type Mail = ApiRecord<'Mail'>;
export type Folder = ApiRecord<'Folder'>;
export type Change = ApiRecord<'Change'>;
export type SyncKey = ApiRecord<'SyncKey'>;
export type SearchQuery = ApiRecord<'SearchQuery'>;
export type Error = ApiRecord<'Error'>;
export type FolderType = ApiEnum<'folders.FolderType'>;
