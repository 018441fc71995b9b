import type { Methods } from './call.ts';

/** Asked for at every start: no mail shows before the contacts have answered. */
export const contacts: Methods = {
  'Contacts.getFromCache': () => ({ list: [], totalItems: 0 }),
};
