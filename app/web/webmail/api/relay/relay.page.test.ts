/*
 * Runs two clients in real iframes, so that the browser itself clones, queues and delivers what
 * the relay posts. Both write to one list, and the test polls it because a message arrives only
 * after the code that sent it has finished.
 */
import { expect, test } from 'vitest';
import { makeApi } from '../api.ts';
import { FakeServer } from '../calls/FakeServer.ts';

/** A window of the same origin. Its page doesn't matter, only that it is one. */
async function openWindow(): Promise<Window> {
  const frame = document.createElement('iframe');
  frame.src = '/no-such-page';
  // Listens before the frame is attached, so the load event can't be missed.
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  document.body.append(frame);
  await loaded;
  if (!frame.contentWindow) throw new Error('The frame has no window.');
  return frame.contentWindow;
}

test('real windows hear of each other', async () => {
  const main = await openWindow();
  const child = await openWindow();
  // Without an opener, bindPostMessage would take the child for a main window.
  child.opener = main;
  const heard: string[] = [];
  const [mainApi, childApi] = [main, child].map((window) => {
    const api = makeApi({ http: new FakeServer(), cookies: { cookie: 'TOKEN_QUORVEL_WEBMAIL=one' }, window });
    const name = window === main ? 'main' : 'child';
    api.postMessagePropagator.bindPostMessage('mail', window === child);
    api.changeDistributor.setStateListener({
      id: 'test',
      onChange: ({ data }) => heard.push(name + JSON.stringify(data)),
    });
    return api;
  });
  mainApi?.changeDistributor.fireReloginStateChanged('one');
  await expect.poll(() => heard).toEqual(['main{"token":"one"}', 'child{"token":"one"}']);
  // Emptied in place, since both listeners hold this array.
  heard.length = 0;
  childApi?.changeDistributor.fireLocalMailChacheChanged({ id: 'a' });
  await expect
    .poll(() => heard)
    .toEqual([
      'child{"mail":{"id":"a"},"unlockedFromAnotherWindow":false}',
      'main{"mail":{"id":"a"},"unlockedFromAnotherWindow":true}',
    ]);
});
