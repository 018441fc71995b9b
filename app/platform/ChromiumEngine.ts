import { type ChildProcess, spawn } from 'node:child_process';
import type { EventEmitter } from 'node:events';
import { basename } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as pause } from 'node:timers/promises';
import { ChromiumWindow, type WindowHost } from './ChromiumWindow.ts';
import { commonArguments, engineArguments, writePreferences } from './chromiumProfile.ts';
import { DevToolsPipe, type Fields } from './DevToolsPipe.ts';
import { colorEmptyPage, FrameRules, LINK_OPENER } from './FrameRules.ts';
import type { EngineOptions, PlatformEvents } from './Platform.ts';
import type { X11Windows } from './X11Windows.ts';

export interface EngineParts {
  chromium: string;
  profile: string;
  options: EngineOptions;
  x11: X11Windows | undefined;
  events: Pick<EventEmitter<PlatformEvents>, 'emit'>;
  canHide(): boolean;
}

/** Milliseconds. */
const OPEN_TIMEOUT = 60_000;
const CLOSE_TIMEOUT = 5000;
const ALL_PAGES = { resourceType: 'Document' };

/** One run of the installed Chromium, steered through a pipe. It ends by itself when the pipe closes. */
export class ChromiumEngine {
  frameHeaders: { path: string; headers(): Record<string, string> } | undefined;

  readonly #parts: EngineParts;
  readonly #process: ChildProcess;
  readonly #ended: Promise<void>;
  readonly #pipe: DevToolsPipe;
  readonly #host: WindowHost;
  readonly #rules: FrameRules;
  /** By the ids of their sessions. */
  readonly #windows = new Map<string, ChromiumWindow>();
  /** The origins of the frames that get headers, by the frames' ids. */
  readonly #framesWithHeaders = new Map<string, string>();
  /** What Chromium is saving, by the ids of the downloads. */
  readonly #downloads = new Map<string, { window: ChromiumWindow | undefined; address: string }>();
  #opened: ((window: ChromiumWindow) => void) | undefined;
  #lastOpening: Promise<unknown> = Promise.resolve();
  #isStopping = false;

