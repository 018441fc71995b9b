import type { CallResponse } from '../../api/calls/CallResponse.ts';
import type { CallErrors } from '../../api/calls/types.ts';
import type * as api from '../../api/catalogue/types.ts';

const RETRY_DELAY = 1000;

interface PageHandlers {
  success(result: object): void;
  failure(errors: CallErrors, info: { response: CallResponse }): void;
}

/** A list method of the server's interfaces, as `api.Tasks.get`. */
type ListMethod<P> = { call(params: P, settings: PageHandlers): unknown }['call'];

export interface PagedLoaderOptions<P> {
  fn: ListMethod<P>;
  /** Items on a page. */
  limit?: number;
  /** Members of the answer that hold the items and their total count. */
  listProperty?: string;
  totalProperty?: string;
  /** Fields to ask for; all of them without any. */
  fields?: readonly string[];
}

export interface PagedLoadSettings<T> {
  success(list: T[]): void;
  failure?(errors: CallErrors, info: { response: CallResponse }): void;
  /** Runs after either of them. */
  callback?(outcome: T[] | CallErrors): void;
}

interface Task<T> {
  list: T[];
  page: number;
  /** The page that failed last: each may fail once. */
  failedPage: number;
}

/**
 * Reads a whole list page by page and hands it over when it is complete. A new load ends the one before it.
 *
 *     const loader = new PagedLoader<api.Task, Params<'Tasks.get'>>({ fn: api.Tasks.get });
 *     loader.load({ folderIds }, { success: (tasks) => … });
 */
export class PagedLoader<T extends object, P extends { query?: api.SearchQuery } = { query?: api.SearchQuery }> {
  #task: Task<T> | undefined;
  readonly #limit: number;
  readonly #options: PagedLoaderOptions<P>;

  constructor(options: PagedLoaderOptions<P>) {
    this.#options = options;
    this.#limit = options.limit ?? 500;
  }

  get isLoading(): boolean {
    return this.#task !== undefined;
  }

  load(params: P, settings: PagedLoadSettings<T>): void {
    const task: Task<T> = { list: [], page: 0, failedPage: -1 };
    this.#task = task;
    this.#ask(task, { ...params }, settings);
  }

  /** Nothing of the load in progress is reported any more. */
  cancel(): void {
    this.#task = undefined;
  }

  #ask(task: Task<T>, params: P, settings: PagedLoadSettings<T>): void {
    if (this.#task !== task) return;
    const { fn, fields, listProperty = 'list', totalProperty = 'totalItems' } = this.#options;
    const query: api.SearchQuery = { ...params.query, start: task.page * this.#limit, limit: this.#limit };
    if (fields?.length) query.fields = [...fields];

    const success = (result: object) => {
      if (this.#task !== task) return;
      const answer = result as Record<string, unknown>; // whose members depend on the method
      const items = (answer[listProperty] ?? []) as T[];
      const total = answer[totalProperty];
      for (const item of items) task.list.push(item);
      task.page++;
      const isLast = typeof total === 'number' ? task.page * this.#limit > total : items.length < this.#limit;
      if (!isLast) {
        this.#ask(task, params, settings);
        return;
      }
      this.#task = undefined;
      settings.success(task.list);
      settings.callback?.(task.list);
    };
    const failure: PageHandlers['failure'] = (errors, info) => {
      if (this.#task !== task) return;
      if (task.failedPage !== task.page) {
        task.failedPage = task.page;
        info.response.stopErrorProcessing();
        setTimeout(() => this.#ask(task, params, settings), RETRY_DELAY);
        return;
      }
      this.#task = undefined;
      settings.failure?.(errors, info);
      settings.callback?.(errors);
    };
    fn({ ...params, query }, { success, failure });
  }
}
