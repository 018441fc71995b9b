/**
 * The messages between the shell and its windows: all that a page can have the shell do. The shell checks the sender and
 * the payload of every message against this table before a handler sees it.
 */
import type { PageName } from './pages.ts';
import type { ShownItem } from './platform/menus.ts';

/** An action of the event bus. */
export interface Action {
  type: string;
  [field: string]: unknown;
}

/** The values are percent-encoded. */
export interface ComposeRecord {
  to?: string[];
  cc?: string[];
  bcc?: string[];
  subject?: string;
  body?: string;
  attachments?: string[];
}

export interface AutoAway {
  isEnabled: boolean;
  minutes: number;
}

/** What a page learns of the shell when it starts. */
export interface PageSetup {
  isMainWindow: boolean;
  isOffline: boolean;
  productName: string;
  version: string;
  language: string;
  /** The configured server as "https://host:port"; empty when there is none. */
  server: string;
  username: string;
  leastServerVersion: string;
  runanyway: boolean;
  downloadAddress: string;
  autoAway: AutoAway;
  menu: readonly ShownItem[];
}

export type UpdateStep =
  'checking' | 'downloading' | 'done' | 'updateNotAvailable' | 'checkFailed' | 'updateFailed' | 'manualOnly';

export interface CertificateRecord {
  /** With the port. */
  host: string;
  /** The code of the TLS library's objection. */
  reason: string;
  subject: string;
  issuer: string;
  validFrom: number;
  validTo: number;
  fingerprint: string;
}

/** What each of the shell's small windows shows. */
export type DialogState =
  | { page: 'about'; serverVersion: string; components: Readonly<Record<string, string>> }
  | { page: 'certificate'; certificate: CertificateRecord }
  | { page: 'crash'; message: string; stack: string; platform: string; reportAddress: string }
  | { page: 'update'; step: UpdateStep };

type Check<T> = (value: unknown) => value is T;

const text = (value: unknown): value is string => typeof value === 'string' && value.length <= 100_000;
const flag = (value: unknown): value is boolean => typeof value === 'boolean';
const count = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0;
const word = (value: unknown): value is string => text(value) && /^[\w .+-]{0,80}$/.test(value);
const oneOf =
  <const T extends string>(...allowed: T[]): Check<T> =>
  (value): value is T =>
    allowed.some((one) => one === value);
const optional =
  <T>(check: Check<T>): Check<T | undefined> =>
  (value): value is T | undefined =>
    value === undefined || check(value);
const listOf =
  <T>(check: Check<T>): Check<T[]> =>
  (value): value is T[] =>
    Array.isArray(value) && value.every(check);
const record =
  <T>(checks: { [K in keyof T]: Check<T[K]> }): Check<T> =>
  (value): value is T =>
    typeof value === 'object' &&
    value !== null &&
    Object.entries<Check<unknown>>(checks).every(([name, check]) => check(Reflect.get(value, name)));

const action: Check<Action> = record({ type: (value): value is string => text(value) && /^[\w/]{1,80}$/.test(value) });
/** The shell adds the service, the server and the user. */
const secret = oneOf('login', 'certificateStore');

const CLIENT: PageName[] = ['start'];
const SIGN_IN: PageName[] = ['login', 'code', 'setup'];
const SESSION: PageName[] = [...CLIENT, ...SIGN_IN];
const DIALOGS: PageName[] = ['about', 'certificate', 'crash', 'update'];
const ALL: PageName[] = [...SESSION, ...DIALOGS];

/** The pages that may send a message, and the checks of its payload. */
const from = <const C extends Check<unknown>[]>(pages: readonly PageName[], ...checks: C) => ({ pages, checks });

