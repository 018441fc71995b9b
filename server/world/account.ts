import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Feed } from './feed.ts';
import type { Mailbox } from './folder.ts';
import type { World } from './world.ts';
import { isTimeZone } from './zone.ts';

export type Settings = Record<string, unknown>;

export interface Person {
  login: string;
  fullName: string;
  /** Addresses, the person's own first. */
  emails: string[];
}

export interface Quota {
  /** Bytes; 0 means no limit. */
  limit: number;
  /** Bytes in use besides the mails that can be seen. */
  elsewhere: number;
  /** Missing or 0 means no limit. It is only reported, not enforced. */
  itemLimit?: number;
}

/** The code of an authenticator app, which some users need beside the password. */
export interface SecondFactor {
  /** What app and server make the codes from, in base32. */
  key: string;
  /** False until the user has shown a first code. */
  isEnrolled: boolean;
  /** The administrator demands it. */
  isEnforced?: boolean;
  recoveryAddress: string;
  /** Wrong codes since the last right one. */
  failures: number;
  /** No code is taken before this moment. */
  closedUntil: number;
}

/** The data of an account that the whole server needs. An area keeps its own data with `perAccount`. */
export interface AccountData {
  password: string;
  /** The administrator has closed the account. */
  isDenied: boolean;
  secondFactor?: SecondFactor;
  preferredAddress: string;
  replyToAddress: string;
  /** Branches `webmail` and `shared`. */
  settings: Record<string, Settings>;
  quota: Quota;
}

/** How an account starts out, also after a reset. */
export interface AccountSeed {
  data(account: Account, world: World): AccountData;
  mailbox(account: Account, world: World): Mailbox;
}

/**
 * Declares data that an area keeps for each account. They are made on first use, and anew after a reset.
 * @example const rulesOf = perAccount((account): Rule[] => []); rulesOf(call.account).push(rule);
 */
export function perAccount<T>(seed: (account: Account, world: World) => T): (account: Account) => T {
  return (account) => account.areaData(seed);
}

/** A user of the server with everything that is stored for them. */
export class Account implements Person {
  readonly login: string;
  readonly fullName: string;
  readonly emails: string[];
  /** Present once a client has asked for changes; before that none need to be recorded. */
  feed?: Feed;
  #stored?: AccountData;
  #made?: Mailbox;
  readonly #areaData = new Map<unknown, unknown>();
  readonly #world: World;
  readonly #seed: AccountSeed;

  constructor(world: World, person: Person, seed: AccountSeed) {
    this.#world = world;
    this.#seed = seed;
    this.login = person.login;
    this.fullName = person.fullName;
    this.emails = person.emails;
  }

  /** Made when first asked for, as the mailbox is: it keeps the server's start short. */
  get data(): AccountData {
    this.#stored ??= this.#seed.data(this, this.#world);
    return this.#stored;
  }

  get mailbox(): Mailbox {
    this.#made ??= this.#seed.mailbox(this, this.#world);
    return this.#made;
  }

  /** For `perAccount`. */
  areaData<T>(seed: (account: Account, world: World) => T): T {
    if (!this.#areaData.has(seed)) this.#areaData.set(seed, seed(this, this.#world));
    return this.#areaData.get(seed) as T; // what the same function made
  }

  /** Forgets every change since the server's start. */
  reset(): void {
    this.#stored = undefined;
    this.#made = undefined;
    this.#areaData.clear();
  }

  get domain(): string {
    return this.#world.domain;
  }

  get address(): string {
    return this.emails[0];
  }

  get loginName(): string {
    return `${this.login}@${this.domain}`;
  }

  get principal(): ApiRecord<'Principal'> {
    return { id: this.login, type: 'ptUser', displayName: this.fullName, mailAddress: this.address };
  }

  get timeZone(): string {
    const zone = String(this.data.settings.webmail?.timeZone ?? '');
    return isTimeZone(zone) ? zone : this.#world.timeZone;
  }

  get language(): string {
    return String(this.data.settings.webmail?.lang ?? 'en');
  }

  /** The bytes that are limited. */
  get used(): number {
    let sum = this.data.quota.elsewhere;
    for (const folder of this.mailbox.folders.values()) sum += folder.bytes;
    return sum;
  }

  hasRoomFor(bytes: number): boolean {
    return this.data.quota.limit <= 0 || this.used + bytes <= this.data.quota.limit;
  }
}
