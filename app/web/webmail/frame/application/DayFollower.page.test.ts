/*
 * Runs a `DayFollower` over midnight on a fake clock and reads the row that it has drawn anew.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { MemoryList } from '../../../ui/lists/ListData.ts';
import { RowView } from '../../../ui/lists/RowView.ts';
import { addRoot } from '../../../ui/query.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { DayFollower } from './DayFollower.ts';

afterEach(() => vi.useRealTimers());

test('after midnight, what lists said of today is "Yesterday"', () => {
  // Must come before the follower, which notes the day and starts its timer when made. Its checks
  // fall at 0:00:03 and 0:00:08; the first sees the new day.
  vi.useFakeTimers({ now: new Date(2026, 4, 7, 23, 59, 58) });
  const store = new MemoryList([{ id: 'a', value: () => undefined }]);
  const list = new RowView({ store, row: () => formatDate(new Date(2026, 4, 7, 9, 30), 'niceDate') }).mount(
    document.body,
  );
  addRoot(list);
  const follower = new DayFollower();
  expect(list.getNodes()[0].textContent).toContain('9:30');
  vi.advanceTimersByTime(10_000);
  expect(list.getNodes()[0].textContent).toBe('Yesterday');
  follower.destroy();
  list.destroy();
});
