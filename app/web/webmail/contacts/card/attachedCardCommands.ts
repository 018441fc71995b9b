/*
 * Saves an attached contact card, loading the code for it on demand.
 */
import type { AttachmentCommands } from '../../common/attachments/attachmentCommands.ts';

export const attachedCardCommands: AttachmentCommands = {
  btnSaveContact: async ([card]) => (await import('./savingContacts.ts')).createFromAttachment(card.id ?? ''),
};
