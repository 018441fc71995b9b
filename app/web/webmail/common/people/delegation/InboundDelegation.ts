import { Source, type SourceEvents } from '../../../../ui/Source.ts';
import * as api from '../../../api/api.ts';

export interface InboundDelegationEvents extends SourceEvents {
  load: [store: InboundDelegation];
}

type Entries = readonly api.InboundDelegation[];

const LISTENER = 'inboundDelegation';

let instance: InboundDelegation | undefined;

/** The people for whom the user may act: read once for the window, and again after every change. */
export class InboundDelegation extends Source {
  declare readonly events: InboundDelegationEvents;

  static getInstance(): InboundDelegation {
    if (!instance || instance.destroyed) instance = new InboundDelegation();
    return instance;
  }

  #entries: Entries | undefined;
  #loading: Promise<Entries | undefined> | undefined;
  #isAnswerOutdated = false;

  constructor() {
    super();
    this.own(
      api.changeDistributor.setListener({
        id: LISTENER,
        isFolder: false,
        itemTypes: ['itDelegation'],
        changeTypes: ['chtCreated', 'chtDeleted'],
        // runs before the listeners that take whole lists, which ask for the delegations at once
        onChange: () => this.invalidate(),
      }),
    );
    this.own(
      api.changeDistributor.setStateListener({
        id: LISTENER,
        changeTypes: ['changesMissed'],
        onChange: () => this.invalidate(),
      }),
    );
  }

  get isLoaded(): boolean {
    return this.#entries !== undefined;
  }

  get isLoading(): boolean {
    return this.#loading !== undefined;
  }

  /** Undefined after a failure, which the user has been shown; the next call tries again. */
  async load(): Promise<Entries | undefined> {
    return this.#entries ?? (this.#loading ??= this.#ask());
  }

  invalidate(): void {
    this.#entries = undefined;
    this.#isAnswerOutdated = true;
  }

  async #ask(): Promise<Entries | undefined> {
    this.#isAnswerOutdated = false;
    const { ok, result } = await api.attempt(api.Delegation.getInbound());
    if (ok && this.#isAnswerOutdated) return this.#ask();
    this.#loading = undefined;
    this.#entries = ok ? result.list : undefined;
    if (ok) this.fire('load', this);
    return result?.list;
  }
}