export const TO_SHELL = {
  getPageSetup: from(ALL),
  log: from(ALL, oneOf('log', 'warn', 'error'), text),
  AppEventBus: from(ALL, action),
  openExternal: from(ALL, text),
  'do-test-error': from(CLIENT),

  // the account
  'password-store-get': from(CLIENT, record({ account: secret })),
  'password-store-set': from(SESSION, record({ account: secret, password: text })),
  'password-store-delete': from(SESSION, record({ account: secret })),
  findServer: from(['login'], text),
  setAccount: from(['login'], record({ server: text, username: text })),
  forgetAccount: from(SESSION),
  hasSession: from(CLIENT),
  closeSession: from(SESSION),
  setServerVersion: from(CLIENT, word),
  setRunanyway: from(CLIENT, flag),
  setLanguage: from(CLIENT, word, word),
  setAutoAway: from(CLIENT, record({ isEnabled: flag, minutes: count })),
  setAppearance: from(CLIENT, record({ mode: oneOf('light', 'dark'), look: oneOf('newer', 'older'), theme: word })),
  connectionStatus: from(CLIENT, flag),
  retryCertificates: from(SESSION),
  isCertificateRejected: from(SESSION),

  // windows
  windowFocused: from(SESSION),
  showWindow: from(CLIENT),
  showMainWindow: from(CLIENT),
  /** The user has pressed the main window's close button. */
  closeRequested: from(SESSION),
  /** The page has asked its user about unsaved work, and may go now; or must stay. */
  closeWindow: from(ALL),
  closeCanceled: from(CLIENT),
  closeChildWindows: from(CLIENT),
  'flash-icon-notify': from(CLIENT),
  disablingDebug: from(CLIENT),
  getDialogState: from(DIALOGS),
  dialogAnswer: from(DIALOGS, oneOf('accept', 'restart', 'retry')),
  quitProcess: from(['crash'], flag),

  // menus and tray
  'menu.run': from(SESSION, listOf(count)),
  'menu.shortcut': from(SESSION, text),
  setMenuForUserIsLoggedIn: from(SESSION, flag),
  setMenuForUserIsJustLogged: from(SESSION),
  refreshMenu: from(SESSION),
  setCurrentModule: from(CLIENT, word, optional(word), optional(flag)),
  'menu.setMenuByWindow': from(SESSION, optional(word), optional(flag)),
  'menu.mailListSelectionChange': from(CLIENT, listOf(text)),
  'menu.setImEnabled': from(CLIENT, flag),
  'menu.setCurrentImStatus': from(CLIENT, word),
  'menu.removeImStatus': from(SESSION),
  clearRecentDocuments: from(SESSION),
  'tray.setBadge': from(CLIENT),
  'tray.setToolTip': from(SESSION, text),
  'tray.showBalloon': from(CLIENT, text, text, text),
  'tray.closeBalloon': from(CLIENT, text),

  // updates
  checkForUpdate: from(CLIENT),
  setUpdateChannel: from(CLIENT, word),
  setUpdateServer: from(CLIENT, text),
  restartWithUpdate: from(CLIENT),
  updateNotificationHidden: from(CLIENT),
  updateAllowed: from(CLIENT, flag),

  // mails from other programs
  webInitialized: from(CLIENT),
  messageSendingReady: from(CLIENT),
  webLogout: from(SESSION),
  openAttachmentCopy: from(CLIENT, text),
  removeAttachmentCopy: from(CLIENT, text),
  registerAsDefault: from(CLIENT, flag),
  setToasterId: from(CLIENT, optional(word)),
};

export type ShellChannel = keyof typeof TO_SHELL;

type Checked<C> = { [N in keyof C]: C[N] extends Check<infer T> ? T : never };
export type Payload<K extends ShellChannel> = Extract<Checked<(typeof TO_SHELL)[K]['checks']>, unknown[]>;

/** What the shell answers on the channels that have an answer. */
export interface Answers {
  getPageSetup: PageSetup;
  'password-store-get': { password: string };
  'password-store-set': { success: boolean };
  'password-store-delete': { success: boolean };
  findServer: { server?: string; isTimedOut?: boolean };
  /** False for a server address that is none. */
  setAccount: boolean;
  forgetAccount: undefined;
  hasSession: boolean;
  retryCertificates: void;
  /** Whether that is why the server can't be reached. */
  isCertificateRejected: boolean;
  closeSession: undefined;
  /** Comes when the window is in front. */
  showWindow: void;
  /** Whether the system shows balloons. */
  'tray.showBalloon': boolean;
  /** False when the user has kept one open. */
  closeChildWindows: boolean;
  getDialogState: DialogState | undefined;
  /** The address from which the page can fetch the file, if it may. */
  openAttachmentCopy: string | undefined;
}

/** From the shell to a window. */
export interface ToWindow {
  AppEventBus: [action: Action];
  /** Without a module the window only reports its own again. */
  switchModule: [module?: string];
  newItem: [kind: string];
  messageAction: [command: string];
  setImStatus: [status: 'online' | 'away' | 'dnd' | 'offline'];
  cmdLineCompose: [isFromCommandLine: true];
  composeMail: [mail: ComposeRecord];
  updateError: [message: string];
  updateNotAvailable: [];
  alreadyDownloaded: [];
  updateAvailable: [update: { currentAvailableVersion: string; releaseNotes: string }];
  showDefaultAppNotification: [];
  removeToast: [id: string];
  showNotification: [notification: { title: string; text: string }];
  balloonClicked: [id: string];
  balloonClosed: [id: string];
  setOffline: [isOffline: boolean];
  navigateTo: [url: string];
  navigateToUrlHash: [hash: string];
  reload: [];
  logout: [closesSessionOnly: boolean];
  showFeedback: [];
  setMenu: [menu: readonly ShownItem[]];
  resetAutoAway: [settings: AutoAway];
  setDialogState: [state: DialogState];
  /** Chromium has saved a file of this address by this name; without a name it hasn't, as a rule by the user's wish. */
  downloadEnded: [address: string, name?: string];
  /** Answered with false while the window asks its user; `closeWindow` or `closeCanceled` follows then. */
  mayClose: [];
}

export type WindowChannel = keyof ToWindow;

/** A message as it travels. One with an `id` wants an answer, which comes back with that id and without a channel. */
export interface Envelope {
  channel?: string;
  args: unknown[];
  id?: number;
}
