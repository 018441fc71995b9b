/*
 * Puts the web client together and starts it. One call of startClient receives the modules,
 * controllers, hooks and providers, mostly as functions, so that the start code decides when each
 * is built. Controllers behind a dynamic import fetch their code when their function is called.
 * The set in inEveryWindow goes both to the main window and to message windows, and each of the
 * two gets further controllers of its own. Once the start has succeeded, loadLater takes over the
 * late bundle.
 */
import './styles/client.css';
import { Controller } from '../ui/Controller.ts';
import { loadReporter, watchErrors } from './assistInit/errorReports.ts';
import { linkedCalendars } from './calendar/public.ts';
import { certStoreHooks } from './common/certificates/CertStoreStatus.ts';
import { folderHooks } from './common/folders/data/startFolders.ts';
import { startWindowFolders } from './common/folders/data/windowFolders.ts';
import { GlobalDialogsController } from './common/folders/panel/GlobalDialogsController.ts';
import { foreignPage, loadForeignPageDialog } from './common/foreignPage/foreignPage.ts';
import { peopleProviders, removeContactFolder, statusProviders } from './common/people/peopleProviders.ts';
import { loadContactCards } from './contacts/public.ts';
import { registerFeatures } from './features.ts';
import { folderMessages } from './frame/application/folderMessages.ts';
import { loadLater } from './frame/application/lateControllers.ts';
import { msg } from './frame/application/Msg.ts';
import { startClient } from './frame/application/startClient.ts';
import { NewMailNotifierController } from './frame/notices/mail/NewMailNotifierController.ts';
import { UnreadCountController } from './frame/notices/mail/UnreadCountController.ts';
import { QuotaWatchdogController } from './frame/notices/quota/QuotaWatchdogController.ts';
import { toaster } from './frame/notices/toasts/Toaster.ts';
import { QuickSearch } from './frame/search/QuickSearch.ts';
import { createMainView } from './frame/shell/Viewport.ts';
import { constants } from './frame/start/constants.ts';
import { mailHooks } from './mail/data/mailHooks.ts';
import { loadStringSanitizer } from './mail/data/shownBody.ts';
import { modules } from './modules.ts';
import { ReminderBell } from './reminders/ReminderBell.ts';

// Runs after the imported modules have been evaluated and before startClient is called, so the
// start finds the features registered.
registerFeatures();

/** The reporter must be there before it is needed: by then the server may be gone. */
const AssistController = () => loadReporter().then(() => new Controller());

/**
 * Repeated calls share one loaded module, so the controllers below can each ask for it without
 * loading or evaluating it again.
 */
const late = () => import('./late.ts');

/** Controllers that load late, also in the window of a single mail. */
const inEveryWindow = {
  AssistController,
  CopyController: async () => new (await late()).CopyController(),
  PeopleController: async () => new (await late()).PeopleController(),
  ContactCardController: loadContactCards,
  IdentityCheck: async () => new (await late()).IdentityCheck(),
  SignatureFollower: async () => new (await late()).SignatureFollower(),
  TimeZoneFollower: async () => new (await late()).TimeZoneFollower(),
  SessionFollower: async () => new (await late()).SessionFollower(),
  PrintedPage: async () => new (await late()).PrintedPage(),
};

/**
 * The notifier's code is fetched when this is called; the promise also covers whatever prepare()
 * returns.
 */
const prepareStatusNotifier = async () =>
  (await import('./frame/notices/status/StatusNotifier.ts')).statusNotifier.prepare();

/**
 * Both loads run side by side. A reporter that fails to load becomes undefined and doesn't stop
 * the plugins, whereas a failure of the plugin code itself rejects.
 */
async function loadPlugins(): Promise<void> {
  const [code, reporter] = await Promise.all([
    import('./plugins/startPlugins.ts'),
    loadReporter().catch(() => undefined),
  ]);
  await code.startPlugins(reporter);
}

// The one place that imports from all layers: lower ones get here what they need of upper ones.
void startClient({
  modules,
  controllers: {
    NewMailNotifierController: () => new NewMailNotifierController(),
    GlobalDialogsController: () => new GlobalDialogsController({ removeContactFolder }),
    QuotaWatchdogController: () => new QuotaWatchdogController(),
    UnreadCountController: () => new UnreadCountController(),
  },
  lateControllers: {
    ...inEveryWindow,
    // The entries from here on are missing from lateMessageControllers, which gets the shared set
    // alone.
    ReminderController: async () => new (await import('./reminders/ReminderController.ts')).ReminderController(),
    CalendarInboxController: async () =>
      new (await import('./calendar/inbox/CalendarInboxController.ts')).CalendarInboxController(),
    ChatWatcher: async () => new (await import('./messages/notices/ChatWatcher.ts')).ChatWatcher(),
    DayFollower: async () => new (await late()).DayFollower(),
    LiveTabs: async () => new (await late()).LiveTabs(),
  },
  messageControllers: {
    MailPartController: async () => new (await import('./mail/window/MailPartController.ts')).MailPartController(),
  },
  lateMessageControllers: inEveryWindow,
  // Search, reminder bell and toasts are handed in from here because the shell belongs to a lower
  // layer. They follow the spread, so they win over entries of the same name in config.
  createMainView(config) {
    return createMainView({
      ...config,
      quickSearch: new QuickSearch(),
      reminderInfo: new ReminderBell(),
      createMenuBell: async (bell) => new (await import('./reminders/MenuBell.ts')).MenuBell(bell),
      toasts: toaster.getView(),
    });
  },
  onConstants: watchErrors,
  // Without plugins this returns undefined, and their code isn't even requested.
  beforeFirstScreen: () => (constants.plugins?.length ? loadPlugins() : undefined),
  // Promise.all accepts plain values: on a single server the second entry is just the falsy
  // constant, and only the sanitizer is waited for.
  loadAtStart: () =>
    Promise.all([
      loadStringSanitizer(),
      constants.IS_MULTI_SERVER &&
        import('./common/folders/data/startMultiServer.ts').then((code) => code.startMultiServer()),
    ]),
  laterCode: [loadForeignPageDialog, prepareStatusNotifier],
  // The callback looks up the message box when an error occurs, not while the folders are being
  // set up.
  createFolders: () =>
    startWindowFolders(
      folderMessages,
      linkedCalendars((title, text) => msg().showError(title, text)),
    ),
  providers: {
    people: peopleProviders,
    host: statusProviders,
    api: { ...folderHooks, ...mailHooks, ...certStoreHooks, foreignPage },
    // The filter's code loads with the first call; later calls reuse the module.
    filterHtml: async (content, view) => (await import('./common/html/filterPage.ts')).filterPage(content, view),
  },
}).then(() => loadLater(late, ({ returnFocus }) => returnFocus()));
