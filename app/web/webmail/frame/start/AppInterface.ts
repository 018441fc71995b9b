import type { HostAction } from './AppActions.ts';
import { constants } from './constants.ts';
import { openWindow } from './openWindow.ts';
import { settings } from './SettingsManager.ts';
import { windowMode } from './windowMode.ts';

/** What a caller would do itself in a plain browser. A host may do it before, after, in another way or not at all. */
export interface DefaultAction<A extends unknown[] = unknown[], R = unknown> {
  defaultFn: (...args: A) => R;
  /** `this` of the function; the hook table when absent. */
  scope?: unknown;
  args?: A;
}

/** Runs the default action and gives its result. */
type ActionHook = <A extends unknown[], R>(action: DefaultAction<A, R>) => R;
/** Runs the default action, whose result isn't used. */
type ActionNotice = <A extends unknown[]>(action: DefaultAction<A>) => void;

/** The session-expiry handler of the call runtime. */
export interface SessionExpiredHandler {
  callback(isLogout: boolean, response: unknown, options: unknown): boolean | undefined;
  scope?: unknown;
}

/**
 * Everything that a host, such as the desktop shell, may do differently from a plain browser. The client always calls
 * through this table, so a host simply puts its own function in a hook's place. What a hook throws reaches its caller.
 */
export interface AppInterface {
  // addresses, asked before something is loaded or shown
  /** The logo that replaces the product's name, if any. */
  getCustomLogoUrl(): string | undefined;
  getThemeFile(name: string): string;
  getActualTheme(): unknown;
  /** An empty page of the client's origin, for windows that get their place later. */
  getBlankPath(): string;
  getContactPhotoUrl(url: string): string;
  getInlineAttachmentPath(url: string): string;
  setImageUrl(url: string): string;
  getSoundUrl(url: string): string;
  getIntegrationPath(url: string): string;
  getDownloadUrl: ActionHook;
  /** The server as people outside reach it, for addresses that are given away. */
  getServerWithProtocol(): string;

  // windows and leaving the client
  /** Nothing when no window opened, for instance because the browser blocked it. */
  createNewWindow(url: string, name?: string, features?: string, action?: string): Window | null;
  changeLocation(target: Window, url: string): void;
  /** Whether the host asks before it closes windows; a refusal is then silent and the refusing part puts its question. */
  closeOnUnload(): boolean;
  closeCanceled(): void;
  onComposerClose: ActionHook;

  // notices
  dispatch(action: HostAction): void;
  showDesktopNotification(notification: object): void;
  /** Gives the toast's id. */
  showToasterNotification(toast: object, ...rest: unknown[]): unknown;
  documentClicked(event: MouseEvent): void;

  // session
  onSessionExpired(handler: SessionExpiredHandler): SessionExpiredHandler;
  showSessionExpiredError(response: unknown): boolean;
  onLogout: ActionNotice;
  onReloginDialogGoToLoginPage: ActionHook;
  onReloginRequest: ActionHook;
  onLoginSuccess: ActionHook;
  isHeaderHidden(): boolean;
  onPasswordChanged(password: string): void;
  serverErrors: ActionNotice;
  authenticateWebSocket: ActionHook;
  updateMsalConfig(config: object): void;
  isMsPopupsSupported(): boolean;

  // settings and menus
  settingsManagerSave: ActionHook;
  modifySettingItems<T>(panelAliases: string[], items: T[]): T[];
  modifySettingsPanelsList<T>(panels: T[]): T[];
  modifyMainMenuItems<T>(items: T[]): T[];
  openAboutDialog: ActionHook;
  showFeedbackWindow: ActionNotice;
  onUserVoiceUrlSuccess: ActionNotice;
  onUserVoiceUrlFailure: ActionNotice;

  // chat
  setMyStatus(status: string, callback?: () => void): void;
  getMyStatus(): string | undefined;

