/*
 * Starts the server from the command line and prints where to reach it and how to sign in. The
 * options are checked before anything starts, and whatever is thrown until the server runs ends in
 * one catch that prints a message and exits with code 1. After that only a signal stops the
 * process.
 */
import { readFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { PASSWORD } from './data/people.ts';
import { type ServerOptions, startServer } from './start.ts';
import { isTimeZone } from './world/zone.ts';

const USAGE = `Starts the local server with a mailbox to look at.

  --port N          port of the web client (8080, or a free one)
  --host NAME       address to listen on (127.0.0.1)
  --client DIR      folder of the built web client
  --second N        port for the pictures that mails call from elsewhere
  --now DATE        what the server's clock shows at the start, like 2026-03-02T09:00:00Z
  --time-zone ZONE  time zone of the users, like Europe/Prague
  --multi-server    each mailbox answers as if it lay on a server of its own
  --key, --cert     PEM files, for an encrypted address beside the plain one`;

try {
  const { values } = parseArgs({
    options: {
      port: { type: 'string' },
      host: { type: 'string' },
      client: { type: 'string' },
      second: { type: 'string' },
      now: { type: 'string' },
      'time-zone': { type: 'string' },
      'multi-server': { type: 'boolean' },
      key: { type: 'string' },
      cert: { type: 'string' },
      help: { type: 'boolean', short: 'h' },
    },
  });
  if (values.help) {
    console.log(USAGE);
    process.exit(0);
  }
  const zone = values['time-zone'];
  if (zone && !isTimeZone(zone)) throw new Error(`There is no time zone "${zone}".`);
  const now = values.now === undefined ? undefined : Date.parse(values.now);
  // `Number.isNaN` is false for undefined, so a missing `--now` passes and only text that
  // `Date.parse` cannot read is refused.
  if (Number.isNaN(now)) throw new Error(`"${values.now}" is no date.`);
  const options: ServerOptions = {
    host: values.host,
    client: values.client,
    second: readPort(values.second ?? '0'),
    now,
    timeZone: zone,
    isMultiServer: values['multi-server'],
    key: values.key && readFileSync(values.key, 'utf8'),
    cert: values.cert && readFileSync(values.cert, 'utf8'),
  };
  // A port that was asked for is tried once, and if it is taken the user is told so. Without one,
  // a failed start on 8080 is followed by a second start that names no port.
  const server = values.port
    ? await startServer({ ...options, port: readPort(values.port) })
    : await startServer({ ...options, port: 8080 }).catch(() => startServer(options));
  console.log(`Quorvel client: ${server.origin}/webmail/`);
  if (server.secureOrigin) console.log(`Encrypted: ${server.secureOrigin}/webmail/`);
  console.log('user: anna.berg');
  console.log(`password: ${PASSWORD}`);
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    // `once` removes the handler after its first call, so a second Ctrl+C ends the process even if
    // `stop` hangs.
    process.once(signal, () => void server.stop().then(() => process.exit(0)));
  }
} catch (error) {
  const isTaken = error instanceof Error && 'code' in error && error.code === 'EADDRINUSE';
  console.error(isTaken ? 'The port is in use. Choose another one with --port.' : String(error));
  process.exit(1);
}

function readPort(text: string): number {
  const port = Number(text);
  // Zero passes, which for Node means a free port chosen by the system.
  if (Number.isInteger(port) && port >= 0 && port < 65_536) return port;
  throw new Error(`"${text}" is no port.`);
}
