/*
 * Runs Conversations against a chat server that the tests control through `anna`. A test seeds
 * conversations with start, opens one, and then disturbs the exchange: faults refuse, hold or
 * swallow chosen calls, and the socket can be cut while messages still arrive. Expectations
 * compare what the open conversation shows with the calls the server has received. Message ids
 * count up from 1 in each conversation, so a gap or a duplicate shows in the list of ids.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import * as api from '../api/api.ts';
import { socketImpl } from '../api/socket/chatSocket.ts';
import { soon } from '../common/people/testPeople.ts';
import { constants } from '../frame/start/constants.ts';
import { Conversations, type OpenOptions } from './Conversations.ts';
import type { Opening } from './conversation/Opening.ts';
import { person, roster, useChat } from './testChat.ts';

const anna = useChat();
/**
 * start() seeds nothing for NEW, so opening that person has to create a conversation first.
 */
const [CLARA, LUCA, NEW] = ['clara.novak', 'luca.ferri', 'ruth.adler'];
const REFUSED = { kind: 'error', code: 1000 };

let chat: Conversations;
let errors: string[];
afterEach(() => chat.destroy());

/**
 * Clara has four messages unless a test overrides it, Luca has two. Many expected ids below build
 * on these counts.
 */
async function start(withClara: object = { count: 4, daysAgo: 1 }): Promise<void> {
  await anna.start([
    { partner: CLARA, ...withClara },
    { partner: LUCA, count: 2 },
  ]);
  chat = new Conversations();
  errors = [];
  chat.on('error', (text) => errors.push(text));
}

/**
 * Waits for the given state, because open() resolves before the history has arrived. Tests that
 * hold or refuse the subscription pass 'loading' or 'failed'.
 */
async function open(login: string, options?: OpenOptions, state = 'ready'): Promise<Opening> {
  await chat.open(person(login), options);
  await soon(() => chat.opening?.state).toBe(state);
  return chat.opening as Opening; // it has a state
}

const ids = () => chat.opening?.store.messages.map(({ messageId }) => messageId);
/**
 * Both ends are included: range(26, 125) has 100 entries.
 */
const range = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, n) => first + n);
const last = (count: number) =>
  chat.opening?.store.messages.slice(-count).map(({ status, text }) => `${status} ${text}`);

/**
 * Waits until the client has noticed the cut; otherwise the next step could still use the old
 * line.
 */
async function cutSocket(): Promise<void> {
  await anna.side('socket', { user: 'anna.berg', do: 'close' });
  await soon(() => socketImpl.isReady()).toBe(false);
}

/** Whatever was sent before has been answered, unless a fault holds it back. */
const settled = () => api.im.setPresence({ status: 'available', text: '' });

