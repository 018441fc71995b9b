import { checkParams } from '../../app/web/webmail/api/catalogue/checkParams.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { pageOf, sortBy } from '../api/query.ts';
import { type Api, invalidParams, methodNotFound, runMethod } from '../http/rpc.ts';
import { CONNECTIONS, type Row, WEB_SESSIONS } from './rows.ts';

export const ADMIN_API = '/admin/api/jsonrpc/';

const LISTS = new Map<string, readonly Row[]>([
  ['Server.getConnections', CONNECTIONS],
  ['Server.getWebSessions', WEB_SESSIONS],
]);

/** As much of the administration's interface as its stand-in page needs: two lists, and saving settings. */
export const adminApi: Api = {
  offersLogin: false,
  async run(services, session, call, ...rest) {
    const { method, params } = call;
    if (method === 'Session.setSettings') return runMethod(services, session, call, ...rest);
    const rows = LISTS.get(method);
    if (!rows) throw methodNotFound(method);
    // the query has the same form as that of any list in the catalogue
    const wrong = checkParams('Notes.get', { folderIds: [], query: params.query ?? {} });
    if (wrong) throw invalidParams(method, params, wrong);
    const query = (params.query ?? {}) as ApiRecord<'SearchQuery'>; // checked above
    const sorted = sortBy(rows, query.orderBy ?? [], (row, column) => row[column], 'en');
    return { result: { list: pageOf(sorted, query), totalItems: rows.length }, hasChanged: false };
  },
};
