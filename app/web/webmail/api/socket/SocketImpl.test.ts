/*
 * Drives the chat's socket from the server's end, on fake time. Each socket the client opens is a
 * FakeSocket in `sockets`, and socket() is the newest; a test makes calls, lets the server open,
 * answer or close, and reads `events`, where the recording handlers write. Ids count from 1 in
 * each test and go on over a reconnect, so answers are addressed by number. Timers run only when a
 * test advances them, which is how the reconnect after 5 s and the time limit of a call are
 * reached.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { makeApi } from '../api.ts';
import { LIMITS } from '../calls/limits.ts';
import type { CallSettings } from '../calls/types.ts';
import { connectChat } from './chatSocket.ts';
import type { SocketImpl } from './SocketImpl.ts';

/** The server's end of a socket. */
class FakeSocket {
  readyState = 0;
  readonly sent: { id: number; method: string; params: object }[] = [];
  onopen?: (event: Event) => void;
  onmessage?: (event: { data: string }) => void;
  onclose?: (event: Event) => void;

  open(): void {
    this.readyState = 1;
    this.onopen?.(new Event('open'));
    // The client starts to send 1 ms after the event, so time moves on by that much here.
    vi.advanceTimersByTime(1);
  }

  send(text: string): void {
    this.sent.push(JSON.parse(text));
  }

  say(message: object): void {
    this.onmessage?.({ data: JSON.stringify(message) });
  }

  close(): void {
    this.readyState = 3;
    this.onclose?.(new Event('close'));
  }

  get methods(): string[] {
    return this.sent.map(({ method }) => method);
  }
}

let sockets: FakeSocket[];
let client: ReturnType<typeof makeApi>;
let chat: SocketImpl;
let events: string[];
/**
 * Before the first connection this is a throwaway that no client knows; what is done to it has no
 * effect.
 */
const socket = () => sockets.at(-1) ?? new FakeSocket();