describe('reading', () => {
  // The opening itself brings up to 100 messages, and a page has 50. With 149, the page of 49 is
  // short and ends the history. With 150, the page is full, so a second, empty one is needed to
  // find the end.
  test.each([
    [99, 0],
    [149, 1],
    [150, 2],
  ])('%i messages take %i pages of history, each asked for once', async (count, pages) => {
    await start({ count });
    const opening = await open(CLARA);
    // Each pair asks twice at once and must share one request. Four rounds are more than any row
    // needs, so a request after the end of the history would raise the count.
    for (let n = 0; n < 4; n++) await Promise.all([opening.loadEarlierMessages(), opening.loadEarlierMessages()]);
    expect(ids()).toEqual(range(1, count));
    expect(await anna.sent('im.getMessages')).toHaveLength(pages);
  });

  test('a refused page is told and asked for again by the user alone; a late one reaches no other conversation', async () => {
    await start({ count: 200 });
    const opening = await open(CLARA);
    await anna.fault('im.getMessages', REFUSED);
    await opening.loadEarlierMessages();
    // An automatic request, here from the layout, must not repeat a refused page. The call without
    // an argument further down counts as the user's and loads 51 to 100.
    await opening.loadEarlierMessages('layout');
    expect(ids()).toEqual(range(101, 200));
    await opening.loadEarlierMessages();
    expect([errors, ids()]).toEqual([['Cannot load chat history'], range(51, 200)]);

    await anna.fault('im.getMessages', { kind: 'hold' });
    const late = opening.loadEarlierMessages();
    await open(LUCA);
    await anna.side('fault', { kind: 'release' });
    await late;
    // Luca's two messages stay as they are, and the late page doesn't fill the store of the
    // conversation that was left.
    expect([ids(), opening.store.messages]).toEqual([[1, 2], []]);
  });

  // Two unread of six put the marker at message 5. The total is 1 because it counts conversations,
  // not messages.
  test('an opening reads and keeps the marker; a push or a notice reads nothing until the user acts', async () => {
    await start({ count: 6, unread: 2 });
    const marker = () => chat.opening?.store.getUnreadMarker()?.messageId;
    // Waits for a later call to be answered first, so that a read request still on its way is
    // counted too.
    const reads = async () => (await settled().then(() => anna.sent('im.readConversation'))).length;
    await open(CLARA, { fromNotification: true });
    expect([marker(), roster().getTotalUnreadCount(), await reads()]).toEqual([5, 1, 0]);
    await open(LUCA);
    const opening = await open(CLARA);
    expect([marker(), roster().getTotalUnreadCount(), await reads()]).toEqual([5, 0, 1]);
    // The opening has already reported the messages as read, so this removes the marker without a
    // second request.
    opening.acknowledge();
    expect([marker(), await reads()]).toEqual([undefined, 1]);

    await anna.receive(CLARA, 'One more');
    await soon(() => [marker(), roster().getTotalUnreadCount()]).toEqual([7, 1]);
    opening.acknowledge();
    expect([marker(), roster().getTotalUnreadCount(), await reads()]).toEqual([undefined, 0, 2]);
  });

  // Four seeded, the missed ones and the user's own make 8 or 125. The reconnect brings the latest
  // 100, hence 26 to 125; the earlier page must then close the rest.
  test.each([
    [3, range(1, 8)],
    [120, range(26, 125)],
  ])('%i missed messages leave no gap, though the user sends before they come', async (missed, shown) => {
    await start();
    const opening = await open(CLARA);
    await cutSocket();
    // Refusing new connections keeps the client offline while the messages arrive, so none of them
    // comes as a push.
    await anna.side('socket', { user: 'anna.berg', do: 'refuse' });
    for (let n = 0; n < missed; n++) await anna.receive(CLARA, `Missed ${n}`);
    await anna.side('socket', { user: 'anna.berg', do: 'accept' });
    await opening.store.send('Back again');
    await soon(ids).toEqual(shown);
    await opening.loadEarlierMessages();
    expect([ids(), errors, opening.state]).toEqual([range(1, missed + 5), [], 'ready']);
  });

  test.each(['authenticate', 'setPresence', 'subscribeConversations'])(
    'missed messages arrive though the new socket refuses %s at first',
    async (method) => {
      await start();
      await open(CLARA);
      await cutSocket();
      await anna.receive(CLARA, 'Missed');
      await anna.fault(`im.${method}`, { ...REFUSED, times: 2 }); // the reconnect sends the status too
      // Only the timeouts are faked, so promises and the socket itself go on as usual.
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
      void roster().refreshMyStatus();
      // the clock must go on meanwhile: a new socket waits for a timer before it sends
      await soon(async () => {
        await vi.advanceTimersByTimeAsync(250);
        return last(1);
      }).toEqual(['sent Missed']);
    },
  );

  test('missed messages arrive though the first sign-on of the new socket is never answered', async () => {
    await start();
    await open(CLARA);
    await cutSocket();
    await anna.receive(CLARA, 'Missed');
    await anna.fault('im.authenticate', { kind: 'never' });
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    void roster().refreshMyStatus();
    // The line counts as ready before the sign-on has been answered, so the unanswered call is
    // already running against its time limit here.
    await soon(() => socketImpl.isReady()).toBe(true);
    // Goes past the limit of the unanswered sign-on and leaves five seconds for the next attempt.
    await vi.advanceTimersByTimeAsync(constants.REQUEST_TIMEOUT + 5000);
    vi.useRealTimers();
    await soon(() => last(1)).toEqual(['sent Missed']);
  });

  test('a push that overtakes the first answer leaves the history within reach', async () => {
    await start({ count: 120 });
    await anna.fault('im.subscribeMessages', { kind: 'hold' });
    const opening = await open(CLARA, {}, 'loading');
    await settled();
    await anna.receive(CLARA, 'Quick');
    await anna.side('fault', { kind: 'release' });
    // The held answer has 21 to 120 and the push adds 121. These 101 messages must not hide that
    // 20 earlier ones remain.
    await soon(ids).toEqual(range(21, 121));
    await opening.loadEarlierMessages();
    expect(ids()).toEqual(range(1, 121));
  });
});

