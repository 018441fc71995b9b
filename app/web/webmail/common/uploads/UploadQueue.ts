import { Source, type SourceEvents } from '../../../ui/Source.ts';
import { type UploadFileOptions, type UploadOutcome, uploadFile } from './uploadFile.ts';

export interface RunProgress {
  /** The file that is being sent, counted from 1, and how many the run has. */
  readonly fileIdx: number;
  readonly fileCount: number;
  /** The share of the run's bytes that has left, from 0 to 1. */
  readonly share: number;
}

export interface UploadQueueEvents extends SourceEvents {
  progress: [progress: RunProgress];
  /** Every file of the run has had its outcome. */
  idle: [];
}

export type QueuedOptions = Omit<UploadFileOptions, 'onProgress'>;

interface Entry {
  readonly file: File;
  readonly options: QueuedOptions;
  /** Must not throw. */
  readonly ended: (outcome: UploadOutcome) => void;
}

/** Sends files one at a time, the last one queued first. Each ends exactly once, and a failure stops no other. */
export class UploadQueue extends Source {
  declare readonly events: UploadQueueEvents;

  readonly #waiting: Entry[] = [];
  /** Aborts the file in flight; there is one for as long as a run lasts. */
  #current: AbortController | undefined;
  #run = newRun();

  /** Files that come during a run join it. */
  add(files: readonly File[], options: QueuedOptions, ended: Entry['ended']): void {
    if (files.length === 0) return;
    for (const file of files) {
      this.#waiting.push({ file, options, ended });
      this.#run.fileCount++;
      this.#run.sizeTotal += file.size;
    }
    if (this.#current) this.#notifyProgress();
    else void this.#sendAll();
  }

  /** Aborts the file in flight and all that wait; false when there were none. Files that have arrived stay uploaded. */
  cancel(): boolean {
    const isRunning = this.#current !== undefined;
    const dropped = this.#waiting.splice(0).reverse();
    this.#run = newRun();
    this.#current?.abort();
    for (const { ended, file } of dropped) ended({ file, status: 'aborted' });
    return isRunning;
  }

  async #sendAll(): Promise<void> {
    for (let entry = this.#waiting.pop(); entry; entry = this.#waiting.pop()) entry.ended(await this.#send(entry));
    this.#current = undefined;
    this.#run = newRun();
    this.fire('idle');
  }

  async #send({ file, options }: Entry): Promise<UploadOutcome> {
    const run = this.#run; // a cancel starts another run, to which this file doesn't belong
    const sizeBefore = run.sizeUploaded;
    const current = new AbortController();
    this.#current = current;
    run.fileIdx++;
    this.#notifyProgress();
    const outcome = await uploadFile(file, {
      ...options,
      signal: options.signal ? AbortSignal.any([options.signal, current.signal]) : current.signal,
      onProgress: ({ loaded }) => {
        run.sizeUploaded = sizeBefore + Math.min(loaded, file.size);
        this.#notifyProgress();
      },
    });
    run.sizeUploaded = sizeBefore + file.size;
    return outcome;
  }

  #notifyProgress(): void {
    const { fileCount, fileIdx, sizeTotal, sizeUploaded } = this.#run;
    if (fileIdx > 0) this.fire('progress', { fileIdx, fileCount, share: sizeTotal > 0 ? sizeUploaded / sizeTotal : 0 });
  }
}

function newRun() {
  return { fileIdx: 0, fileCount: 0, sizeTotal: 0, sizeUploaded: 0 };
}
