// The chat. `Conversations` knows which conversation is open. Each opening is one `Opening` with its own subscription
// and history, so late answers die with it. Each person has a `MessageStore` that merges by id and keeps unsent
// messages while another conversation is open. Every `im.` call goes through `chatCall`, which waits for the sign-on.
// Counter and notices (`notices/`) run without the views. Others call `openChat(address)` of `common/people/` and
// `dialNumber({ number })` of `common/calls/`, in any kind of window.

import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { Messages } from './Messages.ts';
import { MessagesController } from './MessagesController.ts';

export const module: ModuleDefinition = {
  controller: () => new MessagesController(),
  view: () => new Messages(),
};
