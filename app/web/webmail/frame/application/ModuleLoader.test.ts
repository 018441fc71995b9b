/*
 * Runs `ModuleLoader` against two small modules, with a host reduced to stubs. Parts, views and
 * host write what happens to them into one shared log, so the tests compare the order of calls as
 * a list of texts. Any text put into `faults` makes the step of that name throw, which is how a
 * failure is placed at an exact point. Log, faults and loader are made anew before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Component } from '../../../ui/Component.ts';
import type { Container } from '../../../ui/Container.ts';
import { Source } from '../../../ui/Source.ts';
import { Controllers } from './Controllers.ts';
import type { ApplicationServices, ModuleDefinition, ModulePart } from './ModuleDefinition.ts';
import { ModuleLoader } from './ModuleLoader.ts';

let steps: string[];
let faults: Set<string>;

/**
 * Logs before it throws, so a step that fails still shows in `steps`.
 */
const step = (text: string) => {
  steps.push(text);
  if (faults.has(text)) throw new Error(text);
};

class Part extends Source implements ModulePart {
  declare viewport: Component;

  readonly #name: string;
  constructor(name: string) {
    super();
    this.#name = name;
  }
  /**
   * Arrow fields are set before the constructor's body runs; that works because `#name` is read
   * only when they are called.
   */
  init = () => step(`${this.#name} init`);
  onLaunch = () => step(`${this.#name} launch`);
  activate = () => step(`${this.#name} activate`);
  deactivate = () => step(`${this.#name} deactivate`);
}

// as much of a component as the loader uses
const view = () => ({ itemId: '', destroy: () => steps.push('view gone') }) as unknown as Component;

const calendar: ModuleDefinition = {
  controller: () => new Part('calendar'),
  controllers: { 'calendar.Toolbar': () => new Part('toolbar') },
  view,
};
const mail: ModuleDefinition = { controller: () => new Part('mail'), view };

let controllers: Controllers;
let loader: ModuleLoader;

beforeEach(async () => {
  steps = [];
  faults = new Set();
  controllers = new Controllers((name) => steps.push(`obtained ${name}`));
  loader = new ModuleLoader(
    [
      { id: 'mail', load: async () => ({ module: mail }) },
      { id: 'calendar', load: async () => ({ module: calendar }) },
    ],
    {
      application: {} as ApplicationServices,
      controllers,
      // Reads `itemId` at the moment of adding: "calendar view" appears only if the loader has set
      // the id by then.
      area: () => ({ add: ({ itemId }: Component) => steps.push(`${itemId} view`) }) as unknown as Container,
      activateModule: (id) => step(`show ${id}`),
    },
  );
  // `setActiveModule` ignores a module whose definition isn't loaded, so both are fetched first.
  await Promise.all([loader.load('mail'), loader.load('calendar')]);
});

test('a module is made once, its parts in their order, and switched from then on', () => {
  loader.setActiveModule('mail');
  steps = [];
  loader.setActiveModule('calendar');
  expect(steps).toEqual([
    'mail deactivate',
    'obtained CalendarController',
    'calendar init',
    'obtained calendar.Toolbar',
    'toolbar init',
    'calendar view',
    'calendar launch',
    'toolbar launch',
    'calendar activate',
    'show calendar',
  ]);
  // Of the four calls, the first switches, the second returns early as mail is active, the third
  // activates again without a `deactivate`, and the unknown id does nothing.
  steps = [];
  loader.setActiveModule('mail');
  loader.setActiveModule('mail');
  loader.setActiveModule('mail', true);
  loader.setActiveModule('nothing');
  expect(steps).toEqual(['calendar deactivate', 'mail activate', 'show mail', 'mail activate', 'show mail']);
});

// The first fault comes before the view is made, the second after it was added.
test.each(['toolbar init', 'calendar launch'])('nothing stays of a module that fails at "%s"', (fault) => {
  loader.setActiveModule('mail');
  const before = loader.controllerOf('mail');
  faults.add(fault);
  expect(() => loader.setActiveModule('calendar')).toThrow(fault);
  expect([loader.activeModule, before?.isActive, loader.controllerOf('calendar')]).toEqual(['mail', true, undefined]);
  expect(steps.slice(-2)).toEqual(['mail activate', 'show mail']);

  faults.clear();
  loader.setActiveModule('calendar');
  expect([loader.activeModule, before?.isActive]).toEqual(['calendar', false]);
});

test('code that could not be fetched is fetched again at the next call', async () => {
  const load = vi.fn(async () => ({ module: mail }));
  load.mockRejectedValueOnce(new Error('offline'));
  const other = new ModuleLoader([{ id: 'notes', load }], {} as never);
  await expect(other.load('notes')).rejects.toThrow('offline');
  expect(other.isReady('notes')).toBe(false);
  // Both calls share one pending promise: one failed fetch plus one good one makes 2.
  await Promise.all([other.load('notes'), other.load('notes')]);
  expect([other.isReady('notes'), load.mock.calls.length]).toEqual([true, 2]);
});
