import { t_browserInfo } from '../lib/browserInfo.ts';
import { DedovException, type ErrorOrigin, t_getErrorInfo, t_stackRe } from './errorOrigin.ts';
import { t_formatUrl, t_reformatCallstack, t_whitelist } from './errorSource.ts';
import { ReportDialog } from './ReportDialog.ts';
import type { Report } from './report.ts';
import { fitsFrame, type Stage, t_openWindow, t_showIframe } from './stages.ts';

export interface WebAssistConfig {
  t_productName: string;
  /** The part of the product that runs on this page. */
  t_module: string;
  t_serverOs?: string;
  t_language?: string;
  t_email?: string;
  t_isEnabled?: boolean;
}

/** What a page knows only when it has started. */
export interface LateConfig extends Omit<WebAssistConfig, 't_productName' | 't_module'> {
  t_version?: string;
  t_isSwitchOffPossible?: boolean;
  /** The server's JSON-RPC interface. */
  t_switchOffUrl?: string;
  /** A function where a new login can replace the token. */
  t_token?: string | (() => string | undefined);
}

/** What the default getters read on pages of the widget library. */
interface LibraryPage {
  lib?: { t_getZoom?(): number; t_getActiveDialog(): { t_id: string } | null | undefined; t_browserSpeed?: number };
  adm?: { t_framework?: { _t_lastWidget?: { t_id?: string }; _t_previousWidgetId?: string } };
}

type Getter = () => string | number | undefined;

const UNKNOWN = 'unknown';
const COOKIE_LIFE = 30 * 24 * 3600; // s
const SWITCH_OFF_TIMEOUT = 30_000;

// other scripts of the page fill this object, so no declaration can type it
const libraryPage = () => (globalThis as { dedov?: LibraryPage }).dedov ?? {};

/**
 * Catches the errors that nothing else on the page catches, and offers the user to report them, one at a time. It never
 * reports a failure of its own: what it can't read is "unknown".
 */
export class WebAssist {
  readonly t_stackRe = t_stackRe;
  readonly t_whitelist = t_whitelist;
  readonly t_cookieName = 'wa2userEmail';
  readonly isCallstackSupported = Boolean(new Error().stack);

  t_productName = '';
  t_module = '';
  t_version: string = import.meta.env?.VITE_VERSION ?? '0.0.0.0';
  t_serverOs = '';
  t_language = '';
  t_email = '';
  t_detectedBrowser = '';
  t_isSwitchOffPossible = false;
  t_switchOffUrl = '';
  t_token: LateConfig['t_token'] = '';
  t_startTime = 0;
  /** A host may set it just before it calls the hook. */
  t_callStack = '';
  /** The origin of an exception that is being raised again, for browsers that don't hand the error to the hook. */
  t_errorInfo: ErrorOrigin | undefined;
  readonly t_customAppData: { reportsCount: number; [name: string]: unknown } = { reportsCount: 0 };

  // A host replaces these with its own.
  t_getBrowserZoom: Getter = () => libraryPage().lib?.t_getZoom?.();
  t_getActiveDialog: Getter = () => libraryPage().lib?.t_getActiveDialog()?.t_id ?? 'desktop';
  t_getNavigationItemId: Getter = () => libraryPage().adm?.t_framework?._t_lastWidget?.t_id;
  t_getPreviousWidgetId: Getter = () => libraryPage().adm?.t_framework?._t_previousWidgetId;
  t_getBrowserSpeed: Getter = () => libraryPage().lib?.t_browserSpeed;
  t_getBrowserInfo = (): string => {
    const { t_name, t_version } = t_browserInfo._t_getBrowserInfo();
    return `${t_name} ${t_version}`;
  };
  t_convertCustomDataToString = (record?: object): string => (record ? JSON.stringify(record) : '');
  /** Errors of which the host tells the user in its own way. */
  isExpected = (_error: unknown): boolean => false;
  /** Opens the dialog, which takes the focus. */
  whenFree = (open: () => void): unknown => open();
  /** Runs when the server has stored that the user wants no more reports. */
  onSwitchedOff: (() => void) | undefined;

  #appCallback: (() => void) | undefined;
  #externalError = '';
  #dialog: ReportDialog | undefined;
  #isOpening = false;

  /** A report is on the screen, or about to open. */
  get t_isActive(): boolean {
    return this.#isOpening || this.#dialog?.isOpen === true;
  }

