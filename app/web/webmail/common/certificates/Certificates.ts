import { Source, type SourceEvents } from '../../../ui/Source.ts';
import * as api from '../../api/api.ts';
import { ErrorCodeNotPermitted } from '../../api/catalogue/consts.ts';
import { isUsedHttps } from '../../frame/application/secureConnection.ts';
import { Certificate } from './Certificate.ts';
import { certStoreStatus } from './CertStoreStatus.ts';

export interface CertificatesEvents extends SourceEvents {
  /** The list, or the state of its load, has changed. */
  datachanged: [];
}

let instance: Certificates | undefined;

/** The user's own certificates. Each window has its own list, loads it on demand, and drops it when the store closes. */
export class Certificates extends Source {
  declare readonly events: CertificatesEvents;

  static getInstance(): Certificates {
    if (!instance || instance.destroyed) instance = new Certificates();
    return instance;
  }

  #records: readonly Certificate[] = [];
  #isLoaded = false;
  #loading: Promise<boolean> | undefined;

  constructor() {
    super();
    // an unchanged status is announced too, when the certificates have been edited in some window
    this.own(certStoreStatus.onChange(() => this.removeAll()));
  }

  getRange(): readonly Certificate[] {
    return this.#records;
  }

  isLoaded(): boolean {
    return this.#isLoaded;
  }

  isLoading(): boolean {
    return this.#loading !== undefined;
  }

  removeAll(): void {
    this.#records = [];
    this.#isLoaded = false;
    this.#loading = undefined;
    this.fire('datachanged');
  }

  /** Loads unless that is done or under way; false after a failure, which the user has seen, or with a locked store. */
  async checkAndLoad(): Promise<boolean> {
    if (!isUsedHttps() || !certStoreStatus.isOpened()) return false;
    return this.#isLoaded || (this.#loading ?? this.load());
  }

  load(): Promise<boolean> {
    const loading: Promise<boolean> = api.attempt(api.Certificates.get()).then(({ errors, ok, result }) => {
      if (loading !== this.#loading) return this.checkAndLoad(); // the answer is older than the last change
      this.#loading = undefined;
      this.#isLoaded = ok;
      if (ok) this.#records = (result.certificates ?? []).map((record) => new Certificate(record));
      this.fire('datachanged');
      if (errors.some(({ code }) => code === ErrorCodeNotPermitted)) void certStoreStatus.refresh();
      return ok;
    });
    this.#loading = loading;
    this.#isLoaded = false;
    this.fire('datachanged');
    return loading;
  }
}
