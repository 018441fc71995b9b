import * as api from '../../../api/api.ts';
import { DeferedLoad } from '../../../frame/data/DeferedLoad.ts';
import type { Operation } from '../../../frame/data/Operation.ts';
import { QuickSearch } from '../../../frame/data/QuickSearch.ts';
import { Store } from '../../../frame/data/Store.ts';
import { sharedStores } from '../../../frame/data/sharedStores.ts';
import type { LoadOptions, StoreEvents } from '../../../frame/data/storeTypes.ts';
import { people } from '../../../frame/shell/people/people.ts';
import { appInterface } from '../../../frame/start/AppInterface.ts';
import { AppInterfaceImpl } from '../../../frame/start/AppInterfaceImpl.ts';
import { constants } from '../../../frame/start/constants.ts';
import { settings } from '../../../frame/start/SettingsManager.ts';
import { MailAddressStore } from '../addresses/MailAddressStore.ts';
import { ChatConnection } from './ChatConnection.ts';
import { asChoice, rememberStatus } from './rememberedStatus.ts';
import { StatusModel } from './StatusModel.ts';

export interface StatusStoreEvents extends StoreEvents<StatusModel> {
  /** The number of people with unread messages, not of the messages; muted conversations are left out. */
  totalUnreadCountChange: [total: number];
  /** A person's number of unread messages has gone up or down. */
  messageReceived: [person: StatusModel];
  /** The conversations have come after a sign-on, the first one included. */
  readyAfterReconnect: [];
  quicksearchcompleted: [];
  quicksearchreseted: [];
}

declare global {
  interface SharedStores {
    StatusStore: StatusStore;
  }
}

let instance: StatusStore | undefined;

/** The roster: all users of the server with their presence, photo and conversation. Without chat it has names and photos. */
export class StatusStore extends Store<StatusModel> {
  declare readonly events: StatusStoreEvents;

  /** The window's one roster. The first call makes it, which loads the list and signs the user on. */
  static started(): StatusStore {
    if (instance && !instance.destroyed) return instance;
    const roster = new StatusStore();
    sharedStores.StatusStore = instance = roster;
    new AppInterfaceImpl(appInterface).init(roster);
    roster.on('update', (_, person) => people.fire('update', person));
    void roster.refreshMyStatus();
    return roster;
  }

  readonly #loads = new DeferedLoad<StatusModel>(this);
  readonly #connection = this.own(new ChatConnection());
  readonly #addresses = MailAddressStore.getInstance();
  readonly #search = new QuickSearch<StatusModel>([{ name: 'displayName' }, { name: 'email' }]);
  #isLoading = false;
  #hasFailed = false;
  /** What is known of the statuses before the server has pushed any; the list of users may come later. */
  #myStatus: api.Status | '' = '';
  #othersStatus: 'offline' | '' = '';
  #totalUnread: number | undefined;
  #awaitsConversations = false;

