/*
 * Lets a copy of three notes end in different ways and compares what `attempt` makes of it. `copy`
 * builds a fresh client, starts the call, ends its request with the function of the test row, and
 * then returns the attempt with its `refused` map cut down to the indexes, next to the codes that
 * the `serverErrors` hook got.
 */
import { expect, test } from 'vitest';
import { makeApi } from '../api.ts';
import { attempt } from './attempt.ts';
import { type FakeRequest, FakeServer } from './FakeServer.ts';
import type { Quiet } from './types.ts';

/**
 * Without an error for the whole call, only indexes 0 and 2 end up in `refused`; input 1 is
 * missing there because it was copied.
 */
const partly = (request: FakeRequest) =>
  request.answer({
    errors: [
      { inputIndex: 0, code: 1002 },
      { inputIndex: 2, code: 1004 },
    ],
    result: [{ inputIndex: 1, id: 'copy' }],
  });

async function copy(end: (request: FakeRequest) => void, quiet?: Quiet) {
  const server = new FakeServer();
  const client = makeApi({ http: server, cookies: { cookie: '' } });
  const shown: unknown[] = [];
  client.hooks.serverErrors = (errors) => shown.push(...[errors].flat().map(({ code }) => code));
  const outcome = attempt(client.Notes.copy({ ids: ['a', 'b', 'c'], folder: 'f' }, { quiet }));
  // The request has to end before the `await` below, which would otherwise wait for an answer that
  // nobody gives.
  end(server.last);
  const { refused, ...rest } = await outcome;
  return { ...rest, refused: [...refused.keys()], shown };
}

test.each<[string, (request: FakeRequest) => void, object]>([
  ['success', (request) => request.answer({ result: [] }), { ok: true, refused: [], uncertain: false, shown: [] }],
  ['a refusal', (request) => request.fail(1004), { ok: false, refused: [0, 1, 2], uncertain: false, shown: [1004] }],
  ['a partial success', partly, { ok: false, refused: [0, 2], uncertain: false, result: { result: [{ id: 'copy' }] } }],
  ['a lost answer', (request) => request.end({ status: 0 }), { refused: [0, 1, 2], uncertain: true, aborted: false }],
  ['an abort', (request) => request.end({ status: -1 }), { ok: false, uncertain: true, aborted: true, shown: [] }],
])('an attempt tells %s', async (_, end, expected) => expect(await copy(end)).toMatchObject(expected));

test.each<[Quiet, number[]]>([
  [false, [1002, 1004]],
  [true, []],
  [[1002], [1004]],
  [[1002, 1004], []],
])('with quiet %j the user is shown %j, and the caller still gets every error', async (quiet, shown) => {
  expect(await copy(partly, quiet)).toMatchObject({ shown, errors: [{ code: 1002 }, { code: 1004 }] });
});

test('a programming error is not taken for a refusal', async () => {
  // A `TypeError` is no `CallFailure`, so `attempt` throws it on.
  await expect(attempt(Promise.reject(new TypeError('oops')))).rejects.toThrow('oops');
});
