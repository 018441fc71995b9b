/*
 * Drives PopUpNotification with fake windows that hold the real markup of notification.html, so
 * that titles are read and buttons pressed as in an opened page. The opener given in beforeEach
 * records each window with its top or, while windows are blocked, returns undefined and notes
 * whether the user is told. Refilled slots and expiring mails depend on the fake clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import notificationPage from '../../../notification.html?raw';
import { viewState } from '../../utils/LocalStorageProvider.ts';
import type { NotificationData } from './NotificationData.ts';
import type { PopUpWindow } from './PopUp.ts';
import { PopUpNotification } from './PopUpNotification.ts';

class FakeWindow {
  readonly document = new DOMParser().parseFromString(notificationPage, 'text/html');
  /**
   * True from the start, as if the page's script had already run, because this fake never calls
   * notificationListener.
   */
  iAmReady = true;
  closed = false;
  closeHandler?: () => void;
  constructor(readonly top: unknown) {}
  focus(): void {}
  close(): void {
    this.closed = true;
    // Takes the part of the page's "pagehide" listener. The window already counts as closed when
    // the handler runs.
    this.closeHandler?.();
  }
  pointer(name: 'mouseenter' | 'mouseleave'): void {
    this.document.documentElement.dispatchEvent(new Event(name));
  }
}

let windows: FakeWindow[];
let isBlocked: boolean;
/** Of each blocked window, whether the user hears of it. */
let told: boolean[];
let popUps: PopUpNotification;
const [onClick, onClose] = [vi.fn(), vi.fn()];
const show = (id: string, data: Partial<NotificationData> = {}) =>
  popUps.show({ category: 'reminders', id, _nid: id, title: id, onClick, onClose, ...data });
const titles = () =>
  windows.filter((one) => !one.closed).map((one) => one.document.querySelector('strong')?.textContent);

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  windows = [];
  isBlocked = false;
  told = [];
  popUps = new PopUpNotification({
    openInNewWindow(_url, _action, _id, features, quiet) {
      if (isBlocked) {
        told.push(!quiet);
        return undefined;
      }
      windows.push(new FakeWindow(features?.top));
      return windows.at(-1) as unknown as PopUpWindow;
    },
  });
});
afterEach(() => {
  popUps.closeAllNotifications();
  vi.useRealTimers();
});

test('three slots fill from the bottom; of those that wait the newest comes first, unless it is withdrawn', () => {
  isBlocked = true;
  show('blocked');
  isBlocked = false;
  for (const id of 'abcdef') show(id);
  expect(windows.map(({ top }) => screen.height - Number(top))).toEqual([240, 420, 600]);
  // Windows a, b and c fill the slots while d, e and f wait. Closing b frees the middle slot for
  // f, the newest; with f withdrawn, e gets it and d goes on waiting.
  windows[1].close();
  popUps.closeNotification('f'); // was about to take that slot
  expect(['blocked', 'd', 'f'].map((id) => popUps.isNotificationOpen(id))).toEqual([false, true, false]);
  vi.advanceTimersByTime(1000);
  expect([titles(), windows[3].top, onClose.mock.calls]).toEqual([['a', 'c', 'e'], windows[1].top, [['b']]]);

  popUps.closeAllNotifications();
  vi.advanceTimersByTime(5000);
  expect([titles(), onClose.mock.calls.length]).toEqual([[], 1]);
});

test('the user hears once in this browser that it blocks the windows, and whenever he tests them', () => {
  // The mark outlives a page, so it is cleared first. The mails then tell the user and set it,
  // reminders and chat stay quiet, and "test" tells in any case.
  viewState().clear('toldOfBlockedNotices');
  isBlocked = true;
  for (const category of ['mails', 'reminders', 'test', 'im'] as const) show(category, { category });
  expect(told).toEqual([true, false, true, false]);
});

test('texts are plain, a later notice about the same takes the window, and the button answers for that one', () => {
  show('a', { onClick: () => expect.unreachable() });
  // Read as HTML, this title would lose its tag and turn the entity into a bare ampersand.
  show('a', { _nid: 'later', title: '<img src=x> &amp;' });
  expect(titles()).toEqual(['<img src=x> &amp;']);
  windows[0].document.querySelector('button')?.click();
  expect([titles(), onClick.mock.calls, onClose.mock.calls]).toEqual([[], [['a']], []]);
});

// A short look of 500 ms gives the mail its full nine seconds again, while after 2000 ms it has
// only 200 left. The 3000 ms that the earlier notice used up must not shorten any of these.
test.each([
  [undefined, 9000],
  [500, 9000],
  [2000, 200],
])('a mail that was pointed at for %s ms closes %i ms later, whatever its slot showed before', (hover, rest) => {
  show('before', { category: 'mails' });
  windows[0].pointer('mouseenter');
  windows[0].pointer('mouseleave');
  vi.advanceTimersByTime(3000);
  popUps.closeNotification('before', true);
  show('mail', { category: 'mails' });
  if (hover) {
    windows[1].pointer('mouseenter');
    vi.advanceTimersByTime(hover);
    windows[1].pointer('mouseleave');
  }
  vi.advanceTimersByTime(rest - 1);
  expect(titles()).toEqual(['mail']);
  vi.advanceTimersByTime(1);
  expect([titles(), onClose.mock.calls]).toEqual([[], [['mail']]]);
});
