/*
 * Supplies the factories for the controller and view of the settings; each call makes a new
 * instance.
 */
import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { Settings } from './Settings.ts';
import { SettingsController } from './SettingsController.ts';

export const module: ModuleDefinition = {
  controller: () => new SettingsController(),
  view: () => new Settings(),
};
