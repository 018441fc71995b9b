import type { Component } from '../../../../ui/Component.ts';
import { queryAll } from '../../../../ui/query.ts';
import { lib, reportCaught, reportInternal } from '../namespace.ts';
import { isRecord, own } from '../values/tree.ts';
import type { AjaxResponse } from '../wrapper/ajax.ts';
import { _T_GridBufferView } from '../wrapper/grid/GridBufferView.ts';

/** A dialog or screen, as far as the cache is concerned. */
export interface CachedWidget {
  t_show(): void;
  /** Called after each show, with the request's `t_params`. */
  t_applyParams?(params: never): void;
  /** Source names whose files are fetched in the background. */
  t_relatedDialogs?: readonly string[];
}

export interface Definition {
  t_init(objectName: string, initParams?: unknown): CachedWidget | undefined;
}

export interface LoadRequest {
  /** The name of the definition, and of its file. */
  t_sourceName: string;
  /** The file's folder; by default the shared constant `dedov_web_AppSourcePath`. */
  t_sourcePath?: string;
  /** One definition yields a widget for each object name. */
  t_objectName?: string;
  /** Only fetches the file, so that the browser has it in its cache. */
  t_loadOnly?: boolean;
  t_initParams?: unknown;
  t_params?: unknown;
  /** Called once the widget is built. */
  _t_callback?(request: LoadRequest): void;
  _t_scope?: object;
}

type Releasable = Component & { t_nodeInfo?: { t_element: HTMLElement; t_parent: Node | null; t_isRemoved: boolean } };

const RELATED_DELAY = 10_000;
const SOURCE = 'uiCacheManager';

/** Builds each dialog and screen once, on first use, and fetches its definition if the page doesn't have it. */
class UiCacheManager {
  _t_uiNamespace: Record<string, Definition | undefined> = {};
  readonly _t_uiCache: Record<string, CachedWidget | Record<string, CachedWidget> | undefined> = Object.create(null);
  readonly _t_onDemandFiles = new Set<string>();
  _t_ajaxRequestStack: (() => void)[] = [];

  /** Counts the on-demand fetches: only the latest one builds its widget. */
  #fetches = 0;
  #evaluations: Promise<unknown> = Promise.resolve();
  readonly #runs = new Map<string, number>();

  t_init(config: { t_uiNamespace: Record<string, Definition | undefined> }): void {
    this._t_uiNamespace = config.t_uiNamespace;
  }

  /** @param onEnd called exactly once when the waiting is over, whatever came of it, and before the widget is built */
  t_load(request: LoadRequest, onEnd: () => void = () => undefined): void {
    if (!request.t_sourceName) {
      onEnd();
      reportInternal('uiCacheManager.t_load - source name is not defined!', SOURCE);
      return;
    }
    const isBackground = request.t_loadOnly === true;
    const definition = own(this._t_uiNamespace, request.t_sourceName);
    if (definition && !isBackground) {
      onEnd();
      this._t_createDedovWidget(definition, request);
      return;
    }
    if (!isBackground) {
      this.#fetches++;
      lib.t_ajax.t_abortAllPendingRequests(this);
    }
    lib.t_ajax.t_request({
      t_url: addressOf(request),
      t_method: 'get',
      t_requestOwner: isBackground ? undefined : this,
      t_errorMessages: { t_invalidResponse: '' },
      t_onError: () => isBackground, // in the background a failure shows no alert
      t_callback: (response, success) => void this._t_loadCallback(response, success, request, onEnd),
    });
  }

  t_get(sourceName: string, objectName?: string): CachedWidget | Record<string, CachedWidget> | undefined {
    const entry = this._t_uiCache[sourceName];
    return objectName && isByObjectName(entry) ? own(entry, objectName) : entry;
  }

  _t_add(sourceName: string, objectName: string | undefined, widget: CachedWidget): void {
    const entry = this._t_uiCache[sourceName];
    this._t_uiCache[sourceName] = objectName ? { ...(isByObjectName(entry) && entry), [objectName]: widget } : widget;
  }

