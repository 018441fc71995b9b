import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Account } from './account.ts';
import type { Clock } from './clock.ts';
import { Feed } from './feed.ts';
import type { Folder, Mailbox } from './folder.ts';
import { type ItemAddress, parseItemId, SEED_WATERMARK } from './ids.ts';
import { ITEM_NAMES, type Item, type ItemKind } from './item.ts';
import type { StoredFile } from './mail.ts';
import { accessOf, canRead, type Groups } from './rights.ts';
import { Sessions } from './session.ts';
import { Write } from './write.ts';

/** The initial users and data. */
export interface Seed {
  domain: string;
  kinds: readonly ItemKind[];
  accounts(world: World): Account[];
  groups: Groups;
  /** Groups and domains, as people see them. */
  directory: ApiRecord<'Principal'>[];
  /** Mailboxes without a user: the public folders, and the rooms and things that can be booked. */
  common(world: World): Mailbox[];
}

/** What holds of the assistant for the whole installation. */
export interface AssistantSetup {
  /** The administrator's switch. */
  isOn: boolean;
  webOrigin: string;
  /** Seconds. */
  tokenLife: number;
  /** How its embedded application behaves. */
  frame: 'normal' | 'neverLoading' | 'silent' | 'neverAcknowledging' | 'refusing' | 'reportingError';
}

const ASSISTANT: AssistantSetup = { isOn: true, webOrigin: '', tokenLife: 3600, frame: 'normal' };

export const PUBLIC_USER = '.public';

/** Everything that the server holds. */
export class World {
  readonly sessions = new Sessions();
  /** Logins of the integration page, which open nothing of the web client. */
  readonly integrationSessions = new Sessions();
  readonly accounts = new Map<string, Account>();
  readonly domain: string;
  readonly groups: Groups;
  readonly directory: ApiRecord<'Principal'>[];
  /** The same in the bootstrap record and in the method's answer, or clients reload after each new login. */
  productVersion: ApiRecord<'ProductVersion'> = {
    productName: 'Halvern Quorvel',
    major: 1,
    minor: 0,
    revision: 0,
    build: 1,
    order: 0,
    releaseType: 'Final',
    displayNumber: '1.0.0',
  };
  assistant = { ...ASSISTANT };
  /** The time at the start. The initial data is dated from here, even if it is made hours later. */
  readonly startedAt: number;
  readonly #byAddress = new Map<string, Account>();
  #shared?: Map<string, Mailbox>;
  #lastWatermark = SEED_WATERMARK;
  readonly #seed: Seed;

  constructor(
    readonly clock: Clock,
    /** Where pictures lie that mails call from elsewhere. */
    readonly pictureOrigin: string,
    /** The time zone of users who have chosen none. */
    readonly timeZone: string,
    seed: Seed,
  ) {
    this.#seed = seed;
    this.startedAt = clock.now();
    this.domain = seed.domain;
    this.groups = seed.groups;
    this.directory = seed.directory;
    for (const account of seed.accounts(this)) {
      this.accounts.set(account.login, account);
      for (const address of account.emails) this.#byAddress.set(address.toLowerCase(), account);
    }
  }

  /** The same place under another name than the client's: mails never load pictures from the user's own server. */
  get outsideOrigin(): string {
    return this.pictureOrigin.replace('//127.0.0.1:', '//pictures.localhost:');
  }

  newWatermark(): number {
    return ++this.#lastWatermark;
  }

  /** Begins a change, of which the users concerned will be notified. */
  write(): Write {
    return new Write(this);
  }

  /** Answers the clients that wait for changes, if there are any. */
  wake(): void {
    for (const account of this.accounts.values()) account.feed?.wake();
  }

  /** By login name, with or without the domain, or by any address. */
  account(name: string): Account | undefined {
    const known = name.trim().toLowerCase();
    return (
      this.accounts.get(known) ?? this.#byAddress.get(known) ?? this.accounts.get(known.replace(`@${this.domain}`, ''))
    );
  }

  /** The recipients behind an address: a user, or the members of a group. */
  peopleAt(address: string): Account[] {
    const known = address.toLowerCase();
    const account = this.#byAddress.get(known);
    if (account) return [account];
    const members = known.endsWith(`@${this.domain}`) ? this.groups.get(known.slice(0, known.indexOf('@'))) : undefined;
    return [...(members ?? [])].flatMap((login) => this.accounts.get(login) ?? []);
  }

  feedOf(account: Account): Feed {
    account.feed ??= new Feed(account.login, this.clock, () => this.newWatermark());
    return account.feed;
  }

  get common(): Map<string, Mailbox> {
    this.#shared ??= new Map(this.#seed.common(this).map((mailbox) => [mailbox.user, mailbox]));
    return this.#shared;
  }

  get publicMailbox(): Mailbox {
    const mailbox = this.common.get(PUBLIC_USER);
    if (!mailbox) throw new Error('The public folders are missing.');
    return mailbox;
  }

  mailbox(domain: string, user: string): Mailbox | undefined {
    if (domain !== this.domain) return undefined;
    return this.accounts.get(user)?.mailbox ?? this.common.get(user);
  }

  folder(id: string): Folder | undefined {
    const found = /^tavrostorage:\/\/folder\/([^/]+)\/([^/]+)\/([^/]+)$/.exec(id);
    return found ? this.mailbox(found[1], found[2])?.folders.get(found[3]) : undefined;
  }

  kindOf(folder: Folder): ItemKind | undefined {
    return this.#seed.kinds.find(({ folderType }) => folderType === folder.type);
  }

  /** An item of any kind, if the user may read it. The id of an occurrence gives its event. */
  item(id: string, reader: Account): Item | undefined {
    const address = parseItemId(id);
    const item = address?.parts.length === 0 ? this.#itemAt(address, reader) : undefined;
    if (!address || !item || item.folder.type === 'FRoot') return undefined;
    const kind = address.kind === 'occurrence' ? 'event' : address.kind;
    return kind === ITEM_NAMES[item.folder.type].inId ? item : undefined;
  }

  /** A file of an item, or of a mail that is attached to it, if the user may read it. */
  file(id: string, reader: Account): { file: StoredFile; holder: Item } | undefined {
    const address = parseItemId(id);
    const holder = address?.kind === 'attachment' ? this.#itemAt(address, reader) : undefined;
    if (!address || !holder) return undefined;
    let files = this.kindOf(holder.folder)?.filesOf?.(holder, reader);
    let file: StoredFile | undefined;
    for (const part of address.parts) {
      file = files?.find((one) => one.part === part);
      files = file?.mail?.files;
    }
    return file && { file, holder };
  }

  #itemAt({ domain, user, segment, number }: ItemAddress, reader: Account): Item | undefined {
    const folder = this.mailbox(domain, user)?.folders.get(segment);
    return folder && canRead(accessOf(reader, folder, this.groups)) ? folder.items.get(number) : undefined;
  }

  /** The users who are notified of changes in a folder. */
  *listeners(folder: Folder): Generator<Feed> {
    for (const account of this.accounts.values()) {
      if (account.feed && canRead(accessOf(account, folder, this.groups))) yield account.feed;
    }
  }

  /** Back to what the server started with. Clients stay signed in. */
  reset(): void {
    this.#shared = undefined;
    this.assistant = { ...ASSISTANT };
    for (const account of this.accounts.values()) account.reset();
  }
}
