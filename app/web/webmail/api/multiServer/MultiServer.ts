// With `IS_MULTI_SERVER` each request goes to the owner of what it names; one that names several is split, and its
// answers are joined. A write may then fail for some inputs only, with their indexes in `refused`. `npm run server --
// --multi-server` refuses what is sent to the wrong owner; `QUORVEL_SERVER_ARGS=--multi-server` takes the journeys that
// way.

import type { Ajax } from '../calls/Ajax.ts';
import { isUncertain } from '../calls/attempt.ts';
import { isRecord } from '../calls/CallResponse.ts';
import { type ApiHooks, guarded } from '../calls/hooks.ts';
import type { RequestInFlight } from '../calls/RequestInFlight.ts';
import type { CallError, CallSettings } from '../calls/types.ts';
import type { UploadSettings } from '../calls/uploadRequest.ts';
import type * as api from '../catalogue/types.ts';
import { getMailFromFolderId, getMailFromMailboxId } from '../feed/GuidParser.ts';
import { type Division, divide, type Params } from './divide.ts';
import { type PartSender, SeparateRequests } from './SeparateRequests.ts';

/** What is read of a folder. */
export interface OwnedFolder extends Pick<api.Folder, 'type' | 'subType' | 'access' | 'emailAddress'> {
  id: string;
  placeType?: string;
}

export interface MultiServerConfig {
  ajax: Ajax;
  hooks: ApiHooks;
  /** The user's addresses; the first one goes into the headers. */
  ownAddresses(): readonly string[];
  /** The server of the public folders. */
  publicTarget(): string;
  folders(): {
    readonly all: readonly OwnedFolder[];
    getById(id: string): OwnedFolder | undefined;
    isLoaded(): boolean;
    load(): Promise<unknown>;
  };
  /** Tells the user that somebody's server doesn't answer: once, until it has answered again. */
  tellAway(owner: string): void;
}

/** The folder list is made of these, and the user's own server keeps the subscriptions. They are never divided. */
const LIST_METHODS =
  /^Folders\.(get|getSharedMailboxList|getSubscriptionList|getShared|setSubscriptionList|getSubscribed|getPublic)$/;
/** Without folders these methods mean all folders of a type, which no single server knows. */
const READS_ALL: Readonly<Partial<Record<string, api.FolderType>>> = {
  'Mails.get': 'FMail',
  'Mails.getPageWithId': 'FMail',
  'Contacts.get': 'FContact',
  'Contacts.getFromCache': 'FContact',
};
/** One screen sends several reads, but what a server refuses is shown once for all of them. Milliseconds. */
const TOLD_FOR = 10_000;

/**
 * For installations whose mailboxes lie on several servers: addresses each request to the owner of what it concerns, and
 * splits one that concerns several. Callers notice nothing.
 */
export class MultiServer implements PartSender {
  readonly ajax: Ajax;
  readonly #config: MultiServerConfig;
  /** These have their address, and keep it when they are sent again. */
  readonly #addressed = new WeakSet<RequestInFlight>();
  readonly #toldAt = new Map<string, number>();
  /** The owners whose servers don't answer. */
  readonly #away = new Set<string>();
  /** Its caller has got an early answer. */
  #unfinished: RequestInFlight | undefined;
  #hasFolders = false;
  /** The last division has asked for a folder that may yet come. */
  #lacksFolder = false;

  constructor(config: MultiServerConfig) {
    this.ajax = config.ajax;
    this.#config = config;
  }

