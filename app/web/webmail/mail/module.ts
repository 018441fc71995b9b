import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { MailController } from './controller/MailController.ts';
import { MailFolderController } from './folders/MailFolderController.ts';
import { Mail } from './list/Mail.ts';
import { loadMailLayout, type MailLayout } from './list/mailLayout.ts';

let layout: MailLayout | undefined;

export const module: ModuleDefinition = {
  prepare: async () => {
    layout = await loadMailLayout();
  },
  controller: () => new MailController(),
  controllers: { 'mail.MailFolderController': () => new MailFolderController() },
  view: () => new Mail(undefined, layout),
};