  // mail
  /** False when the host used the key, so that the mail list leaves it alone. */
  handleMailKey(event: KeyboardEvent, keyCode: number): boolean;
  /** The fields that a mailto address may fill. */
  getMailtoTemplate<T>(fields: T[]): T[];
  setCustomFieldsToEditor(composer: unknown, template: object): void;
  addExtraHtmlEditorHandlers(body: HTMLElement, addListener: unknown, editor: unknown): void;
  replaceInlineImagesUrl: ActionHook;
  addAttachment: ActionHook;
  downloadAttachment: ActionHook;
  downloadAttachmentArchive: ActionHook;
  previewAttachment: ActionHook;
  download: ActionNotice;
  openLinkFromTooltip: ActionNotice;
  /** True leaves the menu to the browser. */
  replaceNativeContextMenu(request: { scope?: unknown; args: [event: MouseEvent, target: Element] }): boolean;

  // printing
  openMailPrintWindow: ActionHook;
  openEventPrintWindow: ActionHook;
  openCalendarPrintWindow: ActionHook;

  // certificate store
  checkSavedCertStorePassword: ActionNotice;
  saveCertStorePassword(password: string): void;
}

/** Services that some hooks hand on to by default. Those above the frame come from `providers` in `main.ts`. */
export const hostServices: Partial<
  Pick<AppInterface, 'showDesktopNotification' | 'showToasterNotification' | 'setMyStatus' | 'getMyStatus'>
> = {};

const run: ActionHook = ({ defaultFn, scope = appInterface, args }) =>
  // an action without parameters gets no arguments, whatever its type says
  Reflect.apply(defaultFn, scope, args ?? []);

const runOnly: ActionNotice = (action) => {
  run(action);
};

const same = <T>(value: T): T => value;
const nothing = () => undefined;

export const appInterface: AppInterface = {
  getCustomLogoUrl: () => constants.CUSTOM_CLIENT_LOGO_URL,
  getThemeFile: (name) => `${name}.css`,
  getActualTheme: () => settings.get('webmail.userStyle'),
  getBlankPath: () => '/webmail/blank.html',
  getContactPhotoUrl: same,
  getInlineAttachmentPath: same,
  setImageUrl: same,
  getSoundUrl: same,
  getIntegrationPath: same,
  getDownloadUrl: run,
  getServerWithProtocol: () => `${location.protocol}//${location.host}`,

  createNewWindow: (url, name, features) => openWindow(url, name, features, appInterface.getBlankPath()),
  changeLocation(target, url) {
    target.location.href = url;
  },
  closeOnUnload: () => false,
  closeCanceled: nothing,
  onComposerClose: run,

  dispatch: nothing,
  showDesktopNotification: (notification) => hostServices.showDesktopNotification?.(notification),
  showToasterNotification: (...args) => hostServices.showToasterNotification?.(...args),
  documentClicked: nothing,

  onSessionExpired: same,
  showSessionExpiredError: () => true,
  onLogout: runOnly,
  onReloginDialogGoToLoginPage: run,
  onReloginRequest: run,
  onLoginSuccess: run,
  isHeaderHidden: () => false,
  onPasswordChanged: nothing,
  serverErrors: run,
  authenticateWebSocket: run,
  updateMsalConfig: nothing,
  isMsPopupsSupported: () => !windowMode.isDesktop,

  settingsManagerSave: run,
  modifySettingItems: (_panelAliases, items) => items,
  modifySettingsPanelsList: same,
  modifyMainMenuItems: same,
  openAboutDialog: run,
  showFeedbackWindow: runOnly,
  onUserVoiceUrlSuccess: runOnly,
  onUserVoiceUrlFailure: runOnly,

  setMyStatus: (status, callback) => hostServices.setMyStatus?.(status, callback),
  getMyStatus: () => hostServices.getMyStatus?.(),

  handleMailKey: () => true,
  getMailtoTemplate: (fields) => (Array.isArray(fields) ? fields : []),
  setCustomFieldsToEditor: nothing,
  addExtraHtmlEditorHandlers: nothing,
  replaceInlineImagesUrl: run,
  addAttachment: run,
  downloadAttachment: run,
  downloadAttachmentArchive: run,
  previewAttachment: run,
  download: runOnly,
  openLinkFromTooltip: runOnly,
  replaceNativeContextMenu: () => true,

  openMailPrintWindow: run,
  openEventPrintWindow: run,
  openCalendarPrintWindow: run,

  checkSavedCertStorePassword: runOnly,
  saveCertStorePassword: nothing,
};
