/*
 * Tests the two ways in which the page sends the browser elsewhere: a posted form and an address
 * received over a socket. Submitting, sockets and timers are replaced, so nothing leaves the page
 * and no real time passes.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { postToUrl, websocketConnect } from './leaving.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test('a form goes to web addresses only, also with a field named "submit"', () => {
  // The recorded contexts are the forms on which submit was called, so they show both that and
  // where a form was sent.
  const submit = vi.spyOn(HTMLFormElement.prototype, 'submit').mockReturnValue();
  for (const address of ['javascript:alert(1)', ' java\nscript:alert(1)', 'data:text/html,x', 'https://idp.example/in'])
    postToUrl(address, { submit: 'now' }, 'post');
  expect(submit.mock.contexts).toMatchObject([{ action: 'https://idp.example/in', method: 'post' }]);
});

test('the channel for a new login opens again after every close, and follows web addresses only', () => {
  vi.useFakeTimers();
  const sockets: EventTarget[] = [];
  vi.stubGlobal(
    'WebSocket',
    class extends EventTarget {
      constructor() {
        super();
        sockets.push(this);
      }
    },
  );
  const go = vi.fn();
  websocketConnect(2443, go);
  // Each round closes the newest socket: none is added after 4999 ms, one is at 5000. Two rounds
  // leave three sockets, which is why the messages below go to index 2.
  for (const count of [1, 2]) {
    sockets.at(-1)?.dispatchEvent(new Event('close'));
    vi.advanceTimersByTime(4999);
    expect(sockets).toHaveLength(count);
    vi.advanceTimersByTime(1);
  }
  for (const data of ['{', 'null', '{"url":""}', '{"url":"javascript:alert(1)"}', '{"url":"/webmail/"}'])
    sockets[2].dispatchEvent(new MessageEvent('message', { data }));
  expect(go.mock.calls).toEqual([['/webmail/']]);
});
