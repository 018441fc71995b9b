// What other modules may use of mail. Nothing here pulls in a view that the first screen doesn't have.

export { forOneMail, type MailCommands, type MailHost } from './commands/mailCommands.ts';
export { MailFromStore } from './data/MailFromStore.ts';
export type { MailModel } from './data/MailModel.ts';
export { PagingToolbar } from './list/PagingToolbar.ts';
export type { ReadingPart, SlotView } from './reading/readingSlots.ts';
