// Contacts. The module has no `Store`: `ContactListStore` sorts and searches the data of the contact cache in memory
// (`common/people/`). Its forms take and give a contact in the server's form, and write only what the user changed.
// Groups hold copies of their members' names and addresses, which the cache updates after each write.
//
// The card of an address (`card/`) runs without the module; other modules open it, and other features add to it,
// through `public.ts`.

import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { Contacts } from './Contacts.ts';
import { ContactsController } from './ContactsController.ts';
import { ContactListStore } from './data/ContactListStore.ts';

let shared: ContactListStore | undefined;
// the file is fetched ahead of need, and the store must not start with that
const store = () => (shared ??= new ContactListStore());

let controller: ContactsController;

export const module: ModuleDefinition = {
  controller: () => (controller = new ContactsController(store())),
  view: () => new Contacts(store(), controller.commands),
};
