/*
 * Registers the access policy grid to stand alone, without the dialog flag.
 */
import type { AdminGlobals } from './administration.ts';

declare const dedov: AdminGlobals;
const { wam } = dedov;

wam.t_dialogs.accessPolicyGrid = {
  t_init: (objectName) => new wam.t_widgets.T_AccessPolicy(objectName, {}),
};
