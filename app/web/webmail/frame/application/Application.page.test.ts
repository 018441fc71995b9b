/*
 * Runs the real Application, Locator and Controllers against a fake address, fake services and a
 * small view, to check where a navigation ends. `start` builds everything anew from a hash, and
 * `arrive` then delivers the code of a module, so each test decides when loading ends. Most checks
 * compare three things that can differ while code is on its way: the active module, the pressed
 * button and the address. `edited` records the deeper places that reached a module.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Component } from '../../../ui/Component.ts';
import { Container } from '../../../ui/Container.ts';
import { Source } from '../../../ui/Source.ts';
import { CallFailure } from '../../api/calls/CallFailure.ts';
import { type Address, Locator } from '../navigation/Locator.ts';
import { Application } from './Application.ts';
import { Controllers } from './Controllers.ts';
import type { MainView, ModuleDefinition, ModuleEntry } from './ModuleDefinition.ts';

class View extends Container implements MainView {
  readonly modules = this.add(new Container({ layout: 'cards' }));
  pressed = '';
  shown: unknown[] = [];
  pressButton(id: string): void {
    this.pressed = id;
  }
  setCount(): void {}
  showModule(...shown: unknown[]): void {
    this.shown.push(shown);
  }
}

class Module extends Source {
  readonly #name: string;

  onLaunch(): void {
    // The module "calendar" listens to "/calendar/edit", so the address "#calendar/edit/e1"
    // records "calendar e1".
    locator.addListener(`/${this.#name}/edit`, ([id]) => {
      edited.push(`${this.#name} ${id}`);
    });
  }
  constructor(name: string) {
    super();
    this.#name = name;
  }
}

let edited: string[];
let address: Address;
let locator: Locator;
let view: View;
let chat: boolean;
/**
 * Filled by `entry`, by module id, so that a test can settle the load of one module by itself.
 */
let code: Record<string, ReturnType<typeof awaited>>;
const showError = vi.fn();
const showServerError = vi.fn();
const loadMask = { show: vi.fn(), hide: vi.fn() };
const changeLocation = vi.fn();
const logout = vi.fn();
const assistant = {
  isOstrelActiveForUser: () => false,
  load: async () => undefined,
  clearAuthOnLogout: vi.fn(),
};

const definition = (id: string): ModuleDefinition => ({
  controller: () => new Module(id),
  view: () => new Component(),
});

/** A module's code on its way. */
function awaited() {
  let resolve: (code: { module: ModuleDefinition }) => void = () => undefined;
  let reject: (error: Error) => void = () => undefined;
  // The executor runs at once, so both placeholders are replaced before the object is returned.
  const promise = new Promise<{ module: ModuleDefinition }>((...settle) => {
    [resolve, reject] = settle;
  });
  return { promise, resolve, reject };
}

function entry(id: string): ModuleEntry {
  code[id] = awaited();
  // Repeated loads share one promise, which a test may settle before or after it is asked for.
  return { id, load: () => code[id].promise };
}
const arrive = async (id: string) => {
  code[id].resolve({ module: definition(id) });
  // Resolving the code isn't enough: the application must also have asked for this module, or this
  // wait runs out.
  await vi.waitFor(() => expect(application.modules.isReady(id)).toBe(true));
  // Gives code that awaits the load another turn before the test looks at the result.
  await Promise.resolve();
};

let application: Application;
function start(hash: string): void {
  // Writing the hash notifies nobody, since `onChange` does nothing; a test that changes it by
  // hand calls `locator.refresh()`.
  address = { hash, replace: (next) => (address.hash = next), reload: vi.fn(), onChange: () => undefined };
  locator = new Locator(address, {
    isIMEnabled: () => chat,
    pathChanged: () => undefined,
    dispatch: () => undefined,
    killRunningRequest: (done) => done(),
  });
  locator.setParts(['module', 'action', 'param']);
  // The address then shows the module alone, while the locator still knows the action and the
  // parameter.
  locator.setLastVisiblePart('module');
  // The folders never arrive, so the loading of remaining modules, which waits for them, doesn't
  // start. Only a navigation asks for code here.
  const pending = () => new Promise(() => undefined);
  const services = {
    modules: ['mail', 'messages', 'calendar', 'ostrel'].map(entry),
    controllers: new Controllers(),
    folders: { load: pending, loadOwn: pending, isFolderWriteableById: () => true },
    locator,
    hooks: { changeLocation, onLogout: ({ defaultFn }: { defaultFn(): void }) => defaultFn() },
    session: { logout },
    feed: { run: vi.fn() },
    loadMask,
    msg: () => ({ showError, showServerError }),
    assistant,
    isIMEnabled: () => chat,
  };
  application = new Application(services as unknown as ConstructorParameters<typeof Application>[0]);
  // `init` picks the first module and keeps the deeper place; `launch` goes there once the view
  // exists.
  application.init();
  view = new View().mount(document.body);
  application.launch(view);
}

const shown = () => [view.modules.active?.itemId, view.pressed, address.hash];

beforeEach(() => {
  edited = [];
  code = {};
  chat = true;
  // Clears the recorded calls; implementations given to a mock are set by the tests that need
  // them.
  vi.clearAllMocks();
});
afterEach(() => {
  application.destroy();
  view.destroy();
});

