/*
 * Starts the mail module in a real page against a `FakeServer`, for tests that drive it as a user
 * would and then look at the page or at the requests. `start` builds the screen and must be
 * awaited; `open` then fills a folder with mails, the actions follow, and `end` cleans up.
 * Timeouts and dates are faked, so nothing that waits on a timeout happens until `pass` moves the
 * clock. The server's handlers read `mails`, `changes` and the flags at each request, so a test
 * can change them between two steps.
 */
import { vi } from 'vitest';
import { setEnvironment } from '../../../ui/environment.ts';
import * as api from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import type { ApplicationServices } from '../../frame/application/ModuleDefinition.ts';
import { msg } from '../../frame/application/Msg.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import '../../styles/client.css';
import { folder } from '../../common/folders/data/fakeFolders.ts';
import { startFolders } from '../../common/folders/data/startFolders.ts';
import { registerFeatures } from '../../features.ts';
import { getMailStore } from '../data/startMailData.ts';
import { Mail } from '../Mail.ts';
import { MailController } from '../MailController.ts';
// fetched on first use otherwise, which no fake clock waits for
import '../folders/MailFolderContextMenu.ts';
import '../list/MailContextMenu.ts';
import './MailMoves.ts';

const ME = { emailAddress: 'me@x.org' };
const FOLDERS = [
  folder('root', 0, ME),
  folder('Inbox', 1, { ...ME, subType: 'FSubInbox', messageUnread: 5 }),
  folder('Trash', 1, { ...ME, subType: 'FSubDeletedItems', messageUnread: 2 }),
  folder('Junk', 1, { ...ME, subType: 'FSubJunkEmail' }),
  folder('Pears', 1, ME),
];
const COMMON = [
  folder('public', 0, { placeType: 'FPlacePublic' }),
  folder('Press', 1, { emailAddress: 'public@x.org', placeType: 'FPlacePublic' }),
];
const SHARED = [
  folder('bens', 0, { placeType: 'FPlacePeople' }),
  folder("Ben's Inbox", 1, { emailAddress: 'Ben@x.org', placeType: 'FPlacePeople', subType: 'FSubInbox' }),
  folder("Ben's Junk", 1, { emailAddress: 'Ben@x.org', placeType: 'FPlacePeople', subType: 'FSubJunkEmail' }),
  folder('Sketches', 1, { emailAddress: 'Ben@x.org', placeType: 'FPlacePeople' }),
  folder('Fees', 1, { emailAddress: 'Ben@x.org', placeType: 'FPlacePeople', access: 'FAccessReadOnly' }),
];