describe('changing the conversation', () => {
  test('the open one lives on when the next is refused, and a late one yields to a newer choice', async () => {
    await start();
    await open(CLARA);
    await anna.fault('im.createConversation', REFUSED);
    // Calls chat.open directly, since no new opening comes about: Clara's stays and must go on
    // receiving pushes.
    await chat.open(person(NEW));
    await anna.receive(CLARA, 'Still here');
    await soon(() => last(1)).toEqual(['sent Still here']);
    expect(errors).toEqual(['Cannot create conversation ruth.adler@north.example']);

    await anna.fault('im.createConversation', { kind: 'hold' });
    const late = chat.open(person(NEW));
    await open(LUCA);
    await anna.side('fault', { kind: 'release' });
    await late;
    // Choosing Luca replaced the earlier choice, so the conversation created late isn't opened.
    expect(chat.selectedThread).toBe(person(LUCA));
    await open(NEW);
    expect([chat.selectedThread, ids()]).toEqual([person(NEW), []]);
  });

  // An unsubscription that took effect after the new subscription would silence the conversation.
  // The push at the end shows that the return comes out subscribed.
  test.each([REFUSED, { kind: 'hold' }])(
    'there and back gets pushes after an unsubscription with $kind',
    async (fault) => {
      await start();
      await open(CLARA);
      await anna.fault('im.unsubscribeMessages', fault);
      await open(LUCA);
      // The helper would wait for 'ready', which may not come before the held unsubscription is
      // released below.
      await chat.open(person(CLARA));
      await settled();
      await anna.side('fault', { kind: 'release' });
      await soon(() => chat.opening?.state).toBe('ready');
      await anna.receive(CLARA, 'Pushed');
      await soon(() => last(1)).toEqual(['sent Pushed']);
    },
  );

  test('a refused subscription can be tried again, also after a reconnect, and is made once a connection', async () => {
    await start();
    await anna.fault('im.subscribeMessages', REFUSED);
    const opening = await open(CLARA, {}, 'failed');
    // The user's retry and the reconnect event ask at the same moment. Two requests in all, the
    // refused one and one more, show that they share it.
    const again = opening.subscribe();
    roster().fire('readyAfterReconnect');
    await again;
    await settled();
    expect([opening.state, ids()]).toEqual(['ready', range(1, 4)]);
    expect(await anna.sent('im.subscribeMessages')).toHaveLength(2);

    await cutSocket();
    expect(opening.state).toBe('ready');
    await anna.fault('im.subscribeMessages', REFUSED);
    await anna.reconnect();
    await soon(() => opening.state).toBe('failed');
    // A failed subscription after a reconnect leaves the messages already shown in place.
    expect(ids()).toEqual(range(1, 4));
  });
});

