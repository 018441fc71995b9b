import { ModuleController } from '../frame/application/ModuleController.ts';
import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { BareMail } from './bare/BareMail.ts';
import { MailFolderController } from './folders/panel/MailFolderController.ts';

export const module: ModuleDefinition = {
  controller: () => new ModuleController(),
  controllers: { 'mail.MailFolderController': () => new MailFolderController() },
  view: () => new BareMail(),
};
