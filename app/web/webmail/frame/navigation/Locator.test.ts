/*
 * Exercises `Locator` with a fake address that keeps a history, and with mocked services.
 * `mainWindow` and `messageWindow` build the two set-ups, which differ in their parts and in how
 * much of the location the address shows. Each puts a new `FakeAddress` into the shared `address`.
 * Calls such as `go` take effect at once, but a change of the address is announced through a
 * timer, so tests must run the fake timers before they check its effects.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import {
  type Address,
  type Guard,
  type LocationParts,
  Locator,
  type LocatorServices,
  type Notification,
} from './Locator.ts';

/** An address with a history, which tells of changes a turn later, as browsers do. */
class FakeAddress implements Address {
  readonly entries: string[];
  at = 0;
  readonly reload = vi.fn();
  #run: (() => void) | undefined;

  constructor(hash: string) {
    this.entries = [hash];
  }
  get hash(): string {
    return this.entries[this.at] ?? '';
  }
  set hash(hash: string) {
    // Setting the same hash makes no entry and no notice, as in a browser.
    if (hash === this.hash) return;
    // Entries ahead of the present one are dropped: at 0 in #mail, #tasks, setting #notes leaves
    // #mail, #notes, and the move then goes to 1.
    this.entries.splice(this.at + 1, Number.POSITIVE_INFINITY, hash);
    this.move(1);
  }
  replace(hash: string): void {
    // Overwrites the present entry without a notice, so the history doesn't grow.
    this.entries[this.at] = hash;
  }
  move(steps: number): void {
    // The position changes at once and only the notice waits, so the hash is already new when the
    // listener runs.
    this.at += steps;
    setTimeout(() => this.#run?.());
  }
  onChange(run: () => void): void {
    this.#run = run;
  }
}

let address: FakeAddress;
/**
 * One set of mocks for all tests. `satisfies` checks them against the interface but keeps their
 * mock types, so that tests can change their answers.
 */
const services = {
  isIMEnabled: vi.fn(() => true),
  pathChanged: vi.fn(),
  dispatch: vi.fn(),
  collapseFields: vi.fn(),
  takesAddressChange: vi.fn(() => false),
  killRunningRequest: vi.fn((done: () => void) => done()),
} satisfies LocatorServices;

function mainWindow(hash: string, start: LocationParts = { module: 'mail' }): Locator {
  address = new FakeAddress(hash);
  const locator = new Locator(address, services);
  locator.setParts(['module', 'action', 'param']);
  // The address of a main window stops at the module in most cases; action and param are then
  // found only in `locator.hash`.
  locator.setLastVisiblePart('module');
  locator.run(start);
  // Lets notices from the start run out, so that they don't mix with those a test causes.
  vi.runAllTimers();
  return locator;
}

function messageWindow(hash: string): Locator {
  address = new FakeAddress(hash);
  const locator = new Locator(address, services);
  locator.setParts(['main', 'module', 'action', 'param']);
  // The timers are left to the test, which can thus add its listeners before the first navigation
  // is announced.
  locator.run();
  return locator;
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.clearAllMocks();
  // Clearing the mocks forgets their calls but not a return value set by a test, so the chat is
  // switched on again here.
  services.isIMEnabled.mockReturnValue(true);
});

