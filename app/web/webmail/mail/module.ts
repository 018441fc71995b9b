import { Controller } from '../../ui/Controller.ts';
import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { BareMail } from './bare/BareMail.ts';

export const module: ModuleDefinition = {
  controller: () => new Controller(),
  view: () => new BareMail(),
};
