/*
 * Measures the local server without a browser. First the built server is started several times as
 * a process of its own; then another one is started from here and asked for pages of mails, and at
 * last for news by many waiting requests. `client` signs in and returns a function for further
 * calls, which the measurements share. The server is stopped even when one of them fails.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { Agent, request } from 'node:http';
import { PASSWORD } from '../server/data/people.ts';
import { type RunningServer, startServer } from '../server/start.ts';

const POLLS = 1000;
const BY_DATE = [{ columnName: 'receiveDate', direction: 'Desc' }];

/** How quickly the local server starts and answers, and how many clients may wait for news. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const start = await timeStart();
  const server = await startServer();
  try {
    const big = await client(server, 'big');
    const page = async (start: number, orderBy: object[]) => {
      const folderIds = ['tavrostorage://folder/north.example/big/log'];
      const from = performance.now();
      await big('Mails.get', { folderIds, query: { start, limit: 50, orderBy } });
      return performance.now() - from;
    };
    // Has to be the first request for this folder, or the server might already have it at hand.
    const first = await page(0, BY_DATE);
    const pages: number[] = [];
    // From 0 to 5,950 in steps of 50, which makes 120 pages; their median is at index 60.
    for (let at = 0; at < 6000; at += 50) pages.push(await page(at, BY_DATE));
    const sorted: number[] = [];
    // One time for each of three columns, so the middle one is reported.
    for (const columnName of ['subject', 'size', 'from'])
      sorted.push(await page(0, [{ columnName, direction: 'Asc' }]));
    return [
      ...start,
      { name: 'server: first look into a folder of 6,000 mails', value: first, unit: 'ms' },
      { name: 'server: a page of 50 out of 6,000 mails', value: median(pages), unit: 'ms' },
      { name: 'server: the same, sorted anew', value: median(sorted), unit: 'ms' },
      { name: `server: a mail reaches ${POLLS} waiting clients`, value: await timePolls(server), unit: 'ms' },
    ];
  } finally {
    await server.stop();
  }
}

/** From the command to the line with the client's address; none when the server isn't built. */
async function timeStart(): Promise<{ name: string; value: number; unit: string }[]> {
  // An empty list adds no line to the results and lets the other measurements go on.
  if (!existsSync('dist/server/main.js')) return [];
  const times: number[] = [];
  for (let run = 0; run < 5; run++) {
    const from = performance.now();
    // Port 0 lets the system choose a free one, so the runs can't collide with a server that is
    // already there.
    const child = spawn(process.execPath, ['dist/server/main.js', '--port', '0'], {
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    await once(child.stdout, 'data');
    times.push(performance.now() - from);
    child.kill();
    // Waits until the process has ended, so that it doesn't compete with the next start.
    await once(child, 'exit');
  }
  return [{ name: 'server: start', value: median(times), unit: 'ms' }];
}

async function timePolls(server: RunningServer): Promise<number> {
  const anna = await client(server, 'anna.berg');
  const { syncKey } = (await anna('Changes.getSyncKey', {})) as { syncKey: object };
  // The polls share one key, taken before the mail exists, so the mail is news to each of them.
  // They are not awaited yet, as they are meant to stay open.
  const polls = Array.from({ length: POLLS }, () => anna('Changes.get', { lastSyncKey: syncKey, timeout: 60 }));
  await anna('Changes.getSyncKey', {}); // by now the others have arrived, too
  const from = performance.now();
  const mail = {
    subject: 'Hello',
    to: [{ address: 'anna.berg@north.example' }],
    displayableParts: [{ contentType: 'ctTextHtml', content: 'Hello' }],
    send: true,
  };
  await anna('Mails.create', { mails: [mail] });
  // The slowest poll sets the time, and a single failed one makes the whole measurement fail.
  await Promise.all(polls);
  return performance.now() - from;
}

type Caller = (method: string, params: object) => Promise<object>;

/** Plain requests over kept connections, so that the server is measured and not the client. */
async function client({ origin }: RunningServer, userName: string): Promise<Caller> {
  // Waiting polls hold their connections, so there must be more than 1,000; with fewer, the call
  // that creates the mail would queue behind the polls it is to wake.
  const agent = new Agent({ keepAlive: true, maxSockets: POLLS + 10 });
  let token = '';
  const call: Caller = (method, params) =>
    new Promise((resolve, reject) => {
      // The token is read at each call: empty for the login, and the one from its answer
      // afterwards.
      const headers = { 'Content-Type': 'application/json', 'X-Token': token };
      const sent = request(`${origin}/webmail/api/jsonrpc/`, { method: 'POST', agent, headers }, (response) => {
        const chunks: Buffer[] = [];
        response.on('data', (chunk: Buffer) => chunks.push(chunk));
        response.on('end', () => {
          // The chunks are joined before decoding, since a character of several bytes may be split
          // between two of them.
          const { result, error } = JSON.parse(Buffer.concat(chunks).toString('utf8'));
          // A refused call is known by the `error` in its answer; the HTTP status isn't looked at.
          if (error) reject(new Error(error.message));
          else resolve(result);
        });
      });
      sent.on('error', reject);
      // The id can be the same throughout, because each answer comes back on its own HTTP request.
      sent.end(JSON.stringify({ jsonrpc: '2.0', id: 1, method, params }));
    });
  const signedIn = (await call('Session.login', { userName, password: PASSWORD, application: {} })) as {
    token: string;
  };
  token = signedIn.token;
  return call;
}

function median(values: number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
}
