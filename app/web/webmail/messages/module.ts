import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { Messages } from './Messages.ts';
import { MessagesController } from './MessagesController.ts';

export const module: ModuleDefinition = {
  controller: () => new MessagesController(),
  view: () => new Messages(),
};
