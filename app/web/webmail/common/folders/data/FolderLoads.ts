import { reportFault } from '../../../../ui/faults.ts';
import { CallFailure } from '../../../api/calls/CallFailure.ts';
import type { FolderValues } from './Folder.ts';

interface Parts {
  /** Asks the server; `tells` shows the user when that fails. */
  ask(tells: boolean): Promise<FolderValues[]>;
  take(values: readonly FolderValues[]): void;
  /** Whether there are folders to go on with, be they old ones. */
  hasList(): boolean;
  /** Another number says that the client has changed something since: an answer from before would take that back. */
  version(): number;
  /** There are no folders, and the server gives none. */
  giveUp(): Promise<void>;
  /** All who waited have been served. */
  finished(): void;
}

/** Sees to it that the server is asked once for all who want the folders, and that each of them is served. */
export class FolderLoads {
  isLoaded = false;
  isLoading = false;

  #waiting: (() => void)[] = [];
  #isOutdated = false;
  readonly #parts: Parts;

  constructor(parts: Parts) {
    this.#parts = parts;
  }

  /** Runs the function when the folders are there, never within the same turn. */
  wait(serve: () => void): void {
    this.#waiting.push(serve);
    if (!this.isLoading) void this.#run();
  }

  /** Somebody else has changed folders: an answer that is on its way may tell of a time before that. */
  expire(): void {
    this.isLoaded = false;
    this.#isOutdated = true;
  }

  async #run(): Promise<void> {
    this.isLoading = true;
    if (this.isLoaded) await new Promise((resolve) => setTimeout(resolve));
    if (!this.isLoaded) await this.#ask();
    this.isLoading = false;
    if (!this.isLoaded && !this.#parts.hasList()) return; // the next load serves those who wait
    for (const serve of this.#waiting.splice(0)) {
      try {
        serve();
      } catch (error) {
        reportFault(error); // the others are served all the same
      }
    }
    this.#parts.finished();
  }

  async #ask(): Promise<void> {
    const parts = this.#parts;
    try {
      let values: FolderValues[];
      let version: number;
      do {
        version = parts.version();
        this.#isOutdated = false;
        values = await parts.ask(parts.hasList());
      } while (version !== parts.version() || this.#isOutdated);
      this.isLoaded = true;
      parts.take(values);
    } catch (failure) {
      if (!(failure instanceof CallFailure)) reportFault(failure);
      else if (!parts.hasList() && !failure.aborted) await parts.giveUp();
    }
  }
}
