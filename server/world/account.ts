import type { ApiEnum, ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Feed } from './feed.ts';
import type { Mailbox } from './folder.ts';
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
}

export interface SignatureImage {
  id: string;
  url: string;
  name: string;
  contentType: string;
  content: Uint8Array;
}

/** The code of an authenticator app, which some users need beside the password. */
export interface SecondFactor {
  /** What app and server make the codes from, in base32. */
  key: string;
  /** False until the user has shown a first code. */
  isEnrolled: boolean;
  recoveryAddress: string;
  /** Wrong codes since the last right one. */
  failures: number;
  /** No code is taken before this moment. */
  closedUntil: number;
}

/** What a user can change about the account. */
export interface AccountData {
  password: string;
  /** The administrator has closed the account. */
  isDenied: boolean;
  secondFactor?: SecondFactor;
  preferredAddress: string;
  replyToAddress: string;
  /** Branches `webmail` and `shared`. */
  settings: Record<string, Settings>;
  outOfOffice: ApiRecord<'OutOfOfficeSettings'>;
  signatureImages: SignatureImage[];
  /** Other people's folders that the user wants to see. */
  subscribed: Set<string>;
  /** Which of other people's folders this user has unfolded or shown, by id. */
  checked: Map<string, boolean>;
  /** People who let this user act for them, by login; true once the user has accepted. */
  delegators: Map<string, boolean>;
  quota: Quota;
  certStoreStatus: ApiEnum<'certificates.CertStoreStatus'>;
}

/** How an account starts out, also after a reset. */
export interface AccountSeed {
  /** Zone of an account without one that exists. */
  timeZone: string;
  data(account: Account): AccountData;
  mailbox(account: Account): Mailbox;
}

/** A user of the server with everything that is stored for them. */
export class Account implements Person {
  readonly login: string;
  readonly fullName: string;
  readonly emails: string[];
  /** Present once a client has asked for changes; before that nobody needs to be told of them. */
  feed?: Feed;
  private stored?: AccountData;
  private made?: Mailbox;

  constructor(
    readonly domain: string,
    person: Person,
    private readonly seed: AccountSeed,
  ) {
    this.login = person.login;
    this.fullName = person.fullName;
    this.emails = person.emails;
  }

  /** Made when first asked for, as the mailbox is: it keeps the server's start short. */
  get data(): AccountData {
    this.stored ??= this.seed.data(this);
    return this.stored;
  }

  get mailbox(): Mailbox {
    this.made ??= this.seed.mailbox(this);
    return this.made;
  }

  /** Forgets every change since the server's start. */
  reset(): void {
    this.stored = undefined;
    this.made = undefined;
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
    return isTimeZone(zone) ? zone : this.seed.timeZone;
  }

  get language(): string {
    return String(this.data.settings.webmail?.lang ?? 'en');
  }

  /** The bytes that count against the limit. */
  get used(): number {
    let sum = this.data.quota.elsewhere;
    for (const folder of this.mailbox.folders.values()) sum += folder.bytes;
    return sum;
  }

  hasRoomFor(bytes: number): boolean {
    return this.data.quota.limit <= 0 || this.used + bytes <= this.data.quota.limit;
  }
}
