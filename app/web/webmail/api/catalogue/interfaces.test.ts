import { expect, expectTypeOf, test, vi } from 'vitest';
import type { CallMethod } from '../calls/types.ts';
import { makeInterfaces } from './interfaces.ts';
import type * as api from './types.ts';

test('operations call their method with what the caller gave', async () => {
  const callMethod = vi.fn();
  // The operations only hand on what the transport returns, so a bare function will do.
  const { Mails, Folders, im, Server } = makeInterfaces(callMethod as CallMethod);
  const params = { ids: ['a'] };
  const settings = { timeout: 5 };

  Mails.getById(params, settings);
  Folders.get(settings);
  im.subscribePresence();
  Server.getOstrelSettings();

  expect(callMethod.mock.calls).toEqual([
    ['Mails.getById', params, settings],
    ['Folders.get', {}, settings],
    ['im.subscribePresence', {}, undefined],
    ['Server.getOstrelSettings', {}, undefined],
  ]);
  expect(callMethod.mock.calls[0]?.[1]).toBe(params);
  expectTypeOf<Awaited<ReturnType<typeof Folders.get>>['result']['list']>().toEqualTypeOf<api.Folder[]>();
});
