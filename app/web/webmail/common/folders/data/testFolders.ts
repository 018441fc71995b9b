import { expect } from 'vitest';
import { PASSWORD } from '../../../../../../server/data/people.ts';
import type { RunningServer } from '../../../../../../server/start.ts';
import { makeApi } from '../../../api/api.ts';
import { fetchHttp } from '../../../api/calls/fetchHttp.ts';
import type { Folder } from './Folder.ts';
import type { FolderNode } from './FolderNode.ts';
import { FolderStore } from './FolderStore.ts';
import { GlobalFolderStore } from './GlobalFolderStore.ts';

/** A user with a client of their own, for tests against a running server. */
export class FolderUser {
  readonly api;
  /** The messages shown to the user: codes of failed calls, and texts of the list's own boxes. */
  readonly told: unknown[] = [];
  readonly folders: GlobalFolderStore;
  readonly tree: FolderStore;

  constructor(
    server: RunningServer,
    readonly userName: string,
  ) {
    this.api = makeApi({ http: fetchHttp, hostName: server.origin, cookies: { cookie: '' } });
    this.api.hooks.serverErrors = (errors) => this.told.push([errors].flat()[0]?.code);
    const messages = {
      serverError: (message: string) => this.told.push(message),
      mustLogIn: async (message: string) => void this.told.push(message),
    };
    this.folders = new GlobalFolderStore(this.api, { messages, quietTime: 100 });
    this.tree = new FolderStore(this.folders);
  }

  async start(): Promise<this> {
    const application = { vendor: 'Test', name: 'Test' };
    const { result } = await this.api.Session.login({ userName: this.userName, password: PASSWORD, application });
    this.api.ajax.setToken(result.token);
    await this.folders.load();
    return this;
  }

  /** Starts the change feed. */
  async follow(): Promise<void> {
    const feed = this.api.changeDistributor;
    feed.longPollTimeout = 20;
    feed.run();
    const ask = () => {
      feed.abortCurrentRequest(); // one may be waiting already
      return feed.getChanges(true);
    };
    await expect.poll(ask, { interval: 5 }).toBe(true);
  }

  readonly named = (name: string): Folder =>
    found(
      this.folders.all.find((folder) => folder.name === name && !folder.isDeletedFolder()),
      name,
    );

  node(name: string): FolderNode {
    return found(
      this.tree.find((node) => node.name === name),
      name,
    );
  }
}

/** The rows as a user sees them, two blanks for each level. */
export function rows(tree: { getRange(): readonly FolderNode[] }): string[] {
  return tree.getRange().map(({ depth, name }) => '  '.repeat(depth - 1) + name);
}

function found<T>(thing: T | undefined, name: string): T {
  if (!thing) throw new Error(`There is no "${name}".`);
  return thing;
}
