/** Standard actions of the platform, which a menu item names in place of an action of its own. */
export const EDIT_ROLES = ['undo', 'redo', 'cut', 'copy', 'paste', 'selectAll'] as const;
export type EditRole = (typeof EDIT_ROLES)[number];
export type WindowRole = 'close' | 'minimize' | 'zoom' | 'toggleFullScreen';
export type ApplicationRole = 'hide' | 'hideOthers' | 'unhide' | 'front';
export type Role = EditRole | WindowRole | ApplicationRole;

export const isEditRole = (role: Role | undefined): role is EditRole => EDIT_ROLES.some((one) => one === role);

/** A menu item as it is drawn; one without a label is a separator. */
export interface ShownItem {
  label?: string;
  /** Modifiers in the order Ctrl, Alt, Shift, Cmd, then the key: "Ctrl+Shift+R". */
  accelerator?: string;
  role?: Role;
  enabled?: boolean;
  visible?: boolean;
  checked?: boolean;
  submenu?: readonly ShownItem[];
}

/** `W` is the window in which the item was chosen; the tray and the dock have none. */
export interface MenuItem<W = unknown> extends ShownItem {
  submenu?: readonly MenuItem<W>[];
  click?(window: W): void;
}

export const SEPARATOR = {};

/** The visible items of a menu and of all its submenus. */
export function allItems<T extends { visible?: boolean; submenu?: readonly T[] }>(menu: readonly T[]): T[] {
  return menu.filter(({ visible }) => visible !== false).flatMap((item) => [item, ...allItems(item.submenu ?? [])]);
}
