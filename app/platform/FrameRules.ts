import { acceleratorOf } from './acceleratorOf.ts';
import type { DevToolsPipe } from './DevToolsPipe.ts';

/** The function by which a frame has a link opened outside. */
export const LINK_OPENER = 'quorvelOpenLink';
const WORLD = 'quorvelFrameRules';

/**
 * Keeps what is the browser's own out of a page and its frames: its keys everywhere, its context menu and its tabs in
 * documents that the client doesn't draw. The rules run apart from a document's own scripts, and also where it has none.
 */
export class FrameRules {
  readonly #pipe: Pick<DevToolsPipe, 'trySend'>;
  readonly #source: string;

  constructor(pipe: Pick<DevToolsPipe, 'trySend'>, ownOrigin: string, isMac = process.platform === 'darwin') {
    this.#pipe = pipe;
    this.#source = `(${keepBrowserOut})(${acceleratorOf}, ${JSON.stringify([ownOrigin, LINK_OPENER])}, ${isMac})`;
  }

  /** For a page, or a frame with a process of its own, such as those of the PDF viewer. */
  start(sessionId: string): void {
    const send = (method: string, params = {}) => void this.#pipe.trySend(method, params, sessionId);
    // without these the next document would lack the script and the function
    send('Page.enable');
    send('Runtime.enable');
    send('Runtime.addBinding', { name: LINK_OPENER, executionContextName: WORLD });
    send('Page.addScriptToEvaluateOnNewDocument', { source: this.#source, worldName: WORLD, runImmediately: true });
    const filter = [{ type: 'iframe' }];
    send('Target.setAutoAttach', { autoAttach: true, flatten: true, waitForDebuggerOnStart: true, filter });
  }

  /** A document that is written anew, such as a print page, has lost its listeners. */
  async restart(sessionId: string, frameId: string): Promise<void> {
    const world = await this.#pipe.trySend('Page.createIsolatedWorld', { frameId, worldName: WORLD }, sessionId);
    const place = { contextId: world?.executionContextId, expression: this.#source };
    if (world) await this.#pipe.trySend('Runtime.evaluate', place, sessionId);
  }
}

/** A window would be white until its page has come. */
export const colorEmptyPage = (isDark: boolean): string =>
  `if (location.href === 'about:blank') document.documentElement.style.colorScheme = '${isDark ? 'dark' : 'light'}'`;

/** Chromium gets the text of this function, so it uses nothing from outside. */
function keepBrowserOut(keysOf: typeof acceleratorOf, [ownOrigin, linkOpener]: string[], isMac: boolean): void {
  /** They would show tabs, pages or bars of Chromium, or reload. Zoom stays. */
  const browserKeys = [
    /^(?:Ctrl|Cmd)\+(?:[DFGHJLNOPRSTW\d]|F4|F5)$/,
    /^(?:Ctrl\+Shift|Shift\+Cmd|Alt\+Cmd)\+(?:[ABCDGIJMNOPQRTW]|Delete)$/,
    /^(?:Shift\+)?F(?:1|3|5|6|7|10|11|12)$/,
    ...(isMac ? [] : [/^Alt\+(?:Home|[DEF]|Shift\+I)$/]), // there this key types letters, such as the Polish "ę"
    /^Shift\+Escape$/,
  ];
  // Shift+F10 opens the context menu, and Ctrl+0 resets the zoom
  const harmlessKeys = /^(?:Shift\+F10|(?:Ctrl|Cmd)\+0)$/;
  /** Close, find, print and save, which the client has commands for. */
  const fileKeys = /^(?:Ctrl|Cmd)\+(?:[FGPSW]|F4)$/;
  const isClient = () =>
    origin === ownOrigin && location.protocol === 'http:' && !location.pathname.startsWith('/webmail/api/');

  const onKeyDown = (event: KeyboardEvent) => {
    const keys = keysOf(event);
    if (harmlessKeys.test(keys) || (!isClient() && fileKeys.test(keys))) return;
    if (browserKeys.some((some) => some.test(keys)) || (!isClient() && keys === 'Ctrl+U')) event.preventDefault();
  };

  const onContextMenu = (event: MouseEvent) => {
    const isText = event.target instanceof Element && event.target.matches('input, textarea, :read-write');
    if (!isClient() && !isText) event.preventDefault();
  };

  const onClick = (event: MouseEvent) => {
    const link = event.target instanceof Element && event.target.closest<HTMLAnchorElement>('a[href], area[href]');
    if (!link || link.isContentEditable || isClient() || event.defaultPrevented || event.button > 1) return;
    const opensWindow = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey || link.target;
    const isSandboxed = origin === 'null'; // such a document has an origin of its own, and may show no other
    if (link.protocol !== 'mailto:' && !opensWindow && !isSandboxed) return;
    event.preventDefault();
    const place = /^#(.+)/.exec(link.getAttribute('href') ?? '')?.[1];
    if (place) document.getElementById(place)?.scrollIntoView();
    else Reflect.get(globalThis, linkOpener)(link.href);
  };

  addEventListener('keydown', onKeyDown, true);
  addEventListener('contextmenu', onContextMenu);
  for (const name of ['click', 'auxclick'] as const) addEventListener(name, onClick);
}
