/*
 * Defines the module by two factories, each of which makes a new object per call.
 */
import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { Ostrel } from './Ostrel.ts';
import { OstrelController } from './OstrelController.ts';

export const module: ModuleDefinition = {
  controller: () => new OstrelController(),
  view: () => new Ostrel(),
};
