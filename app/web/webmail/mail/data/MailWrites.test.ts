/*
 * Fails two moves to one folder on a fake server and checks which source folders are announced as
 * changed.
 */
import { expect, test, vi } from 'vitest';
import { changeDistributor, connection, hooks } from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { mailWrites } from './MailWrites.ts';

test('when the quota is reached, every folder that a joint move leaves reads its state anew', async () => {
  const server = new FakeServer();
  connection.http = server;
  hooks.serverErrors = () => undefined;
  const told = vi.spyOn(changeDistributor, 'fireChangeFolderStatusChanged').mockImplementation(() => undefined);
  const moves = [mailWrites.beginMove(['1'], 'target', ['a']), mailWrites.beginMove(['2', '3'], 'target', ['b', 'a'])];
  // Two separate calls make two requests; one call with both moves would merge them, as they share
  // a target.
  const answered = moves.map((move) => new Promise<void>((done) => mailWrites.sendMoves([{ move, done }])));
  for (const request of server.requests) request.fail(4102);
  await Promise.all(answered);
  // `a` comes twice, once for each failed request that names it as a source.
  expect(told.mock.calls).toEqual([['a'], ['b'], ['a']]);
});
