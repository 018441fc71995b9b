/*
 * Plays several windows in one process to check who hears an announcement and in what order. A
 * FakeWindow starts a client and joins it to its opener; its postMessage only queues the delivery
 * in `posted`, and the listeners write to `heard`. A test therefore fires something, then calls
 * deliver(), which works off the queue and hands over what was heard. Both lists are shared by all
 * windows and start empty before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { makeApi } from '../api.ts';
import { FakeServer } from '../calls/FakeServer.ts';
import type { RelayWindow } from './PostMessagePropagator.ts';

const ORIGIN = 'https://x.org';

/** All windows share one. */
const COOKIES = { cookie: 'TOKEN_QUORVEL_WEBMAIL=token' };

/** Messages that are under way; a window gets them only after the sender has finished. */
let posted: (() => void)[];
/** Which window heard what, in order. */
let heard: string[];

beforeEach(() => {
  posted = [];
  heard = [];
});

/**
 * A delivery may post further messages, as when the main window passes one on; they join the end
 * of the queue and the loop takes them too. Emptying the list with splice lets a test call this
 * again and see only what is new.
 */
function deliver(): string[] {
  while (posted.length > 0) posted.shift()?.();
  return heard.splice(0);
}

/** A window as the relay sees it, with a client that notes what it hears. */
class FakeWindow implements RelayWindow {
  closed = false;
  readonly location = { origin: ORIGIN };
  readonly api: ReturnType<typeof makeApi>;
  dedov?: RelayWindow['dedov'];
  readonly #listeners = { message: [] as ((event: MessageEvent) => void)[], pagehide: [] as (() => void)[] };

  constructor(
    readonly name: string,
    readonly opener: FakeWindow | null = null,
  ) {
    this.api = this.load();
  }

  /** Starts the client in this window, or starts it anew. */
  load(): FakeWindow['api'] {
    const { name, opener } = this;
    // A reload drops the page's listeners and its relay, and with that the list of known windows.
    this.#listeners.message.length = 0;
    this.dedov = undefined;
    const api = makeApi({ http: new FakeServer(), cookies: COOKIES, window: this });
    api.changeDistributor.setStateListener({
      id: 'test',
      onChange: (change) => heard.push(`${name} ${Object.values(change.data)[0]}`),
    });
    api.hooks.sendMessageToParent = (address) => heard.push(`${name} chats with ${address}`);
    api.postMessagePropagator.bindPostMessage('mail', opener !== null);
    return api;
  }

