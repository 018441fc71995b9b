/*
 * The tests drive the real dialog through its checkbox, its cover and `close`, and answer its save
 * requests by hand through a fake server. Before each test the server, the page reload and the
 * build's constants are set anew; after each one the dialog and the message box are put away, so
 * that nothing covers the page for the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { query } from '../../../../ui/query.ts';
import { redrawn } from '../../../../ui/testWaits.ts';
import { connection } from '../../../api/api.ts';
import { FakeServer } from '../../../api/calls/FakeServer.ts';
import { msg } from '../../application/Msg.ts';
import { locator } from '../../navigation/navigation.ts';
import { constants } from '../../start/constants.ts';
import { About } from './About.ts';

let server: FakeServer;
let reload: ReturnType<typeof vi.spyOn>;

beforeEach(() => {
  connection.http = server = new FakeServer();
  // A real reload would end the test page, so the call is only counted.
  reload = vi.spyOn(locator, 'reloadPage').mockImplementation(() => undefined);
  const productVersion = { productName: 'P & Q', displayNumber: '1.2', build: 7 };
  Object.assign(constants, { productVersion, IS_WEBASSIST_ENABLED: false, IS_WEBASSIST_FORCED: false });
});
afterEach(() => {
  query('about')?.destroy();
  msg().hide();
  vi.restoreAllMocks();
});

const box = () => query('about checkbox');
const tick = () => box()?.input.click();

/** A press on what the front-most dialog covers. */
function pressOutside(): void {
  document.querySelector('.cover')?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, cancelable: true }));
}

test('names the product, and a press outside closes it without a reload', () => {
  const about = new About();
  expect(about.el.textContent).toContain('P & Q 1.2 build 7');
  expect(document.title).toContain('About');
  // The heading lies within the dialog, so this press must not count as one outside.
  about.el.querySelector('h2')?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(about.destroyed).toBe(false);
  pressOutside();
  expect([about.destroyed, document.title.includes('About'), reload.mock.calls.length]).toEqual([true, false, 0]);
});

test('each choice is saved, and the page reloads once', async () => {
  const about = new About();
  // The box starts unticked, so the first click sends true and the second false; each save is
  // answered before the next.
  for (const webassist of [true, false]) {
    tick();
    expect(server.last.call.params).toEqual({ settings: { shared: { webassist } } });
    server.last.answer({});
    await redrawn();
  }
  about.close();
  expect(reload).toHaveBeenCalledTimes(1);
});

test('a choice that the server refuses is taken back, and the dialog stays under the message', async () => {
  const about = new About();
  tick();
  server.last.fail(1003);
  await redrawn();
  // One request in all: setting the box back must not send the old choice as a new one.
  expect([box()?.checked, server.requests.length, msg().el.textContent?.includes('Error saving settings')]).toEqual([
    false,
    1,
    true,
  ]);
  // The message is in front now, and a press beside it must leave the dialog below it open.
  pressOutside();
  expect(about.destroyed).toBe(false);
  msg().hide();
  about.close();
  expect(reload).not.toHaveBeenCalled();
});

test('where reports are forced the box says why it is out of use', () => {
  Object.assign(constants, { IS_WEBASSIST_ENABLED: true, IS_WEBASSIST_FORCED: true });
  new About();
  expect([box()?.checked, box()?.disabled, box()?.el.title]).toEqual([
    true,
    true,
    'Error reporting cannot be turned off in this version.',
  ]);
});
