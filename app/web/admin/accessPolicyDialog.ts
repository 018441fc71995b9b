/*
 * Wraps the access policy grid in a dialog and registers it under `wam.t_dialogs`. The dialog has
 * little logic of its own: applying parameters makes the grid load again, saving goes straight to
 * the grid, and the reset on close empties the two data stores.
 */
import type { AdminGlobals } from './administration.ts';

declare const dedov: AdminGlobals;
const { lib, wam } = dedov;
const { t_tr } = lib;

wam.t_dialogs.accessPolicyDialog = {
  t_init(objectName) {
    const grid = new wam.t_widgets.T_AccessPolicy(`${objectName}_t_grid`, { t_isDialog: true });
    const dialog = new lib.T_Dialog(objectName, {
      t_width: 800,
      t_height: 550,
      t_content: grid,
      t_title: t_tr('Access Policy', 'accessPolicy'),
      t_buttons: wam.t_getDialogButtons(),
    });
    dialog.t_addReferences({ t_grid: grid });
    grid.t_addReferences({ t_dialog: dialog });

    dialog.t_applyParams = ({ t_parentDialog }: { t_parentDialog: object }) => {
      dialog.t_addReferences({ t_parentDialog });
      // Must come before `t_applyParams`, which reads it.
      grid.t_forceLoad = true;
      grid.t_applyParams();
    };
    dialog.t_saveData = () => grid.t_saveData();
    dialog.t_resetOnClose = () => {
      wam.t_accessPolicyDataStore.t_reset();
      wam.t_ipAddressGroupDataStore.t_reset();
      grid.t_completeEditorEdit();
    };
    return dialog;
  },
};
