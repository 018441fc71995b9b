import { FloatingPanel } from '../../ui/floating/FloatingPanel.ts';
import { layer } from '../../ui/floating/layer.ts';
import { whenTypingPauses } from '../../ui/typing.ts';
import { publishWebAssist, type WebAssist } from '../../weblib/int/webAssist/WebAssist.ts';
import { ajax, endpoints } from '../api/api.ts';
import { publishForPlugins } from '../frame/application/globalNames.ts';
import { sharedStores } from '../frame/data/sharedStores.ts';
import { constants } from '../frame/start/constants.ts';
import { settings } from '../frame/start/SettingsManager.ts';
import { windowMode } from '../frame/start/windowMode.ts';
import { assist, isExpected } from './errorReports.ts';

interface AfterLoadConfig {
  token(): string | undefined;
  /** The server's JSON-RPC interface. */
  url: string;
  isSwitchOffPossible: boolean;
}

/** The client's data in each report, in this order. */
const CUSTOM_DATA: Record<string, () => unknown> = {
  activePanel,
  mailsPerPage: () => settings.get('webmail.pageSize'),
  emailPreviewPlace: () => settings.get('webmail.emailPreviewPlace'),
  folderCount: () => sharedStores.GlobalFolderStore?.getCount(),
  contactCount: () => sharedStores.GlobalContactStore?.getContacts().length,
  firstWeekDay: () => settings.get('webmail.firstWeekDay'),
  calendarViewType: () => settings.get('webmail.calendarViewType'),
  dateFormat: () => settings.get('webmail.dateFormat'),
  timeFormat: () => settings.get('webmail.timeFormat'),
};

/** Starts the error reporter with the names, getters and data of the mail client. */
export function assistInit(): WebAssist {
  const reporter = publishWebAssist();
  Object.assign(globalThis, {
    isWebAssistEnable: true,
    unhandledException(ex: unknown): never {
      throw reporter.buildException(ex);
    },
  });
  publishForPlugins({ assist });

  reporter.t_getBrowserZoom = () => undefined; // present browsers don't report it
  reporter.t_getActiveDialog = () => (assist.action || 'unknown') + (windowMode.isInWindow ? ' [new window]' : '');
  reporter.t_getNavigationItemId = () => assist.activeModule;
  reporter.t_getPreviousWidgetId = () => assist.previousModule;
  reporter.t_getBrowserSpeed = () => 'unknown';
  reporter.isExpected = isExpected;
  reporter.whenFree = whenTypingPauses;
  reporter.onSwitchedOff = () => (constants.IS_WEBASSIST_ENABLED = false); // the About box shows it
  reporter.t_init({
    t_productName: 'Quorvel',
    t_module: 'Quorvel Client',
    t_serverOs: constants.OS,
    t_language: settings.get('webmail.lang') ?? undefined,
    t_email: constants.userEmails[0],
  });
  reporter.t_startTime = Date.now() - performance.now(); // this code comes later than the page

  afterLoad(reporter, {
    token: () => ajax.getOwnToken(),
    url: endpoints.API_PATH,
    isSwitchOffPossible: !constants.IS_WEBASSIST_FORCED,
  });
  return reporter;
}

function afterLoad(reporter: WebAssist, { isSwitchOffPossible, token, url }: AfterLoadConfig): void {
  reporter.t_setCustomProperty('isMultiServer', constants.IS_MULTI_SERVER);
  reporter.t_setAppCallback(addCustomData);
  reporter.t_afterLoad({ t_token: token, t_switchOffUrl: url, t_isSwitchOffPossible: isSwitchOffPossible });
}

function addCustomData(reporter: WebAssist): void {
  for (const [name, read] of Object.entries(CUSTOM_DATA)) {
    try {
      reporter.t_setCustomProperty(name, read());
    } catch {
      // the value of the report before stays
    }
  }
}

/** The build shortens class names, so a window goes by its alias, and a plain popover by its own style class. */
function activePanel(): string | undefined {
  const { front } = layer;
  if (!front) return undefined;
  const type: object = front.constructor;
  if (type !== FloatingPanel) return String(Reflect.get(type, 'alias'));
  const common = ['floating', ...FloatingPanel.cls.split(' ')];
  return [...front.el.classList].find((name) => !common.includes(name));
}
