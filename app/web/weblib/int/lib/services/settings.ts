import type { Source } from '../../../../ui/Source.ts';
import { lib } from '../namespace.ts';
import { _t_cloneObject, _t_removeEmptyObjects, t_cloneObject } from '../values/clone.ts';
import { t_isEmpty } from '../values/texts.ts';
import { isRecord, own, type Tree, walk } from '../values/tree.ts';
import type { AjaxResponse } from '../wrapper/ajax.ts';
import { type _T_BaseComponent, widgetOf } from '../wrapper/BaseComponent.ts';
import { _T_BaseWidget } from '../wrapper/BaseWidget.ts';

export interface StoredSettings {
  /** The page's copy of the user's settings. */
  t_guiSettings: Tree;
  /** The member under which the widgets keep theirs. */
  t_root: string;
  /** Sent with the next save. */
  t_custom?: Tree;
}

export interface SaveConfig {
  t_widget: _T_BaseComponent;
  /** Called when the save is over, whatever came of it, or was not needed. */
  t_callback?(): void;
  t_scope?: object;
}

/** Hands the user's settings to the library; from then on widgets start from theirs and save them. */
export function t_setSettings(settings: Tree, root = 'admin'): void {
  Object.assign(stored(), { t_guiSettings: _t_cloneObject(settings), t_root: root });
  lib.t_isStateful = true;
}

export function t_getSettings(settingsId: string): unknown {
  const { t_guiSettings, t_root } = stored();
  const widgets = t_guiSettings[t_root];
  return (isRecord(widgets) && own(widgets, settingsId)) || null;
}

/** The settings of a widget and of all stateful widgets in it, by their settings ids. */
export function t_getWidgetSettings(widget: _T_BaseComponent): Tree {
  return _t_getWidgetSettings(widget.t_extWidget);
}

export function _t_getWidgetSettings(component: Source, collected: Tree = {}): Tree {
  const widget = widgetOf(component);
  if (widget instanceof _T_BaseWidget && widget._t_isStateful) {
    const settings = widget.t_getSettings();
    if (settings !== null) collected[widget.t_getSettingsId()] = settings;
  }
  for (const part of component.parts) _t_getWidgetSettings(part, collected);
  return collected;
}

export function t_addCustomSettings(settings: Tree): void {
  stored().t_custom = t_cloneObject(stored().t_custom ?? {}, settings);
}

/** Takes a member such as `admin.userList` out of the custom settings that are still pending. */
export function t_removeCustomSettings(path: string): void {
  const names = path.split('.');
  const parent = walk(stored().t_custom, names.slice(0, -1));
  if (isRecord(parent)) delete parent[names[names.length - 1]];
}

/** Saves on the server. A failure shows nothing: the user hasn't asked for the save. */
export function t_saveSettings(config: SaveConfig): void {
  const { t_custom } = stored();
  const params = lib.t_isStateful ? _t_prepareSettings(config.t_widget) : null;
  if (!params) {
    config.t_callback?.call(config.t_scope ?? globalThis);
    return;
  }
  lib.t_ajax.t_request({
    t_jsonRpc: { method: 'Session.setSettings', params },
    t_onError: _t_saveSettingsOnError,
    t_callback: _t_saveSettingsCallback,
    t_callbackParams: { ...config, t_custom },
  });
}

/** Keeps the settings in the page only, for widgets that are made later. Custom settings stay pending. */
export function t_saveLocalSettings(widget: _T_BaseComponent): void {
  if (lib.t_isStateful) keepLocally(t_getWidgetSettings(widget));
}

/** An application replaces this to be notified of each completed save. */
export function t_saveSettingsCallback(_widget: _T_BaseComponent): void {}

/** The parameters of a save, which take the pending custom settings along; null when there is nothing to save. */
export function _t_prepareSettings(widget: _T_BaseComponent): { settings: Tree } | null {
  const widgets = t_getWidgetSettings(widget);
  const custom = _t_removeEmptyObjects(_t_cloneObject(stored().t_custom));
  if (t_isEmpty(widgets) && t_isEmpty(custom)) return null;
  keepLocally(widgets);
  delete stored().t_custom;
  return { settings: t_cloneObject({ [stored().t_root]: widgets }, custom) };
}

export function _t_saveSettingsCallback(
  _response: AjaxResponse,
  success: boolean,
  { t_callback, t_custom, t_scope, t_widget }: SaveConfig & { t_custom?: Tree },
): void {
  // pending again, beneath those that were added meanwhile
  if (!success && t_custom) stored().t_custom = t_cloneObject(t_custom, stored().t_custom);
  t_callback?.call(t_scope ?? globalThis);
  lib.t_saveSettingsCallback.call(t_widget, t_widget);
}

export function _t_saveSettingsOnError(): boolean {
  return true;
}

function stored(): StoredSettings {
  lib._t_settings ??= { t_guiSettings: {}, t_root: 'admin' };
  return lib._t_settings;
}

function keepLocally(widgets: Tree): void {
  const { t_guiSettings, t_root } = stored();
  const before = t_guiSettings[t_root];
  t_guiSettings[t_root] = { ...(isRecord(before) && before), ..._t_cloneObject(widgets) };
}
