import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { queryAll } from '../../../ui/query.ts';
import { Source } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import type { CalendarInbox, CalendarInboxEvents } from './CalendarInbox.ts';
import { InboxEntry } from './InboxEntry.ts';
import { InboxPanel } from './InboxPanel.ts';
import { mergeUpdates } from './mergeUpdates.ts';

class TestList extends Source {
  declare readonly events: CalendarInboxEvents;
  waiting: InboxEntry[] = [];

  set(entries: InboxEntry[]): void {
    this.waiting = entries;
    this.fire('datachanged');
  }
}

let list: TestList;
let panel: InboxPanel;
beforeEach(() => {
  list = new TestList();
  panel = new InboxPanel(list as unknown as CalendarInbox);
});
afterEach(() => {
  vi.useRealTimers();
  panel.destroy();
});

function entry(summary: string, more: api.EventUpdate = {}): InboxEntry {
  const times = { start: '20310311T100000', end: '20310311T110000' };
  const update = { id: summary, occurrenceId: summary, summary, type: 'EUpdateRequest' as const, ...times, ...more };
  return new InboxEntry(mergeUpdates([update], new Date(0)).merged[0]);
}
function open(...entries: InboxEntry[]): void {
  list.set(entries);
  panel.showAt([20, 20]);
}
const texts = (selector: string) => [...panel.el.querySelectorAll(selector)].map((one) => one.textContent?.trim());

test.each<[api.EventUpdate, string[]]>([
  [{}, ['Accept', 'Maybe', 'Decline']],
  [{ type: 'EUpdateCancel' }, ['Delete']],
  [{ start: '' }, ['Delete']],
  [{ type: 'EUpdateReply' }, ['OK']],
  [{ type: 'EUpdateReply', start: '' }, ['OK']],
])('%j offers %j', (values, buttons) => {
  open(entry('<b>Talk</b>', values));
  expect([texts('.itemButtons button'), texts('b')]).toEqual([buttons, []]);
});

test('the invitation to a meeting of another year names its time, too', () => {
  open(entry('Talk'));
  expect(texts('.start')).toEqual([expect.stringMatching(/2031 10:00/)]);
});

test('three cards are shown, the focus passes to the next one, and the last one closes the popover', () => {
  const entries = ['1', '2', '3', '4'].map((name) => entry(name, { type: 'EUpdateCancel' }));
  open(...entries);
  const [view, fourth] = ['.inboxItems', '.inboxItem:last-child'].map((name) => panel.el.querySelector(name));
  expect(fourth?.getBoundingClientRect().top).toBeCloseTo((view?.getBoundingClientRect().bottom ?? 0) - 1, -0.5);
  list.set(entries.slice(1));
  expect(document.activeElement?.closest('.inboxItem')?.querySelector('.summary')?.textContent?.trim()).toBe('2');
  list.set([]);
  expect(panel.isOpen).toBe(false);
});

test.each([
  ['answers', '.itemButtons button'],
  ['opens', '.summary'],
])('a slow double click on Accept answers one card, and neither %s the one that takes its place', (_, inItsPlace) => {
  const second = Object.assign(entry('2'), { event: {} });
  open(entry('1'), second);
  const opened = vi.fn();
  for (const item of queryAll('calendarinboxitem', panel)) {
    item.on('answer', (answered) => list.set(list.waiting.filter((one) => one !== answered)));
    item.on('open', opened);
  }
  for (const [detail, selector] of [
    [1, '.itemButtons button'],
    [2, inItsPlace],
  ] as const) {
    panel.el.querySelector(selector)?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  }
  expect(list.waiting).toEqual([second]);
  expect(opened).not.toHaveBeenCalled();
});

test('a card that comes under the pointer takes no press yet, neither on a button nor on itself', () => {
  open();
  list.set([Object.assign(entry('1'), { event: {} })]);
  const { x, y } = panel.el.querySelector('.itemButtons button')?.getBoundingClientRect() ?? expect.unreachable();
  expect(document.elementFromPoint(x + 5, y + 5)?.className).toContain('inboxItems');
});

test('an open comment holds the cards still for a minute from the first change, and a later one is not closed by it', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const reply = entry('reply', { type: 'EUpdateReply', attendee: { displayName: 'Eva' }, description: 'Late' });
  const openComment = () => panel.el.querySelector<HTMLElement>('.comment')?.click();
  const state = () => [texts('.inboxItem').length, document.querySelector('.inboxItemComment')?.textContent];
  open(reply);
  openComment();
  list.set([reply, entry('one')]);
  vi.advanceTimersByTime(40_000);
  list.set([...list.waiting, entry('two')]);
  expect(state()).toEqual([1, 'Late']);
  vi.advanceTimersByTime(20_000);
  expect(state()).toEqual([3, undefined]);
  openComment();
  vi.advanceTimersByTime(120_000);
  expect(state()).toEqual([3, 'Late']);
});

test("an invitation's whole description opens by a tap, which raises no tip", () => {
  const description = `Bring boots\n${'and a hat\n'.repeat(200)}for the roof`;
  open(entry('one', { description }));
  panel.el.querySelector<HTMLElement>('.itemHead .marker')?.click();
  expect(document.querySelector('.inboxItemComment')?.textContent).toBe(description);
});
