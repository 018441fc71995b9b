/*
 * Describes each module by an id, a function that loads its code and, except for the settings, a
 * button. The dynamic imports keep the modules' code out of the first load. Labels are functions,
 * so tr runs when a label is asked for and not while this list is being built.
 */
import type { ModuleEntry } from './frame/application/ModuleDefinition.ts';
import { tr } from './locale/translate.ts';
import { MailModel } from './mail/data/MailModel.ts';
import type { MailProxy } from './mail/data/MailProxy.ts';

/** The modules of the client, in the order of their buttons. The code of each is loaded when it is first shown. */
export const modules: readonly ModuleEntry[] = [
  {
    id: 'mail',
    button: {
      // Text and tooltip are looked up in different translation contexts, 'navigationBar' and
      // 'common', so a language can word them differently.
      text: () => tr('Email', 'navigationBar'),
      tooltip: () => tr('Mail', 'common'),
      icon: 'mail',
      hasCounter: true,
    },
    load: () => import('./mail/module.ts'),
    // Needs no loaded mail module, since MailModel is imported statically above. The proxy is
    // looked up at the time of the call.
    requestAhead: () => (MailModel.proxy as MailProxy).requestAhead(), // all records know only the base class of theirs
  },
  {
    id: 'messages',
    button: {
      text: () => tr('Chat', 'navigationBar'),
      tooltip: () => tr('Chat', 'common'),
      icon: 'messages',
      hasCounter: true,
    },
    load: () => import('./messages/module.ts'),
  },
  {
    id: 'calendar',
    button: {
      text: () => tr('Calendar', 'navigationBar'),
      tooltip: () => tr('Calendar', 'common'),
      icon: 'calendar',
      hasCounter: true,
    },
    load: () => import('./calendar/module.ts'),
  },
  {
    id: 'contacts',
    button: { text: () => tr('Contacts', 'navigationBar'), tooltip: () => tr('Contacts', 'common'), icon: 'contacts' },
    load: () => import('./contacts/module.ts'),
  },
  {
    id: 'tasks',
    button: { text: () => tr('Tasks', 'navigationBar'), tooltip: () => tr('Tasks', 'common'), icon: 'tasks' },
    load: () => import('./tasks/module.ts'),
  },
  {
    id: 'notes',
    button: { text: () => tr('Notes', 'navigationBar'), tooltip: () => tr('Notes', 'common'), icon: 'notes' },
    load: () => import('./notes/module.ts'),
  },
  {
    id: 'ostrel',
    button: { text: () => tr('Ostrel', 'navigationBar'), tooltip: () => tr('Ostrel', 'common'), icon: 'ostrel' },
    // The folder is named differently from the id, so a search for the id doesn't lead to the
    // code.
    load: () => import('./assistant/module.ts'),
  },
  { id: 'settings', load: () => import('./settings/module.ts') },
];
