/*
 * Sends the reading of a task list through a paged loader and leaves reading by id and all writing
 * to the base class. The pages come back as one list, which fills the operation before its
 * callback is called.
 */
import * as api from '../api/api.ts';
import type { Params } from '../api/catalogue/shape.ts';
import type { Operation, OperationCallback } from '../frame/data/Operation.ts';
import { PagedLoader } from '../frame/data/PagedLoader.ts';
import type { RpcMethods } from '../frame/data/proxyTypes.ts';
import { ServerProxy } from '../frame/data/ServerProxy.ts';
import type { TaskModel } from './TaskModel.ts';

const createLoader = () => new PagedLoader<api.Task, Params<'Tasks.get'>>({ fn: api.Tasks.get });

/** The server gives tasks 500 at a time, so one list read takes several requests. */
export class TaskProxy extends ServerProxy<TaskModel> {
  protected override readonly rpcMethods: RpcMethods = {
    readOne: { method: 'Tasks.getById', list: true, idParamName: 'ids' },
    create: { method: 'Tasks.create', list: true, dataParam: 'tasks' },
    update: { method: 'Tasks.set', dataParam: 'tasks' },
    destroy: { method: 'Tasks.remove', dataParam: 'ids' },
  };

  /**
   * Shared by the ordinary list reads, of which one at a time may run.
   */
  readonly #loader = createLoader();
  #loading: Operation<TaskModel> | undefined;

  override doRequest(
    operation: Operation<TaskModel>,
    callback?: OperationCallback<TaskModel>,
    scope?: unknown,
  ): unknown {
    const { ids, isAside, quiet } = operation.options;
    // A read with ids names its tasks, so it needs neither folders nor pages.
    if (operation.action !== 'read' || ids) return super.doRequest(operation, callback, scope);
    // A new list read aborts the one still running and takes its place. A read aside gets a loader
    // of its own, so it neither aborts the list's read nor is aborted by it.
    if (!isAside) {
      if (this.#loader.isLoading) this.#loading?.abort?.();
      this.#loading = operation;
    }
    const folderIds = operation.filters.find(({ property }) => property === 'folderIds')?.value as string[]; // the store's folder filter
    return (isAside ? createLoader() : this.#loader).load(
      { folderIds },
      {
        success: (list) => {
          operation.resultSet = this.transformGetResponseData({ list }, operation);
          operation.successful = true;
        },
        failure: (_, { response }) => {
          operation.response = response;
          if (quiet) response.stopErrorProcessing();
        },
        callback: () => callback?.call(scope, operation),
      },
    );
  }
}
