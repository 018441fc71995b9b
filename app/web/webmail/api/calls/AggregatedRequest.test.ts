/*
 * Checks that a group of calls gives one report with the results in call order, using a fake
 * server whose requests the test answers by hand and in the order it chooses.
 */
import { expect, test, vi } from 'vitest';
import { makeApi } from '../api.ts';
import { AggregatedRequest } from './AggregatedRequest.ts';
import { FakeServer } from './FakeServer.ts';

test('several calls report once, when the last has ended', () => {
  const server = new FakeServer();
  const client = makeApi({ http: server, cookies: { cookie: '' } });
  client.hooks.serverErrors = () => {};
  const aggregate = new AggregatedRequest(client.callMethod);
  const options = { success: vi.fn(), failure: vi.fn() };
  const send = () =>
    aggregate.send(
      [{ apiFnName: 'Delegation.get' }, { apiFnName: 'Folders.getPermissions', params: { folderId: 'a' } }],
      options,
    );

  send();
  expect(server.requests.map(({ call }) => call.params)).toEqual([{}, { folderId: 'a' }]);
  // The second call ends first, and the other still runs, so a new `send` must throw; it does so
  // before making any request.
  server.requests[1]?.fail(1004);
  expect(send).toThrow("Can't send new requests because there are previous running.");
  // A null result still counts as success, so only place 1 is listed as failed.
  server.requests[0]?.answer(null);
  expect(options.success).not.toHaveBeenCalled();
  expect(options.failure.mock.calls).toEqual([
    [
      [
        { result: null, error: null, options: expect.objectContaining({ method: 'Delegation.get' }) },
        { result: null, error: expect.objectContaining({ code: 1004 }), options: expect.anything() },
      ],
      [1],
    ],
  ]);

  send();
  // The first two requests belong to the earlier round; the same object can send again once that
  // has ended.
  for (const request of server.requests.slice(2)) request.answer({});
  expect(options.success).toHaveBeenCalledTimes(1);
});
