import { EventEmitter, once } from 'node:events';
import { RECEIVER, SENDER } from './binding.ts';
import type { DevToolsPipe, Fields } from './DevToolsPipe.ts';
import type { EditRole } from './menus.ts';
import type { Bounds, ShellWindow, Size, WindowEvents, WindowState } from './Platform.ts';
import type { X11Windows } from './X11Windows.ts';

/** What a window needs of its engine. */
export interface WindowHost {
  readonly pipe: DevToolsPipe;
  readonly origin: string;
  readonly x11: X11Windows | undefined;
  /** Whether the user could bring a hidden window back. */
  canHide(): boolean;
  guardCookieName: string;
  message(sender: ChromiumWindow, text: string): void;
  warn(text: string): void;
}

/** Milliseconds. Chromium has no event for moving a window, so its place is read again and again. */
const GEOMETRY_PERIOD = 400;
/** The window of a file would have its whole address as its title. */
const NAME_UNTITLED_PAGE =
  "document.title ||= location.host ? decodeURIComponent(location.pathname.split('/').pop()) : 'Quorvel'";
const EDIT_KEYS: Record<EditRole, string> = { undo: 'z', redo: 'Z', cut: 'x', copy: 'c', paste: 'v', selectAll: 'a' };

/** A window of Chromium with its one page. */
export class ChromiumWindow extends EventEmitter<WindowEvents> implements ShellWindow {
  url = 'about:blank';
  isClosed = false;
  isReloadingByKey = false;
  bounds: Bounds = { x: 0, y: 0, width: 0, height: 0 };
  normalBounds = this.bounds;
  state: WindowState = 'normal';
  /** Its id on the X server, for windows that the shell has opened. */
  nativeId: Promise<number | undefined> = Promise.resolve(undefined);
  devToolsTarget: string | undefined;
  isOpeningDevTools = false;

  readonly #host: WindowHost;
  readonly #sessionId: string;
  readonly #windowId: Promise<number | undefined>;
  /** The script context of the top frame, while that is of the shell's own origin. */
  #ownContext: number | undefined;
  /** Set while the window is off the screen. */
  #hidden: { state: WindowState } | undefined;
  /** The page itself has asked for the navigation that starts next. */
  #isPageNavigating = false;
  /** Chromium's own question about leaving the page is open. */
  #isAsking = false;
  #answerClose: ((isClosed: boolean) => void) | undefined;
  #minimumSize: Size | undefined;
  #tracking: NodeJS.Timeout | undefined;
  /** Showing and hiding take several steps each, which mustn't mix. */
  #lastChange: Promise<void> = Promise.resolve();

