/*
 * Reads and writes a list of synchronised folders through the standalone API and reports failures
 * through a callback. It remembers the mailbox seen first, so that after an expired session it can
 * tell whether the same user is back. Until a read has confirmed that, no write goes out.
 */
import type { SyncFolder } from '../../webmail/api/catalogue/types.ts';
import { SYNC_METHODS, type SyncTransport } from '../../webmail/common/syncFolders/SyncChoices.ts';
import type { SyncProtocol } from '../../webmail/common/syncFolders/syncRows.ts';
import { tr } from '../../webmail/locale/translate.ts';
import { type Outcome, type StandaloneApi, translateMessage } from './StandaloneApi.ts';

/**
 * Claims every index as refused, since after such a failure no row can be taken as stored.
 */
const FAILED = { ok: false, refused: { has: () => true } };

/** Reads and writes the list of one protocol without the web client. */
export class StandaloneTransport implements SyncTransport {
  readonly #methods: (typeof SYNC_METHODS)[SyncProtocol];
  readonly #api: StandaloneApi;
  readonly #tell: (failure: string) => void;
  /** Whose folders are shown, by the id of one of them. */
  #mailbox: string | undefined;
  /**
   * Set by any expired answer and cleared only by a read that finds the same mailbox.
   */
  #hasExpired = false;

  constructor(protocol: SyncProtocol, api: StandaloneApi, tell: (failure: string) => void) {
    this.#methods = SYNC_METHODS[protocol];
    this.#api = api;
    this.#tell = tell;
  }

  /**
   * An undefined result means that nothing usable came back and that the user has been told.
   */
  async read(): Promise<readonly SyncFolder[] | undefined> {
    const result = this.#take(await this.#api.call(`Integration.${this.#methods.read}`, {}));
    if (!result) return undefined;
    const { list = [] } = result;
    const mailbox = list.find(({ placeType }) => placeType === 'FPlaceMailbox')?.id;
    // Only the first mailbox found is kept; later reads are compared with it and do not replace
    // it.
    this.#mailbox ??= mailbox;
    if (this.#hasExpired && mailbox !== this.#mailbox) {
      this.#api.forgetLogin();
      this.#tell(tr('Session expired', 'common')); // another user has signed in since, and must not get these choices
      return undefined;
    }
    this.#hasExpired = false;
    return list;
  }

  async write(folders: SyncFolder[]): ReturnType<SyncTransport['write']> {
    // After an expiry the read serves as a check of the user; its list is not used here.
    if (this.#hasExpired && !(await this.read())) return FAILED;
    const result = this.#take(await this.#api.call(`Integration.${this.#methods.write}`, { folders }));
    if (!result) return FAILED;
    const { errors = [] } = result;
    // Only the first error is told, even if several rows failed.
    if (errors.length > 0) this.#tell(translateMessage(errors[0]));
    // An error without an index concerns the whole call. With an index it concerns one row: a
    // single error at index 2 gives ok false and refuses just row 2.
    if (errors.some(({ inputIndex }) => inputIndex === undefined)) return FAILED;
    return { ok: errors.length === 0, refused: new Set(errors.map(({ inputIndex }) => inputIndex)) };
  }

  /**
   * Unwraps an outcome, telling the user about a failure on the way. An expiry noted earlier stays
   * noted when a later call fails for another reason.
   */
  #take<T>(outcome: Outcome<T>): T | undefined {
    if (outcome.message === undefined) return outcome.result;
    this.#hasExpired ||= outcome.isExpired === true;
    this.#tell(outcome.message);
    return undefined;
  }
}
