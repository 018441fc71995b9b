// The frame, on which all modules are built:
//
// - `application/` starts the client and loads the modules. Here is what their controllers use: `ModuleController`,
//   `Locations` (every address of the client) and `Msg` (message boxes).
// - `start/` holds the server's start values, the user's settings, and `AppInterface`, the hooks of a host such as the
//   desktop program.
// - `data/` has records and stores. Begin with `Store.ts`.
// - `navigation/` follows the page's address, `shell/` is the bar, the buttons and the layout of a module's screen, and
//   `notices/` is what opens by itself.
//
// There are three kinds of windows: the main window runs `Application`, a message window only the controllers that
// `main.ts` names for it, and the window for feedback is filled by the host.

import { Controller } from '../../../ui/Controller.ts';
import { fileDrops } from '../../../ui/drag/fileDrops.ts';
import { environment, setEnvironment } from '../../../ui/environment.ts';
import { reportFault } from '../../../ui/faults.ts';
import { startPageRules } from '../../../ui/page.ts';
import { query } from '../../../ui/query.ts';
import { ajax, changeDistributor, hooks, postMessagePropagator, Session } from '../../api/api.ts';
import { listErrors } from '../../api/calls/CallResponse.ts';
import type { ApiHooks } from '../../api/calls/hooks.ts';
import { ErrorCodeSessionExpired } from '../../api/catalogue/consts.ts';
import { languageOf, loadLanguage } from '../../locale/loadLanguage.ts';
import { setRegion } from '../../locale/region.ts';
import { tr } from '../../locale/translate.ts';
import { fieldChecks, uiClock, uiTexts } from '../../locale/uiTexts.ts';
import { appUnloadHandler, locator } from '../navigation/navigation.ts';
import { startNotices } from '../notices/startNotices.ts';
import { watchWidth } from '../shell/narrow/watchWidth.ts';
import { appInterface } from '../start/AppInterface.ts';
import { AppInterfaceImpl } from '../start/AppInterfaceImpl.ts';
import { getCurrentDate } from '../start/clock.ts';
import { constants } from '../start/constants.ts';
import { regionalSettings, settings } from '../start/SettingsManager.ts';
import { takeStartRecord } from '../start/startRecord.ts';
import { startServices } from '../start/startServices.ts';
import { windowMode } from '../start/windowMode.ts';
import { afterPaint } from '../utils/afterPaint.ts';
import { viewState } from '../utils/LocalStorageProvider.ts';
import { Application } from './Application.ts';
import { Controllers } from './Controllers.ts';
import { clientEvents } from './clientEvents.ts';
import { NavigationCommands } from './commands.ts';
import type { FolderDirectory } from './FolderDirectory.ts';
import { isDesktop, parentSettings, publishNames, takeHostHooks } from './globalNames.ts';
import { loadMask } from './LoadMask.ts';
import { locations } from './Locations.ts';
import { type LateControllerTable, loadLater, startLateControllers } from './lateControllers.ts';
import type {
  ApplicationServices,
  LaunchedController,
  MainView,
  MainViewConfig,
  ModuleEntry,
} from './ModuleDefinition.ts';
import { msg } from './Msg.ts';
import { mayLogOut } from './mayLogOut.ts';
import { reportMissingCode } from './missingCode.ts';
import { ostrelApi } from './OstrelApi.ts';
import { type Providers, setProviders } from './providers.ts';
import { SessionEnd } from './SessionEnd.ts';
import { showMode, showUserTheme } from './theme.ts';

/** Controllers by their names, in the order in which they start. */
export type ControllerTable = Readonly<Record<string, () => LaunchedController>>;

/** What the client consists of; `main.ts` puts it together. */
export interface ClientParts {
  modules: readonly ModuleEntry[];
  /** Started in the main window before the application. */
  controllers?: ControllerTable;
  /** Loaded and started in the main window after its first screen is shown. */
  lateControllers?: LateControllerTable;
  /** Started in a message window before its first location; they make its view. Their constructors run before the start. */
  messageControllers?: LateControllerTable;
  /** Loaded and started in a message window after those. */
  lateMessageControllers?: LateControllerTable;
  createMainView(config: MainViewConfig): MainView;
  /** Runs as soon as the server's constants and the settings are known. */
  onConstants?(): void;
  /** The first screen waits for it. The services of the window are published by then. */
  beforeFirstScreen?(): Promise<void> | undefined;
  /** Code that the server's constants ask for; it loads beside the language, before anything is shown. */
  loadAtStart?(): Promise<unknown>;
  /** Code that must be there when the server can't be reached; it loads after the first screen is shown. */
  laterCode?: readonly (() => Promise<unknown>)[];
  /** Made when everything that it reads is there. */
  createFolders(): FolderDirectory;
  providers?: Providers;
}

