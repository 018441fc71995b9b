/*
 * Checks on a running server how files of a built client are given out: which packed form a
 * browser gets, and that a repeated request with the ETag is answered with 304. The files must be
 * written and packed before one of them is made newer.
 */
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { packFiles } from '../../tools/packFiles.ts';
import { type RunningServer, startServer } from '../start.ts';

const folder = mkdtempSync(join(tmpdir(), 'built-'));
const client = join(folder, 'client');
const text = 'let words = 1;\n'.repeat(100);
let server: RunningServer;

beforeAll(async () => {
  mkdirSync(client);
  for (const name of ['kept.js', 'changed.js']) writeFileSync(join(client, name), text);
  await packFiles(client);
  // Dates changed.js ten seconds ahead, in seconds as `utimesSync` takes them. Its packed copies
  // are then older than the file, and the last case expects it unpacked.
  const later = Date.now() / 1000 + 10;
  utimesSync(join(client, 'changed.js'), later, later);
  server = await startServer({ client });
});
afterAll(async () => {
  await server.stop();
  rmSync(folder, { recursive: true });
});

test.each([
  ['kept.js', 'gzip, deflate, br, zstd', 'br'],
  ['kept.js', 'gzip, br;q=0', 'gzip'],
  ['kept.js', 'identity', null],
  ['changed.js', 'gzip, br', null],
])('%s goes to a browser that takes "%s" packed by %s, and is the same text', async (name, accepted, encoding) => {
  const ask = (headers = {}) =>
    fetch(`${server.origin}/webmail/${name}`, { headers: { 'Accept-Encoding': accepted, ...headers } });
  const answer = await ask();
  expect(answer.headers.get('Content-Encoding')).toBe(encoding);
  // `fetch` unpacks the body itself, so each encoding must yield the same text.
  expect(await answer.text()).toBe(text);
  expect((await ask({ 'If-None-Match': answer.headers.get('ETag') })).status).toBe(304);
});
