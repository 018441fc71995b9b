import { afterEach, expect, test } from 'vitest';
import { setEnvironment } from './environment.ts';
import { startPageRules } from './page.ts';

const box = document.createElement('div');
afterEach(() => {
  box.remove();
  setEnvironment({ documentClicked: undefined, replaceNativeContextMenu: undefined });
});

test('a promise that nobody waits for fails where handlers fail', () => {
  const page = document.body.appendChild(document.createElement('iframe')); // this page has rules of its own for them
  startPageRules(page.contentDocument ?? undefined);
  const faults: unknown[] = [];
  setEnvironment({ unhandledException: (error) => faults.push(error) });
  const event = { promise: Promise.resolve(), reason: 'lost', cancelable: true };
  page.contentWindow?.dispatchEvent(new PromiseRejectionEvent('unhandledrejection', event));
  setEnvironment({ unhandledException: undefined });
  page.remove();
  expect(faults).toEqual(['lost']);
});

test("the browser's own menu opens only on texts, and the host may replace it there", () => {
  box.innerHTML = `<p></p><div class="selectable"><i></i></div><textarea></textarea><input type="checkbox">`;
  document.body.append(box);
  const off = startPageRules();
  const opens = (selector: string, button = 2) => {
    const event = new MouseEvent('contextmenu', { button, bubbles: true, cancelable: true });
    return box.querySelector(selector)?.dispatchEvent(event);
  };
  expect([opens('p'), opens('i'), opens('textarea'), opens('input'), opens('input', 0)]).toEqual([
    false,
    true,
    true,
    false,
    true,
  ]);
  const clicked: unknown[] = [];
  setEnvironment({
    replaceNativeContextMenu: (event) => (event.target as Element).matches('i'),
    documentClicked: (event) => clicked.push((event.target as Element).tagName),
  });
  expect([opens('i'), opens('textarea')]).toEqual([false, true]);
  const paragraph = box.querySelector('p');
  paragraph?.addEventListener('click', (event) => event.stopPropagation());
  paragraph?.click();
  off();
  paragraph?.click();
  expect([clicked, opens('p')]).toEqual([['P'], true]);
});
