import { environment } from '../../../../ui/environment.ts';
import { hasOwnMenu } from '../../../../ui/page.ts';
import { tr } from '../../../../webmail/locale/translate.ts';
import { lib } from '../namespace.ts';
import type { _T_BaseComponent } from '../wrapper/BaseComponent.ts';
import { t_maskWidget, t_unmaskWidget } from './masks.ts';
import { type CachedWidget, type LoadRequest, t_uiCacheManager } from './uiCacheManager.ts';

/** A widget fills it with a text, selects that and gives it the focus; the user's Ctrl+C then copies the text. */
export type ClipboardElement = HTMLTextAreaElement & {
  t_returnFocusTo?: { focus(): void };
  /** Hears Ctrl+A while the focus is here. */
  t_relayKeyDown?: { _t_onKeyDown?(event: KeyboardEvent): void };
};

/** What holds for the whole page, and the way to its dialogs and screens. */
class Ui {
  t_init(): void {
    this.t_disableTextSelectionAndCtxMenu();
    this.t_disableCtrlA();
    this.t_initFocusSearchField();
    this.t_preventAbortXhrOnEsc();
    this.t_setBrowserIdToBodyClass();
    this.t_createClipboardTextarea();
  }

  /** Shows a dialog or screen. While its definition is fetched, the dialog or page in front is masked. */
  t_showDialog(request?: LoadRequest): void {
    if (!request) return;
    // a source name is used either always with an object name or never, so this is no map of widgets
    const widget = t_uiCacheManager.t_get(request.t_sourceName, request.t_objectName) as CachedWidget | undefined;
    if (widget) {
      widget.t_show();
      widget.t_applyParams?.(request.t_params as never); // caller and definition agree on their form
      return;
    }
    const active = this._t_getActiveWidget();
    if (active) t_maskWidget(active);
    request._t_callback = this.t_showDialog;
    request._t_scope = this;
    t_uiCacheManager.t_load(request, () => active && t_unmaskWidget(active));
  }

  /** Never the message box: a mask on that would keep the user from answering. */
  _t_getActiveWidget(): _T_BaseComponent | undefined {
    return lib._t_windowManager.t_getActiveWindow(true) ?? lib.t_getViewport();
  }

  /** Ctrl+F goes to the search field of what is in front, in place of the browser's find bar. */
  t_initFocusSearchField(): void {
    document.addEventListener('keydown', (event) => {
      if (!isShortcut(event, 'F')) return;
      event.preventDefault();
      const front = lib._t_windowManager.t_getActiveWindow();
      const candidates = front ? [front] : (lib.t_getViewport()?._t_getFocusableItems() ?? []);
      const field = candidates.find((widget) => widget._t_searchField)?._t_searchField;
      field?.t_focus();
      field?._t_higlight?.();
    });
  }

  t_disableCtrlA(): void {
    document.addEventListener('keydown', (event) => {
      const isInField = event.target instanceof Element && event.target.matches('input, textarea');
      if (isShortcut(event, 'A') && !isInField) stop(event);
    });
  }

  /** The selection of text is switched off by the style sheet. */
  t_disableTextSelectionAndCtxMenu(): void {
    document.addEventListener('contextmenu', (event) => this._t_disableSelectText(event));
  }

  /** True where the browser's own menu may open. */
  _t_disableSelectText(event: MouseEvent): boolean {
    if (hasOwnMenu(event)) return true;
    stop(event);
    return false;
  }

  /** In Firefox, Esc aborts all pending requests of the page. */
  t_preventAbortXhrOnEsc(): void {
    if (!lib.t_isFirefox) return;
    document.addEventListener('keydown', (event) => event.key === 'Escape' && event.preventDefault());
  }

  t_setBrowserIdToBodyClass(): void {
    document.body.classList.add('dedov', ...browserClasses(), ...systemClasses());
  }

  t_createClipboardTextarea(): void {
    const area: ClipboardElement = document.createElement('textarea');
    area.id = 't_clipboardTextarea';
    area.style.cssText = 'position: absolute; top: -1000px; left: -1000px; width: 100px; height: 100px';
    area.tabIndex = -1;
    area.ariaLabel = tr('Copy', 'wlibCommon');
    area.dataset.notices = ''; // stays usable beside a modal dialog
    area.addEventListener('keyup', () => area.t_returnFocusTo?.focus());
    // on a Mac no key-up comes while Command is held
    if (lib.t_isWebKit && lib.t_isSnowLeopardOrLater) {
      area.addEventListener('keydown', (event) => {
        if (!isShortcut(event, 'A') || !area.t_relayKeyDown?._t_onKeyDown) return;
        area.t_relayKeyDown._t_onKeyDown(event);
        area.t_returnFocusTo?.focus();
      });
    }
    lib.t_clipboardElement = document.body.appendChild(area);
  }
}

export const t_ui: Ui = new Ui();

/** By key code, which is the same in every keyboard layout's script. */
function isShortcut(event: KeyboardEvent, letter: string): boolean {
  return (event.ctrlKey || event.metaKey) && event.keyCode === letter.charCodeAt(0);
}

function stop(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

function browserClasses(): string[] {
  if (lib.t_isMSIE) {
    const major = Math.trunc(Number(lib.t_browserInfo._t_getBrowserInfo().t_version));
    const versions: Record<number, number[] | undefined> = { 6: [6], 7: [7], 9: [8, 9], 10: [8, 9, 10] };
    return ['br-ie', ...(versions[major] ?? [8]).map((version) => `br-ie${version}`)];
  }
  if (lib.t_isFirefox) {
    const version = lib.t_isFirefox2 ? 2 : lib.t_isFirefox3 ? 3 : 4;
    return ['br-ff', `br-ff${version}`, ...named({ 'br-ff36': lib.t_isFirefox36, 'br-ff5': lib.t_isFirefox5 })];
  }
  if (lib.t_isSafari) return ['br-webkit', 'br-sf', `br-sf${lib.t_isSafari3 ? 3 : lib.t_isSafari4 ? 4 : 5}`];
  return named({ 'br-webkit': lib.t_isChrome, 'br-chrome': lib.t_isChrome, 'br-ie11': lib.t_isMSIE11 });
}

function systemClasses(): string[] {
  const { userAgent } = navigator;
  if (/windows|win32/i.test(userAgent)) return ['os-windows'];
  return named({
    'os-mac': environment.isMac,
    'os-tiger': lib.t_isTiger,
    'os-leopard': lib.t_isLeopard,
    'os-snowLeopard': lib.t_isSnowLeopard,
    'os-lion': lib.t_isLion,
    'os-linux': /linux/i.test(userAgent),
  });
}

function named(classes: Record<string, boolean | undefined>): string[] {
  return Object.keys(classes).filter((name) => classes[name]);
}