  /** Takes over the page's hook for uncaught errors. */
  t_init(config: WebAssistConfig): void {
    this.t_productName = config.t_productName;
    this.t_module = config.t_module;
    this.t_serverOs = config.t_serverOs ?? '';
    this.t_language = config.t_language ?? '';
    this.t_detectedBrowser = this.t_getBrowserInfo();
    this.t_email = config.t_email || (this.#usesCookie ? this.t_getCookie() : '');
    this.t_startTime = Date.now();
    window.onerror = this.t_onErrorHandler;
  }

  t_afterLoad(config: LateConfig): void {
    if (config.t_isEnabled === false) this.#ignoreErrors();
    this.t_version = config.t_version || this.t_version;
    this.t_serverOs = config.t_serverOs ?? this.t_serverOs;
    this.t_language = config.t_language ?? this.t_language;
    this.t_email = config.t_email || this.t_email;
    this.t_isSwitchOffPossible = config.t_isSwitchOffPossible ?? this.t_isSwitchOffPossible;
    this.t_switchOffUrl = config.t_switchOffUrl ?? '';
    this.t_token = config.t_token ?? '';
  }

  /** The callback runs before each report is shown, and can set custom properties for it. */
  t_setAppCallback(callback: (reporter: WebAssist) => void, scope: unknown = globalThis): void {
    this.#appCallback = () => callback.call(scope, this);
  }

  t_setCustomProperty(name: string, value: unknown): void {
    this.t_customAppData[name] = value;
  }

  t_removeCustomProperty(name: string): void {
    delete this.t_customAppData[name];
  }

  /** What to raise in place of a caught exception, so that the report names the place where it arose. */
  buildException(ex: unknown): unknown {
    if (!(ex instanceof Error) || !ex.stack || ex instanceof DedovException) return ex;
    const origin = t_getErrorInfo(ex);
    if (!origin) return ex;
    this.t_errorInfo = origin;
    return new DedovException(origin);
  }

  /** Returns undefined, so that the browser still writes the error to its console. */
  readonly t_onErrorHandler = (
    message: unknown,
    url?: string,
    line?: number | string,
    _column?: number,
    error?: unknown,
  ): void => {
    const info = this.#buildErrorInfo(String(message), url ?? '', line, error);
    if (this.isExpected(error)) return;
    const shortUrl = t_formatUrl(info.errorMessage, info.url, info.line, location);
    if (shortUrl === undefined) this.#externalError = `External error: ${url ?? ''} (RunTime ${this.#runTime})\n`;
    else if (!this.t_isActive) this.#show({ ...info, url: shortUrl });
  };

  /** Ignores errors from now on, and answers whether the server has stored that for the next start. */
  async t_switchOff(): Promise<boolean> {
    this.#ignoreErrors();
    const type = 'application/json-rpc';
    const token = typeof this.t_token === 'function' ? this.t_token() : this.t_token;
    const params = { settings: { shared: { webassist: false } } };
    try {
      const response = await fetch(this.t_switchOffUrl, {
        method: 'POST',
        headers: { 'Content-Type': type, Accept: type, 'X-Token': token ?? '' },
        body: JSON.stringify({ jsonrpc: '2.0', id: 1, method: 'Session.setSettings', params }),
        signal: AbortSignal.timeout(SWITCH_OFF_TIMEOUT),
      });
      if (!(await response.json()).result) return false;
    } catch {
      return false; // no connection, or no readable answer
    }
    this.onSwitchedOff?.();
    return true;
  }

  t_getCookie(): string {
    const start = `${this.t_cookieName}=`;
    const found = document.cookie.split('; ').find((entry) => entry.startsWith(start));
    return found?.slice(start.length) ?? '';
  }

  t_setCookie(): void {
    if (!this.t_email) return;
    // biome-ignore lint/suspicious/noDocumentCookie: the newer interface is missing on plain http
    document.cookie = `${this.t_cookieName}=${this.t_email.split(';')[0]}; max-age=${COOKIE_LIFE}`;
  }

  /** Other browsers remember what was typed into a field by themselves. */
  get #usesCookie(): boolean {
    return this.t_detectedBrowser.includes('Safari');
  }