/** The whole mail module in the page, over a server that holds these mails. */
export class TestScreen {
  mails: api.Mail[] = [];
  /**
   * Handed out once: the next `Changes.get` takes them all and leaves the list empty.
   */
  changes: api.Change[] = [];
  /** The server moves and copies nothing. */
  refuses = false;
  /** The server can't give whole mails. */
  isBusy = false;
  /** While it is there, whole mails wait in it for the test to let them go. */
  held: (() => void)[] | undefined;
  /** What waits in `held`. */
  heldMethod = 'Mails.getById';
  readonly server = new FakeServer()
    .on('Folders.get', () => ({ list: FOLDERS }))
    .on('Folders.getPublic', () => ({ list: [...COMMON, ...SHARED] }))
    .on('Folders.getSubscribed', () => ({ list: [] }))
    .on('Session.getQuotaInformation', () => ({ quotaInfo: {} }))
    .on('Session.setSettings', () => ({}))
    .on('Changes.getSyncKey', () => ({ syncKey: {} }))
    .on('Changes.get', () => ({ list: this.changes.splice(0), syncKey: {} }))
    .on('Mails.get', ({ folderIds = [] }) => this.#list(folderIds))
    .on('Mails.getPageWithId', ({ folderIds = [] }) => ({ ...this.#list(folderIds), start: 0 }))
    .on('Mails.getById', ({ ids }) => {
      if (this.isBusy) refuse();
      // An unknown id is simply missing from the result, without an entry in `errors`.
      return { errors: [], result: this.mails.filter(({ id = '' }) => ids.includes(id)) };
    })
    .on('Mails.set', () => ({ errors: [], result: [] }))
    .on('Mails.remove', () => ({ errors: [] }))
    .on('Mails.move', () => this.#write())
    .on('Mails.copy', () => this.#write())
    .on('Mails.delegateMove', () => ({ errors: [], result: [] }));
  readonly view: Mail;
  readonly controller = new MailController();
  readonly folders;
  readonly dispatch = vi.spyOn(appInterface, 'dispatch');

  /**
   * Private, since a new screen is of use only after the awaited steps in `start`.
   */
  private constructor(readonly look: 'newer' | 'older') {
    setEnvironment({ look });
    document.documentElement.dataset.look = look;
    // The request goes to the fake server either way, and only its answer waits. The quoted name
    // is sought in the whole body, so other calls that share the request wait with it.
    api.connection.http = {
      send: (request, done) =>
        this.server.send(request, (answer) => {
          if (this.held && String(request.body).includes(`"${this.heldMethod}"`)) this.held.push(() => done(answer));
          else done(answer);
        }),
    };
    api.hooks.serverErrors = () => undefined;
    constants.IS_SPAM_LERNING_ENABLED = true;
    settings.set('webmail.pageSize', 50);
    this.controller.own(registerFeatures());
    this.folders = startFolders({ quietTime: 10 });
    this.view = new Mail();
    this.view.el.style.cssText = 'width:1200px;height:700px';
    this.view.mount(document.body);
  }

  static async start(look: 'newer' | 'older' = 'newer'): Promise<TestScreen> {
    // Comes before the constructor, so that timers made there are faked too. What isn't named,
    // such as `setInterval` and `requestAnimationFrame`, keeps real time.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
    const screen = new TestScreen(look);
    screen.controller.viewport = screen.view;
    // The cast hides that the other services are absent; one that the module comes to need at
    // launch must be added here.
    const application = {
      folders: screen.folders,
      setSearchTarget: () => undefined,
      searchFocus: () => undefined,
      resetSearch: () => undefined,
    };
    screen.controller.onLaunch(application as Partial<ApplicationServices> as ApplicationServices);
    await screen.folders.load();
    await screen.controller.viewport.previewPanel.load();
    api.changeDistributor.run();
    await screen.pass(100);
    return screen;
  }

  /** Shows a folder, whose mails are called by their ids. */
  async open(name: string, mails: readonly api.Mail[] = [], keepsRequests = false): Promise<void> {
    this.server.requests.length = 0;
    // The test's own values come last and win. `open('Pears', [{ id: 'a' }])` gives a seen mail in
    // Pears with the subject a.
    this.mails = mails.map((mail) => ({ folderId: name, isSeen: true, isDraft: false, subject: mail.id, ...mail }));
    const node = this.controller.viewport.folderPanel.store.getNodeById(name);
    if (!node) throw new Error(`There is no folder "${name}".`);
    const selection = this.view.folderPanel.getSelectionModel();
    this.view.listPanel.getSelectionModel().deselectAll(true);
    selection.deselectAll(true);
    selection.select(node);
    await this.pass(100);
    // What opening the folder itself asked for is dropped, so that `sent` tells only what the test
    // does next.
    if (!keepsRequests) this.server.requests.length = 0;
    this.dispatch.mockClear();
  }

  /** Advances the clock, and runs what is due. */
  async pass(milliseconds: number): Promise<void> {
    await vi.advanceTimersByTimeAsync(milliseconds);
  }

  select(...ids: string[]): void {
    const { store } = this;
    // Goes by the order of the list, not of `ids`, and passes over ids that aren't listed.
    this.view.listPanel.getSelectionModel().select(store.records.filter(({ id }) => ids.includes(id)));
  }

  async press(key: string, init: KeyboardEventInit & { keyCode?: number } = {}): Promise<void> {
    const { el } = this.view.listPanel.getView();
    for (const type of ['keydown', 'keyup']) {
      el.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true, cancelable: true, ...init }));
    }
    // Runs timers that are due at once and lets pending promises go on.
    await this.pass(0);
  }

  get store() {
    return getMailStore();
  }

  get selected(): string[] {
    return this.view.listPanel.getSelection().map(({ id }) => id);
  }

  /** The subject of the mail that can be read. */
  get read(): string | undefined {
    // The result is the id, which `open` also makes the subject unless the test gives another. A
    // hidden preview gives undefined even if it still has a mail.
    const view = this.view.previewPanel.part;
    return view?.el.checkVisibility() ? view.getModel()?.id : undefined;
  }

  /** The text of the open message box. */
  get message(): string {
    return document.querySelector('.messageBox:not([hidden]) .msgText')?.textContent?.trim() ?? '';
  }

  /** Drops the selected mails on a folder. */
  drop(folderId: string, copy = false): void {
    const records = this.view.listPanel.getSelection();
    // Fires the folder view's event directly, without any drag events from the mouse.
    this.controller.viewport.folderPanel.getView().fire('mailDrop', { copy, records }, folderId);
  }

  /** The calls of these methods, with their parameters. */
  sent(...methods: string[]): [method: string, params: unknown][] {
    return this.server.requests
      .filter(({ method }) => methods.includes(method))
      .map(({ call, method }) => [method, call.params]);
  }

  end(): void {
    while (msg().isVisible()) msg().hide();
    this.controller.destroy();
    this.view.destroy();
    // Comes last, since timers made on the fake clock can only be cleared while it is in place.
    vi.useRealTimers();
  }

  /**
   * Success leaves `mails` as it is: a test that wants a moved mail gone from the next listing
   * takes it out itself.
   */
  #write() {
    if (this.refuses) refuse();
    return { errors: [], result: [] };
  }

  #list(folderIds: readonly string[]) {
    // An empty `folderIds` lists every mail.
    const list = this.mails.filter(({ folderId = '' }) => folderIds.length === 0 || folderIds.includes(folderId));
    return { list, totalItems: list.length };
  }
}

function refuse(): never {
  throw Object.assign(new Error('No.'), { code: 2001 });
}
