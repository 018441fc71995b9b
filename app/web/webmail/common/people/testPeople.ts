import { afterEach, beforeAll, expect } from 'vitest';
import { PASSWORD } from '../../../../../server/data/people.ts';
import { side } from '../../../../../server/testClient.ts';
import * as api from '../../api/api.ts';
import { sharedStores } from '../../frame/data/sharedStores.ts';
import { startServices } from '../../frame/start/startServices.ts';
import { useAnna } from '../items/testItems.ts';

/** Waits for something that the server has yet to send, with patience for a busy machine. */
export const soon = <T>(read: () => T | Promise<T>) => expect.poll(read, { timeout: 20_000, interval: 20 });

/** Anna with her settings and constants. Each test finds new stores of people, and no answer held back. */
export function usePeople() {
  const anna = useAnna();
  const command = (name: string, body: object = {}) => side(anna.user.server, name, body);
  beforeAll(async () => {
    const headers = { 'X-Token': api.ajax.getToken() ?? '' };
    startServices(await (await fetch(`${anna.user.server.origin}/webmail/bootstrap`, { headers })).json());
  });
  afterEach(async () => {
    for (const name of ['StatusStore', 'MailAddressStore', 'GlobalContactStore'] as const)
      sharedStores[name]?.destroy();
    await command('fault', { kind: 'release' });
    await anna.user.mark();
  });

  return {
    get told() {
      return anna.user.told;
    },
    side: command,
    elsewhere: anna.elsewhere,
    mark: () => anna.user.mark(),
    /** The id of one of her folders, also of one that no list holds. */
    folder: (segment: string) => `tavrostorage://folder/north.example/anna.berg/${segment}`,
    fault: (method: string, fault: object) => anna.user.fault({ ...fault, match: { method } }),
    /** The parameters of the answered calls of a method, since the test began or since `mark`. */
    sent: async (method: string) => (await anna.user.sent(method)).map(([, params]) => params),
    async signIn(): Promise<void> {
      const application = { vendor: 'Test', name: 'Test' };
      const { result } = await api.Session.login({ userName: 'anna.berg', password: PASSWORD, application });
      api.ajax.setToken(result.token);
    },
  };
}
