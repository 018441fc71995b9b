import { afterAll, afterEach, beforeAll, expect } from 'vitest';
import { PASSWORD } from '../../../../../server/data/people.ts';
import { type RunningServer, startServer } from '../../../../../server/start.ts';
import { side } from '../../../../../server/testClient.ts';
import * as api from '../../api/api.ts';
import { endpointsOf } from '../../api/calls/endpoints.ts';
import { fetchHttp } from '../../api/calls/fetchHttp.ts';
import { sharedStores } from '../../frame/data/sharedStores.ts';
import { startServices } from '../../frame/start/startServices.ts';
import { getFolders } from '../folders/data/startFolders.ts';

/** Waits for something that the server has yet to tell, with patience for a busy machine. */
export const soon = <T>(read: () => T | Promise<T>) => expect.poll(read, { timeout: 20_000, interval: 20 });

/** Anna's window, signed in on a server of the test file's own and following its changes. */
export class PeopleUser {
  /** Codes of the errors that the user was told of. */
  readonly told: (number | undefined)[] = [];
  #server: RunningServer | undefined;
  #seen = 0;

  /** Each test finds new stores, and no fault left over. */
  static use(): PeopleUser {
    const user = new PeopleUser();
    beforeAll(() => user.#start());
    afterEach(async () => {
      for (const store of Object.values(sharedStores)) store.destroy();
      user.told.length = 0;
      await user.side('fault', { kind: 'release' });
      await user.mark();
    });
    afterAll(() => user.#server?.stop());
    return user;
  }

  folder(segment: string, user = 'anna.berg'): string {
    return `tavrostorage://folder/north.example/${user}/${segment}`;
  }

  side(command: string, body: object = {}) {
    if (!this.#server) throw new Error('The server has not started.');
    return side(this.#server, command, body);
  }

  /** A call of another client. */
  elsewhere(method: string, params: object = {}, user = 'anna.berg') {
    return this.side('as', { user, method, params });
  }

  fault(method: string, fault: object): Promise<void> {
    return this.side('fault', { ...fault, match: { method } });
  }

  /** The parameters of the answered calls of a method, since the test began or since `mark`. */
  async sent(method: string): Promise<Record<string, unknown>[]> {
    const { list } = await this.side('log', { since: this.#seen, method });
    return list.map(({ params }: { params: object }) => params);
  }

  async mark(): Promise<void> {
    this.#seen = (await this.side('log')).list.at(-1)?.number ?? 0;
  }

  async signIn(): Promise<void> {
    const application = { vendor: 'Test', name: 'Test' };
    const { result } = await api.Session.login({ userName: 'anna.berg', password: PASSWORD, application });
    api.ajax.setToken(result.token);
  }

  async #start(): Promise<void> {
    const server = await startServer({ now: Date.parse('2026-03-04T10:00:00Z') });
    this.#server = server;
    Object.assign(api.endpoints, endpointsOf(server.origin, { protocol: 'http:', host: '' }));
    api.connection.http = fetchHttp;
    api.hooks.serverErrors = (errors) => this.told.push(...[errors].flat().map(({ code }) => code));
    api.hooks.reportError = () => undefined;
    await this.signIn();
    const headers = { 'X-Token': api.ajax.getToken() ?? '' };
    startServices(await (await fetch(`${server.origin}/webmail/bootstrap`, { headers })).json());
    await getFolders().load();
    api.changeDistributor.longPollTimeout = 30;
    api.changeDistributor.run();
    // changes before the first key are told to nobody
    while ((await this.sent('Changes.getSyncKey')).length === 0);
  }
}
