import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { Contacts } from './Contacts.ts';
import { ContactsController } from './ContactsController.ts';
import { ContactListStore } from './data/ContactListStore.ts';

let shared: ContactListStore | undefined;
// the file is fetched ahead of need, and the store must not start with that
const store = () => (shared ??= new ContactListStore());

export const module: ModuleDefinition = {
  controller: () => new ContactsController(store()),
  view: () => new Contacts(store()),
};