beforeEach(() => {
  vi.useFakeTimers();
  sockets = [];
  events = [];
  client = makeApi({ cookies: { cookie: '' } });
  chat = connectChat(client, () => {
    sockets.push(new FakeSocket());
    return socket() as unknown as WebSocket; // the members that the chat uses
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const recording = (name = ''): CallSettings<'im.getPresence'> => ({
  success: (result) => events.push(`${name}success ${JSON.stringify(result)}`),
  failure: (errors) => events.push(`${name}failure ${JSON.stringify(errors)}`),
  callback: () => events.push(`${name}callback`),
});

const call = (name?: string) => client.callMethod('im.getPresence', { contacts: [] }, recording(name));

test('calls wait for the socket and for whoever signs on to it', () => {
  // Made last, so it has id 3, yet sent first: the socket counts as ready while onConnect runs,
  // and the two waiting calls follow after it.
  chat.onConnect = () => client.im.authenticate({ xtoken: 'secret' });
  call();
  call();
  expect(chat.isReady()).toBe(false);
  socket().open();
  expect(socket().sent.map(({ id, method }) => [id, method])).toEqual([
    [3, 'im.authenticate'],
    [1, 'im.getPresence'],
    [2, 'im.getPresence'],
  ]);
  call();
  expect(socket().sent).toHaveLength(4);
  expect(sockets).toHaveLength(1);
});

test('an answer settles its call once', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const [good, bad] = [call('good '), call('bad ')];
  socket().open();
  socket().say({ id: 2, error: { code: 1000, message: 'No.' } });
  socket().say({ id: 1, result: 5 });
  // The first answer has removed the call, so this one finds nothing and causes the single
  // warning.
  socket().say({ id: 1, result: 6 });
  expect(events).toEqual([
    expect.stringMatching(/^bad failure .*"method":"im.getPresence","requestData":/),
    'bad callback',
    'good success 5',
    'good callback',
  ]);
  expect(warn).toHaveBeenCalledTimes(1);
  expect((await good).result).toBe(5);
  await expect(bad).rejects.toMatchObject({ result: { code: 1000 }, aborted: false });
});

test('the session token appears in no log and no error', () => {
  const log: string[] = [];
  chat.updateLog = (text) => log.push(text);
  client.im.authenticate({ xtoken: 'secret' }, { failure: (error) => log.push(JSON.stringify(error)) });
  socket().open();
  socket().say({ id: 1, error: { code: 1 } });
  expect(socket().sent[0]?.params).toEqual({ xtoken: 'secret' });
  // One line out, one in, and the error that the failure handler has written.
  expect(log).toHaveLength(3);
  expect(log.join()).not.toContain('secret');
});

test('a subscription hears further messages until it is ended', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const heard: unknown[] = [];
  for (const conversationId of ['a', 'b']) {
    const settings = { success: (result: unknown) => heard.push(`${conversationId}${result}`) };
    client.im.subscribeMessages({ conversationId, currentMessageId: 0, count: 1 }, settings);
  }
  socket().open();
  for (const result of [1, 2]) socket().say({ id: 1, result });
  client.im.unsubscribeMessages({ conversationId: 'a' });
  // Still heard: the subscription ends with the answer to the unsubscribe call, id 3, not with the
  // call itself.
  socket().say({ id: 1, result: 3 });
  socket().say({ id: 3, result: {} });
  for (const id of [1, 2]) socket().say({ id, result: 4 });
  expect(heard).toEqual(['a1', 'a2', 'a3', 'b4']);
});

test('a subscription that is ended before its first answer takes no line along', () => {
  client.im.subscribeMessages({ conversationId: 'a', currentMessageId: 0, count: 1 });
  client.im.unsubscribeMessages({ conversationId: 'a' });
  socket().open();
  socket().say({ id: 2, result: {} });
  socket().close();
  vi.advanceTimersByTime(5000);
  socket().open();
  // Set only after the intended close. A time limit left over from the first subscription would
  // give up the old session and report it here.
  chat.onDisconnect = () => events.push('disconnected');
  vi.advanceTimersByTime(LIMITS.REQUEST_TIMEOUT);
  expect([events, sockets.length]).toEqual([[], 2]);
});

test('a call whose handlers are replaced is silent, and what awaits it never goes on', async () => {
  const promise = call();
  const nothing = () => {};
  promise.then(() => events.push('resolved'), nothing);
  Object.assign(promise.request.settings, { success: nothing, failure: nothing, callback: nothing });
  socket().open();
  socket().say({ id: 1, result: 5 });
  // The async variant lets promise callbacks run, so a resolved promise would have left its mark.
  await vi.advanceTimersByTimeAsync(1);
  expect(events).toEqual([]);
});

describe('when the socket closes', () => {
  test.each<[string, () => void]>([
    ['before it is open', () => socket().close()],
    [
      'as soon as it is open',
      () => {
        socket().readyState = 1;
        socket().onopen?.(new Event('open'));
        socket().close();
        vi.advanceTimersByTime(1);
      },
    ],
    [
      'while somebody signs on to it',
      () => {
        chat.onConnect = () => socket().close();
        socket().open();
      },
    ],
    [
      'after a call that it could not take any more',
      () => {
        socket().open();
        // The socket is closing: the late call is queued, but still listed with the session, so
        // the close fails it too.
        socket().readyState = 2;
        call('late ');
        socket().close();
      },
    ],
  ])('%s every call fails once, and another socket follows', (_, close) => {
    const sent = vi.spyOn(FakeSocket.prototype, 'send');
    call();
    close();
    const ends = events.filter((event) => event.endsWith('callback'));
    expect(events.filter((event) => event.endsWith('failure {}'))).toHaveLength(ends.length);
    expect(ends[0]).toBe('callback');
    // In the last two cases the first socket has been sent the call already; from here on only the
    // second counts.
    sent.mockClear();
    // Otherwise the handler of the third case would close the second socket as well.
    chat.onConnect = () => {};
    vi.advanceTimersByTime(5000);
    expect(sockets).toHaveLength(2);
    socket().open();
    expect(sent).not.toHaveBeenCalled();
  });

  test('all that waited for it fails, and only what is called then goes over the next', async () => {
    // This handler runs when the session is already given up, so its call opens the next socket at
    // once, with id 3, and isn't failed along with the others.
    const first = client.callMethod('im.getPresence', { contacts: [] }, { failure: () => call('again ') });
    const second = call();
    socket().close();
    expect(events).toEqual(['failure {}', 'callback']);
    await expect(first).rejects.toMatchObject({ result: {} });
    await expect(second).rejects.toBeInstanceOf(Error);
    expect(sockets).toHaveLength(2);
    socket().open();
    expect(socket().sent.map(({ id }) => id)).toEqual([3]);
  });

  test('a line that has died, and never says so, gives way to another at the time limit of its first lost call', () => {
    call('first ');
    socket().open();
    vi.advanceTimersByTime(1000);
    call('second ');
    const dead = socket();
    vi.spyOn(dead, 'close').mockReturnValue();
    // Opening took 1 ms and the wait 1000, so this stops 1 ms short of the first call's limit. The
    // next one fails both calls, though the second has waited 1001 ms less.
    vi.advanceTimersByTime(LIMITS.REQUEST_TIMEOUT - 1002);
    expect([events, sockets.length]).toEqual([[], 1]);
    vi.advanceTimersByTime(1);
    const ends = ['first failure {}', 'first callback', 'second failure {}', 'second callback'];
    expect([events, sockets.length]).toEqual([ends, 2]);
    expect(dead.close).toHaveBeenCalledTimes(1);
    // The client has taken its handlers off the dead socket, so a late close or answer changes
    // nothing.
    dead.onclose?.(new Event('close')); // minutes later
    dead.say({ id: 1, result: 5 });
    vi.advanceTimersByTime(10_000);
    expect([events, sockets.length]).toEqual([ends, 2]);
  });

  test('who only reads has a new line, too, as a silent one is asked for a sign of life', () => {
    client.im.subscribePresence();
    socket().open();
    socket().say({ id: 1, result: {} });
    // After 45 s without a message the client asks something itself, with the next id: 2, then 3,
    // up to 8. Even an error answer starts the silence anew.
    for (let id = 2; id < 9; id++) {
      vi.advanceTimersByTime(45_000);
      expect(socket().sent).toHaveLength(id);
      socket().say({ id, error: { code: 1 } });
    }
    expect(sockets).toHaveLength(1);
    // The question with id 9 gets no answer, and its time limit replaces the socket.
    vi.advanceTimersByTime(45_000 + LIMITS.REQUEST_TIMEOUT);
    expect(sockets).toHaveLength(2);
  });

  test('it opens again every 5 s, but not while the session has expired', () => {
    const onDisconnect = vi.fn();
    chat.onDisconnect = onDisconnect;
    call();
    socket().open();
    client.ajax.isSessionExpired = true;
    socket().close();
    // Two attempts fall due, at 5 and 10 s, and each only sets the timer again. The next is due 5
    // s later, hence 4999 and 1.
    vi.advanceTimersByTime(10_000);
    expect(sockets).toHaveLength(1);
    client.ajax.isSessionExpired = false;
    vi.advanceTimersByTime(4999);
    expect(sockets).toHaveLength(1);
    vi.advanceTimersByTime(1);
    expect(sockets).toHaveLength(2);
    socket().close();
    vi.advanceTimersByTime(5000);
    expect(sockets).toHaveLength(3);
    expect(onDisconnect).toHaveBeenCalledTimes(2);
  });
});