// Unknown "tasks", "ostrel" at the start, and "messages" without chat all fall back to mail and
// lose their deeper place. Only the calendar keeps its own, which the last column shows.
test.each([
  ['', true, 'mail', []],
  ['#tasks/edit/1', true, 'mail', []],
  ['#ostrel', true, 'mail', []],
  ['#messages/edit/ann', false, 'mail', []],
  ['#calendar/edit/e1', true, 'calendar', ['calendar e1']],
])('the address "%s" (chat: %s) starts with %s', async (hash, hasChat, module, places) => {
  // Must come before `start`, because the first module is chosen there.
  chat = hasChat;
  start(hash);
  await arrive(module);
  expect(shown()).toEqual([module, module, `#${module}`]);
  expect(edited).toEqual(places);
});

test('the module before stays until the code of another one has come, and later clicks count', async () => {
  start('');
  await arrive('mail');
  expect(locator.go({ module: 'calendar', action: 'edit', param: 'e1' })).toBe(true);
  // The button and the address follow at once, while the old module stays active.
  expect(shown()).toEqual(['mail', 'calendar', '#calendar']);
  locator.go({ module: 'mail' });
  await arrive('calendar');
  // The calendar's code is ready now, but the user is back in mail, so "e1" is not delivered.
  expect([shown(), edited]).toEqual([['mail', 'mail', '#mail'], []]);
  locator.go({ module: 'calendar', action: 'edit', param: 'e2' });
  // With the code at hand the switch happens within `go`, and only "e2" is recorded.
  expect([shown(), edited]).toEqual([['calendar', 'calendar', '#calendar'], ['calendar e2']]);
});

test('without its code a module leads back to the one before, with a word to the user', async () => {
  start('');
  await arrive('mail');
  locator.go({ module: 'calendar' });
  code.calendar.reject(new Error('offline'));
  await vi.waitFor(() => expect(showError).toHaveBeenCalledTimes(1));
  expect(shown()).toEqual(['mail', 'mail', '#mail']);
});

test('an unknown module, and one that the user lacks, lead to what there is', async () => {
  start('#calendar');
  await arrive('calendar');
  locator.go({ module: 'nothing' });
  // An unknown module leads back to the active one, the calendar.
  expect(shown()).toEqual(['calendar', 'calendar', '#calendar']);
  locator.go({ module: 'ostrel' });
  // A missing "ostrel" leads to mail instead, whose code hasn't been loaded until now.
  await arrive('mail');
  expect(shown()).toEqual(['mail', 'mail', '#mail']);
});

test.each([
  ['https://x.org/a', 1],
  ['javascript:alert(1)', 0],
])('%s is left to the host, and the client stays where it was', async (url, times) => {
  start('');
  await arrive('mail');
  locator.go({ module: 'external', action: 'url', param: url });
  // The place before is restored ahead of the check of the scheme, so the address is "#mail" in
  // both cases.
  expect([changeLocation.mock.calls.length, address.hash]).toEqual([times, '#mail']);
});

test('a command that only looks like a place keeps the question before leaving', async () => {
  start('#calendar');
  await arrive('calendar');
  // This guard lets the user go to "external" only. It has to survive that command, since the
  // client stays open.
  locator.addListener('calendar/edit', () => (to: { module?: string }) => to.module === 'external');
  locator.go({ module: 'calendar', action: 'edit', param: 'e1' });
  locator.go({ module: 'external', action: 'url', param: 'https://x.org' });
  // The first value shows that the host was called; the second, that the guard still refuses mail.
  expect([changeLocation.mock.calls.length, locator.go({ module: 'mail' })]).toEqual([1, false]);
});

test.each(['#external/logout', '#external/url/https$3A$2F$2Fx.org'])('the address %s leads nowhere', async (hash) => {
  start('#calendar');
  await arrive('calendar');
  address.hash = hash;
  locator.refresh();
  // From the address, "external" counts as an unknown module, so the calendar stays and neither
  // command runs.
  expect([shown(), logout.mock.calls, changeLocation.mock.calls]).toEqual([
    ['calendar', 'calendar', '#calendar'],
    [],
    [],
  ]);
});

/**
 * A function, so that each attempt gets a rejection of its own, made only when asked for.
 */
const failingLogout = () => Promise.reject(new CallFailure('Session.logout', { code: -1 }, false, {}, undefined, {}));

test('a logout that fails leads back, and its mask ends', async () => {
  logout.mockImplementation(failingLogout);
  start('#calendar/edit/e1');
  await arrive('calendar');
  // Forgets earlier calls, so that the count below belongs to the logout alone.
  loadMask.hide.mockClear();
  locator.go({ module: 'external', action: 'logout' });
  await vi.waitFor(() => expect(showServerError.mock.calls).toEqual([['Failed to logout user']]));
  expect(loadMask.hide).toHaveBeenCalledOnce();
  // The user is back at the full place, although the address shows only its module.
  expect([address.hash, locator.hash]).toEqual(['#calendar', '#calendar/edit/e1']);
});

test('a logout whose answer was lost is found out by asking again', async () => {
  const again = new Promise((resolve) => {
    // The first attempt fails and the second succeeds. Its answer also resolves `again`, which
    // tells the test that the second attempt was made.
    logout.mockImplementationOnce(failingLogout).mockImplementationOnce(async () => ({ result: resolve(true) }));
  });
  start('#calendar');
  await arrive('calendar');
  loadMask.hide.mockClear();
  locator.go({ module: 'external', action: 'logout' });
  await again;
  // A logout that succeeded in the end shows no error and leaves the mask up.
  expect([showServerError.mock.calls, loadMask.hide.mock.calls]).toEqual([[], []]);
});