describe('the address', () => {
  test('"Back" can be answered otherwise, as by closing a dialog; then the location stays, and so does the history', () => {
    const locator = mainWindow('');
    locator.go({ module: 'calendar' });
    const heard = vi.fn();
    locator.addListener('', heard);
    // Only the first "Back" is taken by the service; the second one goes through as usual.
    const takesAddressChange = vi.spyOn(services, 'takesAddressChange').mockReturnValueOnce(true);
    address.move(-1);
    vi.runAllTimers();
    // The locator has gone forward again, from 0 to 1, instead of writing a new entry.
    expect([address.entries, address.at, heard.mock.calls]).toEqual([['#mail', '#calendar'], 1, []]);
    address.move(-1);
    vi.runAllTimers();
    // Two calls for two uses of "Back": the locator's own return to #calendar wasn't put to the
    // service.
    expect([address.hash, heard.mock.calls.length, takesAddressChange.mock.calls.length]).toEqual(['#mail', 1, 2]);
  });

  // Each row holds the parts to go to, the address before, the location that listeners get, the
  // address shown and the whole hash. Special characters are written as $ and their hex code: in
  // "ev 1/2" the space becomes $20 and the slash $2F, giving ev$201$2F2. A missing module is taken
  // from the present place, as with contacts. Settings show more than the module, and mail drops a
  // param that comes without an action.
  test.each<[LocationParts, string, string[], string, string]>([
    [
      { module: 'calendar', action: 'edit', param: 'ev 1/2' },
      '#mail',
      ['calendar', 'edit', 'ev 1/2'],
      '#calendar',
      '#calendar/edit/ev$201$2F2',
    ],
    [{ action: 'view', param: 'm1' }, '#contacts', ['contacts', 'view', 'm1'], '#contacts', '#contacts/view/m1'],
    [
      { module: 'settings', action: 'mailOptions' },
      '#mail',
      ['settings', 'mailOptions'],
      '#settings/mailOptions',
      '#settings/mailOptions',
    ],
    [{ module: 'settings', param: 'x' }, '#mail', ['settings', 'x'], '#settings/x', '#settings/x'],
    [{ module: 'mail', param: 'm1' }, '#mail', ['mail'], '#mail', '#mail'],
  ])('%j from %s', (parts, before, target, shown, whole) => {
    const locator = mainWindow(before, { module: before.slice(1) });
    const heard = vi.fn();
    locator.addListener('', heard);
    expect(locator.go(parts)).toBe(true);
    expect(heard.mock.calls[0]?.[0]).toEqual(target);
    expect([address.hash, locator.hash]).toEqual([shown, whole]);
  });

  test('shows every part in a message window, which goes there by itself', () => {
    const locator = messageWindow('#window/mail/compose/body$3A$20Hello');
    const compose = vi.fn();
    locator.addListener('mail/compose', compose);
    vi.runAllTimers();
    const parts = { main: 'window', module: 'mail', action: 'compose', param: 'body: Hello' };
    // The listener gets what follows its path, the path itself, all parts as a record, and a last
    // argument that is set only for a forced navigation.
    expect(compose).toHaveBeenCalledWith(['body: Hello'], ['mail', 'compose'], parts, undefined);
    // Still one entry: arriving at the place adds nothing to the history.
    expect(address.entries).toEqual(['#window/mail/compose/body$3A$20Hello']);
  });

  test('leads to mail when there is no chat, and says so in the record', () => {
    services.isIMEnabled.mockReturnValue(false);
    const locator = mainWindow('#mail');
    const parts = { module: 'messages' };
    locator.go(parts);
    // The caller's own object is changed, so it can see where the navigation really led.
    expect([address.hash, parts.module]).toEqual(['#mail', 'mail']);
  });

  test('nothing happens before the start', () => {
    const locator = new Locator(new FakeAddress('#mail/view'), services);
    // Without `run`, `go` refuses, while the place can already be read from the address.
    expect([locator.go({ module: 'notes' }), locator.hash, locator.get('mail')]).toEqual([
      false,
      '#mail/view',
      ['view'],
    ]);
    expect(services.pathChanged).not.toHaveBeenCalled();
  });
});

describe('changes from outside', () => {
  test('are routed, and the history leads back past them', () => {
    const locator = mainWindow('#mail');
    const heard = vi.fn();
    locator.addListener('', heard);
    address.hash = '#tasks/edit/t1';
    vi.runAllTimers();
    expect(heard.mock.calls.map(([location]) => location)).toEqual([['tasks', 'edit', 't1']]);
    // The entry made from outside is shortened to the visible part in place, so one step back is
    // enough to reach #mail.
    expect(address.entries).toEqual(['#mail', '#tasks']);
    address.move(-1);
    vi.runAllTimers();
    expect(locator.hash).toBe('#mail');
    expect(heard).toHaveBeenCalledTimes(2);
  });

  test('that are refused are taken back, and the question is put once', () => {
    const locator = mainWindow('#mail');
    const guard = vi.fn(() => false);
    // A function that a listener returns becomes the guard of that place, asked before the user
    // leaves it.
    locator.addListener('calendar/edit', () => guard);
    locator.go({ module: 'calendar', action: 'edit', param: 'e1' });
    address.move(-1);
    vi.runAllTimers();
    // The address changes twice, back and then forward again, but the second change is the
    // locator's own and asks nobody.
    expect(guard).toHaveBeenCalledTimes(1);
    expect([address.hash, address.entries]).toEqual(['#calendar', ['#mail', '#calendar']]);
    expect(locator.hash).toBe('#calendar/edit/e1');
  });

  test('that name no place leave the user, and the question before leaving, where they are', () => {
    const locator = mainWindow('#mail');
    const guard = vi.fn(() => false);
    locator.addListener('tasks/edit', () => guard);
    locator.go({ module: 'tasks', action: 'edit', param: 't1' });
    address.hash = '#';
    vi.runAllTimers();
    // The guard wasn't asked, since an address without a place isn't an attempt to leave.
    expect([address.hash, locator.hash, guard.mock.calls.length]).toEqual(['#tasks', '#tasks/edit/t1', 0]);
    // The guard is still in force after the restored address, and now refuses.
    expect(locator.go({ module: 'mail' })).toBe(false);
  });

  test("that don't decode do no harm", () => {
    const locator = mainWindow('#mail');
    address.hash = '#notes/$ZZ';
    vi.runAllTimers();
    expect(locator.get()).toEqual(['notes']);
    // $ZZ is no hex code, so the text is kept as it stands instead of failing.
    expect(locator.get('notes')).toEqual(['$ZZ']);
  });
});

