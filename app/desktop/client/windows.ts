import { goTo } from '../../login/signIn.ts';
import { OWN_ORIGIN, pageAt } from '../../pages.ts';
import { locations } from '../../web/webmail/frame/application/Locations.ts';
import type { WindowFeatures } from '../../web/webmail/frame/application/NewWindows.ts';
import { secureLoginAddress } from '../../web/webmail/frame/application/secureConnection.ts';
import type { AppInterface, DefaultAction } from '../../web/webmail/frame/start/AppInterface.ts';
import type { App } from '../App.ts';
import { IpcEvents } from '../channel.ts';
import { linkOf, startPageRules } from '../pageRules.ts';
import { shell } from '../shell.ts';
import { runDefault } from './runDefault.ts';

/** Without a size Chromium opens a window with tabs. */
const DEFAULT_SIZE = 'width=900,height=700';

type WindowHooks = 'createNewWindow' | 'changeLocation' | 'openMailPrintWindow' | 'openEventPrintWindow';

/** The client's own places and files open in windows of the program, all other addresses in the system's browser. */
export function windowHooks(app: App): Pick<AppInterface, WindowHooks> {
  openLinksOf(window);
  IpcEvents.receiveInRender('navigateTo', (url) => location.assign(url));
  IpcEvents.receiveInRender('navigateToUrlHash', (hash) => (location.hash = hash));

  return {
    createNewWindow(address, name, features = '') {
      const url = new URL(address, location.href);
      if (url.protocol === 'mailto:') return locations.mailto(address.slice('mailto:'.length)) ?? null;
      if (address && !isInside(url)) {
        shell.system.openExternal(url.href);
        return elsewhere();
      }
      const opened = window.open(address, name, features.includes('width=') ? features : `${DEFAULT_SIZE},${features}`);
      // an empty window is filled from here, and has no script of its own
      if (opened && !address) {
        opened.document.title ||= app.setup.productName;
        startPageRules(opened);
      }
      return opened;
    },

    openMailPrintWindow: printOnce,
    openEventPrintWindow: printOnce,

    changeLocation(target, address) {
      const url = new URL(address, location.href);
      const secureLogin = secureLoginAddress(new URL(app.setup.server).hostname, location.pathname);
      if (url.origin === OWN_ORIGIN && url.pathname === location.pathname) target.location.href = url.href;
      else if (address.startsWith(secureLogin)) app.leaveFor(async () => undefined, `?secure${url.hash}`);
      else {
        const hasSessionEnded = app.guard.isLeavingAnyway();
        if (!hasSessionEnded || url.origin !== OWN_ORIGIN) shell.system.openExternal(url.href);
        if (hasSessionEnded && app.setup.isMainWindow) goTo('login');
      }
    },
  };
}

/** After the client's own handlers, which handle most of its links. */
export function openLinksOf(view: Window): void {
  view.addEventListener('click', (event) => {
    const link = linkOf(event);
    if (!link || event.defaultPrevented || link.isContentEditable || link.hasAttribute('download')) return;
    if (link.protocol !== 'mailto:' && !link.target) return;
    event.preventDefault();
    locations.openInNewWindow(link.href);
  });
}

/** The window has nothing but the page to print, and closes with the dialog. */
function printOnce<A extends unknown[], R>(action: DefaultAction<A, R>): R {
  const target = action.args?.[0] as Window; // of both hooks
  const { print } = target;
  target.print = () => {
    // not before: listeners are lost when the page is written
    target.addEventListener('afterprint', () => target.close());
    print.call(target);
  };
  return runDefault(action);
}

/** The features of a window in the middle of this one. */
export function centeredOverThis(width: number, height: number): WindowFeatures {
  const left = screenX + Math.round((outerWidth - width) / 2);
  return { width, height, left, top: screenY + Math.round((outerHeight - height) / 2) };
}

const isInside = ({ href, origin, pathname }: URL) =>
  origin === OWN_ORIGIN && (pathname.startsWith('/webmail/') || pageAt(href));

/** In place of a window of the system's browser: without any, the caller would report a blocked pop-up. */
const elsewhere = () => ({ closed: true, focus() {}, close() {} }) as Window; // callers do no more with a foreign window
