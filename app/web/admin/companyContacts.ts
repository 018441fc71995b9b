/*
 * Registers the company contacts list, which has a fixed id whatever name is asked for.
 */
import type { AdminGlobals } from './administration.ts';

declare const dedov: AdminGlobals;
const { wam } = dedov;

wam.t_dialogs.companyContacts = {
  t_init: () => new wam.t_widgets.T_CompanyContactsList('companyContacts'),
};