  constructor() {
    super({ model: StatusModel });
    this.#connection.on('connect', () => this.#setOthersOffline());
    this.#connection.on('disconnect', () => {
      this.#setOthersOffline();
      this.#showMyStatus('offline');
    });
    this.#connection.on('mystatus', (status) => this.#showMyStatus(status));
    this.#connection.on('present', () => this.#subscribe());
    this.listen(this.#addresses, 'datachanged', () => this.#pairWithContacts());
  }

  isLoaded(): boolean {
    return this.#loads.dataReady;
  }

  override isLoading(): boolean {
    return this.#isLoading;
  }

  /** Resolves when the users are there, or their load has failed. The next demand tries again. */
  override load(options?: LoadOptions<StatusModel>): Promise<Operation<StatusModel>> {
    void this.#loadUsers();
    return this.#loads.loadDefered(options);
  }

  /** Resolves also when the load has failed: see `isLoaded`. */
  async onLoaded(): Promise<void> {
    await this.load();
  }

  getMe(): StatusModel | undefined {
    return this.getByEmail(constants.userEmails[0] ?? '');
  }

  /** Of several addresses, the first one that belongs to a user. */
  getByEmail(email: string | readonly string[]): StatusModel | undefined {
    for (const address of typeof email === 'string' ? [email] : email) {
      const person = this.getById(address.toLowerCase());
      if (person) return person;
    }
    return undefined;
  }

  getDisplayName(id: string): string {
    return this.getByEmail(id)?.get('displayName') ?? id;
  }

  getByConversationId(conversationId: string): StatusModel | undefined {
    return this.allRecords.find((person) => person.getConversation()?.conversationId === conversationId);
  }

  getTotalUnreadCount(): number {
    return this.#totalUnread ?? 0;
  }

  detectTotalUnreadChange(): void {
    const total = this.allRecords.filter((person) => person.get('unreadCount') !== 0 && !person.get('muted')).length;
    if (total === this.#totalUnread) return;
    this.#totalUnread = total;
    this.fire('totalUnreadCountChange', total);
  }

  // The user's own status

  /** Chat calls wait for this: on a new socket they would overtake the sign-on. False when it has failed. */
  signOn(): Promise<boolean> {
    return this.#connection.signOn();
  }

  /** `callback` runs when the server has accepted the status. */
  setMyStatus(status: string, callback?: () => void): void {
    const choice = asChoice(status);
    if (!choice || !settings.isIMEnabled()) return;
    const send = async () => {
      const me = this.getMe();
      if (me && (await this.#connection.setMyStatus(choice, me.get('status') || 'offline'))) callback?.();
    };
    void (this.isLoaded() ? send() : this.onLoaded().then(send));
  }

  /** Signs on and sends the remembered status. False when chat is off or the server hasn't taken it. */
  refreshMyStatus(): Promise<boolean> {
    void this.#loadUsers();
    return this.#connection.refreshMyStatus();
  }

  // Quick search: it narrows `records`, never `allRecords`

  quicksearch(_allFolders: boolean, searchText: string): void {
    this.#search.searchText = searchText;
    this.filter(this.#search.filter);
    this.fire('quicksearchcompleted');
  }

  resetQuickSearch(): void {
    this.#search.searchText = '';
    this.clearFilter();
    this.fire('quicksearchreseted');
  }

  getLastSearchText(): string {
    return this.#search.searchText;
  }

  async #loadUsers(): Promise<void> {
    if (this.#isLoading || this.isLoaded()) return;
    this.#isLoading = true;
    const kinds = { users: true, groups: false, domains: false };
    const { ok, result } = await api.attempt(api.Principals.get(kinds, { quiet: this.#hasFailed }));
    this.#isLoading = false;
    this.#hasFailed = !ok;
    if (!ok || this.destroyed) return this.#loads.endWaiting();

    const users = result.list.filter(({ mailAddress }) => mailAddress).map(StatusModel.fromPrincipal);
    for (const user of users) {
      user.set('status', this.#othersStatus);
      user.updateFromMailAddressRecord(this.#addresses.getContactByEmail(user.id));
    }
    this.loadRecords([...new Map(users.map((user) => [user.id, user])).values()]);
    this.getMe()?.set('status', this.#myStatus);
    this.#loads.onAfterLoad();
    for (const user of this.allRecords) this.#touch(user);
    this.#subscribe();
  }

  #subscribe(): void {
    if (!this.isLoaded() || !this.#connection.claimSubscription()) return;
    this.#awaitsConversations = true;
    const failure = () => this.#connection.releaseSubscription();
    void api.im.subscribePresence({ success: ({ list }) => this.#takePresence(list), failure });
    void api.im.subscribeConversations({ success: ({ list }) => this.#takeConversations(list), failure });
  }

  #takePresence(list: readonly api.Presence[] = []): void {
    let isTouched = false;
    for (const { contactId = '', status } of list) {
      const person = this.getByEmail(contactId);
      if (!person || !status) continue;
      isTouched = true;
      this.#setStatus(person, status);
      // the user has chosen it in another window
      if (person === this.getMe() && status !== 'offline') rememberStatus(status);
    }
    if (isTouched) this.fire('datachanged', this);
  }

  #takeConversations(list: readonly api.Conversation[] = []): void {
    let isCountDue = false;
    for (const entry of list) {
      const { conversationId, contacts, receivedUnreadCount, muted } = entry;
      const known = conversationId === undefined ? undefined : this.getByConversationId(conversationId);
      const person = known ?? this.getByEmail(contacts?.[0] ?? '');
      if (!person) continue;
      person.set('conversation', Object.assign(person.getConversation() ?? {}, entry));
      // before the count, because listeners of a message ask whether the conversation is muted
      if (muted !== undefined && muted !== person.get('muted')) {
        isCountDue ||= person.get('unreadCount') !== 0;
        person.set('muted', muted);
      }
      if (receivedUnreadCount !== undefined && receivedUnreadCount !== person.get('unreadCount')) {
        isCountDue = true;
        person.set('unreadCount', receivedUnreadCount);
        this.fire('messageReceived', person);
      }
      if (person.isRecent()) person.set('isRecent', true);
      this.#touch(person);
    }
    if (this.#awaitsConversations) {
      this.#awaitsConversations = false;
      this.fire('readyAfterReconnect');
    }
    if (isCountDue) this.detectTotalUnreadChange();
  }

  #pairWithContacts(): void {
    if (!this.isLoaded()) return;
    for (const person of this.allRecords)
      person.updateFromMailAddressRecord(this.#addresses.getContactByEmail(person.id));
    this.fire('datachanged', this);
    this.fire('refresh', this);
  }

  #setOthersOffline(): void {
    this.#othersStatus = 'offline';
    const me = this.getMe();
    for (const person of this.allRecords) if (person !== me) this.#setStatus(person, 'offline');
  }

  #showMyStatus(status: api.Status): void {
    this.#myStatus = status;
    this.getMe()?.set('status', status);
  }

  #setStatus(person: StatusModel, status: api.Status): void {
    if (person.get('status') === status) this.#touch(person);
    else person.set('status', status);
  }

  /** Raises an update without a changed field, so that the person is redrawn. */
  #touch(person: StatusModel): void {
    this.fire('update', this, person, 'edit', []);
  }
}
