/*
 * Connects chat tests to the roster and to a WebSocket from the ws package. useChat registers the
 * hooks and adds helpers to the fixture for starting chats, reconnecting and receiving messages.
 * Starting and reconnecting both wait for the roster's 'readyAfterReconnect'.
 */
import { afterEach, beforeAll, vi } from 'vitest';
import { WebSocket } from 'ws';
import { socketImpl } from '../api/socket/chatSocket.ts';
import type { StatusModel } from '../common/people/roster/StatusModel.ts';
import { StatusStore } from '../common/people/roster/StatusStore.ts';
import { usePeople } from '../common/people/testPeople.ts';

export const roster = () => StatusStore.started();
const subscribed = () => new Promise<void>((done) => roster().on('readyAfterReconnect', done, { once: true }));

export function person(login: string): StatusModel {
  const found = roster().getByEmail(`${login}@north.example`);
  if (!found) throw new Error(`The roster has no ${login}.`);
  return found;
}

/** Anna with a chat socket; each test begins with a new socket and a new roster. */
export function useChat() {
  const anna = usePeople();
  beforeAll(() => void vi.stubGlobal('WebSocket', WebSocket));
  afterEach(async () => {
    // Comes first, because the waits below could hang on timers that a test has faked.
    vi.useRealTimers();
    await roster().signOn();
    await new Promise((closed) => {
      // Set before the disconnect, so that the promise also resolves if the closing is reported at
      // once.
      socketImpl.onDisconnect = closed;
      socketImpl.doDisconnect();
    });
  });

  return Object.assign(anna, {
    async start(chats: object[]): Promise<void> {
      await anna.side('state', { user: 'anna.berg', chats });
      await subscribed();
    },
    /** Without the pause that the socket would make by itself. */
    async reconnect(): Promise<void> {
      // subscribed() is called first and so listens before the refresh can cause the event.
      await Promise.all([subscribed(), roster().refreshMyStatus()]);
    },
    async receive(from: string, text: string): Promise<void> {
      const message = { to: person(from).getConversation()?.conversationId, text };
      await anna.elsewhere('im.sendMessage', { message, markAsRead: false }, from);
    },
  });
}
