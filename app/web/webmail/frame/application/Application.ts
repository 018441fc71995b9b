import type { Component } from '../../../ui/Component.ts';
import { Controller } from '../../../ui/Controller.ts';
import { environment } from '../../../ui/environment.ts';
import { reportFault } from '../../../ui/faults.ts';
import type { changeDistributor, Session } from '../../api/api.ts';
import { tr } from '../../locale/translate.ts';
import type { Locator, Notification } from '../navigation/Locator.ts';
import type { AppInterface } from '../start/AppInterface.ts';
import { constants } from '../start/constants.ts';
import type { Controllers } from './Controllers.ts';
import type { FolderDirectory } from './FolderDirectory.ts';
import type { LoadMask } from './LoadMask.ts';
import { type LateControllerTable, startLateControllers } from './lateControllers.ts';
import { logOut } from './logOut.ts';
import type {
  ApplicationServices,
  LaunchedController,
  MainView,
  MainViewConfig,
  ModuleEntry,
  ModulePart,
} from './ModuleDefinition.ts';
import { ModuleLoader } from './ModuleLoader.ts';
import type { MsgImpl } from './Msg.ts';
import { type OstrelApi, removeOldAssistantKeys } from './OstrelApi.ts';

/** What the application works with; `startClient.ts` gives it the services of the window. */
export interface Services {
  modules: readonly ModuleEntry[];
  controllers: Controllers;
  folders: FolderDirectory;
  locator: Locator;
  hooks: Pick<AppInterface, 'changeLocation' | 'onLogout'>;
  session: Pick<typeof Session, 'logout'>;
  feed: Pick<typeof changeDistributor, 'run'>;
  loadMask: Pick<LoadMask, 'show' | 'hide'>;
  msg(): Pick<MsgImpl, 'showError' | 'showServerError'>;
  assistant: OstrelApi;
  /** The settings' word on the chat. */
  isIMEnabled(): boolean;
  /** False when unsaved work keeps the user here. */
  mayLogOut?(): boolean;
  /** Started after the first screen is shown. */
  lateControllers?: LateControllerTable;
  /** Code that the start did without, and that must be there when the server can't be reached. */
  laterCode?: readonly (() => Promise<unknown>)[];
}

const EXTERNAL = 'external';
/** Late controllers wait no longer than this for the folders of other people. */
const LATE_START_LIMIT = 1000;

/**
 * Owns the life of the main window: leads to the first module, loads modules when the user goes there, and ties the
 * active one to the quick search.
 */
export class Application extends Controller implements ApplicationServices {
  readonly modules: ModuleLoader;
  #view: MainView | undefined;
  /** The place before an address that is only a command, such as logging out. */
  #place: Notification | undefined;
  /** The first navigation, kept until the view exists. */
  #target: string[] = [];
  readonly #services: Services;

  constructor(services: Services) {
    super();
    this.#services = services;
    this.modules = new ModuleLoader(services.modules, {
      application: this,
      controllers: services.controllers,
      area: () => this.#view?.modules,
      activateModule: (id, controller) => this.activateModule(id, controller),
    });
  }

