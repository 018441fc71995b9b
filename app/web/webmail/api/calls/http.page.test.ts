/*
 * Sends real requests through `pageHttp` and checks that its two routes, `fetchHttp` for small
 * requests with `keepalive` and `XMLHttpRequest` for the others, keep the same contract.
 * `answerTo` turns `done` into a promise; tests that count calls of `done` use `send` directly.
 */
import { describe, expect, test, vi } from 'vitest';
import { setFaultSink } from '../../../ui/faults.ts';
import { type HttpAnswer, type HttpRequest, pageHttp } from './http.ts';

/** The page's own server knows no such address, which is answer enough. */
const request: HttpRequest = {
  url: '/no-such-page',
  method: 'POST',
  headers: { 'X-Token': 'a' },
  body: '',
  timeout: 0,
};

const answerTo = (changes: Partial<HttpRequest>) =>
  new Promise<HttpAnswer>((resolve) => pageHttp.send({ ...request, ...changes }, resolve));

describe('a request of the page', () => {
  // The last body has 40,000 characters but 80,000 bytes in UTF-8, more than the 65,536 allowed,
  // so it goes by `XMLHttpRequest` in spite of `keepalive`.
  test.each([
    ['', {}],
    ['that may outlive the page', { keepalive: true, timeout: 60_000 }],
    ['that is too big for that', { keepalive: true, body: 'ä'.repeat(40_000) }],
  ])('%s gives the answer of the server', async (_, changes) => {
    const answer = await answerTo(changes);
    expect(answer.status).toBe(404);
    expect(answer.getResponseHeader('content-length')).toBe(String(answer.responseText.length));
  });

  test('is answered beside others that may outlive the page, however big they are together', async () => {
    // All three are sent before an answer can come. The first takes 40,000 bytes; the second would
    // make 80,000 and goes by `XMLHttpRequest`; the third makes 40,001 and fits again.
    const big = { keepalive: true, timeout: 60_000, body: 'a'.repeat(40_000) };
    const answers = await Promise.all([answerTo(big), answerTo(big), answerTo({ ...big, body: 'a' })]);
    expect(answers.map(({ status }) => status)).toEqual([404, 404, 404]);
  });

  test('gives 0 without a connection', async () => {
    expect(await answerTo({ url: 'http://127.0.0.1:1/' })).toMatchObject({ status: 0, responseText: '' });
  });

  test('ends at once when it is aborted, and only once', async () => {
    const statuses: number[] = [];
    const abort = pageHttp.send(request, ({ status }) => statuses.push(status));
    abort();
    expect(statuses).toEqual([-1]);
    abort();
    // A whole further round trip gives a late second answer the time to show up.
    await answerTo({});
    expect(statuses).toEqual([-1]);
  });

  test('reports what its receiver throws, and ends only once', async () => {
    const fault = new Error('broken');
    const done = vi.fn(() => {
      throw fault;
    });
    // Set before the request is sent. The exception leaves `end` after the `catch` that stands for
    // network failures, so it reaches `reportFault` and doesn't cause a second answer.
    const reported = new Promise(setFaultSink);
    pageHttp.send({ ...request, keepalive: true, timeout: 60_000 }, done);
    expect([await reported, done.mock.calls.length]).toEqual([fault, 1]);
    setFaultSink(undefined);
  });

  test('tells how much of a file has left', async () => {
    const loaded: number[] = [];
    const body = new Blob([new Uint8Array(300_000)]);
    // Without `keepalive` the file goes by `XMLHttpRequest`, the route that reports progress.
    await answerTo({ body, onProgress: (progress) => loaded.push(progress.loaded / progress.total) });
    expect(loaded.at(-1)).toBe(1);
  });
});