  init(): void {
    this.ajax.route = (request) => {
      if (this.#addressed.has(request)) return false;
      this.#route(request);
      return true;
    };
  }

  sendTo(owner: string, request: RequestInFlight): void {
    this.#addressed.add(request);
    request.isForOtherServer = !this.isOwn(owner);
    Object.assign(request.options.headers, { From: this.#own, 'Target-User': owner });
    this.ajax.sendRequest(request);
  }

  isOwn(owner: string): boolean {
    return this.#config.ownAddresses().some((own) => own.toLowerCase() === owner.toLowerCase());
  }

  reportMissing(owner: string, error: CallError): void {
    const { hooks, tellAway } = this.#config;
    if (isUncertain(error)) {
      if (!this.#away.has(owner)) guarded(hooks, () => tellAway(owner));
      this.#away.add(owner);
      return;
    }
    const now = performance.now();
    if (now - (this.#toldAt.get(owner) ?? -TOLD_FOR) < TOLD_FOR) return;
    this.#toldAt.set(owner, now);
    guarded(hooks, () => hooks.serverErrors(error));
  }

  reportPresent(owner: string): void {
    this.#away.delete(owner);
  }

  answeredEarly(original: RequestInFlight): void {
    this.ajax.abort(this.#unfinished);
    this.#unfinished = original;
  }

  get #own(): string {
    return this.#config.ownAddresses()[0].toLowerCase();
  }

  /** Within the turn wherever the owners are known: the last writes of a page that closes have no later one. */
  #route(request: RequestInFlight): void {
    const { options } = request;
    // the transport knows only the handlers among the settings
    const settings = (options.settings ?? {}) as CallSettings & UploadSettings;
    const call = options.jsonData;
    if (!call) {
      this.sendTo(this.#addressOf(settings.targetUser), request);
      return;
    }
    this.#hasFolders ||= this.#config.folders().isLoaded();
    this.#lacksFolder = false;
    const params = this.#completed(call.method, isRecord(call.params) ? call.params : {});
    const divisions = this.#divide(call.method, params);
    if (this.#lacksFolder && !this.#hasFolders && !settings.precedesFolderList) this.#waitForFolders(request);
    else if (divisions.length > 1) new SeparateRequests(request, { ...call, params }, divisions, this).send();
    else {
      options.jsonData = { ...call, params };
      this.sendTo(divisions[0].owner, request);
    }
  }

  #waitForFolders(request: RequestInFlight): void {
    const { ajax } = this;
    request.cancel = () => ajax.endAborted(request);
    this.#config
      .folders()
      .load()
      .then(() => {
        this.#hasFolders = true;
        if (request.aborted) return;
        if (ajax.loggedOut) ajax.endAborted(request);
        else this.#route(request);
      })
      .catch(this.#config.hooks.reportError);
  }

  #divide(method: string, params: Params): Division[] {
    const to = (owner: string) => [{ owner, params }];
    if (method === 'Folders.getPublic' || (method === 'Folders.create' && namesPublicRoot(params))) {
      return to(this.#config.publicTarget());
    }
    if (method === 'Folders.getShared') return to(this.#addressOf(getMailFromMailboxId(String(params.mailboxId))));
    // settings may name folders, but are stored on the user's own server
    if (method.startsWith('Session.') || LIST_METHODS.test(method)) return to(this.#own);
    return divide(method, params, (id) => this.#ownerOf(id));
  }

  /** Names the folders that a single server would choose itself. */
  #completed(method: string, params: Params): Params {
    const { all } = this.#config.folders();
    const type = READS_ALL[method];
    if (type && Array.isArray(params.folderIds) && params.folderIds.length === 0) {
      this.#lacksFolder = true;
      const readable = all.filter((folder) => folder.type === type && folder.access !== 'FAccessListingOnly');
      return { ...params, folderIds: readable.map(({ id }) => id) };
    }
    if (method !== 'Mails.create' || !Array.isArray(params.mails)) return params;
    const mails = params.mails.map((mail: api.Mail) => {
      const subType = mail.send ? 'FSubSentItems' : 'FSubDrafts';
      const folder = all.find((one) => one.subType === subType && one.placeType === 'FPlaceMailbox');
      this.#lacksFolder ||= !folder;
      return folder ? { ...mail, folderId: folder.id } : mail;
    });
    return { ...params, mails };
  }

  #ownerOf(id: string | undefined): string {
    const folder = id === undefined ? undefined : this.#config.folders().getById(id);
    if (folder?.placeType === 'FPlacePublic') return this.#config.publicTarget();
    // the list lacks what the user hasn't subscribed, such as the invitations of a delegator
    const named = getMailFromFolderId(id);
    this.#lacksFolder ||= !folder && named !== undefined;
    if (!folder && named?.startsWith('.public@')) return this.#config.publicTarget();
    return this.#addressOf(folder?.emailAddress || named || getMailFromMailboxId(id));
  }

  /** One spelling for each owner. */
  #addressOf(owner: string | undefined): string {
    return !owner || this.isOwn(owner) ? this.#own : owner.toLowerCase();
  }
}

function namesPublicRoot({ folders }: Params): boolean {
  return Array.isArray(folders) && isRecord(folders[0]) && folders[0].parentId === '#public';
}
