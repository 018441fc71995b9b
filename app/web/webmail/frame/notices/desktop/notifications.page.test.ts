/*
 * Drives a new NotificationsProvider in each test against FakeNotification, which keeps the open
 * notices in a static list. The tests show notices through one helper, raise the platform's events
 * on the fakes by hand, and read the outcome from that list, from the provider and from two shared
 * callbacks. The clock is fake, so a delay passes only when a test moves it. The last test
 * compares NotificationStore objects directly, to see what they share.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setEnvironment } from '../../../../ui/environment.ts';
import { locations } from '../../application/Locations.ts';
import { appInterface, hostServices } from '../../start/AppInterface.ts';
import { constants } from '../../start/constants.ts';
import { settings } from '../../start/SettingsManager.ts';
import { startNotices } from '../startNotices.ts';
import { FakeNotification } from './FakeNotification.ts';
import type { NotificationData } from './NotificationData.ts';
import { NotificationStore } from './NotificationStore.ts';
import { NotificationsProvider } from './NotificationsProvider.ts';

let provider: NotificationsProvider;
const onClick = vi.fn();
const onClose = vi.fn();
const show = (data: Partial<NotificationData> = {}) =>
  provider.showNotification({ category: 'mails', title: 'T', body: 'B', id: 'mail-1', onClick, onClose, ...data });

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  vi.stubGlobal('Notification', FakeNotification);
  FakeNotification.permission = 'granted';
  FakeNotification.open = [];
  // The settings are shared, and tests below switch some of these off, so all three are turned on
  // again before each test.
  for (const key of ['webmail.showMailNotifications', 'webmail.showEventsNotifications', 'webmail.im.notifications']) {
    settings.set(key, true);
  }
  provider = new NotificationsProvider();
  startNotices();
});
afterEach(() => {
  provider.closeAllNotifications();
  // Closing can leave work on the clock. It has to run before the stub of Notification goes and
  // the real timers return.
  vi.runAllTimers();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// A row gives the category, the settings that differ from all on, the permission and the expected
// count. An undefined switch counts as off, the switch for mails doesn't hold back reminders, and
// "test" is shown even when the permission is denied.
test.each<[NotificationData['category'], Record<string, unknown>, NotificationPermission, number]>([
  ['mails', {}, 'granted', 1],
  ['mails', { 'webmail.showMailNotifications': undefined }, 'granted', 0],
  ['mails', {}, 'default', 0],
  ['reminders', { 'webmail.showMailNotifications': false }, 'granted', 1],
  ['im', {}, 'granted', 0], // the server has no chat
  ['test', { 'webmail.showMailNotifications': false }, 'denied', 1],
])('of "%s" with %j and the permission "%s" there are %i notices', (category, changed, permission, count) => {
  for (const [key, value] of Object.entries(changed)) settings.set(key, value);
  FakeNotification.permission = permission;
  const nid = show({ category });
  expect([FakeNotification.open.length, provider.isNotificationOpen(nid)]).toEqual([count, count === 1]);
  // An id comes back even when nothing was shown, so only isNotificationOpen tells whether there
  // is a notice.
  expect(nid).toMatch(/^nid-\d+$/);
});

test('the switches hold for the page, and take nothing but yes and no', () => {
  provider.setMailsNotifications('yes' as never);
  expect(provider.isMailsNotification()).toBe(true);
  provider.setMailsNotifications(false);
  show();
  Object.assign(constants, { IS_INSTANT_MESSAGING_ENABLED: true });
  settings.set('webmail.im.enabled', true);
  show({ category: 'im', id: { id: 'chat-1' }, icon: '/photo' });
  // Put back before the expectation, so that a failure there doesn't leave the chat on for later
  // tests.
  Object.assign(constants, { IS_INSTANT_MESSAGING_ENABLED: false });
  expect(FakeNotification.open.map(({ options }) => [options.tag, options.icon])).toEqual([['chat-1', '/photo']]);
});

test('a click tells who asked, and closes the notice', () => {
  const nid = show();
  const [open] = FakeNotification.open;
  expect([open?.title, open?.options.body, open?.options.icon]).toEqual(['T', 'B', `${location.origin}/favicon.ico`]);
  open?.raise('click');
  vi.runAllTimers();
  // Both callbacks get the caller's own id, not the nid, and a click is followed by the report of
  // the close.
  expect([onClick.mock.calls, onClose.mock.calls]).toEqual([[['mail-1']], [['mail-1']]]);
  expect([provider.isNotificationOpen(nid), FakeNotification.open]).toEqual([false, []]);
});

test('a notice of a mail ends after nine seconds, others stay', () => {
  show();
  const reminder = show({ category: 'reminders', id: 'event-1' });
  for (const one of FakeNotification.open) one.raise('show');
  vi.advanceTimersByTime(8999);
  expect(onClose).not.toHaveBeenCalled();
  // This brings the clock to 9009 ms, just past the nine seconds of a mail; the reminder has no
  // such end.
  vi.advanceTimersByTime(10);
  expect([onClose.mock.calls, provider.isNotificationOpen(reminder)]).toEqual([[['mail-1']], true]);
});

test('a notice that is taken back before the platform shows it goes when it is shown', () => {
  const nid = show();
  const [shown] = FakeNotification.open;
  const close = vi.spyOn(shown, 'close');
  provider.closeNotification(nid);
  shown.raise('show');
  // The first call comes from closeNotification, the second from the "show" event, because the
  // first came before the notice was on the screen.
  expect(close).toHaveBeenCalledTimes(2);
});

test('what the platform refuses, and what the client closes for good, is told to nobody', () => {
  const refused = show();
  FakeNotification.open[0]?.raise('error');
  const closed = show();
  provider.closeAllNotifications();
  vi.runAllTimers();
  expect([refused, closed].map((nid) => provider.isNotificationOpen(nid))).toEqual([false, false]);
  expect(onClose).not.toHaveBeenCalled();
});

test('a browser that gives the permission and then refuses is no fault, but who asked hears of it', () => {
  // The static permission is inherited and still reads "granted" while the constructor throws, as
  // in Chrome on Android.
  class Refused extends FakeNotification {
    constructor() {
      super('', {});
      throw new TypeError('Illegal constructor');
    }
  }
  vi.stubGlobal('Notification', Refused);
  const onRefused = vi.fn();
  expect(provider.isNotificationOpen(show({ onRefused }))).toBe(false);
  expect([onRefused.mock.calls.length, onClose.mock.calls]).toEqual([1, []]);
});

test.each([
  [false, 1],
  [true, 0],
])("without the platform's notifications, on a touch device (%s), %i pop-up windows open", (isTouch, count) => {
  vi.stubGlobal('Notification', undefined);
  setEnvironment({ isTouch });
  const open = vi.spyOn(locations, 'openInNewWindow').mockReturnValue(undefined);
  show();
  setEnvironment({ isTouch: false });
  expect(open).toHaveBeenCalledTimes(count);
  open.mockRestore();
});

test('a host may show notices in its own way', () => {
  const own = vi.fn();
  const before = hostServices.showDesktopNotification;
  vi.spyOn(appInterface, 'showDesktopNotification').mockImplementation(own);
  show();
  expect([own.mock.calls[0]?.[0].title, FakeNotification.open.length]).toEqual(['T', 0]);
  vi.restoreAllMocks();
  hostServices.showDesktopNotification = before;
});

test('news of the chat are told once, by all windows together, until one starts anew', () => {
  const chat = { id: 'ben@x.org', receivedLastReadId: 4, unreadCount: 1 };
  // Both exist before anything is set, because a new store empties what all of them share. That is
  // why the third one below makes even the first forget the chat.
  const [one, other] = [new NotificationStore(), new NotificationStore()];
  one.set(chat);
  expect([one, other].map((store) => store.isNotificationShown(chat))).toEqual([true, true]);
  expect(other.isNotificationShown({ ...chat, unreadCount: 2 })).toBe(false);
  const next = new NotificationStore();
  expect([one, next].map((store) => store.isNotificationShown(chat))).toEqual([false, false]);

  // If the function passed in throws, the store still remembers for itself, but the others learn
  // nothing: the same chat gives true here and false in the other store.
  const blocked = new NotificationStore(() => {
    throw new Error('blocked');
  });
  blocked.set(chat);
  expect([blocked, next].map((store) => store.isNotificationShown(chat))).toEqual([true, false]);
});