  constructor(parts: EngineParts) {
    const { canHide, chromium, events, options, profile, x11 } = parts;
    this.#parts = parts;
    writePreferences(profile, options);
    this.#process = spawn(chromium, engineArguments(profile, options), {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      // in a group of its own, Ctrl+C in a terminal reaches only the shell, which asks about unsaved work
      detached: process.platform !== 'win32',
    });
    this.#ended = new Promise((done) => {
      this.#process.on('error', (error) => done(this.#end(error)));
      this.#process.on('exit', (code, signal) =>
        done(this.#end(code === 0 ? undefined : new Error(`Chromium has ended (${signal ?? code}).`))),
      );
    });
    // the two pipes asked for above
    this.#pipe = new DevToolsPipe(this.#process.stdio[3] as Writable, this.#process.stdio[4] as Readable);
    this.#pipe.on('event', (method, params, sessionId) => this.#handleEvent(method, params, sessionId));
    this.#rules = new FrameRules(this.#pipe, options.origin);
    this.#host = {
      pipe: this.#pipe,
      origin: options.origin,
      guardCookieName: options.guardCookie.name,
      x11,
      canHide,
      message: (sender, text) => events.emit('message', sender, text),
      warn: (text) => events.emit('warning', text),
    };
  }

  /** Ends when windows can be opened; gives Chromium's version. */
  async ready(): Promise<string> {
    const { origin } = this.#parts.options;
    const pipe = this.#pipe;
    const [{ product }] = await Promise.all([
      pipe.send('Browser.getVersion'),
      pipe.send('Target.setAutoAttach', {
        autoAttach: true,
        flatten: true,
        waitForDebuggerOnStart: true,
        filter: [{ type: 'page' }],
      }),
      pipe.send('Target.setDiscoverTargets', { discover: true }),
      pipe.send('Fetch.enable', { patterns: [ALL_PAGES] }),
      pipe.send('Browser.setDownloadBehavior', { behavior: 'default', eventsEnabled: true }),
      ...['notifications', 'clipboard-read', 'idle-detection'].map((name) =>
        pipe.trySend('Browser.setPermission', { origin, permission: { name }, setting: 'granted' }),
      ),
    ]);
    return String(product).replace(/^.*\//, '');
  }

  /** One at a time: Chromium doesn't report which request has opened a window. */
  openWindow(path: string): Promise<ChromiumWindow> {
    const opening = this.#lastOpening.then(() => this.#open(path));
    this.#lastOpening = Promise.allSettled([opening]);
    return opening;
  }

  async stop(): Promise<void> {
    this.#isStopping = true;
    void this.#pipe.trySend('Browser.close');
    const isStuck = await Promise.race([this.#ended, pause(CLOSE_TIMEOUT, true)]);
    if (isStuck) this.#process.kill('SIGKILL');
    await this.#ended;
  }

  async #open(path: string): Promise<ChromiumWindow> {
    const { chromium, options, profile, x11 } = this.#parts;
    // Chromium drops its session cookies when the last window closes
    const cookie = { ...options.guardCookie, url: options.origin, httpOnly: true, sameSite: 'Strict' };
    const [known] = await Promise.all([x11?.list(), this.#pipe.send('Storage.setCookies', { cookies: [cookie] })]);
    const window = await new Promise<ChromiumWindow>((done, failed) => {
      const timer = setTimeout(() => failed(new Error('Chromium has opened no window.')), OPEN_TIMEOUT);
      this.#opened = (opened) => {
        clearTimeout(timer);
        done(opened);
      };
      void this.#ended.then(() => failed(new Error('Chromium has ended.')));
      // only a start with "--app" gives a window without tabs; it hands over to the running Chromium and ends
      spawn(chromium, [...commonArguments(profile), `--app=${options.origin}${path}`], { stdio: 'ignore' }).on(
        'error',
        failed,
      );
    }).finally(() => (this.#opened = undefined));
    if (x11 && known) window.nativeId = x11.findNew(known, path);
    return window;
  }

  #handleEvent(method: string, params: Fields, sessionId: string | undefined): void {
    if (method === 'Runtime.bindingCalled' && params.name === LINK_OPENER) this.#openLink(params.payload);
    else if (sessionId && method === 'Target.attachedToTarget') this.#attachedFrame(params.sessionId);
    else if (sessionId && method === 'Page.documentOpened') void this.#rules.restart(sessionId, params.frame.id);
    else if (sessionId) this.#windows.get(sessionId)?.handleEvent(method, params);
    else if (method === 'Target.attachedToTarget') this.#attached(params.sessionId, params.targetInfo);
    else if (method === 'Target.detachedFromTarget') this.#detached(params.sessionId);
    else if (method === 'Target.targetCreated') this.#created(params.targetInfo);
    else if (method === 'Target.targetDestroyed') this.#destroyed(params.targetId);
    else if (method === 'Fetch.requestPaused') this.#checkRequest(params);
    else if (method === 'Browser.downloadWillBegin') {
      this.#downloads.set(params.guid, { window: this.#windowOf(params.frameId), address: params.url });
    } else if (method === 'Browser.downloadProgress' && params.state !== 'inProgress') this.#downloaded(params);
  }

  #windowOf(frameId: string): ChromiumWindow | undefined {
    return [...this.#windows.values()].find(({ targetId }) => targetId === frameId);
  }

  #openLink(address: string): void {
    const isMail = /^mailto:/i.test(address);
    this.#parts.events.emit(isMail ? 'openUrl' : 'foreignAddress', address);
  }

  #downloaded({ filePath, guid, state }: Fields): void {
    const download = this.#downloads.get(guid);
    if (!download) return;
    this.#downloads.delete(guid);
    const name = state === 'completed' ? basename(filePath) : undefined;
    this.#parts.events.emit('downloadEnded', download.window, download.address, name);
  }

  #attached(sessionId: string, { openerId, targetId, url }: Fields): void {
    if (url.startsWith('devtools:')) {
      void this.#pipe.trySend('Runtime.runIfWaitingForDebugger', {}, sessionId);
      return;
    }
    if (!url.startsWith('chrome:')) this.#rules.start(sessionId); // Chromium's print dialog would wait forever
    void this.#pipe.trySend('Runtime.evaluate', { expression: colorEmptyPage(this.#parts.options.isDark) }, sessionId);
    const window = new ChromiumWindow(this.#host, targetId, sessionId);
    this.#windows.set(sessionId, window);
    // a shortcut that no page has caught has opened a page of the browser, with tabs and an address bar; only there can
    // the user add a language for the spelling
    const closeBrowserPage = (address: string) =>
      /^(?:chrome|edge):\/\/(?!print|settings\/languages)/.test(address) && window.destroy();
    window.on('navigate', closeBrowserPage);
    if (closeBrowserPage(url)) return;
    if (this.#opened && !openerId) this.#opened(window);
    else this.#parts.events.emit('childWindow', window);
  }

  /** A frame with a process of its own. */
  #attachedFrame(sessionId: string): void {
    this.#rules.start(sessionId);
    void this.#pipe.trySend('Runtime.runIfWaitingForDebugger', {}, sessionId);
  }

  #detached(sessionId: string): void {
    const window = this.#windows.get(sessionId);
    this.#windows.delete(sessionId);
    window?.markClosed();
  }

  /** "Inspect" in Chromium's menu of a text can't be taken out. The tools belong to the program's own menu for developers. */
  #created({ targetId, url }: Fields): void {
    const isWanted = [...this.#windows.values()].some((window) => window.isOpeningDevTools);
    if (url.startsWith('devtools:') && !isWanted) void this.#pipe.trySend('Target.closeTarget', { targetId });
  }

  #destroyed(targetId: string): void {
    const window = [...this.#windows.values()].find(({ devToolsTarget }) => devToolsTarget === targetId);
    if (!window) return;
    window.devToolsTarget = undefined;
    window.emit('devToolsClosed');
  }

  /** The pages take their link clicks themselves; this is the net for all other ways to a foreign page. */
  #checkRequest({ frameId, request, requestId }: Fields): void {
    const { origin, pathname } = new URL(request.url);
    const window = this.#windowOf(frameId);
    if (window && /^https?:/.test(origin) && origin !== this.#parts.options.origin) {
      void this.#pipe.trySend('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      if (window.url === 'about:blank') void window.destroy();
      this.#parts.events.emit('foreignAddress', request.url);
      return;
    }
    if (!window && pathname === this.frameHeaders?.path) this.#watchFrame(frameId, origin);
    const added = this.#framesWithHeaders.get(frameId) === origin ? this.frameHeaders?.headers() : undefined;
    const headers = added && Object.entries({ ...request.headers, ...added }).map(([name, value]) => ({ name, value }));
    void this.#pipe.trySend('Fetch.continueRequest', { requestId, headers });
  }

  #watchFrame(frameId: string, origin: string): void {
    this.#framesWithHeaders.set(frameId, origin);
    const origins = new Set(this.#framesWithHeaders.values());
    const patterns = [ALL_PAGES, ...[...origins].map((one) => ({ urlPattern: `${one}/*` }))];
    void this.#pipe.trySend('Fetch.enable', { patterns });
  }

  #end(error: Error | undefined): void {
    for (const sessionId of [...this.#windows.keys()]) this.#detached(sessionId);
    if (!this.#isStopping) this.#parts.events.emit('engineLost', error);
    this.#isStopping = true;
  }
}
