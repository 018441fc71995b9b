import { ModuleController } from '../frame/application/ModuleController.ts';
import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { BareMail } from './bare/BareMail.ts';

export const module: ModuleDefinition = {
  controller: () => new ModuleController(),
  view: () => new BareMail(),
};
