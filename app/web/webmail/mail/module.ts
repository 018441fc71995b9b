import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { MailController } from './controller/MailController.ts';
import { MailFolderController } from './folders/MailFolderController.ts';
import { Mail } from './list/Mail.ts';

export const module: ModuleDefinition = {
  controller: () => new MailController(),
  controllers: { 'mail.MailFolderController': () => new MailFolderController() },
  view: () => new Mail(),
};
