// The client's connection to its server. One import gives calls and records:
//
//     import * as api from '…/api/api.ts';
//     const { result } = await api.Mails.get({ folderIds, query });
//     const mails: api.Mail[] = result.list;
//
// `catalogue/areas/` describes all methods and records, and `calls/` sends the requests. `feed/` brings what changes on
// the server or in the client to the views, and `relay/` passes it between the user's windows. `socket/` is for the chat.

import { Ajax, type Connection } from './calls/Ajax.ts';
import { type Attempt, attempt } from './calls/attempt.ts';
import { CallApi } from './calls/CallApi.ts';
import { endpointsOf } from './calls/endpoints.ts';
import { defaultHooks } from './calls/hooks.ts';
import { type HttpClient, pageHttp } from './calls/http.ts';
import { type CookieJar, SessionToken } from './calls/SessionToken.ts';
import type { CallMethod } from './calls/types.ts';
import { makeInterfaces } from './catalogue/interfaces.ts';
import type { CertStoreStatus } from './catalogue/types.ts';
import { ChangeDistributor, type ParentFeed } from './feed/ChangeDistributor.ts';
import { PostMessagePropagator, type RelayWindow } from './relay/PostMessagePropagator.ts';

export type * from './catalogue/types.ts';

export { type Attempt, attempt };

/** What the connection uses of the page it runs in. */
export interface Surroundings {
  http: HttpClient;
  cookies: CookieJar;
  page: { protocol: string; host: string };
  /** Empty for the server of the page itself. By default it is what the host page has set before the client loads. */
  hostName: string;
  window: ClientWindow;
}

interface ClientWindow extends RelayWindow {
  /** The change feed of the window that opened this one, which sets it here. */
  ParentChangeDistributor?: ParentFeed;
}

// a script outside the modules sets it, so no declaration can type it
const hostPage = globalThis as { dedov?: { api?: { settings?: { HOST_NAME?: string } } } };

/** All connections of one window. Tests make their own, with stand-ins for page and server. */
export function makeApi(surroundings: Partial<Surroundings> = {}) {
  const page = surroundings.page ?? globalThis.location ?? { protocol: 'http:', host: 'localhost' };
  const endpoints = endpointsOf(surroundings.hostName ?? hostPage.dedov?.api?.settings?.HOST_NAME ?? '', page);
  const jar = surroundings.cookies ?? globalThis.document ?? { cookie: '' };
  const hooks = defaultHooks();
  const connection: Connection = {
    http: surroundings.http ?? pageHttp,
    token: new SessionToken(jar, page.protocol === 'https:'),
    hooks,
  };
  const ajax = new Ajax(connection);
  const calls = new CallApi(ajax, endpoints);
  const callMethod: CallMethod = (method, params, settings) => calls.callMethod(method, params, settings);

  const win: ClientWindow | undefined = surroundings.window ?? globalThis.window;
  const postMessagePropagator: PostMessagePropagator = new PostMessagePropagator(win, hooks, {
    ReloginStateChanged: (token: string, userId?: string) => {
      // the window may outlive its opener's session; the kept requests must not go out in another user's
      const isOwn = userId === hooks.userId() && token === ajax.getToken();
      if (isOwn) changeDistributor.fireReloginStateChanged(token);
    },
    ChangeCertStoreStatusChanged: (status: CertStoreStatus) =>
      changeDistributor.fireChangeCertStoreStatusChanged(status),
    LocalMailChacheChanged: (mail: unknown, isRaw: boolean) =>
      changeDistributor.fireLocalMailChacheChanged(mail, isRaw),
    SendMessageToParent: (address: string) => hooks.sendMessageToParent(address),
    MailSent: (mailId: string, fullMessageId: string) => hooks.events.fire('mailsent', mailId, fullMessageId),
  });
  const changeDistributor: ChangeDistributor = new ChangeDistributor(
    callMethod,
    hooks,
    postMessagePropagator,
    () => win?.ParentChangeDistributor,
    () => ajax.sessionRenewed(),
  );
  return {
    ...makeInterfaces(callMethod),
    callMethod,
    endpoints,
    connection,
    hooks,
    apiEvents: hooks.events,
    ajax,
    calls,
    changeDistributor,
    postMessagePropagator,
  };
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
  hooks,
  apiEvents,
  ajax,
  calls,
  changeDistributor,
  postMessagePropagator,
} = makeApi();
