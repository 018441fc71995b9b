// Mail. `MailController` and its helpers in `controller/` join the screen (`Mail`) with its columns in `folders/` and
// `list/`. `reading/` shows a mail, `composer/` writes one, and `window/` is a mail in a window of its own. `commands/`
// is what can be done with mails, `search/` the hints and filters of the search box. `print/`, `move/`, `secure/`
// (signed and encrypted mail) and `assistant/` join by `features.ts`.
//
// `data/` has a way of its own, for lists of any length and many quick changes: other modules have a `Store` with a
// `ServerProxy`, as in `notes/`.
//
// The start shows the user's own folders and the list first. What reads mails, drags them and names folders in their
// rows follows when the list is painted (`MailController`). Two mail lists, the compact one and the one in columns
// (`list/grid/`), stand behind `MailListPanel`; `mailLayout.ts` chooses by the place of the reading pane, so only those
// who have columns fetch their code.

import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { MailFolderController } from './folders/MailFolderController.ts';
import { loadMailLayout, type MailLayout } from './list/mailLayout.ts';
import { Mail } from './Mail.ts';
import { MailController } from './MailController.ts';

let layout: MailLayout | undefined;

export const module: ModuleDefinition = {
  prepare: async () => {
    layout = await loadMailLayout();
  },
  controller: () => new MailController(),
  controllers: { 'mail.MailFolderController': () => new MailFolderController() },
  view: () => new Mail(undefined, layout),
};
