import { ajax, calls, endpoints, hooks, type makeApi } from '../api.ts';
import { SocketImpl } from './SocketImpl.ts';

type Client = Pick<ReturnType<typeof makeApi>, 'ajax' | 'calls' | 'hooks'>;

/** Gives a client the socket for its chat methods. */
export function connectChat(client: Client, openSocket: () => WebSocket): SocketImpl {
  const socket = new SocketImpl({
    hooks: client.hooks,
    openSocket,
    isSessionExpired: () => client.ajax.isSessionExpired,
  });
  client.calls.chat = socket;
  return socket;
}

/** The chat socket of this window. Its code loads with the roster, which signs on to it: the mail list does without. */
export const socketImpl = connectChat({ ajax, calls, hooks }, () => new WebSocket(endpoints.WS_PATH));
globalThis.window?.addEventListener('pagehide', () => socketImpl.doDisconnect());
