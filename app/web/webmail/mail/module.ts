import { Component } from '../../ui/Component.ts';
import { Controller } from '../../ui/Controller.ts';
import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';

export const module: ModuleDefinition = {
  controller: () => new Controller(),
  view: () => new Component({ cls: 'module' }),
};
