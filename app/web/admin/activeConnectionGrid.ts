/*
 * Builds the tab page with the open connections and the web sessions, one grid for each. The grids
 * don't load by themselves: they are handed to a shared refresh toolbar, which `t_applyParams`
 * starts and `t_onDeactivate` stops. Column titles and both captions are translated once, when
 * `t_init` runs.
 */
import type { GridColumnConfig } from '../weblib/int/lib/wrapper/grid/Grid.ts';
import type { AdminGlobals } from './administration.ts';

declare const dedov: AdminGlobals;
const { lib, wam } = dedov;
const { t_tr } = lib;

const CONTEXT = 'activeConnectionList';

/**
 * The names after the renderer are collected into a list of further sort columns: 'isSecure' with
 * 'proto' gets `['proto']`, and 'time' gets an empty list. A column that has such names but no
 * renderer must pass `undefined` to keep the place.
 */
function column(
  t_columnId: string,
  t_caption: string,
  t_width: number,
  t_renderer?: GridColumnConfig['t_renderer'],
  ...t_additionalSortColumns: string[]
): GridColumnConfig {
  return { t_columnId, t_caption, t_width, t_renderer, t_additionalSortColumns };
}

/**
 * Automatic loading is off because the first load comes from the toolbar, in `t_initAutorefresh`.
 * Both answers hold their rows under `list`.
 */
const remoteData = (method: string) => ({ t_isAutoLoaded: false, t_root: 'list', t_jsonRpc: { method } });

wam.t_dialogs.activeConnectionGrid = {
  t_init(objectName) {
    const connectionsTitle = t_tr('Active Connections', CONTEXT);
    const webSessionsTitle = t_tr('Active Web Sessions', CONTEXT);
    const toolbar = new wam.t_widgets.T_RefreshToolbar('t_refreshToolbarActiveConnections');
    const connections = new lib.T_Grid('activeConnections', {
      t_caption: connectionsTitle,
      t_pageSize: 50,
      t_selectionMode: 't_none',
      t_remoteData: remoteData('Server.getConnections'),
      t_columns: {
        t_items: [
          column('proto', t_tr('Protocol', CONTEXT), 120, wam.t_rendererACProtocol),
          column('extension', t_tr('Extension', CONTEXT), 120, wam.t_rendererACExtension),
          column('isSecure', t_tr('Secure', CONTEXT), 80, wam.t_rendererSecure, 'proto'),
          column('time', t_tr('Time', CONTEXT), 150),
          column('from', t_tr('From', CONTEXT, { t_comment: 'the address from which a connection comes' }), 100),
          column('user', t_tr('User', CONTEXT), 100, undefined, 'description'),
          column('description', t_tr('Info', CONTEXT), 100, undefined, 'user'),
        ],
      },
    });
    const webSessions = new lib.T_Grid('activeWebSessions', {
      t_caption: webSessionsTitle,
      t_selectionMode: 't_none',
      t_remoteData: remoteData('Server.getWebSessions'),
      t_columns: {
        t_items: [
          column('userName', t_tr('User', CONTEXT), 220, wam.t_rendererAC),
          column('clientAddress', t_tr('Client Address', CONTEXT), 120, undefined, 'userName'),
          column('expirationTime', t_tr('Expires', CONTEXT, { t_comment: 'when the session ends' }), 150),
          column('componentType', t_tr('Component', CONTEXT), 100, wam.t_rendererComponent, 'userName'),
          column('isSecure', t_tr('Protocol', CONTEXT), 100, wam.t_rendererProtocol, 'userName'),
        ],
      },
    });
    // Has to happen before `t_applyParams`, which starts the refresh of these grids.
    toolbar.t_setRefreshWidget([webSessions, connections]);

    const screen = new lib.T_TabPage(`${objectName}_t_tabPageConnections`, {
      t_className: 'mainList',
      t_items: [
        { t_caption: connectionsTitle, t_content: connections },
        { t_caption: webSessionsTitle, t_content: webSessions },
      ],
      t_toolbars: { t_bottom: toolbar },
    });
    screen.t_addReferences({ t_gridWeb: webSessions, t_gridConnections: connections });

    // Each call goes back to the connections tab. The interval may be missing from the settings,
    // so `undefined` can reach the toolbar.
    screen.t_applyParams = () => {
      screen.t_setActiveTab(0);
      toolbar.t_initAutorefresh(wam.t_guiSettings.admin?.activeConnections);
    };
    // Without this the toolbar would go on asking the server while the screen is out of use.
    screen.t_onDeactivate = () => toolbar.t_stopTaskRunner();
    return screen;
  },
};
