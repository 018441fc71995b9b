/*
 * Runs the mail client's own API code against a server that is started for one test, and lets the
 * test prepare folders, read the server's log of calls and order faults. `start` has to come
 * first: it points the shared `api` objects at the new server, signs in and loads the folders in
 * which `folder` and `folderOf` look. Those objects belong to the module, so a second `start`
 * redirects them for an earlier user as well. `mark` and `sent` share a place in the log, which
 * keeps a test's preparations out of its results.
 */
import { PASSWORD } from '../../../../../server/data/people.ts';
import { type RunningServer, startServer } from '../../../../../server/start.ts';
import { side } from '../../../../../server/testClient.ts';
import * as api from '../../api/api.ts';
import { endpointsOf } from '../../api/calls/endpoints.ts';
import { fetchHttp } from '../../api/calls/fetchHttp.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';

/** The window's own connection, signed in on a server of the test's own. */
export class MailUser {
  /** Codes of the errors shown to the user. */
  readonly told: (number | undefined)[] = [];

  #folders = 0;
  /**
   * The number of the last call in the log at the latest `mark`, and 0 until then.
   */
  #seen = 0;

  private constructor(readonly server: RunningServer) {}

  static async start(): Promise<MailUser> {
    const server = await startServer({ now: Date.parse('2026-03-04T10:00:00Z') });
    const user = new MailUser(server);
    Object.assign(api.endpoints, endpointsOf(server.origin, { protocol: 'http:', host: '' }));
    api.connection.http = fetchHttp;
    // One error and a list of errors both end up as a flat list, so a test can compare `told` with
    // plain codes.
    api.hooks.serverErrors = (errors) => user.told.push(...[errors].flat().map(({ code }) => code));
    api.hooks.reportError = () => undefined;
    const application = { vendor: 'Test', name: 'Test' };
    const { result } = await api.Session.login({ userName: 'anna.berg', password: PASSWORD, application });
    api.ajax.setToken(result.token);
    await getFolders().load();
    return user;
  }

  folder(subType: api.FolderSubType): Folder {
    const folder = getFolders().all.find((one) => one.subType === subType && one.isPlaceMailbox());
    if (!folder) throw new Error(`There is no ${subType}.`);
    return folder;
  }

  /** A new folder with mails named "001", "002" and so on; `unread` ones are new. */
  async folderOf(count: number, marks: api.Mail = {}): Promise<Folder> {
    const inbox = this.folder('FSubInbox');
    const { write } = getFolders();
    const folder = write.newFolder(inbox, { name: `Folder ${++this.#folders}` });
    await write.create(folder);
    // `marks` is spread last and so wins over the defaults. Three digits keep the order of texts
    // equal to that of numbers up to 999: "002" comes before "010".
    const mails = Array.from({ length: count }, (_, place) => ({
      folderId: folder.id,
      subject: String(place + 1).padStart(3, '0'),
      displayableParts: [{ contentType: 'ctTextPlain' as const, content: 'Text' }],
      isSeen: true,
      ...marks,
    }));
    await api.Mails.create({ mails });
    // The mails were created past the folder store, so it has to load again to learn of them.
    await getFolders().reload();
    return folder;
  }

  /** The parameters of the calls of these methods since `mark`, in their order. */
  async sent(...methods: string[]): Promise<[method: string, params: Record<string, unknown>][]> {
    const { list } = await side(this.server, 'log', { since: this.#seen });
    return (list as { method: string; params: Record<string, unknown> }[])
      .filter(({ method }) => methods.includes(method))
      .map(({ method, params }) => [method, params]);
  }

  /** From now on `sent` lists only later calls. */
  async mark(): Promise<void> {
    const { list } = await side(this.server, 'log');
    this.#seen = list.at(-1)?.number ?? 0;
  }

  fault(order: object): Promise<void> {
    return side(this.server, 'fault', order);
  }
}