/** The session of this window, for what has to end or to be renewed with it. */
export const sessionEnd = new SessionEnd({
  page: globalThis.window,
  hooks: appInterface,
  askForPassword(request, done) {
    void loadReloginDialog().then(
      ({ askForPassword }) => askForPassword(request, done),
      (error) => {
        done(); // the next request that is refused tries again
        throw error;
      },
    );
  },
});

const loadReloginDialog = () => import('../notices/relogin/ReloginDialog.ts');

type WindowKind = 'main' | 'message' | 'feedback';

/** Starts the client in this window, or shows why it can't. */
export async function startClient(parts: ClientParts): Promise<void> {
  try {
    await start(parts);
  } catch (error) {
    reportFault(error);
    msg().showError(tr('The client could not start.', 'common'), tr('Reload the page to try it again.', 'common'), () =>
      location.reload(),
    );
  }
  document.getElementById('waiting')?.remove();
}

/** Everything before the language has come runs at once: nothing may be seen in the wrong look. */
async function start(parts: ClientParts): Promise<void> {
  const [first] = locator.getLocation();
  const kind: WindowKind = first === 'window' ? 'message' : first === 'feedback' ? 'feedback' : 'main';
  if (kind === 'main') {
    // loads its code beside the rest of the start; a failure is reported when the module is opened
    const firstModule = parts.modules.find(({ id }) => id === first) ?? parts.modules[0];
    firstModule?.load().catch(() => undefined);
  }
  const messageControllers = kind === 'message' ? loadControllers(parts.messageControllers ?? {}) : {};
  takeHostHooks();
  const { look } = startServices(takeStartRecord(), kind === 'message' ? parentSettings() : undefined);
  parts.onConstants?.();
  document.documentElement.dataset.look = look;
  showMode();
  showUserTheme();

  // an iPad calls itself a Mac
  const isTouchDevice =
    /iPad|iPhone|Android/.test(navigator.userAgent) || (environment.isMac && navigator.maxTouchPoints > 1);
  const language = languageOf(settings.get('webmail.lang'), constants.DETECTED_LANGUAGE);
  const [, loadedControllers] = await Promise.all([
    loadLanguage(language),
    messageControllers,
    parts.loadAtStart?.(),
    look === 'newer' && watchWidth(),
    isTouchDevice && import('../shell/touch/startTouch.ts').then(({ startTouch }) => startTouch()),
  ]);
  const loadWayBack = () =>
    loadLater(
      () => import('../shell/narrow/WayBack.ts'),
      ({ wayBack }) => wayBack.followFinger(),
    );
  addEventListener('touchstart', loadWayBack, { once: true, passive: true });
  setRegion({ settings: regionalSettings(), look, constants, now: getCurrentDate });
  Object.assign(windowMode, {
    isInWindow: kind === 'message',
    isDesktop: isDesktop(),
    isTouchDevice,
  });
  setEnvironment({
    ...uiClock(),
    texts: uiTexts(),
    look,
    isTouch: windowMode.isTouchDevice,
    isInWindow: windowMode.isInWindow,
    fieldChecks,
    viewState: viewState(),
    documentClicked: (event) => appInterface.documentClicked(event),
    replaceNativeContextMenu: (event) =>
      event.target instanceof Element && !appInterface.replaceNativeContextMenu({ args: [event, event.target] }),
  });
  startPageRules();
  fileDrops.init();
  reportMissingCode(window, () =>
    msg().showError(
      tr('Server is not responding', 'common'),
      tr('Please check your Internet connection, then try again or reload the page.', 'common'),
    ),
  );
  setHooks();
  setProviders(parts.providers ?? {});
  holdBackFocus();
  publishNames();
  appUnloadHandler.start(window);
  startNotices();
  sessionEnd.on('end', () => clientEvents.fire('sessionend'));
  appUnloadHandler.addListener({ onUnload: () => ajax.abandonKeptRequests() });

  await parts.beforeFirstScreen?.()?.catch(reportFault);
  if (kind === 'main') clientEvents.fire('started', startMainWindow(parts));
  else if (kind === 'message') clientEvents.fire('started', startMessageWindow(parts, loadedControllers));
  else clientEvents.fire('started', undefined); // the host fills a window for feedback
}

