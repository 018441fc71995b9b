/*
 * Answers the chat calls of an account and lets a test replace its chat history. Handlers that
 * need a conversation find it by its id among the caller's own, or create it with a partner, after
 * the sample chats have been seeded; both partners then work on the same object. When a call has a
 * `line`, its socket takes the subscriptions and is passed along with a sent or muted message.
 * Sending can also start a timer, after which one colleague's account reads and answers.
 */
import { ErrorCodeNoSuchEntity, ErrorCodeNotPermitted } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { Methods } from '../api/call.ts';
import { ServerError } from '../api/errors.ts';
import { type ChatSample, fillConversation, SAMPLE_CHATS } from '../data/chats.ts';
import { type StateSetters, userOf } from '../side/command.ts';
import { type Account, perAccount } from '../world/account.ts';
import type { World } from '../world/world.ts';
import { writeWallStamp } from '../world/zone.ts';
import { socketsOf } from './ChatSocket.ts';
import { Conversation, conversationsOf } from './Conversation.ts';

/**
 * Compared with `text.length`, so it counts UTF-16 units, not bytes; a text of exactly this length
 * still passes.
 */
const LONGEST_TEXT = 204_800;
const SAMPLE_USER = 'anna.berg';
const ANSWERING_USER = 'ben.ortiz';
const ANSWER_DELAY = 4000; // ms

export const conversations: Methods = {
  'im.subscribeConversations'({ world, account, line }) {
    seedSamples(world);
    line?.socket.subscribe('im.subscribeConversations', line.id);
    return { list: [...conversationsOf(account).values()].map((one) => one.recordFor(account)) };
  },

  'im.createConversation'({ world, account }, { contacts }) {
    seedSamples(world);
    // The first entry that isn't the caller decides. The caller's own address is passed over, so a
    // list of both members works as well as the partner alone.
    const partner = contacts.map((address) => world.account(address)).find((one) => one !== account);
    if (!partner) throw new ServerError(ErrorCodeNoSuchEntity, 'User not found.');
    return { conversation: Conversation.between(account, partner).recordFor(account) };
  },

  'im.subscribeMessages'({ world, account, line }, { conversationId, count }) {
    // The history is fetched before the subscription is made: an unknown id throws here and leaves
    // no subscription behind.
    const list = conversationOf(world, account, conversationId).history(account, count);
    line?.socket.subscribe('im.subscribeMessages', line.id, conversationId);
    return { list };
  },

  'im.unsubscribeMessages'({ line }, { conversationId }) {
    // The conversation's id is part of the key, as in `im.subscribeMessages`, so subscriptions to
    // other conversations stay.
    line?.socket.unsubscribe('im.subscribeMessages', conversationId);
    return {};
  },

  'im.getMessages': ({ world, account }, { conversationId, currentMessageId, count }) => ({
    list: conversationOf(world, account, conversationId).history(account, count, currentMessageId),
  }),

  'im.sendMessage'({ world, account, line }, { message: { to = '', text = '' }, markAsRead }) {
    // `to` is the id of a conversation that already exists, not a mail address.
    const conversation = conversationOf(world, account, to);
    // Blanks alone count as empty, but the text that is sent keeps its outer blanks.
    if (!text.trim() || text.length > LONGEST_TEXT) {
      throw new ServerError(ErrorCodeNotPermitted, 'The message is empty or too long.');
    }
    // One reading of the clock serves the stored message and the returned stamp, so the two can't
    // differ.
    const time = world.clock.now();
    const messageId = conversation.send(account, text, time, line?.socket);
    if (markAsRead) conversation.read(account, messageId);
    answerLater(world, conversation, conversation.partnerOf(account));
    return { messageId, time: writeWallStamp(time, account.timeZone) };
  },

  'im.readConversation'({ world, account }, { conversationId, lastReadId }) {
    conversationOf(world, account, conversationId).read(account, lastReadId);
    return {};
  },

  'im.muteConversation'({ world, account, line }, { conversationId, mute }) {
    conversationOf(world, account, conversationId).mute(account, mute, line?.socket);
    return {};
  },
};

export const conversationState: StateSetters = {
  /** Replaces the user's chat history. Set it before a client subscribes. */
  chats(chats: ChatSample[], { services, account }) {
    // The samples have to exist before the deletion below. Otherwise a later call would make them
    // and mix them with the chats set here.
    seedSamples(services.world);
    for (const { id, members } of [...conversationsOf(account).values()]) {
      // A conversation is listed under both members, so it has to go from both maps, or the
      // partner would still see it.
      for (const member of members) conversationsOf(member).delete(id);
    }
    for (const chat of chats) fillConversation(account, userOf(services, chat.partner), chat, services.world.startedAt);
  },
};

/** Made once for the sample user, and again after a reset. */
const samplesOf = perAccount((account, world) => {
  for (const chat of SAMPLE_CHATS) {
    const partner = world.account(chat.partner);
    if (partner) fillConversation(account, partner, chat, world.startedAt);
  }
});

/** Both partners share a conversation, so the samples are made at the first use by either. */
function seedSamples(world: World): void {
  const account = world.account(SAMPLE_USER);
  if (account) samplesOf(account);
}

/** Other people's conversations look like missing ones. */
function conversationOf(world: World, account: Account, id: string): Conversation {
  seedSamples(world);
  // The search covers only the account's own map, which is why a foreign id and an unknown id end
  // in the same error.
  const conversation = conversationsOf(account).get(id);
  if (!conversation) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
  return conversation;
}

/** One colleague answers automatically while he isn't signed in, so that a single person can try the chat. */
function answerLater(world: World, conversation: Conversation, partner: Account): void {
  // A function and not a value, because it is asked twice: when the message arrives and again
  // after the delay, when he may have signed in.
  const isUnattended = () => partner.login === ANSWERING_USER && socketsOf(partner).size === 0;
  if (!isUnattended()) return;
  // Each message starts a timer of its own, so two quick messages get two answers. `unref` lets
  // the process end while a timer is still waiting.
  setTimeout(() => {
    // Compares the objects, not just the ids: after a reset the same id may belong to a new
    // conversation, which must not get an answer to an old message.
    const wasReset = conversationsOf(partner).get(conversation.id) !== conversation;
    if (wasReset || !isUnattended()) return;
    // Infinity lies above every message id, so messages that came during the delay are marked as
    // read, too.
    conversation.read(partner, Infinity);
    conversation.send(partner, 'Thanks, I will have a look.', world.clock.now());
  }, ANSWER_DELAY).unref();
}
