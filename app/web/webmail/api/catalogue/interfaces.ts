import type { CallMethod, CallPromise, CallSettings } from '../calls/types.ts';
import type { MethodName, Params } from './shape.ts';

type InterfaceName = MethodName extends infer M ? (M extends `${infer I}.${string}` ? I : never) : never;

/** Calls one method. Methods that take nothing are called with the settings alone. */
export type Operation<M extends MethodName> = [keyof Params<M>] extends [never]
  ? (settings?: CallSettings<M>) => CallPromise<M>
  : (params: Params<M>, settings?: CallSettings<M>) => CallPromise<M>;

/** An operation for each method of the server, under the name of its interface: `Mails.get(params, settings)`. */
export type Interfaces = {
  readonly [I in InterfaceName]: {
    readonly [M in Extract<MethodName, `${I}.${string}`> as M extends `${I}.${infer Name}`
      ? Name
      : never]: Operation<M>;
  };
};

/** The names of an interface's methods that take nothing. */
type Bare<I extends InterfaceName> = {
  [M in Extract<MethodName, `${I}.${string}`>]: [keyof Params<M>] extends [never]
    ? M extends `${I}.${infer Name}`
      ? Name
      : never
    : never;
}[Extract<MethodName, `${I}.${string}`>];

/**
 * All that calls need to know at run time: each interface with its methods that take nothing. The types hold it to the
 * catalogue, whose tables are far larger and so never travel to the browser.
 */
const BARE: { readonly [I in InterfaceName]: Readonly<Record<Bare<I>, true>> } = {
  Alarms: {},
  CallManager: { getExtensions: true },
  Certificates: { close: true, closeEdit: true, get: true, getStatus: true },
  Changes: { getSyncKey: true },
  Clients: {},
  Contacts: { getPersonal: true },
  Delegation: { get: true, getInbound: true },
  Downloads: {},
  Events: { getEventUpdateList: true },
  Filters: { get: true },
  Folders: {
    get: true,
    getAutoCompleteContactsFolderId: true,
    getPublic: true,
    getSharedMailboxList: true,
    getSubscribed: true,
    getSubscriptionList: true,
  },
  FreeBusy: {},
  Integration: {
    beginMicrosoftDeviceLink: true,
    getASyncFolderList: true,
    getIPhoneSyncFolderList: true,
    getMicrosoftAccessToken: true,
    getMicrosoftAccountInfo: true,
    getMicrosoftAppSettings: true,
    removeMicrosoftAccount: true,
  },
  Mails: {},
  Notes: {},
  Occurrences: {},
  Principals: {},
  Server: {
    getOstrelSessionToken: true,
    getOstrelSettings: true,
    getOstrelUserEnabled: true,
    requestOstrelAccess: true,
  },
  Session: {
    canUserChangePassword: true,
    getAppPasswords: true,
    getAvailableLanguages: true,
    getAvailableTimeZones: true,
    getAvailableTimeZonesIncludeUnixZones: true,
    getOutOfOffice: true,
    getQuotaInformation: true,
    getSignatureImageList: true,
    getSpamSettings: true,
    getUserVoiceUrl: true,
    logout: true,
    recoverUserTwoFASecret: true,
    setupUserTwoFA: true,
    whoAmI: true,
  },
  Tasks: {},
  Uploads: {},
  Version: { getApiVersion: true, getProductVersion: true },
  im: { subscribeConversations: true, subscribePresence: true },
};

export function makeInterfaces(callMethod: CallMethod): Interfaces {
  const interfaces = Object.entries(BARE).map(([area, bare]) => [area, makeInterface(callMethod, area, bare)]);
  return Object.fromEntries(interfaces);
}

/** Makes each operation when it is first asked for. */
function makeInterface(callMethod: CallMethod, area: string, bare: object): object {
  return new Proxy<Record<string | symbol, unknown>>(
    {},
    {
      has: (_, name) => typeof name === 'string' && name !== 'then',
      get(operations, name) {
        if (typeof name === 'symbol' || name === 'then') return operations[name]; // an interface is no promise
        // callers know only the names that the types state
        return (operations[name] ??= operation(
          callMethod,
          `${area}.${name}` as MethodName,
          !Object.hasOwn(bare, name),
        ));
      },
    },
  );
}

function operation<M extends MethodName>(callMethod: CallMethod, method: M, takesParams: boolean) {
  if (takesParams) return (params: Params<M>, settings?: CallSettings<M>) => callMethod(method, params, settings);
  // The server expects parameters on every call, here an empty object.
  return (settings?: CallSettings<M>) => callMethod(method, {} as Params<M>, settings);
}