function startMainWindow(parts: ClientParts): ApplicationServices {
  const { controllers: own = {}, createFolders, createMainView, lateControllers, modules } = parts;
  locator.setParts(['module', 'action', 'param']);
  locator.setLastVisiblePart('module');
  if (!document.hidden) changeDistributor.longPollTimeout = constants.LONG_POLL_TIMEOUT ?? 0;
  addEventListener('online', () => changeDistributor.resume()); // its next try may be half a minute away
  const controllers = makeControllers();
  const application = new Application({
    modules,
    controllers,
    folders: createFolders(),
    locator,
    hooks: appInterface,
    session: Session,
    feed: changeDistributor,
    loadMask,
    msg,
    assistant: ostrelApi,
    isIMEnabled: () => settings.isIMEnabled(),
    lateControllers,
    mayLogOut,
    laterCode: [
      loadReloginDialog,
      async () => query('usermenubutton')?.lazyMenu.load(),
      () => import('./ItemContextMenu.ts'),
      ...(parts.laterCode ?? []),
    ],
  });
  const started = initialise(controllers, own);
  application.init();
  new NavigationCommands(() => view);

  const view = createMainView({ modules: application.getButtons() });
  loadMask.over = view;
  view.mount(document.body);
  postMessagePropagator.bindPostMessage(windowName(), false);
  for (const controller of started) controller.onLaunch?.(application);
  application.launch(view);
  return application;
}

function startMessageWindow(parts: ClientParts, messageControllers: ControllerTable): ApplicationServices {
  const { createFolders, lateMessageControllers = {} } = parts;
  locator.setParts(['main', 'module', 'action', 'param']);
  const controllers = makeControllers();
  const started = initialise(controllers, messageControllers);
  postMessagePropagator.bindPostMessage(windowName(), true);
  const application = messageWindowServices(controllers, createFolders());
  for (const controller of started) controller.onLaunch?.(application);
  locator.run();
  startLateControllers(lateMessageControllers, controllers, application);
  // loaded ahead of need, so a failure doesn't matter
  for (const load of parts.laterCode ?? []) afterPaint(() => load().catch(() => undefined));
  return application;
}

async function loadControllers(table: LateControllerTable): Promise<ControllerTable> {
  const loads = Object.entries(table).map(async ([name, load]) => {
    const controller = await load();
    return [name, () => controller] as const;
  });
  return Object.fromEntries(await Promise.all(loads));
}

function makeControllers(): Controllers {
  const observer = new AppInterfaceImpl(appInterface);
  return new Controllers((name, controller) => observer.controllerObtained(name, controller));
}

function initialise(controllers: Controllers, table: ControllerTable): LaunchedController[] {
  return Object.entries(table).flatMap(([name, make]) => {
    controllers.register(name, make);
    const controller = controllers.get(name);
    controller?.init?.();
    return controller ?? [];
  });
}

const windowName = () => locator.getLocation().join('-');

/** A message window has neither modules nor a quick search. */
function messageWindowServices(controllers: Controllers, folders: FolderDirectory): ApplicationServices {
  const nothing = () => undefined;
  return {
    folders,
    getController: (name) => controllers.get(name),
    getActiveModule: nothing,
    updateCount: nothing,
    setSearchTarget: nothing,
    searchFocus: nothing,
    resetSearch: nothing,
  };
}

/**
 * While a message box is open, fields can't take the focus; the last one that tried gets it when a button closes the
 * box. A box below a dialog holds nothing back.
 */
function holdBackFocus(): void {
  new Controller().control({
    field: {
      beforefocus: (field) => {
        if (!msg().isVisible() || msg().el.inert) return true;
        msg().focusOnClose = field;
        return false;
      },
    },
  });
}

/** Connects the hooks of the layers below the frame. */
function setHooks(): void {
  const session = appInterface.onSessionExpired(sessionEnd);
  Object.assign(hooks, {
    sessionExpired: (isLogout, response, request) =>
      session.callback.call(session.scope ?? session, isLogout, response, request) ?? false,
    serverErrors: (errors) => {
      // the dialog for the new login says that the session has expired
      if (!listErrors(errors).every(({ code }) => code === ErrorCodeSessionExpired)) msg().serverErrors(errors);
    },
    translate: tr as ApiHooks['translate'], // the calls below write texts and contexts as literals, too
    userId: () => constants.userDetails?.id,
    reportError: reportFault,
    sendMessageToParent: (address) => locations.initiateInstantMessage(address),
  } satisfies Partial<ApiHooks>);
}