describe('guards', () => {
  test('are asked once for the place they were set at; a later one counts', () => {
    const locator = mainWindow('#mail');
    const first = vi.fn<Guard>();
    const second = vi.fn<Guard>(({ module }) => module !== 'notes');
    locator.addListener('tasks', () => first);
    // With or without the leading slash the path means the same place, so this guard takes over
    // from the first.
    locator.addListener('/tasks', () => second);
    locator.go({ module: 'tasks' });
    expect(locator.go({ module: 'notes' })).toBe(false);
    expect([address.hash, locator.hash]).toEqual(['#tasks', '#tasks']);
    expect(locator.go({ module: 'mail' })).toBe(true);
    expect(locator.go({ module: 'notes' })).toBe(true);
    // The second guard is asked on the way to notes, which it refuses, and on the way to mail. The
    // last step starts from mail, where it no longer counts.
    expect([first, second].map((guard) => guard.mock.calls.length)).toEqual([0, 2]);
  });
});

describe('listeners', () => {
  test('added during a navigation hear of it, and one that fails stops nobody', () => {
    const reported = vi.fn();
    vi.stubGlobal('reportError', reported);
    const locator = mainWindow('#mail');
    const ofModule = vi.fn();
    locator.addListener('', () => {
      // Added while the navigation is being announced, and for a more specific path, it must still
      // be reached although its adder throws.
      locator.addListener('/notes', ofModule);
      throw new Error('broken');
    });
    locator.forceGo({ module: 'notes', action: 'new' });
    expect(ofModule).toHaveBeenCalledWith(['new'], ['notes'], { module: 'notes', action: 'new' }, true);
    expect(reported).toHaveBeenCalledTimes(1);
    vi.unstubAllGlobals();
  });

  test('may navigate themselves; the host hears of each change', () => {
    const locator = mainWindow('#mail');
    locator.addListener('/external', () => void locator.go({ module: 'notes' }));
    locator.go({ module: 'external' });
    expect(address.hash).toBe('#notes');
    // The inner navigation ends first and is reported first. The outer one follows, and its new
    // location is already notes, since that is where the user ended up.
    expect(services.dispatch.mock.calls.map(([action]) => [action.oldLocationParts, action.newLocationParts])).toEqual([
      [['external'], ['notes']],
      [['mail'], ['notes']],
    ]);
  });
});

test('a place whose code comes late hears of its navigation, unless the user has gone on', () => {
  const locator = mainWindow('#mail');
  const waiting: (Notification | undefined)[] = [];
  // Keeps the notification of the navigation under way, as code that still has to load would do.
  // `void` makes the listener return nothing that could count as a guard.
  const catchAll = vi.fn(() => void waiting.push(locator.notification));
  locator.addListener('', catchAll);
  locator.go({ module: 'tasks', action: 'edit', param: 't1' });
  const guard = vi.fn(() => false);
  const edit = vi.fn(() => guard);
  const off = locator.addListener('tasks/edit', edit);
  // Resuming tells the late listener alone: `catchAll`, which has heard of this navigation, isn't
  // called again.
  expect(waiting[0] && locator.resume(waiting[0])).toBe(true);
  expect(edit).toHaveBeenCalledWith(['t1'], expect.anything(), expect.anything(), undefined);
  expect(catchAll).toHaveBeenCalledTimes(1);
  // The guard returned during the resumed call works like any other.
  expect(locator.go({ module: 'notes' })).toBe(false);

  off();
  locator.set({ module: 'mail' });
  // The place has changed since, so the old notification is turned down.
  expect(waiting[0] && locator.resume(waiting[0])).toBe(false);
  expect(edit).toHaveBeenCalledTimes(1);
});

test('a reload ends the waiting request first and keeps the whole place', () => {
  const locator = mainWindow('#mail');
  services.killRunningRequest.mockImplementationOnce((done) => {
    // Checked inside the service call, because afterwards it could no longer be told which came
    // first.
    expect(address.reload).not.toHaveBeenCalled();
    done();
  });
  locator.reloadPage({ module: 'calendar', action: 'edit', param: 'e1' });
  // Here the address shows action and param too, unlike after `go`, because the reloaded page has
  // only the address to find its place again.
  expect(address.hash).toBe('#calendar/edit/e1');
  expect(address.reload).toHaveBeenCalledTimes(1);
});
