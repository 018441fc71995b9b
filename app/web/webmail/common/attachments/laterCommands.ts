/**
 * Commands whose target doesn't exist yet: no toolbar or menu shows them. A line goes when its target comes, and the
 * command is there.
 */
export const laterCommands: ReadonlySet<string> = new Set([
  // the composer
  'btnNewItem',
  'btnReply',
  'btnReplyAll',
  'btnForward',
  'btnSendSourceAsAttachment',
  'btnOpen',
  'btnEditItem',
  // printing, chat, invitations
  'btnPrint',
  'btnReplyByMessage',
  'btnInviteRecipients',
  // in a shown mail: the card of an address, contacts from attached cards, who has signed, the slide show
  'openContactMenu',
  'btnSaveContact',
  'signedLabel',
  'viewSlideshow',
  // message windows: until then attached mails are saved
  'openInMessageWindow',
]);

/** Leaves out what can't be carried out yet. */
export function available<T extends { itemId?: string } | '-'>(items: readonly T[]): T[] {
  return items.filter((item) => item === '-' || !item.itemId || !laterCommands.has(item.itemId));
}
