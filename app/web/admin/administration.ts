// What the definitions find in their page. Each is a file of its own and imports no code, so these are types only.
import type { Lib } from '../weblib/int/lib/namespace.ts';
import type { Definition } from '../weblib/int/lib/services/uiCacheManager.ts';
import type { _T_BaseWidget } from '../weblib/int/lib/wrapper/BaseWidget.ts';
import type { DialogConfig } from '../weblib/int/lib/wrapper/Dialog.ts';
import type { T_Grid } from '../weblib/int/lib/wrapper/grid/Grid.ts';
import type { T_Toolbar } from '../weblib/int/lib/wrapper/Toolbar.ts';

export interface AccessPolicy extends _T_BaseWidget {
  /** The next `t_applyParams` loads the policies again. */
  t_forceLoad: boolean;
  t_applyParams(): void;
  t_saveData(): void;
  t_completeEditorEdit(): void;
}

export interface RefreshToolbar extends T_Toolbar {
  t_setRefreshWidget(grids: readonly T_Grid[]): void;
  /** Refreshes now, and then at the stored interval. */
  t_initAutorefresh(setting: unknown): void;
  t_stopTaskRunner(): void;
}

type Renderer = `t_renderer${'ACProtocol' | 'ACExtension' | 'Secure' | 'AC' | 'Component' | 'Protocol'}`;

/** `dedov.wam`, the web administration's namespace. */
export interface Administration extends Record<Renderer, (value: unknown) => string> {
  t_dialogs: Record<string, Definition | undefined>;
  t_widgets: {
    T_AccessPolicy: new (id: string, config: { t_isDialog?: boolean }) => AccessPolicy;
    T_RefreshToolbar: new (id: string) => RefreshToolbar;
    T_CompanyContactsList: new (id: string) => _T_BaseWidget;
  };
  t_getDialogButtons(): DialogConfig['t_buttons'];
  t_accessPolicyDataStore: { t_reset(): void };
  t_ipAddressGroupDataStore: { t_reset(): void };
  t_guiSettings: { admin?: Record<string, unknown> };
}

export interface AdminGlobals {
  lib: Lib;
  wam: Administration;
}
