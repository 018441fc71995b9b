import { Source, type SourceEvents } from '../../../ui/Source.ts';
import * as api from '../../api/api.ts';
import type { CallError } from '../../api/calls/types.ts';

export interface DeviceSignInEvents extends SourceEvents {
  linked: [];
  /** No further poll follows. */
  failed: [errors: readonly CallError[]];
}

/** Seconds. */
const SHORTEST_INTERVAL = 5;

/** Asks the server, one poll at a time, whether the user has entered the code. After its end, answers are ignored. */
export class DeviceSignIn extends Source {
  declare readonly events: DeviceSignInEvents;

  readonly #linkId: string;
  readonly #interval: number;

  constructor({ linkId = '', pollInterval }: { linkId?: string; pollInterval?: number }) {
    super();
    this.#linkId = linkId;
    this.#interval = Math.max(pollInterval || 0, SHORTEST_INTERVAL) * 1000;
    this.#wait();
  }

  #wait(): void {
    this.after(this.#interval, () => void this.#poll());
  }

  async #poll(): Promise<void> {
    const { ok, result, errors, uncertain } = await api.attempt(
      api.Integration.finishMicrosoftDeviceLink({ linkId: this.#linkId }, { quiet: true }),
    );
    if (ok && result.result?.linked) this.fire('linked');
    else if (ok || uncertain) this.#wait();
    else this.fire('failed', errors);
  }
}
