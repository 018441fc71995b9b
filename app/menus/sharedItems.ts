/*
 * Builds the items that open a new mail, event, contact, task or note, and the submenu for the
 * chat status. The callers pass the state in and each click goes to MenuActions, so nothing is
 * kept here between calls.
 */
import { type MenuItem, SEPARATOR } from '../platform/menus.ts';
import { tr } from '../web/webmail/locale/translate.ts';
import type { MenuActions } from './MenuActions.ts';

/** What the tray's and the dock's menus follow. */
export interface ChatState {
  isLoggedIn: boolean;
  isImEnabled: boolean;
  status: string;
}

/** A user who has chosen "invisible" looks offline to others. */
export const shownStatus = (status: string): string => (status === 'invisible' ? 'offline' : status);

export function newItems(
  actions: MenuActions,
  enabled: boolean,
  acceleratorOf?: (module: string) => string | undefined,
): MenuItem[] {
  const labels = {
    mail: tr('New Email', 'menu'),
    calendar: tr('New Event', 'menu'),
    contacts: tr('New Contact', 'menu'),
    tasks: tr('New Task', 'menu'),
    notes: tr('New Note', 'menu'),
  };
  // The keys serve as the argument of newItemAction() and of acceleratorOf; without acceleratorOf
  // no item has a shortcut.
  return Object.entries(labels).map(([kind, label]) => ({
    label,
    enabled,
    accelerator: acceleratorOf?.(kind),
    click: () => actions.newItemAction(kind),
  }));
}

/** A separator and the status submenu; nothing without chat. */
export function statusItems(actions: MenuActions, { isImEnabled, isLoggedIn, status }: ChatState): MenuItem[] {
  // The command and the status reported back can differ: "online" is ticked when the status is
  // "available". An "invisible" status ticks nothing unless the caller has passed it through
  // shownStatus().
  const entry = (label: string, command: Parameters<MenuActions['setImStatus']>[0], reported: string = command) => ({
    label,
    enabled: isLoggedIn,
    checked: status === reported,
    click: () => actions.setImStatus(command),
  });
  const submenu = [
    entry(tr('Online', 'menu'), 'online', 'available'),
    SEPARATOR,
    entry(tr('Away', 'menu'), 'away'),
    entry(tr('Do not disturb', 'menu'), 'dnd'),
    SEPARATOR,
    entry(tr('Offline', 'menu'), 'offline'),
  ];
  return isImEnabled ? [SEPARATOR, { label: tr('Status', 'menu'), submenu }] : [];
}
