import { OWN_ORIGIN } from '../pages.ts';
import { acceleratorOf } from '../platform/acceleratorOf.ts';
import { Menu } from '../web/ui/floating/Menu.ts';
import { tr } from '../web/webmail/locale/translate.ts';
import { shell } from './shell.ts';
import { isEditable } from './shortcuts.ts';

/** Keeps what is the browser's own out of a window: its context menu, its tabs, and foreign pages. */
export function startPageRules(view: Window): void {
  // last, so that an editor can use the key itself
  view.addEventListener('keydown', (event) => acceleratorOf(event) === 'Ctrl+U' && event.preventDefault());
  view.addEventListener('contextmenu', (event) => {
    if (!event.defaultPrevented && openContextMenu(event)) event.preventDefault();
  });
  for (const name of ['click', 'auxclick'] as const) view.addEventListener(name, followLink, true);
  // a dropped file or link would take the place of the page
  for (const name of ['dragover', 'drop'] as const) {
    view.addEventListener(name, (event) => {
      if (event.defaultPrevented || isEditable(event.target) || !event.dataTransfer) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'none';
    });
  }
}

/**
 * Opens a small menu of the program's own, where there is something to copy. False in editable text: Chromium's menu opens
 * there, for its spelling suggestions.
 */
export function openContextMenu(event: MouseEvent): boolean {
  if (isEditable(event.target)) return false;
  const { view } = event;
  // a text that can only be read may stand in a frame; other windows have no menus
  const frame = view === window ? undefined : view?.frameElement?.getBoundingClientRect();
  if (!view || (view !== window && !frame)) return true;
  const text = String(view.getSelection());
  const address = linkOf(event)?.href;
  const copying = (label: string, copied: string) => ({
    text: label,
    run: () => navigator.clipboard.writeText(copied),
  });
  const copy = () => {
    view.focus(); // a frame without the focus copies nothing
    view.document.execCommand('copy'); // keeps the formatting
  };
  const items = [
    ...(text ? [{ text: tr('Copy', 'menu', { t_comment: 'a verb' }), run: copy }] : []),
    ...(address && !address.startsWith(OWN_ORIGIN) ? [copying(tr('Copy link address', 'menu'), address)] : []),
  ];
  if (items.length > 0)
    new Menu({ items, closeAction: 'destroy' }).showAt([
      event.clientX + (frame?.x ?? 0),
      event.clientY + (frame?.y ?? 0),
    ]);
  return true;
}

export function linkOf({ target }: Event): HTMLAnchorElement | HTMLAreaElement | undefined {
  const element = target as Partial<Element> | null; // perhaps of another frame
  return element?.closest?.<HTMLAnchorElement | HTMLAreaElement>('a[href], area[href]') ?? undefined;
}

/** Links to other sites, to the server's own pages and to phone numbers go to the system's programs. */
function followLink(event: MouseEvent): void {
  const link = linkOf(event);
  if (!link || event.button > 1 || link.isContentEditable) return;
  const opensTab = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
  if (link.protocol === 'mailto:' && opensTab) {
    event.preventDefault();
    event.stopImmediatePropagation();
    setTimeout(() => link.click()); // later, or Chromium would open the composer in a tab as well
  }
  if (!/^(?:https?|tel):$/.test(link.protocol)) return;
  const isOwn = link.origin === OWN_ORIGIN;
  if (isOwn && link.pathname.startsWith('/webmail/')) {
    // the client handles its own links; only opening them in a tab of the browser is prevented
    if (opensTab && !link.hasAttribute('download')) event.preventDefault();
    return;
  }
  event.preventDefault();
  shell.system.openExternal(link.href);
}
