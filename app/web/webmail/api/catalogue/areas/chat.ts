export const enums = {
  'im.Status': ['available', 'offline', 'dnd', 'away', 'invisible'],
  'im.ConversationEvent': ['Created', 'Updated', 'Delivered', 'Read'],
  'im.MessageEvent': ['active', 'inactive'],
} as const;

export const records = {
  Presence: { contactId: 'string', status: 'im.Status', text: 'string', date: 'date' },
  /** The identifiers of messages say how far both sides have read; `contacts` are addresses. */
  Conversation: {
    conversationId: 'string',
    lastActivity: 'date',
    sentLastDeliveredId: 'int',
    sentLastReadId: 'int',
    receivedLastReadId: 'int',
    receivedUnreadCount: 'int',
    contacts: 'string[]',
    event: 'im.ConversationEvent',
    muted: 'boolean',
  },
  /** `to` is a conversation, `from` an address; identifiers grow with time. */
  Message: {
    messageId: 'int',
    text: 'string',
    event: 'im.MessageEvent',
    to: 'string',
    from: 'string',
    time: 'date',
  },
  ClientVersion: { major: 'int', minor: 'int', revision: 'int', build: 'int' },
} as const;

/** The methods of `im` travel over the chat socket. A subscription keeps answering until it ends. */
export const methods = {
  'im.authenticate': { input: { xtoken: 'string' }, output: {} },
  'im.getPresence': { input: { contacts: 'string[]' }, output: { list: 'Presence[]' } },
  'im.subscribePresence': { input: {}, output: { list: 'Presence[]' } },
  'im.setPresence': { input: { status: 'im.Status', text: 'string' }, output: {} },
  'im.createConversation': { input: { contacts: 'string[]' }, output: { conversation: 'Conversation' } },
  'im.subscribeConversations': { input: {}, output: { list: 'Conversation[]' } },
  'im.muteConversation': { input: { conversationId: 'string', mute: 'boolean' }, output: {} },
  'im.readConversation': { input: { conversationId: 'string', lastReadId: 'int' }, output: {} },
  'im.getMessages': {
    input: { conversationId: 'string', currentMessageId: 'int', count: 'int' },
    output: { list: 'Message[]' },
  },
  'im.subscribeMessages': {
    input: { conversationId: 'string', currentMessageId: 'int', count: 'int' },
    output: { list: 'Message[]' },
  },
  'im.unsubscribeMessages': { input: { conversationId: 'string' }, output: {} },
  'im.sendMessage': {
    input: { message: 'Message', markAsRead: 'boolean' },
    output: { messageId: 'int', time: 'date' },
  },

  'Clients.getMinimalClientVersion': { input: { clientName: 'string' }, output: { clientVersion: 'ClientVersion' } },
} as const;