describe('sending', () => {
  // After 'lost' the server has the message and only the answer is missing, so the history turns
  // it into a sent one. After the other two it stays failed.
  test.each([
    ['error', 'failed'],
    ['drop', 'failed'],
    ['lost', 'sent'],
  ])('after %s the message stands once, as %s, also after a visit elsewhere', async (kind, status) => {
    await start();
    const { store } = await open(CLARA);
    await store.send('Yes');
    // Blank text adds no message: the last two below are both "Yes".
    await store.send(' \n');
    // The row's kind replaces the one in REFUSED.
    await anna.fault('im.sendMessage', { ...REFUSED, kind });
    await store.send('Yes');
    expect(last(2)).toEqual(['sent Yes', 'failed Yes']);
    if (kind !== 'error') await anna.reconnect();
    await open(LUCA);
    expect(ids()).toEqual([1, 2]);
    await open(CLARA);
    // Compares the length, as an unsent message has no id from the server yet. Four seeded and two
    // sent make six.
    expect([ids()?.length, last(2)]).toEqual([6, ['sent Yes', `${status} Yes`]]);

    const message = store.messages[5];
    // Two clicks at once must send one message, and none if the history has already shown it as
    // sent.
    await Promise.all([chat.opening?.resend(message), chat.opening?.resend(message)]);
    expect([ids(), chat.hasUnsentMessages]).toEqual([range(1, 6), false]);
  });

  test.each(['drop', 'lost'])('after %s, "Send again" before the reconnect sends nothing twice', async (kind) => {
    await start();
    const opening = await open(CLARA);
    await anna.fault('im.sendMessage', { kind });
    await opening.store.send('Yes');
    expect(last(1)).toEqual(['failed Yes']);
    await opening.resend(opening.store.messages[4]);
    expect([ids(), last(1)]).toEqual([range(1, 5), ['sent Yes']]);
    // Asks the server itself, as the client's list could hide a duplicate. Nine is more than the
    // five expected, so a sixth message would show.
    expect(
      (
        await anna.elsewhere('im.getMessages', {
          conversationId: opening.conversationId,
          currentMessageId: 99,
          count: 9,
        })
      ).list,
    ).toHaveLength(5);
  });

  test('an old message with the same words never passes for a failed one', async () => {
    await start();
    const text = (await open(CLARA)).store.messages.find(({ from }) => from.startsWith('anna'))?.text ?? '';
    await open(LUCA);
    await anna.fault('im.sendMessage', REFUSED);
    // Doesn't wait for 'ready', so the message fails before the history with its twin arrives.
    await chat.open(person(CLARA));
    await chat.opening?.store.send(text); // before the history is there
    // An unsent message has the id Infinity, which keeps it behind the whole history.
    await soon(ids).toEqual([1, 2, 3, 4, Infinity]);
    expect(last(1)).toEqual([`failed ${text}`]);
  });

  test('a message whose answer is slow stands once when the history brings it first', async () => {
    await start();
    const { store } = await open(CLARA);
    await anna.fault('im.sendMessage', { kind: 'hold' });
    const sending = store.send('Slow');
    expect(last(1)).toEqual(['sending Slow']);
    await open(LUCA);
    await open(CLARA);
    // The server has stored the message though its answer is held, so the history brings it as
    // number 5. The pending copy must merge with it, and the late answer must not add another.
    expect(ids()).toEqual(range(1, 5));
    await anna.side('fault', { kind: 'release' });
    await sending;
    expect(ids()).toEqual(range(1, 5));
  });

  test('unanswered calls end at the time limit, and the next line brings what was missed on the dead one', async () => {
    await start();
    for (const method of ['subscribeMessages', 'sendMessage', 'muteConversation', 'createConversation']) {
      await anna.fault(`im.${method}`, { kind: 'never' });
    }
    // The clock is faked before the calls start, so their time limits run on it.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    await chat.open(person(CLARA));
    const calls = [chat.opening?.store.send('Hello?'), chat.toggleMute(), chat.open(person(NEW))];
    await vi.advanceTimersByTimeAsync(constants.REQUEST_TIMEOUT - 1);
    await settled();
    // One millisecond before the limit nothing has been given up.
    expect([chat.opening?.state, last(1), errors]).toEqual(['loading', ['sending Hello?'], []]);
    await vi.advanceTimersByTimeAsync(1);
    await Promise.all(calls);
    // The two errors come from muting and creating. The subscription and the message show their
    // failure in their own state instead.
    expect([chat.opening?.state, last(1), errors.length]).toEqual(['failed', ['failed Hello?'], 2]);
    await anna.receive(CLARA, 'Missed');
    vi.useRealTimers();
    await soon(() => [chat.opening?.state, last(2)]).toEqual(['ready', ['sent Missed', 'failed Hello?']]);
  });
});

test('muting recounts at once, and refusals lead back to what the server holds', async () => {
  // Opening from a notice leaves the message unread, so there is a total for muting to bring to 0.
  await start({ count: 2, unread: 1 });
  await open(CLARA, { fromNotification: true });
  const state = () => [person(CLARA).get('muted'), roster().getTotalUnreadCount()];
  const muting = chat.toggleMute();
  // Checked before the answer is awaited: the new state shows at once, and a muted conversation
  // leaves the total.
  expect(state()).toEqual([true, 0]);
  await muting;
  await anna.fault('im.muteConversation', { ...REFUSED, times: 3 });
  // The first call shows false, the second true again. The second takes over the first one's
  // fallback, true, which is what the server holds; its own opposite would be false.
  await Promise.all([chat.toggleMute(), chat.toggleMute()]);
  await chat.toggleMute();
  // The set reduces equal texts to one, so the number of errors doesn't matter here.
  expect([state(), new Set(errors)]).toEqual([[true, 0], new Set(['Cannot change conversation settings'])]);
});
