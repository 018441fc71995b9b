import type { Component } from '../../../ui/Component.ts';
import type { Container } from '../../../ui/Container.ts';
import type { Controllers } from './Controllers.ts';
import type { ApplicationServices, ModuleDefinition, ModuleEntry, ModulePart } from './ModuleDefinition.ts';

/** What shows modules: the application, or the settings module with its pages. */
export interface LoaderHost {
  readonly application: ApplicationServices;
  readonly controllers: Controllers;
  /** The prefix of the controllers' names: "settings" for the settings pages. */
  readonly namespace?: string;
  /** Where the views go. */
  area(): Container | undefined;
  /** Shows a module's view; runs after the module's own `activate`. */
  activateModule(id: string, controller: ModulePart): void;
}

interface Loaded {
  entry: Pick<ModuleEntry, 'id' | 'load'>;
  definition?: ModuleDefinition;
  loading?: Promise<void>;
  controller?: ModulePart;
}

/** Makes modules when they are first shown, and keeps one of them active. */
export class ModuleLoader {
  #activeModule: string | undefined;
  readonly #modules: ReadonlyMap<string, Loaded>;
  readonly #host: LoaderHost;

  constructor(entries: readonly Pick<ModuleEntry, 'id' | 'load'>[], host: LoaderHost) {
    this.#host = host;
    this.#modules = new Map(entries.map((entry) => [entry.id, { entry }]));
  }

  /** The id of the module that the user sees. */
  get activeModule(): string | undefined {
    return this.#activeModule;
  }

  has(id: string): boolean {
    return this.#modules.has(id);
  }

  /** Whether the code of a module is here, so that it can be shown at once. */
  isReady(id: string): boolean {
    return this.#modules.get(id)?.definition !== undefined;
  }

  /** Fetches a module's code; after a failure the next call tries again. */
  load(id: string): Promise<void> {
    const module = this.#modules.get(id);
    if (!module) return Promise.reject(new Error(`There is no module "${id}"`));
    module.loading ??= module.entry
      .load()
      .then(async (code) => {
        if (code.module.prepare) await code.module.prepare();
        module.definition = code.module;
      })
      .catch((error) => {
        module.loading = undefined;
        throw error;
      });
    return module.loading;
  }

  /** The controller of a module that has been shown before. */
  controllerOf(id: string | undefined): ModulePart | undefined {
    return id === undefined ? undefined : this.#modules.get(id)?.controller;
  }

  /**
   * Shows a module whose code is here, and makes it first if need be. When that fails, nothing of it stays, the module
   * before is active again, and the fault goes to the caller. `isForced` activates the active module once more.
   */
  setActiveModule(id: string, isForced?: boolean): void {
    const module = this.#modules.get(id);
    if (!module?.definition || (id === this.#activeModule && isForced !== true)) return;
    const activeBefore = id === this.#activeModule ? undefined : this.#activeModule;
    const before = this.controllerOf(activeBefore);
    before?.deactivate?.();
    if (before) before.isActive = false;

    // a list of many rows needn't follow what is being made
    const list = module.controller ? undefined : before?.itemListPanel;
    const isListHidden = list !== undefined && !list.hidden;
    if (isListHidden) list.hide();
    try {
      module.controller ??= this.#make(id, module.definition);
      this.#activate(id, module.controller);
    } catch (error) {
      if (activeBefore && before) this.#activate(activeBefore, before);
      throw error;
    } finally {
      if (isListHidden) list.show();
    }
  }

  #activate(id: string, controller: ModulePart): void {
    controller.activate?.();
    this.#host.activateModule(id, controller);
    controller.isActive = true;
    this.#activeModule = id;
  }

  #make(id: string, definition: ModuleDefinition): ModulePart {
    const { application, controllers, namespace } = this.#host;
    const name = `${namespace ? `${namespace}.` : ''}${id.charAt(0).toUpperCase()}${id.slice(1)}Controller`;
    const makers = { [name]: definition.controller, ...definition.controllers };
    let view: Component | undefined;
    try {
      const made = Object.entries(makers).map(([partName, make]) => {
        controllers.register(partName, make);
        const controller = controllers.get(partName);
        controller?.init?.();
        return controller;
      });
      const controller = made[0] as ModulePart; // the first maker is that of the module's own controller
      view = definition.view?.();
      if (view) {
        view.itemId = id;
        controller.viewport = view;
        this.#host.area()?.add(view);
      }
      for (const part of made) part?.onLaunch?.(application);
      return controller;
    } catch (error) {
      view?.destroy();
      for (const partName of Object.keys(makers).reverse()) controllers.drop(partName);
      throw error;
    }
  }
}