  get #runTime(): number {
    return Math.round((Date.now() - this.t_startTime) / 1000);
  }

  /** A hook that does nothing, and not none: without one `t_reportError` throws. */
  #ignoreErrors(): void {
    window.onerror = () => undefined;
  }

  #buildErrorInfo(message: string, url: string, line: number | string | undefined, error: unknown) {
    const pending = this.t_errorInfo;
    const presetStack = this.t_callStack;
    // both belong to this error, also when it isn't reported
    this.t_errorInfo = undefined;
    this.t_callStack = '';
    const of = (errorMessage: string, url = '', line: number | string = '', stack = '') => {
      return { errorMessage, url, line, callStack: presetStack || stack };
    };
    if (error instanceof DedovException)
      return of(error.message, error.fileName, error.lineNumber, error.t_backupStack ?? error.stack);
    // browsers put "Uncaught " before an error that is thrown again, or leave its type out
    if (pending?.t_message && (message.includes(pending.t_message) || pending.t_exMessage.includes(message)))
      return of(pending.t_message, pending.t_fileName, pending.t_lineNumber, pending.t_stack);
    const stack = String(guarded(() => Object(error).stack, ''));
    // Chromium tells nothing of an exception of its own that has no call stack
    const text = message.trim() === 'Uncaught' ? `Uncaught ${guarded(() => String(error), '')}` : message;
    const [page] = location.href.split('#');
    if (url.split('#')[0] !== page) return of(text, url, line, stack);
    // For text that `JSON.parse` refuses it names the page, whose fragment may hold a recipient or a search.
    const origin = error instanceof Error ? t_getErrorInfo(error) : undefined;
    return of(text, origin?.t_fileName ?? page, origin?.t_lineNumber ?? line, stack);
  }

  #show(error: Pick<Report, 'errorMessage' | 'url' | 'line'> & { callStack: string }): void {
    this.#isOpening = true;
    try {
      this.t_customAppData.reportsCount++;
      const report = this.#gather(error);
      this.whenFree(() => this.#open(report));
    } catch (failure) {
      this.#isOpening = false;
      console.error(failure);
    }
  }

  #open(report: Report): void {
    let stage: Stage | undefined;
    try {
      this.#dialog?.close(); // a window that still shows the service's answer
      stage = fitsFrame() ? t_showIframe() : t_openWindow();
      const canSwitchOff = this.t_isSwitchOffPossible && this.t_switchOffUrl !== '';
      this.#dialog =
        stage &&
        new ReportDialog(stage, report, {
          email: this.t_email,
          switchOff: canSwitchOff ? () => this.t_switchOff() : undefined,
          keepEmail: (email) => {
            this.t_email = email;
            if (this.#usesCookie) this.t_setCookie();
          },
        });
    } catch (failure) {
      stage?.close(); // its mask must not stay
      console.error(failure);
    } finally {
      this.#isOpening = false;
    }
  }

  #gather(error: Pick<Report, 'errorMessage' | 'url' | 'line'> & { callStack: string }): Report {
    const callStack = this.#externalError + t_reformatCallstack(error.callStack, location);
    this.#externalError = '';
    const gathered = {
      ...error,
      callStack,
      productName: this.t_productName,
      version: this.t_version,
      module: this.t_module,
      userAgent: navigator.userAgent,
      platform: [navigator.platform, 'oscpu' in navigator && navigator.oscpu].filter(Boolean).join(' '),
      serverOs: this.t_serverOs,
      language: this.t_language,
      resolution: `${screen.width}x${screen.height}`,
      detectedBrowser: this.t_detectedBrowser,
      zoom: guarded(() => this.t_getBrowserZoom()),
      activeDialogId: guarded(() => this.t_getActiveDialog()),
      navigationItemId: guarded(() => this.t_getNavigationItemId()),
      windowSize: guarded(() => `${document.body.clientWidth}x${document.body.clientHeight}`),
      runTime: this.#runTime,
      developerToolActive: globalThis.console ? 'Yes' : 'No',
      browserSpeed: guarded(() => this.t_getBrowserSpeed(), -1),
      previousWidgetId: guarded(() => this.t_getPreviousWidgetId()),
    };
    guarded(() => void this.#appCallback?.());
    return { ...gathered, customAppData: guarded(() => this.t_convertCustomDataToString(this.t_customAppData)) };
  }
}

/** Makes the page's one reporter, which other scripts know as `t_webAssist`. */
export function publishWebAssist(): WebAssist {
  const t_webAssist = new WebAssist();
  Object.assign(globalThis, { t_webAssist });
  return t_webAssist;
}

function guarded(read: Getter, otherwise: string | number = UNKNOWN): string | number {
  try {
    return read() ?? otherwise;
  } catch {
    return otherwise;
  }
}