  /** The buttons of the modules that this user has, or may turn out to have. */
  getButtons(): MainViewConfig['modules'] {
    return this.#services.modules.flatMap(({ id, button }) => {
      const isMissing =
        (id === constants.MESSAGES && !this.#services.isIMEnabled()) ||
        (id === constants.OSTREL && environment.look !== 'newer');
      return button && !isMissing ? { ...button, id, hidden: id === constants.OSTREL } : [];
    });
  }

  /** Runs before the frame exists. */
  init(): void {
    const { feed, folders, locator, modules } = this.#services;
    const location = locator.getLocation();
    const module = this.#firstModule(location[0]);
    if (module === location[0]) this.#target = location;
    // the server answers while the frame is being made; the feed is first, so that no later change is missed
    feed.run();
    folders.load().catch(reportFault);
    modules.find(({ id }) => id === module)?.requestAhead?.();
    locator.run({ module });
    // registered first: a module made here then still gets the navigation that led to it
    this.own(locator.addListener('', (_rest, _mask, parts, isForced) => this.#follow(parts, isForced)));
  }

  /** Runs when the frame is in the page. Nothing here waits for the server. */
  launch(view: MainView): void {
    const { folders, loadMask, locator } = this.#services;
    this.#view = view;
    loadMask.show(tr('Initialization…', 'common'));
    folders.loadOwn().then(() => loadMask.hide(), reportFault);
    folders.load().then(() => this.#loadRest(view), reportFault);
    this.#startLate().catch(reportFault);
    locator.go(locator.partsFromLocation(this.#target.length > 0 ? this.#target : locator.getLocation()));
  }

  // --- for controllers

  get folders(): FolderDirectory {
    return this.#services.folders;
  }

  getController(name: string): LaunchedController | undefined {
    return this.#services.controllers.get(name);
  }

  getActiveModule(): Component | undefined {
    return this.#view?.modules.active;
  }

  updateCount(moduleId: string, count: number): void {
    this.#view?.setCount(moduleId, count);
  }

  setSearchTarget(name: string): void {
    this.#view?.quickSearch?.setSearchTarget(name);
  }

  searchFocus(): void {
    this.#view?.quickSearch?.focus();
  }

  resetSearch(): void {
    this.#view?.quickSearch?.reset();
  }

  // --- modules

  /** Shows the view of a module that has just become active, and gives the quick search what it searches there. */
  activateModule(id: string, controller: ModulePart): void {
    this.#view?.modules.setActive(id);
    this.#view?.quickSearch?.setModule(controller.getSearchStore?.(), controller.getSearchHints?.());
    controller.onActivate?.();
  }

  #firstModule(wanted = ''): string {
    const isMissing =
      !this.modules.has(wanted) ||
      wanted === constants.OSTREL || // nobody knows yet whether this user has it
      (wanted === constants.MESSAGES && !this.#services.isIMEnabled());
    return isMissing ? constants.MAIL : wanted;
  }

  #isOffered(module: string): boolean {
    return (
      this.modules.has(module) && (module !== constants.OSTREL || this.#services.assistant.isOstrelActiveForUser())
    );
  }

  /** Answers the guard of the place, if it isn't the matter of a module. */
  #follow(parts: { module?: string; action?: string; param?: string }, isForced?: boolean): unknown {
    const { locator } = this.#services;
    const { module = '', action, param } = parts;
    const { notification } = locator;
    // a link mustn't log the user out or lead him away, so from the address this place counts as unknown
    if (module === EXTERNAL && !notification?.isFromAddress) {
      this.#leave(action, param);
      return notification?.formerGuard; // the user may stay
    }
    if (!this.#isOffered(module)) {
      const shown = module === constants.OSTREL ? undefined : this.modules.activeModule;
      locator.go({ module: shown ?? constants.MAIL });
      return undefined;
    }
    this.#place = notification;
    this.#view?.pressButton(module);
    this.#view?.modules.unmask();
    if (this.modules.isReady(module)) this.#show(module, isForced);
    else if (notification) void this.#loadAndShow(module, notification);
    return undefined;
  }

  /** The module before stays until the code has come. */
  async #loadAndShow(module: string, notification: Notification): Promise<void> {
    const { locator } = this.#services;
    this.#view?.modules.mask(tr('Loading…', 'common'));
    const hasCode = await this.modules.load(module).then(
      () => true,
      () => false,
    );
    if (locator.notification !== notification) return; // the user has gone elsewhere
    this.#view?.modules.unmask();
    if (!hasCode)
      this.#goBack(module, tr('Please check your Internet connection, then try again or reload the page.', 'common'));
    else if (this.#show(module, notification.isForced)) locator.resume(notification);
  }

  #show(module: string, isForced: boolean | undefined): boolean {
    try {
      this.modules.setActiveModule(module, isForced);
      return true;
    } catch (error) {
      reportFault(error);
      this.#goBack(module, tr('An unexpected error occurred in %1.', 'common', { t_args: ['Quorvel Client'] }));
      return false;
    }
  }

  /** Back to the module that the user still sees; without any, only a new start helps. */
  #goBack(failed: string, reason: string): void {
    const { locator, modules, msg } = this.#services;
    const { activeModule } = this.modules;
    // only the settings have no button among the modules
    const name = modules.find(({ id }) => id === failed)?.button?.tooltip() ?? tr('Settings', 'mail');
    msg().showError(
      tr('%1 could not be opened.', 'common', {
        t_args: [name],
        t_comment: '%1 is the name of a module, such as "Calendar"',
      }),
      reason,
      activeModule ? undefined : () => locator.reloadPage(),
    );
    if (activeModule) locator.go({ module: activeModule });
  }

  /** Doesn't wait for a paint: a tab that was opened in the background gets none, and must still remind and notify. */
  async #startLate(): Promise<void> {
    const { controllers, folders, lateControllers } = this.#services;
    if (!lateControllers) return;
    await folders.loadOwn();
    await Promise.race([folders.load(), new Promise<void>((done) => this.after(LATE_START_LIMIT, done))]);
    whenIdle(() => startLateControllers(lateControllers, controllers, this), LATE_START_LIMIT);
  }

  /** Finds out whether there is an assistant, and loads the remaining code, so that later clicks needn't wait. */
  #loadRest(view: MainView): void {
    const { laterCode = [], modules } = this.#services;
    const loads: (() => Promise<unknown>)[] = [
      async () => environment.look === 'newer' && this.#startAssistant(view),
      ...laterCode,
      async () => view.quickSearch?.load(),
      ...modules.map(
        ({ id }) =>
          async () =>
            this.#isOffered(id) && this.modules.load(id),
      ),
    ];
    const next = () => {
      // a failure shows itself when the user needs that code
      loads
        .shift()?.()
        .then(
          () => whenIdle(next),
          () => undefined,
        );
    };
    whenIdle(next);
  }

  /** Nothing waits for the answers: they may be slow. */
  #startAssistant(view: MainView): void {
    const { assistant } = this.#services;
    removeOldAssistantKeys();
    this.listen(assistant, 'change', () => view.showModule(constants.OSTREL, assistant.isOstrelActiveForUser()));
    assistant.load().catch(reportFault);
  }

  // --- leaving the client

  #leave(action: string | undefined, param = ''): void {
    const { hooks, loadMask, locator, mayLogOut } = this.#services;
    const before = this.#place?.parts ?? { module: constants.MAIL };
    // restores the address, for the next sign-in and for a user who stays after all
    locator.set(before, true);
    if (action === 'logout' && mayLogOut?.() === false) loadMask.hide();
    else if (action === 'logout') hooks.onLogout({ defaultFn: () => this.#logout(before) });
    else if (action === 'url' && /^https?:\/\//i.test(param)) hooks.changeLocation(window, param);
  }

  /** What follows a logout is the session's matter; this looks after one that didn't happen. */
  #logout(before: Notification['parts']): void {
    const { assistant, loadMask, locator, msg, session } = this.#services;
    assistant.clearAuthOnLogout();
    void logOut(session).then(({ ok, aborted }) => {
      if (ok) return;
      loadMask.hide();
      locator.go(before);
      if (environment.look === 'newer') assistant.load().catch(reportFault);
      if (!aborted) msg().showServerError(tr('Failed to logout user', 'calendar'));
    });
  }
}

function whenIdle(run: () => void, timeout = 5000): void {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(run, { timeout });
  else setTimeout(run, 200);
}