  constructor(
    host: WindowHost,
    readonly targetId: string,
    sessionId: string,
  ) {
    super();
    this.#host = host;
    this.#sessionId = sessionId;
    // all at once: a page that waits for its debugger answers nothing before the last of these
    void this.#send('Inspector.enable');
    void this.#send('Page.getFrameTree').then((tree) => {
      if (tree?.frameTree.frame.url && this.url === 'about:blank') this.url = tree.frameTree.frame.url;
    });
    void this.#send('Page.enable');
    void this.#send('Runtime.enable');
    void this.#send('Runtime.addBinding', { name: SENDER });
    void this.#send('Runtime.runIfWaitingForDebugger');
    this.#windowId = host.pipe.trySend('Browser.getWindowForTarget', { targetId }).then((found) => found?.windowId);
  }

  get isVisible(): boolean {
    return !this.isClosed && !this.#hidden;
  }

  get isDevToolsOpened(): boolean {
    return this.devToolsTarget !== undefined;
  }

  // --- what the engine reports

  handleEvent(method: string, params: Fields): void {
    switch (method) {
      case 'Runtime.bindingCalled':
        if (params.name === SENDER && params.executionContextId === this.#ownContext) {
          this.#host.message(this, params.payload);
        }
        return;
      case 'Runtime.executionContextCreated': {
        const { auxData, id, origin } = params.context;
        if (auxData?.frameId !== this.targetId || !auxData.isDefault) return;
        this.#ownContext = origin === this.#host.origin ? id : undefined;
        return;
      }
      case 'Page.frameRequestedNavigation':
        this.#isPageNavigating ||= params.frameId === this.targetId;
        return;
      case 'Page.frameStartedNavigating':
        if (params.frameId !== this.targetId) return;
        this.isReloadingByKey = !this.#isPageNavigating && params.navigationType.startsWith('reload');
        this.#isPageNavigating = false;
        return;
      case 'Page.frameNavigated':
        if (params.frame.parentId) return;
        this.isReloadingByKey = false;
        this.url = params.frame.url;
        this.emit('navigate', this.url);
        return;
      case 'Page.loadEventFired':
        // as a gesture: Chromium closes a page without its `beforeunload` question if the user has never clicked in it
        void this.#send('Runtime.evaluate', { expression: NAME_UNTITLED_PAGE, userGesture: true });
        this.emit('load', this.url);
        return;
      case 'Page.javascriptDialogOpening':
        if (params.type !== 'beforeunload') return;
        // the client puts a question of its own; a PDF viewer, whose page the user has drawn on, leaves it to Chromium
        if (new URL(params.url).origin === this.#host.origin) {
          void this.#send('Page.handleJavaScriptDialog', { accept: false });
          return;
        }
        this.#isAsking = true;
        this.#answerClose?.(false);
        return;
      case 'Page.javascriptDialogClosed':
        if (this.#isAsking && !params.result) this.emit('stay');
        this.#isAsking = false;
        return;
      case 'Inspector.targetCrashed':
        this.emit('crash', 'crashed');
    }
  }

  markClosed(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    clearInterval(this.#tracking);
    this.#answerClose?.(true);
    this.emit('closed');
  }

  // --- geometry

  async readGeometry(): Promise<void> {
    const found = await this.#sendToWindow('Browser.getWindowBounds');
    if (!found || this.#hidden) return;
    const { left: x, top: y, width, height, windowState: state } = found.bounds;
    const before = { ...this.bounds, state: this.state };
    this.bounds = { x, y, width, height };
    this.state = state;
    if (state === 'normal') this.normalBounds = this.bounds;
    if (state !== before.state) this.emit('state', state, before.state);
    else if (x !== before.x || y !== before.y) this.emit('move');
  }

  trackGeometry(): void {
    if (this.isClosed) return;
    this.#tracking ??= setInterval(() => {
      // Chromium writes its own size hints again now and then
      if (!this.#hidden) void this.#inTurn(() => this.readGeometry().then(() => this.#applyMinimumSize()));
    }, GEOMETRY_PERIOD);
  }

  async screens(): Promise<Bounds[]> {
    const told: Fields[] | undefined = (await this.#send('Emulation.getScreenInfos'))?.screenInfos;
    const ofPage =
      '({ availLeft, availTop, availWidth, availHeight } = screen, { availLeft, availTop, availWidth, availHeight })';
    const screens = told ?? [
      (await this.#send('Runtime.evaluate', { expression: ofPage, returnByValue: true }))?.result.value,
    ];
    return screens
      .filter(Boolean)
      .sort((one, other) => Number(other.isPrimary) - Number(one.isPrimary))
      .map((one) => ({ x: one.availLeft, y: one.availTop, width: one.availWidth, height: one.availHeight }));
  }

  async setBounds({ x: left, y: top, width, height }: Bounds): Promise<void> {
    await this.#sendToWindow('Browser.setWindowBounds', { bounds: { left, top, width, height } });
    this.bounds = { x: left, y: top, width, height };
  }

  async setState(windowState: WindowState): Promise<void> {
    const present = (await this.#sendToWindow('Browser.getWindowBounds'))?.bounds.windowState;
    if (present === windowState) return;
    // Chromium goes from one special state to another only through the normal one
    const isDirect =
      present === 'normal' || windowState === 'normal' || (present === 'maximized' && windowState === 'minimized');
    if (!isDirect) await this.#sendToWindow('Browser.setWindowBounds', { bounds: { windowState: 'normal' } });
    await this.#sendToWindow('Browser.setWindowBounds', { bounds: { windowState } });
  }

  async setMinimumSize({ width, height }: Size): Promise<void> {
    if (!this.#host.x11) return;
    const scale = Number(await this.evaluate('devicePixelRatio').catch(() => 1));
    this.#minimumSize = { width: Math.floor(width * scale), height: Math.floor(height * scale) };
    await this.#applyMinimumSize();
  }

  async #applyMinimumSize(): Promise<void> {
    const id = this.#minimumSize && (await this.nativeId);
    if (id && this.#minimumSize) await this.#host.x11?.setMinimumSize(id, this.#minimumSize);
  }

  // --- showing and hiding

  show(): Promise<void> {
    return this.#inTurn(async () => {
      const [id, hidden] = [this.#hidden && (await this.nativeId), this.#hidden];
      if (id) await this.#host.x11?.map(id);
      this.#hidden = undefined;
      await this.readGeometry();
      if (this.state === 'minimized') await this.setState('normal');
      // the window manager forgets the state of a window that it doesn't show
      if (hidden?.state === 'fullscreen') await this.setState('normal'); // Chromium hasn't noticed, and would do nothing
      if (hidden?.state === 'maximized' || hidden?.state === 'fullscreen') await this.setState(hidden.state);
      void this.#send('Page.bringToFront');
      void this.nativeId.then((native) => (native && this.isVisible ? this.#host.x11?.activate(native) : undefined));
    });
  }

  hide(): Promise<void> {
    return this.#inTurn(async () => {
      if (this.#hidden) return;
      await this.readGeometry();
      const id = this.#host.canHide() ? await this.nativeId : undefined;
      if (!id) return this.setState('minimized');
      this.#hidden = { state: this.state };
      await this.#host.x11?.withdraw(id);
    });
  }

  async close(): Promise<boolean> {
    if (this.isClosed || this.#isAsking) return this.isClosed;
    return new Promise((done) => {
      this.#answerClose = done;
      void this.#send('Page.close');
    });
  }

  async destroy(): Promise<void> {
    if (this.isClosed) return;
    const closed = once(this, 'closed');
    if (await this.#host.pipe.trySend('Target.closeTarget', { targetId: this.targetId })) await closed;
  }

  flashFrame(): void {
    this.#host.warn("ChromiumWindow.flashFrame: Chromium offers no way to flash a window's button");
  }

  setOverlayIcon(file: string | undefined): void {
    if (file)
      this.#host.warn("ChromiumWindow.setOverlayIcon: Chromium offers no overlay; the page's icon has the count");
  }

  // --- the page

  async deliver(message: object): Promise<unknown> {
    if (this.#ownContext === undefined) return undefined;
    const expression = `globalThis.${RECEIVER}?.(${JSON.stringify(JSON.stringify(message))})`;
    const answer = await this.#send('Runtime.evaluate', {
      expression,
      contextId: this.#ownContext,
      awaitPromise: true,
      returnByValue: true,
    });
    return answer?.exceptionDetails ? undefined : answer?.result.value;
  }

  async evaluate(expression: string): Promise<unknown> {
    const { exceptionDetails, result } = await this.#host.pipe.send(
      'Runtime.evaluate',
      { expression, returnByValue: true },
      this.#sessionId,
    );
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  async reload(): Promise<void> {
    await this.#host.pipe.send('Page.reload', {}, this.#sessionId);
  }

  /** As a key press, so that editors and lists with a history or a selection of their own can take it over. */
  async edit(role: EditRole): Promise<void> {
    const key = EDIT_KEYS[role];
    const [control, meta, shift] = [2, 4, 8];
    const press = {
      key,
      code: `Key${key.toUpperCase()}`,
      windowsVirtualKeyCode: key.toUpperCase().charCodeAt(0),
      modifiers: (process.platform === 'darwin' ? meta : control) | (role === 'redo' ? shift : 0),
    };
    await this.#send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...press, commands: [role] });
    await this.#send('Input.dispatchKeyEvent', { type: 'keyUp', ...press });
  }

  async setDevToolsOpened(isOpened: boolean): Promise<void> {
    const { pipe } = this.#host;
    if (isOpened === this.isDevToolsOpened) return;
    if (!isOpened) {
      await pipe.trySend('Target.closeTarget', { targetId: this.devToolsTarget });
      return;
    }
    this.isOpeningDevTools = true;
    this.devToolsTarget = (await pipe.trySend('Target.openDevTools', { targetId: this.targetId }))?.targetId;
    this.isOpeningDevTools = false;
    if (this.devToolsTarget) this.emit('devToolsOpened');
  }

  async getCookies(): Promise<{ name: string; value: string }[]> {
    const { guardCookieName, origin, pipe } = this.#host;
    const cookies: Fields[] = (await pipe.trySend('Storage.getCookies'))?.cookies ?? [];
    return cookies
      .filter(({ domain, name }) => domain === new URL(origin).hostname && name !== guardCookieName)
      .map(({ name, value }) => ({ name, value }));
  }

  async clearSiteData(what: 'cookies' | 'storage'): Promise<void> {
    const { origin } = this.#host;
    for (const { name } of await this.getCookies()) {
      await this.#send('Network.deleteCookies', { name, domain: new URL(origin).hostname });
    }
    await this.#send('Network.clearBrowserCache'); // attachments are cached for some minutes
    if (what === 'cookies') return;
    await this.#send('Storage.clearDataForOrigin', { origin, storageTypes: 'local_storage,indexeddb,cache_storage' });
  }

  #inTurn(change: () => Promise<void>): Promise<void> {
    this.#lastChange = this.#lastChange.then(() => (this.isClosed ? undefined : change()));
    return this.#lastChange;
  }

  #send(method: string, params?: object): Promise<Fields | undefined> {
    return this.#host.pipe.trySend(method, params, this.#sessionId);
  }

  async #sendToWindow(method: string, params: object = {}): Promise<Fields | undefined> {
    return this.#host.pipe.trySend(method, { windowId: await this.#windowId, ...params });
  }
}
