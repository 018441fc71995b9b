/*
 * Keeps the page's widgets in `lib.t_widgets` under their ids, and opens windows with a fallback
 * for Safari. The functions share no state but `lib`, and the fallback depends on the browser
 * flags having been set there first.
 */
import { lib, reportInternal } from '../namespace.ts';
import { t_htmlEncode } from './helpers.ts';

export interface RegisteredWidget {
  t_id: string;
  t_extWidget?: { destroy?(): void };
}

export function t_registerWidget(widget: RegisteredWidget, id = widget.t_id): void {
  const isTaken = id in lib.t_widgets;
  lib.t_widgets[id] = widget;
  // The newcomer is already stored at this point, so a duplicate id is reported but still replaces
  // the earlier widget.
  if (isTaken) reportInternal(`Widget ID "${id}" already exists.\nID has to be unique across the application.`);
}

/** Also destroys the widget's component. */
export function t_unregisterWidget(id: string): void {
  const widget = lib.t_widgets[id];
  if (!widget) return;
  // Runs while the widget is still registered, so it can be looked up by its id during the
  // destruction.
  if (widget.t_extWidget?.destroy) widget.t_extWidget.destroy();
  else delete widget.t_extWidget;
  delete lib.t_widgets[id];
}

export function t_getWidgetById(id: string): RegisteredWidget | undefined {
  return lib.t_widgets[id];
}

/** Opens a window; null when the browser refuses. Safari refuses in silence, so there the user is offered a link. */
export function t_openWindow(address = '', name?: string, features = ''): Window | null {
  const opened = window.open(address, name, features);
  if (opened || !lib.t_isSafari) return opened;
  const { t_tr } = lib;
  const text = t_tr(
    'Your browser prevented this site from opening a popup window. You can click the link to show the blocked window:',
    'wlibAlerts',
  );
  // The link keeps the whole address, but its text stops before the query: "/a?x=1" is shown as
  // "/a".
  const link = `<a href="${t_htmlEncode(address)}" target="_blank">${t_htmlEncode(address.split('?')[0])}</a>`;
  lib.t_alert({
    t_icon: 'warning',
    t_title: t_tr('Warning', 'wlibAlerts'),
    t_msg: `${text}<br><p class="blockedWindow">${link}</p>`,
  });
  return opened;
}
