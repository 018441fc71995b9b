import type * as api from '../../../api/api.ts';
import { makeApi } from '../../../api/api.ts';
import { FakeServer } from '../../../api/calls/FakeServer.ts';
import { GlobalFolderStore, type GlobalFolderStoreOptions } from './GlobalFolderStore.ts';

/** Folders in the server's form; their names are also their ids. */
export function folder(name: string, nestingLevel: number, values: api.Folder = {}): api.Folder {
  return {
    id: name,
    name,
    nestingLevel,
    type: nestingLevel === 0 ? 'FRoot' : 'FMail',
    subType: 'FSubNone',
    placeType: 'FPlaceMailbox',
    access: 'FAccessAdmin',
    messageUnread: 0,
    ...values,
  };
}

/** The same folders with these values in each. */
export function all(values: api.Folder, folders: readonly api.Folder[]): api.Folder[] {
  return folders.map((one) => ({ ...values, ...one, placeType: values.placeType ?? one.placeType }));
}

export interface FakeFolders {
  own?: api.Folder[];
  common?: api.Folder[];
  shared?: api.SharedMailbox[];
}

/** A list of folders over a server that answers with these; they may be changed between two loads. */
export function fakeFolders(told: FakeFolders, options: Partial<GlobalFolderStoreOptions> = {}) {
  const server = new FakeServer()
    .on('Folders.get', () => ({ list: told.own ?? [folder('root', 0)] }))
    .on('Folders.getPublic', () => ({ list: told.common ?? [] }))
    .on('Folders.getSubscribed', () => ({ list: told.shared ?? [] }));
  const connection = makeApi({ http: server, cookies: { cookie: '' } });
  const shown: string[] = [];
  connection.hooks.serverErrors = (errors) => shown.push(...[errors].flat().map(({ message = '' }) => message));
  const messages = {
    serverError: (message: string) => void shown.push(message),
    mustLogIn: async (message: string, button: string) => void shown.push(message, button),
  };
  const folders = new GlobalFolderStore(connection, { messages, ...options });
  return { server, api: connection, folders, shown };
}
