import type { Connection } from './Ajax.ts';
import { guarded } from './hooks.ts';
import type { HttpAnswer, HttpClient, HttpRequest, UploadProgress } from './http.ts';

/** The connection of all uploads: it tells their progress to whoever shows one. */
export class AjaxUpload implements HttpClient {
  readonly #listeners = new Set<(progress: UploadProgress) => void>();
  readonly #parts: Connection;

  constructor(parts: Connection) {
    this.#parts = parts;
  }

  /** Gives back the means to stop listening. */
  onProgress(listener: (progress: UploadProgress) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  send(request: HttpRequest, done: (answer: HttpAnswer) => void): () => void {
    const onProgress = (progress: UploadProgress) => {
      for (const listener of this.#listeners) guarded(this.#parts.hooks, () => listener(progress));
    };
    return this.#parts.http.send({ ...request, onProgress }, done);
  }
}
