import { Ajax, type Connection } from './calls/Ajax.ts';
import { AjaxUpload } from './calls/AjaxUpload.ts';
import { CallApi } from './calls/CallApi.ts';
import { endpointsOf } from './calls/endpoints.ts';
import { defaultHooks } from './calls/hooks.ts';
import { type HttpClient, pageHttp } from './calls/http.ts';
import { type CookieJar, SessionToken } from './calls/SessionToken.ts';
import type { CallMethod } from './calls/types.ts';
import { makeInterfaces } from './catalogue/interfaces.ts';

/**
 * The client's connection to its server. One import gives calls and records:
 *
 *     import * as api from '…/api/api.ts';
 *     const { result } = await api.Mails.get({ folderIds, query });
 *     const mails: api.Mail[] = result.list;
 */
export type * from './catalogue/types.ts';

/** What the connection uses of the page it runs in. */
export interface Surroundings {
  http: HttpClient;
  cookies: CookieJar;
  page: { protocol: string; host: string };
  /** Empty for the server of the page itself. */
  hostName: string;
}

/** Everything of one window. Tests make their own, with what stands in for page and server. */
export function makeApi(surroundings: Partial<Surroundings> = {}) {
  const page = surroundings.page ?? globalThis.location ?? { protocol: 'http:', host: 'localhost' };
  const endpoints = endpointsOf(surroundings.hostName ?? '', page);
  const jar = surroundings.cookies ?? globalThis.document ?? { cookie: '' };
  const connection: Connection = {
    http: surroundings.http ?? pageHttp,
    token: new SessionToken(jar, page.protocol === 'https:'),
    hooks: defaultHooks(),
  };
  const ajaxUpload = new AjaxUpload(connection);
  const ajax = new Ajax(connection, ajaxUpload);
  const calls = new CallApi(
    ajax,
    {
      callMethod: () => {
        throw new Error('no chat yet');
      },
    },
    endpoints,
  );
  const callMethod: CallMethod = (method, params, settings) => calls.callMethod(method, params, settings);
  return { ...makeInterfaces(callMethod), callMethod, endpoints, connection, ajax, ajaxUpload };
}

/** The connection of this window. */
export const {
  Alarms,
  CallManager,
  Certificates,
  Changes,
  Clients,
  Contacts,
  Delegation,
  Downloads,
  Events,
  Filters,
  Folders,
  FreeBusy,
  im,
  Integration,
  Mails,
  Notes,
  Occurrences,
  Principals,
  Server,
  Session,
  Tasks,
  Uploads,
  Version,
  callMethod,
  endpoints,
  connection,
  ajax,
  ajaxUpload,
} = makeApi();
