/*
 * Runs the watcher through sequences of unread counts and compares the notices and sounds that
 * come out. Each case starts with one conversation at 3 unread, launches a new watcher, lets some
 * time pass and then sets the counts one by one. Notices and sound are mocked, so only their calls
 * are checked.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { StatusFields } from '../../common/people/roster/StatusModel.ts';
import { notificationsProvider } from '../../frame/notices/desktop/NotificationsProvider.ts';
import { playSound } from '../../frame/utils/sound.ts';
import { person, roster, useChat } from '../testChat.ts';
import { ChatWatcher } from './ChatWatcher.ts';

// these need a page
vi.mock('../../frame/application/Locations.ts', () => ({}));
vi.mock('../../frame/navigation/navigation.ts', () => ({ appUnloadHandler: { addListener: () => undefined } }));
vi.mock('../../frame/utils/sound.ts');
const sound = vi.mocked(playSound);
const shown = vi.spyOn(notificationsProvider, 'showNotification').mockReturnValue('nid');

const anna = useChat();
let lastReadId = 0;
// Clears the recorded calls, which the cases would otherwise add up.
afterEach(() => void vi.clearAllMocks());

interface Case {
  /** The unread counts that follow 3, two seconds apart. */
  counts: number[];
  me?: StatusFields['status'];
  muted?: boolean;
  afterStart?: number;
}

// A rise is judged 1000 ms after it happens, and nothing is told in the first 5000 ms. News at
// 3900 is judged at 4900 and stays silent; news at 4500 is judged at 5500 and is told. In 4, 3, 4
// the second 4 has the same count and last read id as the first, so it counts as shown.
test.each<[string, Case, titles: string[], sounds: number]>([
  ['each new message', { counts: [0, 1, 2] }, ['New message', '2 new messages'], 2],
  ['the same news twice', { counts: [4, 3, 4] }, ['4 new messages'], 1],
  ['a count that falls', { counts: [2] }, [], 0],
  ['news just after the start', { counts: [4], afterStart: 3900 }, [], 0],
  ['news a little later', { counts: [4], afterStart: 4500 }, ['4 new messages'], 1],
  ['a muted conversation', { counts: [4], muted: true }, [], 0],
  ['do not disturb', { counts: [4], me: 'dnd' }, [], 0],
  ['invisible', { counts: [4], me: 'invisible' }, [], 1],
])('notices and sounds: %s', async (_, { afterStart = 5000, counts, me = 'available', muted }, titles, sounds) => {
  await anna.start([{ partner: 'clara.novak', count: 3, unread: 3, muted }]);
  const clara = person('clara.novak');
  // the register of shown notices outlives a case
  clara.set('conversation', { receivedLastReadId: ++lastReadId });
  roster().getMe()?.set('status', me);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const updateCount = vi.fn();
  roster().own(new ChatWatcher()).onLaunch({ updateCount });
  // The counter counts conversations, not messages: 3 unread from one person make 1, and a muted
  // person makes 0.
  expect(updateCount).toHaveBeenLastCalledWith('messages', muted ? 0 : 1);

  vi.advanceTimersByTime(afterStart);
  for (const count of counts) {
    clara.set('unreadCount', count);
    // Two seconds outlast the delay before a rise is judged, and the async form also lets the
    // promises in between settle.
    await vi.advanceTimersByTimeAsync(2000);
  }
  expect([shown.mock.calls.map(([data]) => data?.title), sound.mock.calls.length]).toEqual([titles, sounds]);
});
