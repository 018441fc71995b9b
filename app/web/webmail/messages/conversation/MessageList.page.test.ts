/*
 * Checks the message list in a real page, since grouping, wrapping and above all the scroll
 * position depend on actual layout. Each test builds its list through `show`, which binds an empty
 * store before merging messages, so the rows arrive by the same change event as in use. The tests
 * then change the store or the size of the list and measure where the rows stand.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { redrawn } from '../../../ui/testWaits.ts';
import type * as api from '../../api/api.ts';
import { StatusModel } from '../../common/people/roster/StatusModel.ts';
import '../../styles/client.css';
import { MessageList } from './MessageList.ts';
import { MessageStore } from './MessageStore.ts';
import './MessageView.css';

const from = 'stranger@x.org';
const message = (messageId: number, rest: api.Message = {}) => ({
  messageId,
  from,
  text: `Text ${messageId}`,
  time: '20200304T100000+0000',
  ...rest,
});
const many = (first: number, count: number) => Array.from({ length: count }, (_, n) => message(first + n));
/**
 * Two frames, so that scroll events and size observers of the first have run before a test goes
 * on.
 */
const frames = () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));

let list: MessageList;
afterEach(() => list.destroy());

async function show(messages: api.Message[]): Promise<MessageStore> {
  const store = new MessageStore(StatusModel.fromPrincipal({ mailAddress: from }), 'me@x.org');
  list = new MessageList().mount(document.body);
  list.el.style.cssText = 'width:400px;height:300px;flex:none';
  list.bindStore(store);
  store.merge(messages);
  await redrawn();
  return store;
}

const texts = () => [...list.el.querySelectorAll('.messageText')];
const topOf = (id: number) =>
  texts()
    .find((one) => one.textContent === `Text ${id}`)
    ?.getBoundingClientRect().top;
const belowView = () => list.el.scrollHeight - list.el.scrollTop - list.el.clientHeight;

test('messages group within a minute, and day lines and the marker stand where they belong', async () => {
  const at = (time: string) => ({ time: `2020030${time}+0000` });
  const store = await show([
    message(1, at('4T235801')),
    message(2, at('4T235900')),
    message(3, at('5T000000')),
    message(4, { ...at('5T000001'), from: 'ME@x.org' }),
    message(5, at('5T000002')),
    message(6, at('5T000003')),
    message(7, at('5T235959')),
    message(8, at('6T000030')),
  ]);
  // Turns each row into letters: D for a day line, N for the "new messages" marker, H for a
  // header, O for an outgoing message. An empty string is a row that simply continues its group.
  const rows = () =>
    [...list.el.querySelectorAll('.message')].map((row) =>
      ['.dateDelimiter:not(.newMessages)', '.newMessages', '.messageHeader', '.outgoing']
        .map((part, n) => (row.querySelector(part) ? 'DNHO'[n] : ''))
        .join(''),
    );
  store.setUnreadMarker(5);
  // Message 2 comes 59 seconds after message 1 and has no header; message 3 comes 60 seconds after
  // message 2 and has one. Message 8 follows within 31 seconds, so it gets the new day's line but
  // no header. The marker set to 5 stands above message 6 and gives it a header.
  expect(rows()).toEqual(['DH', '', 'DH', 'HO', 'H', 'NH', 'H', 'D']);
  store.setUnreadMarker(undefined);
  store.merge([message(0, at('4T235800'))]);
  // Message 0 takes the day line and header from message 1. Message 2 stays in the group although
  // it is 60 seconds after message 0: the distance to the message just before it counts.
  expect(rows()).toEqual(['DH', '', '', 'DH', 'HO', 'H', '', 'H', 'D']);
});

test('hostile and huge texts stay text, inside the list', async () => {
  const markup = '<img src=x onerror=alert(1)> www.x.org/"onclick="x a@x.org';
  const all = [markup, 'W'.repeat(204_800), 'שלום עולם'];
  await show(all.map((text, n) => message(n, { text, from: '<b>who</b>' })));
  expect(texts().map(({ textContent }) => textContent)).toEqual(all);
  expect(list.el.querySelector('img, b, [onclick]')).toBeNull();
  expect([...list.el.querySelectorAll('a')].map(({ host }) => host)).toEqual(['www.x.org']);
  expect(list.el.scrollWidth).toBe(list.el.clientWidth);
  expect(getComputedStyle(texts()[2]).direction).toBe('rtl');
});

test('the place is kept when history and news arrive after the user has scrolled on', async () => {
  const store = await show(many(100, 50));
  const asked = vi.fn();
  list.on('loadEarlierMessages', asked);
  list.el.scrollTop = 0;
  await frames();
  expect(asked).toHaveBeenCalled();
  // No frame passes between this and the merges, so no scroll event has told the list of the new
  // position: it must note it while drawing.
  list.el.scrollTop = 12;
  const before = topOf(100);
  store.merge([message(150)]);
  store.merge(many(50, 50));
  expect(topOf(100)).toBe(before);
});

test('the bottom is kept within two pixels, also while the list is hidden, shrinks or turns', async () => {
  const store = await show(many(1, 50));
  // Two pixels is just what the list still takes for the bottom; from three on it would hold a
  // message instead.
  list.el.scrollTop -= 2;
  store.merge([message(51)]);
  expect(belowView()).toBe(0);
  await frames();
  list.hide();
  await frames();
  store.merge(many(52, 5));
  list.show();
  await expect.poll(belowView).toBe(0);
  list.el.style.height = '200px';
  await expect.poll(belowView).toBe(0);

  // Texts long enough to wrap, so that another width changes the height of the rows.
  store.merge(Array.from({ length: 20 }, (_, n) => message(60 + n, { text: 'word '.repeat(40) })));
  for (const [width, height] of [
    ['800px', '100px'],
    ['300px', '500px'],
  ]) {
    list.el.style.height = height;
    belowView(); // as when a phone turns: the new height is laid out first, and moves the rows
    list.el.style.width = width;
    await frames();
    expect(belowView()).toBe(0);
  }
});

test('messages that leave room stand at the bottom, and ask for history without a scroll', async () => {
  const store = await show([]);
  const asked = vi.fn();
  list.on('loadEarlierMessages', asked);
  store.merge([message(1)]);
  // The empty list had asked before this listener was attached, so the call seen here comes from
  // the merge, which draws without waiting for a frame.
  expect(asked).toHaveBeenCalled();
  expect(list.contentEl.getBoundingClientRect().top).toBeGreaterThan(list.el.getBoundingClientRect().top + 150);
});
