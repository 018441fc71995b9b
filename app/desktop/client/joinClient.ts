import { apiEvents, changeDistributor } from '../../web/webmail/api/api.ts';
import { ErrorCodeCommunicationFailure, ErrorCodeTimedout } from '../../web/webmail/api/catalogue/consts.ts';
import { clientEvents } from '../../web/webmail/frame/application/clientEvents.ts';
import { msg } from '../../web/webmail/frame/application/Msg.ts';
import { locator } from '../../web/webmail/frame/navigation/navigation.ts';
import type { AppInterface } from '../../web/webmail/frame/start/AppInterface.ts';
import { settings } from '../../web/webmail/frame/start/SettingsManager.ts';
import type { App } from '../App.ts';
import { ConnectionDetector } from '../ConnectionDetector.ts';
import { IpcEvents } from '../channel.ts';
import { openContextMenu, startPageRules } from '../pageRules.ts';
import { isServerReachable } from '../startRecord.ts';
import { useBalloons } from './Balloon.ts';
import { certificateStoreHooks } from './certificateStore.ts';
import { closingHooks, hasUnsavedWork } from './closing.ts';
import { composerHooks, receiveMails } from './composing.ts';
import { DesktopSession } from './DesktopSession.ts';
import { downloadHooks } from './downloads.ts';
import { fillFeedbackWindow, showFeedback } from './Feedback.ts';
import { IMStatus } from './IMStatus.ts';
import { MenuReports } from './MenuReports.ts';
import { runMenuCommands } from './menuCommands.ts';
import { notificationHooks, showShellNotices } from './notices.ts';
import { runDefault } from './runDefault.ts';
import { openLinksOf, windowHooks } from './windows.ts';

const { receiveInRender, sendFromRender: send } = IpcEvents;

/** Ties the client of this window to the shell. Gives the hooks that take the place of a plain browser's. */
export function joinClient(app: App, started: () => void): Partial<AppInterface> {
  const { menu, setup } = app;
  const reports = new MenuReports(setup.isMainWindow);
  const session = new DesktopSession(app);
  const chat = setup.isMainWindow ? new IMStatus(setup.autoAway) : undefined;
  let detector: ConnectionDetector | undefined;
  useBalloons();

  clientEvents.on('started', (application) => {
    started();
    // the browser's own box names the origin, and stops every window's script while it is open
    window.alert = (text) => msg().alert(setup.productName, String(text));
    if (!application || !menu) {
      fillFeedbackWindow();
      return;
    }
    detector = watchConnection(app, reports).mount(menu.bars);
    if (setup.isOffline && !setup.isMainWindow) detector.showOfflineMessage();
    menu.report = () => reports.report();
    menu.hasMails = () => reports.hasMails;
    runMenuCommands(application, reports);
    if (setup.isMainWindow) startMainWindow(app, chat);
    reports.report();
    send('webInitialized');
    if (setup.isMainWindow) send('messageSendingReady');
  });

  return {
    ...windowHooks(app),
    ...closingHooks(app.guard, () => session.isLost || detector?.hidden === false),
    ...session.hooks,
    ...composerHooks,
    ...downloadHooks(setup),
    ...certificateStoreHooks,
    ...notificationHooks,
    serverErrors: (action) =>
      detector && isConnectionFailure(action.args) ? detector.reportFailure() : runDefault(action),
    getServerWithProtocol: () => setup.server,
    isMsPopupsSupported: () => false,
    replaceNativeContextMenu: ({ args: [event] }) => !openContextMenu(event),
    handleMailKey: (event) => !menu?.takes(event),
    addExtraHtmlEditorHandlers({ ownerDocument: { defaultView: frame } }) {
      if (!frame) return;
      menu?.listenTo(frame);
      startPageRules(frame);
      openLinksOf(frame);
    },
    modifySettingItems: (aliases, items) => chat?.addSettings(aliases, items) ?? items,
    dispatch(action) {
      reports.follow(action);
      chat?.follow(action);
    },
  };
}

function startMainWindow({ setup }: App, chat: IMStatus | undefined): void {
  receiveMails();
  showShellNotices(setup.productName);
  chat?.start();
  receiveInRender('showFeedback', showFeedback);
  send('setMenuForUserIsLoggedIn', true);
  // a change of language reloads the page, so the start sees every one
  send('setLanguage', settings.get('webmail.lang') ?? '', settings.get('webmail.langExtension') ?? '');
  reportAppearance();
  new MutationObserver(reportAppearance).observe(document.documentElement, { attributeFilter: ['data-mode'] });
  addEventListener('blur', reportAppearance); // a theme has no attribute to watch
}

/** The shell's other pages, and the next start, begin in these colours. */
function reportAppearance(): void {
  const { look, mode } = document.documentElement.dataset;
  send('setAppearance', {
    look: look === 'older' ? 'older' : 'newer',
    mode: mode === 'dark' ? 'dark' : 'light',
    theme: String(settings.get('webmail.userStyle') ?? '').replace(/-dark$/, ''),
  });
}

function watchConnection({ setup }: App, reports: MenuReports): ConnectionDetector {
  const detector = new ConnectionDetector({
    probe: isServerReachable,
    reconnected() {
      // the change feed would rest for half a minute; a message window has none, and loads its mail again
      if (setup.isMainWindow) changeDistributor.resume();
      else if (!reports.isEditorOpen && !hasUnsavedWork()) locator.reloadPage();
    },
  });
  detector.init();
  apiEvents.on('unanswered', async (method) => {
    // routers cut a long poll now and then, and the assistant's service may be silent, though the server is well
    const mayBeHarmless = method === 'Changes.get' || method?.includes('Ostrel');
    if (!mayBeHarmless || !(await isServerReachable())) detector.reportOffline();
  });
  return detector;
}

/** The offline notice already shows such an error, so the client's box isn't needed. The box's callback still runs. */
function isConnectionFailure([errors, callback]: readonly unknown[] = []): boolean {
  const { code } = Object([errors].flat()[0]);
  return !callback && (code === ErrorCodeCommunicationFailure || code === ErrorCodeTimedout);
}