  async _t_loadCallback(
    { t_xhrResponse: { status, statusText } }: AjaxResponse,
    success: boolean,
    request: LoadRequest,
    onEnd: () => void = () => undefined,
  ): Promise<void> {
    const { t_sourceName } = request;
    const fetch = this.#fetches;
    if (success) this._t_onDemandFiles.add(t_sourceName);
    if (!success || request.t_loadOnly === true) {
      onEnd();
      // an abort is meant, and the request layer tells of a missing answer
      if (!success && status > 0)
        reportInternal(`loadContent ${t_sourceName} failed! - ${status} ${statusText}`, SOURCE);
      return;
    }
    // one at a time, because a file's members are found by comparing the namespace before and after
    const evaluation = this.#evaluations.then(
      () => own(this._t_uiNamespace, t_sourceName) ?? this._t_evalJsonConfig(t_sourceName, addressOf(request)),
    );
    this.#evaluations = Promise.allSettled([evaluation]);
    const definition = await evaluation.finally(onEnd);
    if (definition && fetch === this.#fetches) this._t_createDedovWidget(definition, request);
  }

  /** Runs a definition's file. The content policy forbids evaluating its text, so it is imported from the cache. */
  async _t_evalJsonConfig(sourceName: string, address: string): Promise<Definition | undefined> {
    const before = Object.keys(this._t_uiNamespace);
    const url = new URL(address, location.href);
    const runs = this.#runs.get(address) ?? 0;
    this.#runs.set(address, runs + 1);
    if (runs > 0) url.hash = String(runs); // the browser runs a module once for each address, and remembers a failure
    try {
      await import(/* @vite-ignore */ url.href);
    } catch (error) {
      reportCaught(`Error in on-demand loaded dialog "${sourceName}". ${error}`, sourceName, error);
      return undefined;
    }
    const added = Object.keys(this._t_uiNamespace).filter((name) => !before.includes(name));
    if (added.length === 1 && added[0] === sourceName) return this._t_uiNamespace[sourceName];
    const reason =
      added.length === 1
        ? `A name of property (widget definition) has to be equal to the file name (it is ${added[0]} actually).`
        : `It has to contain exactly one new property (widget definition) in its namespace. Here are ${added.length} actually.`;
    reportInternal(`ERROR: Invalid configuration file ${sourceName}.\n\n${reason}`, SOURCE);
    return undefined;
  }

  _t_createDedovWidget(definition: Definition, request: LoadRequest): CachedWidget | undefined {
    const objectName = request.t_objectName || request.t_sourceName;
    let widget: CachedWidget | undefined;
    try {
      widget = definition.t_init(objectName, request.t_initParams);
      if (typeof widget?.t_show !== 'function') throw new Error('The definition has returned no widget');
    } catch (error) {
      reportCaught(`${error} [initialization of "${objectName}"]`, request.t_sourceName, error);
      return undefined;
    }
    this._t_add(request.t_sourceName, request.t_objectName, widget);
    request._t_callback?.call(request._t_scope, request);
    if (widget.t_relatedDialogs) setTimeout(this._t_loadRelatedDialogs.bind(widget), RELATED_DELAY);
    return widget;
  }

  _t_loadRelatedDialogs(this: CachedWidget): void {
    for (const t_sourceName of this.t_relatedDialogs ?? []) {
      if (t_uiCacheManager._t_onDemandFiles.has(t_sourceName)) continue;
      t_uiCacheManager.t_load({ t_sourceName, t_loadOnly: true });
    }
  }

  /** Takes a hidden component's elements out of the page, which keeps the page small. */
  t_releaseDOM(this: Releasable): void {
    if (this.t_nodeInfo?.t_isRemoved) return;
    this.t_nodeInfo = { t_element: this.el, t_parent: this.el.parentNode, t_isRemoved: true };
    this.el.remove();
  }

  t_recoverDOM(this: Releasable): void {
    const { t_nodeInfo } = this;
    if (!t_nodeInfo?.t_parent) return;
    t_nodeInfo.t_isRemoved = false;
    t_nodeInfo.t_parent.appendChild(t_nodeInfo.t_element);
    // an element that leaves the page loses its scroll position, so other rows may be in sight now
    for (const view of queryAll('dataview', this)) {
      if (!(view instanceof _T_GridBufferView) || !view.rendered) continue;
      if (!view.isRowRendered(view.getVisibleRows().first)) view.update();
    }
  }
}

export const t_uiCacheManager: UiCacheManager = new UiCacheManager();

function isByObjectName(entry: unknown): entry is Record<string, CachedWidget> {
  return isRecord(entry) && typeof entry.t_show !== 'function';
}

function addressOf({ t_sourceName, t_sourcePath }: LoadRequest): string {
  const path = t_sourcePath || lib._t_sharedConstants?.dedov_web_AppSourcePath;
  return `${path ? `${path}/` : ''}${t_sourceName}.js${lib._t_dedovLibraryQuery}`;
}
