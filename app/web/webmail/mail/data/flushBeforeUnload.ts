import { connection } from '../../api/api.ts';
import type { HttpClient } from '../../api/calls/http.ts';
import { mailWrites } from './MailWrites.ts';

/** Sends requests that outlive the page. Their answers are ignored. */
const keepaliveHttp: HttpClient = {
  send({ body, headers, method, url }) {
    // browsers limit keepalive requests to 64 KB; a bigger one may still get through as a normal request
    const send = (keepalive: boolean) => fetch(url, { method, headers, body, keepalive });
    void send(true).catch(() => send(false).catch(() => undefined));
    return () => undefined;
  },
};

/** Sends the user's pending flag changes, moves and deletions while the window closes. */
export function flushBeforeUnload(): void {
  const { http } = connection;
  connection.http = keepaliveHttp;
  try {
    mailWrites.sendAll();
  } finally {
    connection.http = http;
  }
}
