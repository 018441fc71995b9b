/*
 * Fills a conversation between two accounts with made-up messages. Texts, senders and times follow
 * from the sample and the given time without any chance, so the same input gives the same chat.
 */
import { Conversation } from '../chat/Conversation.ts';
import type { Account } from '../world/account.ts';
import { fromWall, toWall } from '../world/zone.ts';

export interface ChatSample {
  partner: string;
  count: number;
  /**
   * Counted from the end; these last messages all come from the partner.
   */
  unread?: number;
  muted?: boolean;
  /** The last message came shortly after the midnight that began this day; absent: just now. */
  daysAgo?: number;
}

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

export const SAMPLE_CHATS: ChatSample[] = [
  { partner: 'ben.ortiz', count: 320, unread: 3 },
  { partner: 'clara.novak', count: 150, daysAgo: 1 },
  { partner: 'aisha.rahman', count: 149, daysAgo: 2 },
  { partner: 'jonas.weber', count: 3, daysAgo: 12 },
  { partner: 'luca.ferri', count: 8, unread: 2, muted: true },
  { partner: 'samuel.okafor', count: 0 },
];

const TEXTS = [
  'Do you have a minute for the offer?',
  'The draft is here: https://north.example/offers/harbour?version=3',
  'Sure, go ahead.',
  'Three things are open:\nthe price\nthe delivery date\nwho signs',
  'The page shows <b>Total</b> & <img src=x onerror=alert(1)> as plain text. Is that intended?',
  'I will ask and let you know.',
  'Thank you!',
];

export function fillConversation(user: Account, partner: Account, sample: ChatSample, now: number): void {
  const { count, unread = 0, muted, daysAgo } = sample;
  const conversation = Conversation.between(user, partner);
  // Days are counted in the user's own time zone, so that "yesterday" begins at his midnight.
  const today = Math.floor(toWall(now, user.timeZone) / DAY);
  // For `daysAgo: 1` this is 00:20 yesterday; the last message lies 25 seconds earlier, at
  // 00:19:35.
  const end = daysAgo === undefined ? now : fromWall((today - daysAgo) * DAY + 20 * MINUTE, user.timeZone);
  let lastId = 0;
  for (let left = count; left > 0; left--) {
    // `left` runs down to 1. With 8 messages and 2 unread, the partner sends at 8, 5, 4, 2 and 1,
    // the user at 7, 6 and 3.
    const from = left <= unread || left % 4 < 2 ? partner : user;
    const pauses = Math.floor(left / 6) * 45 * MINUTE;
    // Messages lie 25 seconds apart, with 45 minutes more after every sixth, and the times rise as
    // `left` falls.
    lastId = conversation.add(from, TEXTS[(count - left) % TEXTS.length], end - left * 25_000 - pauses);
  }
  // Relies on ids that rise by one: with a last id of 8 and 2 unread, the user has read up to 6.
  conversation.read(user, lastId - unread);
  conversation.read(partner, lastId);
  if (muted) conversation.mute(user, true);
}
