import { connection } from '../../api/api.ts';
import { mailWrites } from './MailWrites.ts';

/** Sends the user's pending flag changes, moves and deletions while the window closes. */
export function flushBeforeUnload(): void {
  const { http } = connection;
  connection.http = { send: (request, done) => http.send({ ...request, keepalive: true }, done) };
  try {
    mailWrites.sendAll();
  } finally {
    connection.http = http;
  }
}
