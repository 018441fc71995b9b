import { reportFault } from '../../../../ui/faults.ts';
import { CallFailure } from '../../../api/calls/CallFailure.ts';
import type { FolderValues } from './Folder.ts';

interface Parts {
  /** Loads from the server; `showsError` has a final failure shown to the user. */
  ask(showsError: boolean): Promise<FolderValues[]>;
  take(values: readonly FolderValues[]): void;
  /** Whether a list is there, even an outdated one. */
  hasList(): boolean;
  /** Changes with every local write: an answer requested before the write would undo it, and is requested again. */
  version(): number;
  /** Runs when the first load has failed for good. */
  giveUp(): Promise<void>;
  /** Runs after all waiting callbacks. `isNews`: the server has been asked, and the list is as it said. */
  finished(isNews: boolean): void;
}

/** Shares one request among all callers that wait for the folder list. */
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

  /** Marks the list, and an answer in flight, as outdated after a change notice. */
  expire(): void {
    this.isLoaded = false;
    this.#isOutdated = true;
  }

  async #run(): Promise<void> {
    this.isLoading = true;
    if (this.isLoaded) await new Promise((resolve) => setTimeout(resolve));
    const isNews = !this.isLoaded;
    if (isNews) await this.#ask();
    this.isLoading = false;
    if (!this.isLoaded && !this.#parts.hasList()) return; // the next load calls the waiting callbacks
    for (const serve of this.#waiting.splice(0)) {
      try {
        serve();
      } catch (error) {
        reportFault(error); // the other callbacks still run
      }
    }
    this.#parts.finished(isNews && this.isLoaded);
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
