import { syncFolders } from '../api/syncFolders.ts';
import { type Api, methodNotFound, runMethod } from '../http/rpc.ts';

export const INTEGRATION_API = '/integration/mobile/api/jsonrpc/';

/** The login of the integration page opens the lists of sync folders, and nothing else. */
export const integrationApi: Api = {
  offersLogin: false,
  sessionsOf: (world) => world.integrationSessions,
  run(services, session, call, ...rest) {
    if (!Object.hasOwn(syncFolders, call.method)) throw methodNotFound(call.method);
    return runMethod(services, session, call, ...rest);
  },
};