  postMessage(message: unknown, targetOrigin: string, origin = ORIGIN): void {
    // Cloned at once, as the browser does: an argument that can't be cloned throws here, in the
    // sender.
    const data = structuredClone(message);
    if (targetOrigin !== ORIGIN) return;
    posted.push(() => {
      // the relay reads nothing else of an event
      for (const listener of this.#listeners.message) listener({ data, origin } as MessageEvent);
    });
  }

  addEventListener(type: 'message' | 'pagehide', listener: (event: MessageEvent) => void): void {
    this.#listeners[type].push(listener as never);
  }

  close(): void {
    for (const listener of this.#listeners.pagehide) listener();
    this.crash();
  }

  /**
   * Leaves without pagehide, so the main window's list still holds this window, and only `closed`
   * tells.
   */
  crash(): void {
    this.closed = true;
    this.#listeners.message.length = 0;
  }
}

test('an announcement runs once in every window, wherever it was made', () => {
  const main = new FakeWindow('main');
  const first = new FakeWindow('first', main);
  // a mail attached to the first one; both have the same address
  const second = new FakeWindow('second', first);

  // The first window is registered as `mail`, the second as `mail-2`, both with the main window.
  // The sender hears its own announcement before the others, so the order differs and is sorted
  // away.
  for (const from of [main, first, second]) {
    from.api.changeDistributor.fireChangeCertStoreStatusChanged('Opened');
    expect(deliver().sort()).toEqual(['first Opened', 'main Opened', 'second Opened']);
  }
  first.close();
  main.api.changeDistributor.fireReloginStateChanged('token');
  expect(deliver()).toEqual(['main token', 'second token']);
});

test('windows that were there before the main window was loaded anew take part again', () => {
  const main = new FakeWindow('main');
  const old = new FakeWindow('old', main);
  main.load();
  const young = new FakeWindow('young', main); // with the same address
  // Sending registers the old window again. The name `mail` now belongs to the young one, so it
  // becomes `mail-2`, and the main window knows both.
  old.api.changeDistributor.fireChangeCertStoreStatusChanged('Opened');
  expect(deliver().sort()).toEqual(['main Opened', 'old Opened', 'young Opened']);
  old.close();
  young.api.changeDistributor.fireChangeCertStoreStatusChanged('Closed');
  expect(deliver()).toEqual(['young Closed', 'main Closed']);
});

test('a window that has gone without a word gives its name back', () => {
  const main = new FakeWindow('main');
  // Its `mail` stays in the list until the next window registers; that one finds it closed,
  // deletes it and gets `mail` instead of `mail-2`.
  new FakeWindow('first', main).crash();
  const { postMessagePropagator } = new FakeWindow('second', main).api;
  main.api.postMessagePropagator.fireWindowMessage('mail', 'ReloginStateChanged', ['token']);
  expect([deliver(), postMessagePropagator.parentWindow]).toEqual([['second token'], main]);
});

test("a new login counts in the user's own windows only", () => {
  const main = new FakeWindow('main');
  const child = new FakeWindow('child', main);
  main.api.hooks.userId = () => 'ben'; // has signed in in the window that Anna's has come from
  child.api.hooks.userId = () => 'anna';
  child.api.changeDistributor.fireReloginStateChanged('token');
  expect(deliver()).toEqual(['child token']);
  // The user matches now, but the token isn't the `token` of the shared cookie, and the main
  // window stays silent again.
  main.api.hooks.userId = () => 'anna';
  child.api.changeDistributor.fireReloginStateChanged('replaced-meanwhile');
  expect(deliver()).toEqual(['child replaced-meanwhile']);
});

test('what a window announces because of another is news', () => {
  const main = new FakeWindow('main');
  const child = new FakeWindow('child', main);
  const feed = child.api.changeDistributor;
  // The relay flag is used up by the first question, so it must be asked for the token before this
  // listener runs. Otherwise `Closed` would count as relayed and stay in the child.
  feed.setStateListener({
    id: 'answer',
    changeTypes: ['reloginStateChanged'],
    onChange: () => feed.fireChangeCertStoreStatusChanged('Closed'),
  });
  main.api.changeDistributor.fireReloginStateChanged('token');
  expect(deliver()).toEqual(['main token', 'child token', 'child Closed', 'main Closed']);
});

test('a mail travels as its raw data', () => {
  const main = new FakeWindow('main');
  const child = new FakeWindow('child', main);
  main.api.hooks.readMail = (raw) => `read ${raw}`;
  child.api.hooks.rawMail = () => 'raw';
  child.api.changeDistributor.fireLocalMailChacheChanged('record');
  expect(deliver()).toEqual(['child record', 'main read raw']);
});

test('a wish to chat reaches the main window only, also from a window opened by another message window', () => {
  const main = new FakeWindow('main');
  // The child takes over the main window from the relay of `middle`, so its message goes straight
  // there.
  const child = new FakeWindow('child', new FakeWindow('middle', main));
  child.api.postMessagePropagator.fireWindowMessage('parent', 'SendMessageToParent', ['bob@x.org']);
  expect(deliver()).toEqual(['main chats with bob@x.org']);
});

// Each row spoils one part of a message that would otherwise run: with no target it counts as
// `any`, and its sender isn't `parent`.
test.each([
  ['another origin', { method: 'ReloginStateChanged' }, 'https://evil.org'],
  ['an operation that is not for others', { method: 'LocalChanges' }, ORIGIN],
  ['a name that every object has', { method: 'constructor' }, ORIGIN],
  ['no sender', { method: 'ReloginStateChanged', sourceWinName: '' }, ORIGIN],
  ['no arguments', { method: 'ReloginStateChanged', params: undefined }, ORIGIN],
])('a message with %s is ignored', (_, message, origin) => {
  const main = new FakeWindow('main');
  main.postMessage({ sourceWinName: 'mail', params: ['token'], ...message }, ORIGIN, origin);
  expect(deliver()).toEqual([]);
});

test('a message window whose opener is no client any more still works by itself', () => {
  const main = new FakeWindow('main');
  main.dedov = undefined;
  const child = new FakeWindow('child', main);
  child.api.changeDistributor.fireReloginStateChanged('token');
  // The main window has kept its message listener and may hear the token too, so only the child's
  // line is asked for.
  expect(deliver()).toContain('child token');
});
