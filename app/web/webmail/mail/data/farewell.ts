import { connection } from '../../api/api.ts';
import type { HttpClient } from '../../api/calls/http.ts';
import { mailWrites } from './MailWrites.ts';

/** Sends requests that outlive the page, and tells nobody how they ended. */
const farewellHttp: HttpClient = {
  send({ body, headers, method, url }) {
    // browsers take no more than 64 KB this way; a bigger request may still make it as a usual one
    const send = (keepalive: boolean) => fetch(url, { method, headers, body, keepalive });
    void send(true).catch(() => send(false).catch(() => undefined));
    return () => undefined;
  },
};

/** The window closes or is left: the user's last marks, moves and removals still go out. */
export function sayFarewell(): void {
  const { http } = connection;
  connection.http = farewellHttp;
  try {
    mailWrites.sendAll();
  } finally {
    connection.http = http;
  }
}
